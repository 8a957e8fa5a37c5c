/*
 * Turns the published list of dashboards into entries of the main menu. A watcher on the store's
 * list calls show(), which fetches the titles and replaces the entries; a second watcher loads the
 * list once there is a network. Publishing is what joins the two, so a dashboard that is made,
 * renamed or deleted reaches the menu through the store's next load.
 */
import { watch } from 'vue'
import { label } from '@/core/labels'
import { log } from '@/core/log'
import { network } from '@/core/network'
import type { MenuEntry } from '@/elements/shell/menuEntry'
import { menuAdditions } from '@/shared/application/navigation/additions'
import { hasSeveralDashboards } from '@/shared/application/navigation/home'
import { dashboardAddress, newAddress } from './addresses'
import { changesDashboards, dashboardsName, seesDashboards } from './rights'
import { multiDashboardWidgetService as store, type DashboardList, type WidgetDashboardItem } from './store'

const header = (actionId: string, id: number, text: string): MenuEntry => ({
  type: 'subMenuHeader',
  actionId,
  title: label('app_common', id, text),
})

const link = (key: string, title: string, owner?: string): MenuEntry => ({
  type: 'subMenuItem',
  action: 'route-path',
  actionId: `sideMenuItemWidgetDashboard${key}`,
  title,
  actionPath: `#${dashboardAddress(key, owner)}`,
})

/** The user's dashboards, the first under the name of them all, and below them those that others share. */
export function dashboardEntries(
  own: Pick<WidgetDashboardItem, 'key' | 'payload'>[],
  shared: Pick<WidgetDashboardItem, 'key' | 'uid' | 'payload'>[],
): MenuEntry[] {
  // The first loses its own title to the common name. Titles null and "Nights" give that name, the
  // header "My dashboards" and "Nights".
  const [first, ...others] = own.map(({ key, payload }) => link(key, payload.title ?? ''))
  // Without the right this is false, which spreads to nothing.
  const adds = changesDashboards() && ({ buttonType: 'ADD_NEW', addNewPath: `#${newAddress}` } as const)
  return [
    ...(first
      ? [{ ...first, title: dashboardsName(), actionId: 'sideMenuItemWidgetDashboard', ...adds }]
      : []),
    ...(others.length ? [header('sideMenuItemMyDashboard', 3660, 'My dashboards'), ...others] : []),
    ...(shared.length ? [header('sideMenuItemSharedDashboard', 3661, 'Shared with me')] : []),
    ...shared.map(({ key, uid, payload }) => link(key, payload.title || dashboardsName(), uid)),
  ]
}

/** Keeps the dashboards in the main menu for as long as the page is open. */
export function listDashboards(): void {
  if (!hasSeveralDashboards() || !seesDashboards()) return
  // A dashboard that is open already has loaded them.
  watch(store.list(), (list) => list && show(list).catch(report), { immediate: true })
  // A failed load leaves the list empty, so the next return of the network tries again; once there
  // is a list, it does nothing.
  watch(
    () => network.online,
    (online) => online && !store.list().value && store.load().catch(report),
    { immediate: true },
  )
}

const report = (failure: unknown) => log.error(`The dashboards could not be listed: ${failure}`)

async function show(list: DashboardList): Promise<void> {
  // Only an empty menu shows the loader; entries already there stay until the new ones come.
  if (!menuAdditions.dashboards.length) menuAdditions.dashboards = [{ type: 'subMenuLoader', title: '' }]
  // A newer list may be published while the titles are fetched, and an older answer must not
  // replace its entries.
  const isLatest = () => store.list().value === list
  try {
    const { myDashboard, sharedItems } = await store.getAllDetails(list.items, list.sharedItems)
    if (isLatest()) menuAdditions.dashboards = dashboardEntries(myDashboard, sharedItems)
  } catch (failure) {
    // The first one needs no title of its own.
    const first = list.items.slice(0, 1).map(({ key }) => ({ key, payload: { title: null } }))
    // The key is enough for a working link, so the first dashboard stays within reach. The failure
    // still goes on to be logged.
    if (isLatest()) menuAdditions.dashboards = dashboardEntries(first as WidgetDashboardItem[], [])
    throw failure
  }
}
