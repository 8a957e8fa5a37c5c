import { shallowRef, type ShallowRef } from 'vue'
import { log } from '@/core/log'
import { FailedRequest } from '@/core/requests'
import { getSharedService, type ItemStore, type StoredItem } from '@/shared/device/store/itemStore'
import type { DashboardWidget } from '@/shared/widgets/widget'
import { widgetDashboardService } from '@/shared/widgets/widgetDashboardService'
import { DEFAULT_KEY } from './addresses'

/** Other clients read these names too, odd spellings included. */
export interface WidgetDashboard {
  /** The default dashboard has none until it is given one. */
  title: string | null
  icon: string
  widgets: DashboardWidget[]
  isDefaut: boolean
}
export type WidgetDashboardItem = StoredItem<WidgetDashboard>
type Entry = Omit<WidgetDashboardItem, 'payload'>

export interface DashboardList {
  items: Entry[]
  /** What others share with the user. */
  sharedItems: Entry[]
}

const type = 'webAppWidgetDashboards'

/** Other clients store with a widget what it showed; that is no part of it, and not for everybody to see. */
const shownOnly = [
  'data',
  'currentPage',
  'totalPage',
  'prev',
  'next',
  'prevPageId',
  'nextPageId',
  'displayCrossMatch',
  'categoryName',
  'date',
  'refresh',
  'hidden',
]

/** The widgets themselves, without the gaps that stored lists may have. */
const widgetsOf = (stored: (DashboardWidget | null)[] | undefined): DashboardWidget[] =>
  (stored ?? [])
    .filter((widget) => !!widget)
    .map(
      (widget) =>
        Object.fromEntries(
          Object.entries(widget).filter(([field]) => !shownOnly.includes(field)),
        ) as unknown as DashboardWidget,
    )

/** Two devices at one dashboard may undo each other's changes, but not forever. */
const TRIES = 3

/** The store may answer fields in another order, and keeps none without a value. */
const text = (widgets: DashboardWidget[]) =>
  JSON.stringify(
    widgets.map((widget) =>
      Object.entries(widget)
        .filter(([, value]) => value !== undefined)
        .sort(),
    ),
  )

/** The dashboards of the user, and those that others share with them. */
class MulipleDashBoardService {
  private readonly published = shallowRef<DashboardList>()
  private loading?: Promise<void>
  private changes: Promise<unknown> = Promise.resolve()

  /** What was published last; nothing before the first time. */
  list(): Readonly<ShallowRef<DashboardList | undefined>> {
    return this.published
  }

  /** Reads the list and publishes it. Whoever has no dashboard gets the default one. */
  load(): Promise<void> {
    const loading: Promise<void> = this.read().then(
      (list) => {
        // What was asked for later knows more.
        if (this.loading !== loading) return this.loading
        this.published.value = list
        this.loading = undefined
      },
      (failure) => {
        if (this.loading === loading) this.loading = undefined
        throw failure
      },
    )
    return (this.loading = loading)
  }

  /** The list once what is being loaded is there, which may be what the user has just made or deleted. */
  async loaded(): Promise<DashboardList> {
    if (this.loading || !this.published.value) await (this.loading ?? this.load())
    return this.published.value ?? { items: [], sharedItems: [] }
  }

  private async read(): Promise<DashboardList | undefined> {
    if (!getSharedService()) return undefined
    const list = await this.query()
    if (list.items.length) return list
    const widgets = await widgetDashboardService.listDashboardWidgets().catch(() => [])
    await this.put(DEFAULT_KEY, null, widgets, true)
    return this.query()
  }

  private async query(): Promise<DashboardList> {
    return (await client().queryItems({ input: { type } })).data.query
  }

  private loadAgain(): void {
    this.load().catch((failure) => log.error(`The dashboards could not be listed: ${failure}`))
  }

  /** All of the given dashboards as a whole, in the order given. */
  async getAllDetails(own: Entry[], shared: Entry[]) {
    const [myDashboard, sharedItems] = await Promise.all([
      Promise.all(own.map(({ key }) => this.get(key))),
      Promise.all(shared.map(({ key, uid }) => this.get(key, uid))),
    ])
    // Some may have been deleted since they were listed.
    const there = (items: (WidgetDashboardItem | undefined)[]) => items.filter((item) => !!item)
    return { myDashboard: there(myDashboard), sharedItems: there(sharedItems) }
  }

  async get(key: string, sharedBy?: string): Promise<WidgetDashboardItem | undefined> {
    const item = (await client().getItem({ id: key, sharedBy })).data.get as WidgetDashboardItem | null
    if (!item) return undefined
    return { ...item, payload: { ...item.payload, widgets: widgetsOf(item.payload?.widgets) } }
  }

  /** One of the user's own, to be changed. */
  async known(key: string): Promise<WidgetDashboardItem> {
    const item = await this.get(key)
    if (!item) throw refusal('This dashboard no longer exists.')
    return item
  }

  private async put(key: string, title: string | null, widgets: DashboardWidget[], isDefaut = false) {
    const payload: WidgetDashboard = {
      title,
      icon: 'fas fa-chart-line-down',
      widgets: widgetsOf(widgets),
      isDefaut,
    }
    return (await client().putItem({ input: { key, payload, type } })).data.put as WidgetDashboardItem
  }

  async save(...dashboard: Parameters<MulipleDashBoardService['put']>): Promise<WidgetDashboardItem> {
    const item = await this.put(...dashboard)
    this.loadAgain()
    return item
  }

  async edit<Field extends keyof WidgetDashboard>(
    key: string,
    field: Field,
    value: WidgetDashboard[Field],
  ): Promise<void> {
    await client().patchItem({ input: { key, patchKey: field, data: { value } } })
    this.loadAgain()
  }

  /**
   * Changes the stored widgets, whatever became of them since they were read; a change that is there already changes
   * nothing. Another device may write at the same moment and know nothing of it: then it is made again. Resolves with
   * how the widgets are now.
   */
  changeWidgets(
    key: string,
    change: (widgets: DashboardWidget[]) => DashboardWidget[],
  ): Promise<DashboardWidget[]> {
    const changing = this.changes.then(async () => {
      let { widgets } = (await this.known(key)).payload
      for (let isThere = false, left = TRIES; !isThere && left; left--) {
        const value = change(widgets)
        await this.edit(key, 'widgets', value)
        const now = await this.get(key).catch(() => undefined)
        widgets = now?.payload.widgets ?? value
        isThere = text(change(widgets)) === text(widgets)
      }
      return widgets
    })
    this.changes = changing.catch(() => {})
    return changing
  }

  async delete_dashboard(key: string): Promise<WidgetDashboardItem | null> {
    const item = (await client().deleteItem({ id: key })).data.delete
    this.loadAgain()
    return item as WidgetDashboardItem | null
  }

  /** Lets staff and whole access levels look at a dashboard: all those named, and nobody else. */
  async share(key: string, users: string[], accessLevels: string[]): Promise<void> {
    await client().share({ input: { key, users, accessLevels } })
  }
}

const refusal = (error: string) => new FailedRequest(undefined, 404, 'error', error, { error })

function client(): ItemStore {
  const store = getSharedService()
  if (!store) throw refusal('Dashboards can not be kept here.')
  return store
}

export const multiDashboardWidgetService = new MulipleDashBoardService()
