import type { Component } from 'vue'
import { defineElement } from '@/elements/customElement'
import { defineHostedLogin } from '@/elements/hostedLogin/element'

type Load = () => Promise<{ default: Component }>

/** The component library under the names that pages have in their markup, each with its slots if it has some. */
const elements: Record<string, Load | [Load, ...slots: string[]]> = {
  'location-comments-info-window': () => import('@/elements/map/LocationCommentsInfoWindow.vue'),
  'qn-ag-grid': () => import('@/elements/grid/AgGrid.vue'),
  'qn-context-side-menu': () => import('@/elements/shell/ContextSideMenu.vue'),
  'qn-county-count-table': () => import('@/elements/tables/CountyCountTable.vue'),
  'qn-cross-match': () => import('@/elements/tables/CrossMatch.vue'),
  'qn-dropdown': () => import('@/elements/select/Dropdown.vue'),
  'qn-fa-icon': () => import('@/elements/shell/FaIcon.vue'),
  'qn-header-notification': () => import('@/elements/header/HeaderNotification.vue'),
  'qn-header-notification-popover': () => import('@/elements/header/HeaderNotificationPopover.vue'),
  'qn-header-profile': () => import('@/elements/header/HeaderProfile.vue'),
  'qn-header-searchbar': () => import('@/elements/header/HeaderSearchbar.vue'),
  'qn-image-editor': () => import('@/elements/imageEditor/ImageEditor.vue'),
  'qn-incident-grid-question': () => import('@/shared/grids/IncidentGridQuestion.vue'),
  'qn-incident-list': () => import('@/shared/grids/IncidentList.vue'),
  'qn-incident-map': () => import('@/shared/map/IncidentMap.vue'),
  'qn-listing-titles': () => import('@/shared/grids/ListingTitles.vue'),
  'qn-location-comments': () => import('@/elements/map/LocationComments.vue'),
  'qn-location-tracker': () => import('@/elements/map/LocationTracker.vue'),
  'qn-location-tracker-info-window': () => import('@/elements/map/LocationTrackerInfoWindow.vue'),
  'qn-menu-toggle': () => import('@/elements/shell/MenuToggle.vue'),
  'qn-page-container': [() => import('@/elements/shell/PageContainer.vue'), 'default'],
  'qn-primary-header': [
    () => import('@/elements/shell/PrimaryHeader.vue'),
    'start',
    'center',
    'end',
    'bread-crum',
  ],
  'qn-quick-add-form': [() => import('@/quick-add/QuickAddForm.vue'), 'default'],
  'qn-search-result': () => import('@/elements/header/SearchResult.vue'),
  'qn-side-bar': () => import('@/elements/shell/SideBar.vue'),
  'qn-sliding-pane': [() => import('@/quick-add/SlidingPane.vue'), 'default'],
  'qn-spiner': () => import('@/elements/Spinner.vue'),
  'qn-staff-list': () => import('@/shared/grids/StaffList.vue'),
  'qn-tag-dropdown': () => import('@/elements/select/TagDropdown.vue'),
  'qn-tool-tip': [() => import('@/elements/ToolTip.vue'), 'default'],
  'qn-venue-list': () => import('@/shared/grids/VenueList.vue'),
  'qn-vertical-container': [() => import('@/elements/shell/VerticalContainer.vue'), 'default'],
}

/** From now on the page's markup may use every element of the library. */
export function registerElements(): void {
  defineHostedLogin()
  for (const [tag, entry] of Object.entries(elements)) {
    const [load, ...slots] = [entry].flat() as [Load, ...string[]]
    defineElement(tag, load, slots)
  }
}
