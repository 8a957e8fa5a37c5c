import { reactive } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Latest } from '@/core/latest'
import { Loaded } from '@/core/loaded'
import { hasSeveralDashboards } from '@/shared/application/navigation/home'
import { staying } from '@/shared/application/navigation/router'
import { openSearch } from '@/shared/search/query/inForce'
import { leadsOn, searchBehind } from '@/shared/widgets/behind'
import { MatchedAnswers, refusalOf, type MatchedQuestion } from '@/shared/widgets/crossMatch/matchedAnswers'
import { widgetTypes, type DashboardWidget, type TileWidth } from '@/shared/widgets/widget'
import { widgetDashboardService } from '@/shared/widgets/widgetDashboardService'
import { tell, tellFailure } from '@/ui/notices'
import { DEFAULT_KEY } from './addresses'
import { changesDashboards, dashboardsName } from './rights'
import { multiDashboardWidgetService as store, type WidgetDashboardItem } from './store'
import { Tile } from './tile'

/** Each press makes a tile wider; the widest becomes the narrowest. */
const wider: Record<number, TileWidth> = { 25: 50, 50: 100, 100: 25 }

type Share = WidgetDashboardItem['share']
type Change = (widgets: DashboardWidget[]) => DashboardWidget[]

const idsOf = (widgets: DashboardWidget[]) => widgets.map(({ id }) => id)

/** A list in which two widgets change places; as it is if the first doesn't stand before the other. */
function exchanged(widgets: DashboardWidget[], first: Id, second: Id): DashboardWidget[] {
  const [one, other] = [first, second].map((id) => widgets.find((widget) => same(widget.id, id)))
  if (!one || !other || widgets.indexOf(one) > widgets.indexOf(other)) return widgets
  return widgets.map((widget) => (widget === one ? other : widget === other ? one : widget))
}

const without =
  (id: Id): Change =>
  (widgets) =>
    widgets.filter((widget) => !same(widget.id, id))

/** The widgets of a user, arranged as they want them, or as somebody else does who shares them. */
export class Dashboard {
  tiles: Tile[] = []
  /** As the store has it; without several dashboards there is only the server's list of widgets. */
  readonly item = new Loaded(() => this.load())
  /** Behind a count of a cross-match widget. */
  readonly answers = new MatchedAnswers()
  readonly key?: string
  /** The tile in which somebody pressed something that leads on once its answer is there. */
  pressed?: Tile
  private readonly leads = new Latest()
  /** How often somebody has changed the arrangement. */
  private arranged = 0

  constructor(
    key?: string,
    readonly sharedBy?: string,
  ) {
    this.key = hasSeveralDashboards() ? key : undefined
    return reactive(this) as this
  }

  private async load(): Promise<Partial<WidgetDashboardItem> | undefined> {
    const { key, sharedBy } = this
    if (!key) {
      this.show(await widgetDashboardService.listDashboardWidgets())
      return {}
    }
    let item = await store.get(key, sharedBy)
    if (!item && key === DEFAULT_KEY && !sharedBy) {
      // It is being made.
      await store.loaded()
      item = await store.get(key)
    }
    this.show(item?.payload.widgets ?? [])
    return item
  }

  /** Shows these widgets. Those that are there already keep what they show, unless they are others now. */
  private show(widgets: DashboardWidget[]): void {
    this.tiles = widgets.map((widget) => {
      const tile = this.tiles.find((tile) => same(tile.widget.id, widget.id))
      if (!tile) return new Tile(widget)
      tile.widget = widget
      return tile
    })
  }

  get widgets(): DashboardWidget[] {
    return this.tiles.map(({ widget }) => widget)
  }

  get title(): string {
    return this.item.value?.payload?.title || dashboardsName()
  }

  /** The title that people gave it; the default one has none at first. */
  get ownTitle(): string {
    return this.item.value?.payload?.title ?? ''
  }

  get isDefault(): boolean {
    return !this.key || !!this.item.value?.payload?.isDefaut
  }

  /** Only a dashboard that is there can be changed, and only by its owner. */
  get mayChange(): boolean {
    const { value } = this.item
    return !!value && !value.readyOnly && !this.sharedBy && changesDashboards()
  }

  get leadsOn(): boolean {
    return leadsOn({ readyOnly: !!this.item.value?.readyOnly })
  }

