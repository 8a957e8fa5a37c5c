import { reactive } from 'vue'
import { readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { isGone } from '@/core/requests'
import { periodText } from '@/shared/time/calendar/days'
import { loadMatched, type MatchedWidget } from '@/shared/widgets/crossMatch/matchedWidget'
import {
  widgetTypes,
  type BarContent,
  type CountContent,
  type CrossMatchContent,
  type DashboardWidget,
  type ListContent,
  type PieContent,
} from '@/shared/widgets/widget'
import { widgetDashboardService } from '@/shared/widgets/widgetDashboardService'

export type TileContent = ListContent | BarContent | PieContent | CountContent | MatchedWidget

/** A widget on the screen, with what it shows now. */
export class Tile {
  readonly content = new Loaded((signal) => this.load(signal))
  /** The widget was deleted, maybe on another dashboard. */
  isGone = false
  /** Of a list. */
  private page: Id = 1

  constructor(public widget: DashboardWidget) {
    return reactive(this) as this
  }

  /** The days that it counts, in words; nothing for a list, which has all. */
  get period(): string {
    const { value } = this.content
    if (!value || 'hits' in value) return ''
    const { from, to } =
      'period' in value ? value.period : { from: value.widget_dateFrom, to: value.widget_dateTo }
    const [first, last] = [from, to].map((day) => readMoment(day)?.format('YYYY-MM-DD'))
    return first && last ? periodText(first, last) : ''
  }

  private async load(signal: AbortSignal): Promise<TileContent> {
    const { widget, page } = this
    const content = await widgetDashboardService
      .getDashboardWidgetData(widget, page, { signal })
      .catch((failure) => {
        this.isGone = isGone(failure)
        throw failure
      })
    return widget.type_id === widgetTypes.crossMatch
      ? loadMatched(content as CrossMatchContent, signal)
      : (content as TileContent)
  }

  async turnTo(page: Id): Promise<void> {
    this.page = page
    await this.content.refresh()
  }

  /** Starts anew, a list at its first page. */
  refresh(): Promise<void> {
    return this.turnTo(1)
  }

  /**
   * Brings it up to date while somebody looks at it, or there after all if it failed. A list that they read on in stays
   * as it is.
   */
  async renew(): Promise<void> {
    const { state, value } = this.content
    const isReadOn = !!value && 'hits' in value && value.hits.prev_page_id != null
    if (state === 'failed') await this.content.refresh()
    else if (!isReadOn) await this.content.renew()
  }
}
