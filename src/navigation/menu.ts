/*
 * Builds the main menu and finds the entry that the open screen belongs to. `appTopMenu` joins the
 * button for a new incident, "Home" and the open sections, each made by a function that returns
 * nothing, or less, where rights, settings or routes are lacking. `currentEntry` searches those
 * same entries, so an entry that is not shown cannot be marked. Both are computed and follow the
 * reactive state that they read. Paths stand in the entries with a leading `#`, which `pathOf`
 * takes off again before the router sees them.
 */
import { computed } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { isOn, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { remoteFlag, serverFlag } from '@/core/features'
import { menus } from '@/core/menus'
import { homePages, type ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'
import type { MenuEntry } from '@/elements/shell/menuEntry'
import { menuAdditions } from '@/shared/application/navigation/additions'
import { hasSeveralDashboards, resolveHome } from '@/shared/application/navigation/home'
import { canOpen, router } from '@/shared/application/navigation/router'
import { listOf, mayReport, openSections, type OpenSection } from '@/shared/application/navigation/screens'
import { moduleOf, sectionHome, trailOf } from '@/shared/application/navigation/trail'
import { quickAddEntries, type QuickAddType } from './quickAdd'

const link = (actionId: string, title: string, path: string, icon?: string): MenuEntry => ({
  type: 'subMenuItem',
  actionId,
  title,
  icon,
  action: 'route-path',
  actionPath: `#${path}`,
})

const header = (actionId: string, title: string): MenuEntry => ({ type: 'subMenuHeader', actionId, title })

/**
 * '#/news' becomes '/news'. Entries without a path, such as headers, give an empty string.
 */
const pathOf = ({ actionPath = '' }: MenuEntry) => actionPath.slice(1)

/** The main menu: what the user may do and open, as far as there is a screen for it. */
export const appTopMenu = computed<MenuEntry[]>(() => [
  ...newIncident(),
  ...home(),
  ...openSections().map(section),
])

function newIncident(): MenuEntry[] {
  const form = link('sideMenuAddNewIncident', 'Add New Incident', '/createIncident', 'add')
  if (!mayReport()) return []
  const { quickAdd } = menuAdditions
  // Without a handler from a feature, or with the setting off, the button stays a plain link to
  // the form.
  if (!quickAdd || !same(configuration.get('quickADD'), 1)) return [form]
  const types = configuration.get<QuickAddType[]>('QuickAddSet') ?? []
  // The form appears again inside the submenu under an id of its own, because the button above it
  // now only unfolds.
  const submenu = [
    header('sideMenuItemIncidentReport', 'Incident Report'),
    { ...form, icon: undefined, actionId: 'sideMenuItemAddNewIncident' },
    header('sideMenuItemQuickAdd', 'Quick add'),
    ...quickAddEntries(types, quickAdd),
  ]
  return [{ ...form, action: 'none', submenu }]
}

/** What stands below "Home": on which dashboard page it depends, if on any, and what else must be true. */
const pages: { page?: number; entry: (name: string) => MenuEntry; when?: () => boolean }[] = [
  { page: homePages.dashboard, entry: (name) => link('sideMenuItemDashboard1', name, '/dashboard/1') },
  { page: homePages.activityWall, entry: (name) => link('sideMenuItemActivitywall', name, '/dashboard/2') },
  {
    page: homePages.locationActivity,
    entry: (name) => link('sideMenuItemLocationActivity', name, '/dashboard'),
  },
  {
    page: homePages.locationTracking,
    entry: () => link('sideMenuItemLocationTracking', 'Location Tracking', '/locationTracking'),
  },
  {
    // Belongs to no dashboard page, so only the flag and the route decide.
    entry: () => link('sideMenuItemWebMonitoring', 'Web Monitoring', '/webMonitoring'),
    when: () => remoteFlag('web-monitoring'),
  },
  {
    page: homePages.activityCalendar,
    entry: (name) => link('sideMenuItemActivityCalender', name, '/dashboard/2'),
    when: seesCalendar,
  },
  { page: homePages.myActivityWall, entry: (name) => link('sideMenuItemMyActivity', name, '/dashboard/3') },
  {
    page: homePages.widgets,
    entry: () => link('sideMenuItemCrossMatchDashboard', 'Cross Match', '/cross-match-dashboard'),
    when: () => isOn(serverFlag('cross-match-dashboard')),
  },
  {
    page: homePages.widgets,
    entry: (name) => link('sideMenuItemWidgetDashboard', name, '/dashboard/6'),
    // Shares its page with the entry above, but gives way as soon as there are several dashboards.
    when: () => !hasSeveralDashboards(),
  },
]

/**
 * One module is enough, but it must grant both rights itself: 'open' in one and 'view' in another
 * do not add up.
 */
function seesCalendar(): boolean {
  const modules: ModuleRole[] = ['absence', 'holiday', 'work', 'incidentReport', 'alertNotification']
  return modules.some((module) => can(module, 'open') && can(module, 'view'))
}

function home(): MenuEntry[] {
  if (!menus.bySection.dashboard?.shown) return []
  const entries = pages.flatMap(({ page, entry, when }) => {
    const dashboard = menus.dashboards.find(({ id }) => same(id, page))
    const made = entry(dashboard?.name ?? '')
    // An entry tied to a page needs that dashboard to be shown, and its own condition holds on top
    // of that. The route is checked last, on the path of the entry just made.
    const allowed = (!page || dashboard?.shown) && (!when || when())
    return allowed && canOpen(pathOf(made)) ? [made] : []
  })
  const submenu = [...entries, ...menuAdditions.dashboards]
  const top = link('sideMenuHome', 'Home', resolveHome(), 'home')
  // A submenu of one would only repeat the link, so "Home" unfolds from two entries on and
  // otherwise leads straight to the home page.
  return [submenu.length > 1 ? { ...top, action: 'none', submenu } : top]
}

function section({ key, title, icon, actionId, screens }: OpenSection): MenuEntry {
  // `count` stays undefined for a screen without a role or a module without a number.
  const entries = screens.map(({ actionId, title, path, role, isPart }) => ({
    ...link(actionId, title, path),
    isPart,
    count: role && menuAdditions.counts[role],
  }))
  const overview = link('sideMenuItemEmploymentHome', 'Overview', sectionHome(key))
  const submenu = key === 'employment' ? [overview, ...entries] : entries
  // Missing counts add 0, so a section whose only number is 12 for in-mail shows 12.
  const count = entries.reduce((sum, { count = 0 }) => sum + count, 0)
  return { title, icon, actionId, submenu, count }
}

/** The entry that the open screen belongs to. */
export const currentEntry = computed(() => {
  const route = router.currentRoute.value
  // Entries of a submenu come before the one that holds them, which may have the same path; the
  // search takes the first match and so marks the inner one.
  const entries = appTopMenu.value.flatMap((entry) => [...(entry.submenu ?? []), entry])
  const module = moduleOf(route)
  // A record has no entry of its own. With a module its list stands in, as for
  // '/incident/5/detail'; otherwise the steps of the trail do.
  const above = module ? [listOf(module)] : trailOf(route).map(({ path }) => path)
  const current =
    entries.find((entry) => entry.actionPath && leadsTo(pathOf(entry), route)) ??
    entries.find((entry) => entry.actionPath && above.includes(pathOf(entry)))
  // When no path fits, the section named in the query is marked, as on
  // '/dashboard?section=security'.
  return current?.actionId ?? openSections().find(({ key }) => key === route.query.section)?.actionId
})

/**
 * The query is compared one way: what the entry's path asks for must be in the route, but the
 * route may carry more.
 */
function leadsTo(path: string, route: RouteLocationNormalized): boolean {
  const target = router.resolve(path)
  const { query } = route
  return (
    target.path === route.path &&
    // Some modules share a screen.
    moduleOf(target) === moduleOf(route) &&
    Object.keys(target.query).every((name) => target.query[name] === query[name])
  )
}
