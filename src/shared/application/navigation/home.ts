import { isOn, same } from '@/core/compare'
import { checkFeature } from '@/core/config'
import { menus } from '@/core/menus'
import { homePages } from '@/core/modules'
import { canOpen, router } from './router'

/** Whether people have several dashboards, which are kept in the item store, or the one that the server lists. */
export const hasSeveralDashboards = () =>
  checkFeature('multiple-dashbard-widgets') && !!APP_CONFIG.storageServiceURL

/** The home pages in the order in which the first that is somebody's own wins. */
const pages = (): [number, string][] => [
  [homePages.dashboard, '/dashboard/1'],
  [homePages.activityWall, '/dashboard/2'],
  [homePages.activityCalendar, '/dashboard/2'],
  [homePages.locationActivity, '/dashboard/2'],
  [homePages.myActivityWall, '/dashboard/3'],
  [homePages.widgets, hasSeveralDashboards() ? '/multidashboard/6/default-widget-dashboard' : '/dashboard/6'],
  [homePages.locationTracking, '/locationTracking'],
]

/** The address of the user's home page. */
export function resolveHome(): string {
  const home = pages().find(
    ([page, path]) =>
      menus.dashboards.some((entry) => same(entry.id, page) && entry.shown && isOn(entry.default)) &&
      canOpen(path),
  )
  return home?.[1] ?? '/dashboard'
}

/** Whether one of the home pages is open, or another page that is the user's home. */
export function atHome(): boolean {
  const { path, query } = router.currentRoute.value
  return (/^\/(multi)?dashboard(\/|$)/.test(path) || path === resolveHome()) && !query.section
}

/** Whether somebody is writing a new report, from which nothing may lead them away unasked. */
export const atReport = () => router.currentRoute.value.path.startsWith('/createIncident')
