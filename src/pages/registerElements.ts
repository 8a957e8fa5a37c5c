/*
 * Ties each tag name in the page markup to a function that imports its component, and hands them
 * all over in one go. The table's entries are either such a function alone or a pair with options
 * that list methods and slots or set `plain`. Since every import stands inside a function,
 * building the table fetches no component by itself. `registerElements` defines the hosted login
 * first, then brings both forms of entry into one shape and passes tag, function and options to
 * `defineElement`.
 */
import type { Component } from 'vue'
import { defineElement, type ElementOptions } from '@/elements/customElement'
import { defineHostedLogin } from '@/elements/hostedLogin/element'

/**
 * Resolves with the whole module, whose `default` is the component, just as `import()` of a `.vue`
 * file does. The paths are written out in full because the bundler has to find them while
 * building.
 */
type Load = () => Promise<{ default: Component }>

/** The component library under the names that pages have in their markup. */
const elements: Record<string, Load | [Load, ElementOptions]> = {
  'bar-chart': () => import('@/elements/charts/BarChart.vue'),
  'location-comments-info-window': () => import('@/elements/map/LocationCommentsInfoWindow.vue'),
  'pie-chart': () => import('@/elements/charts/PieChart.vue'),
  'qn-ag-grid': () => import('@/elements/grid/AgGrid.vue'),
  'qn-context-side-menu': () => import('@/elements/shell/ContextSideMenu.vue'),
  'qn-county-count-table': () => import('@/elements/tables/CountyCountTable.vue'),
  'qn-cross-match': () => import('@/elements/tables/CrossMatch.vue'),
  'qn-dropdown': [() => import('@/elements/select/Dropdown.vue'), { methods: ['complete'] }],
  'qn-fa-icon': [() => import('@/elements/shell/FaIcon.vue'), { plain: true }],
  'qn-header-notification': [() => import('@/elements/header/HeaderNotification.vue'), { plain: true }],
  'qn-header-notification-popover': () => import('@/elements/header/HeaderNotificationPopover.vue'),
  'qn-header-profile': [() => import('@/elements/header/HeaderProfile.vue'), { plain: true }],
  'qn-header-searchbar': [
    () => import('@/elements/header/HeaderSearchbar.vue'),
    { methods: ['searching', 'setResult'], plain: true },
  ],
  'qn-image-editor': [
    () => import('@/elements/imageEditor/ImageEditor.vue'),
    { methods: ['saveImage', 'uploadImage'] },
  ],
  'qn-incident-grid-question': [
    () => import('@/shared/questions/grid/IncidentGridQuestion.vue'),
    { plain: true },
  ],
  'qn-incident-list': [() => import('@/shared/search/grids/IncidentList.vue'), { methods: ['reload'] }],
  'qn-incident-map': () => import('@/shared/registers/map/IncidentMap.vue'),
  'qn-listing-titles': () => import('@/shared/search/grids/ListingTitles.vue'),
  'qn-location-comments': () => import('@/elements/map/LocationComments.vue'),
  'qn-location-tracker': () => import('@/elements/map/LocationTracker.vue'),
  'qn-location-tracker-info-window': () => import('@/elements/map/LocationTrackerInfoWindow.vue'),
  'qn-menu-toggle': [() => import('@/elements/shell/MenuToggle.vue'), { plain: true }],
  'qn-page-container': [
    () => import('@/elements/shell/PageContainer.vue'),
    { slots: ['default'], plain: true },
  ],
  'qn-primary-header': [
    () => import('@/elements/shell/PrimaryHeader.vue'),
    { slots: ['start', 'center', 'end', 'bread-crum'] },
  ],
  'qn-quick-add-form': [
    () => import('@/quick-add/QuickAddForm.vue'),
    { slots: ['default'], methods: ['getData'] },
  ],
  'qn-search-result': () => import('@/elements/header/SearchResult.vue'),
  'qn-side-bar': [() => import('@/elements/shell/SideBar.vue'), { methods: ['toggleSideBar'] }],
  'qn-sliding-pane': [
    () => import('@/quick-add/SlidingPane.vue'),
    { slots: ['default'], methods: ['hideQuickPane'] },
  ],
  'qn-spiner': [() => import('@/elements/Spinner.vue'), { plain: true }],
  'qn-staff-list': () => import('@/shared/search/grids/StaffList.vue'),
  'qn-tag-dropdown': [() => import('@/elements/select/TagDropdown.vue'), { methods: ['complete'] }],
  'qn-tool-tip': [() => import('@/elements/ToolTip.vue'), { slots: ['default'], plain: true }],
  'qn-venue-list': () => import('@/shared/search/grids/VenueList.vue'),
  'qn-vertical-container': [
    () => import('@/elements/shell/VerticalContainer.vue'),
    { slots: ['default'], plain: true },
  ],
}

/** From now on the page's markup may use every element of the library. */
export function registerElements(): void {
  // The hosted login has a definition of its own and isn't in the table, so a change to the table
  // doesn't reach it.
  defineHostedLogin()
  for (const [tag, entry] of Object.entries(elements)) {
    // `flat` opens one level: a lone function becomes `[load]` and leaves `options` undefined,
    // while the pair of `qn-spiner` becomes `[load, { plain: true }]`. Lists inside the options,
    // such as `methods`, stay whole because they are held by an object.
    const [load, options] = [entry].flat() as [Load, ElementOptions?]
    // The function is passed on uncalled. The tag must be spelled exactly as in the markup, so
    // even `qn-spiner` can't be renamed here alone.
    defineElement(tag, load, options)
  }
}