  /** All anew, as somebody asks for it. */
  async refresh(): Promise<void> {
    await this.item.refresh()
    await Promise.all(this.tiles.map((tile) => tile.refresh()))
  }

  /** For somebody who comes back to it. */
  async renew(): Promise<void> {
    await this.item.renew()
    await Promise.all(this.tiles.map((tile) => tile.renew()))
  }

  /** Changes the widgets where they are stored. Resolves with how they are there now. */
  private async keep(change: Change): Promise<DashboardWidget[]> {
    if (!this.key) return change(this.widgets)
    return (this.item.value!.payload!.widgets = await store.changeWidgets(this.key, change))
  }

  /** Changes the arrangement at once, and then as it is stored. If that fails, it is shown as stored. */
  private async arrange(change: Change): Promise<boolean> {
    const mine = ++this.arranged
    this.show(change(this.widgets))
    try {
      const stored = await this.keep(change)
      // Somebody quick has gone on meanwhile.
      if (this.key && mine === this.arranged) this.show(stored)
      return true
    } catch (failure) {
      tellFailure(failure)
      this.show(this.item.value!.payload!.widgets)
      // Perhaps only the answer was lost.
      await this.item.renew()
      return false
    }
  }

  /** Lets two widgets change places. */
  async exchange(a: Id, b: Id): Promise<void> {
    const [first, second] = idsOf(this.widgets).filter((id) => same(id, a) || same(id, b))
    if (!(await this.arrange((widgets) => exchanged(widgets, first, second)))) return
    await widgetDashboardService.dashboardWidgetsReOrder(idsOf(this.widgets)).catch(tellFailure)
  }

  async move({ widget }: Tile, by: -1 | 1): Promise<void> {
    const place = this.widgets.findIndex(({ id }) => id === widget.id)
    const other = this.widgets[place + by]
    if (other) await this.exchange(widget.id, other.id)
  }

  async resize({ widget: { id, width: now = 50 } }: Tile): Promise<void> {
    const width = wider[now]
    if (!width) return
    await this.arrange((widgets) =>
      widgets.map((widget) => (same(widget.id, id) ? { ...widget, width } : widget)),
    )
  }

  /** Puts a widget that the server has just saved in its place, as wide as it was there, or at the end. */
  async put(saved: DashboardWidget): Promise<void> {
    const isMatch = same(saved.type_id, widgetTypes.crossMatch)
    const placed = (before?: DashboardWidget) => ({
      ...saved,
      width: isMatch ? 100 : (before?.width ?? saved.width),
    })
    const change: Change = (widgets) =>
      widgets.some(({ id }) => same(id, saved.id))
        ? widgets.map((widget) => (same(widget.id, saved.id) ? placed(widget) : widget))
        : [...widgets, placed()]
    this.show(await this.keep(change))
    await this.tiles.find(({ widget }) => same(widget.id, saved.id))?.refresh()
  }

  async drop(id: Id): Promise<void> {
    this.show(without(id)(this.widgets))
    this.show(await this.keep(without(id)))
  }

  /** Takes away the tile of a widget that was deleted elsewhere. */
  async remove({ widget: { id } }: Tile): Promise<void> {
    await this.arrange(without(id))
  }

  async rename(title: string): Promise<void> {
    if (!title.trim() || title === this.ownTitle) return
    await store.edit(this.key!, 'title', title.trim())
    this.item.value!.payload!.title = title.trim()
  }

  /** Changes with whom it is shared, as that is stored now. */
  async share(change: (now: Share) => Share): Promise<void> {
    const { share } = await store.known(this.key!)
    const { users, accessLevels } = change(share)
    await store.share(this.key!, users, accessLevels)
    this.item.value!.share = { users, accessLevels }
  }

  /** Opens the list behind a bar, a slice or a count. */
  async follow(tile: Tile, category: Id, name: string): Promise<void> {
    const isHere = staying()
    this.pressed = tile
    try {
      const search = await this.leads.run((signal) => searchBehind(tile.widget, category, name, signal))
      if (isHere()) await openSearch(search)
    } catch (failure) {
      if (isHere()) tellFailure(failure)
    } finally {
      this.pressed = undefined
    }
  }

  showAnswers(question: MatchedQuestion): void {
    const refusal = refusalOf(question.organisation)
    if (refusal) tell(refusal, 'failure')
    else this.answers.show(question)
  }
}
