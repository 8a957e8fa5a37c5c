/*
 * Sends the dashboard's widget requests and unwraps their answers. Plain lookups go through
 * `read`, which takes the payload out of `data`, or through `list`, which also passes it to
 * `listOf`. Methods that write, or whose answer has another shape, call `webRequestObject`
 * themselves. Nothing is kept between calls, so a failed request simply rejects to the caller.
 */
import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject, type RequestOptions } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'
import type {
  CountedBy,
  DashboardWidget,
  WidgetChoices,
  WidgetColumn,
  WidgetContent,
  WidgetDetail,
  WidgetFields,
  WidgetType,
} from './widget'

/**
 * `Data` is only a compile-time promise: nothing here checks that the payload has that shape.
 */
const read = async <Data>(url: string, code: number, signal?: AbortSignal) =>
  (await webRequestObject.postRequest<{ data: Data }>('GET', url, null, code, { signal })).data
const list = async <Row>(url: string, code: number, signal?: AbortSignal) =>
  listOf(await read<Row[]>(url, code, signal))

/** Every request about widgets, but for cross-match queries: these are `matchedCounts` and `matchedDetails`. */
export const widgetDashboardService = {
  listDashboardWidgets: (signal?: AbortSignal) =>
    list<DashboardWidget>(constanObject.LIST_DASHBOARD_WIDGETS, 101, signal),
  listDashboardWidgetsTypes: (signal?: AbortSignal) =>
    list<WidgetChoices['types'][number]>(constanObject.LIST_DASHBOARD_WIDGETS_TYPES, 102, signal),
  listDashboardWidgetsFilters: (signal?: AbortSignal) =>
    list<WidgetChoices['filters'][number]>(constanObject.LIST_DASHBOARD_WIDGETS_FILTERS, 103, signal),
  listDashboardWidgetsRecordCount: (signal?: AbortSignal) =>
    list<WidgetChoices['recordCounts'][number]>(
      constanObject.LIST_DASHBOARD_WIDGETS_RECORD_COUNT_LIST,
      104,
      signal,
    ),
  /** The columns of lists; for other types the categories. A new widget has the id 0. */
  listDashboardWidgetsColumns: (family: Id, widget: Id, type: WidgetType, signal?: AbortSignal) =>
    list<WidgetColumn>(
      address(constanObject.LIST_DASHBOARD_WIDGETS_COLUMNS, family, widget, type),
      105,
      signal,
    ),
  getDashboardWidgetsDetails: (widget: Id, signal?: AbortSignal) =>
    read<WidgetDetail>(address(constanObject.GET_DASHBOARD_WIDGET_DETAIL, widget), 106, signal),
  listDashboardWidgetsRefreshFilters: (signal?: AbortSignal) =>
    list<WidgetChoices['refreshIntervals'][number]>(constanObject.LIST_DASHBOARD_WIDGET_REFRESH, 108, signal),
  /** Of a static category; a dynamic one has the options of its question. */
  listDashboardWidgetsOptions: (category: Id, signal?: AbortSignal) =>
    list<WidgetChoices['options'][number]>(
      address(constanObject.LIST_DASHBOARD_WIDGET_OPTIONS, category),
      109,
      signal,
    ),
  listDashboardWidgetsFormatFilters: (signal?: AbortSignal) =>
    list<WidgetChoices['formats'][number]>(constanObject.LIST_DASHBOARD_WIDGET_FORMAT, 110, signal),

  /** Answers the widget's id: a new one's, or that of the widget that was changed. */
  async saveDashboardWidget(fields: WidgetFields, sent: Sent, known?: Id): Promise<number> {
    // One path serves both cases: bare for a new widget, with the id added for a known one. The
    // test is for undefined, so a new widget must be saved without `known`, not with 0.
    const path = constanObject.LIST_DASHBOARD_WIDGETS_SAVE
    const url = known === undefined ? path : address(path, known)
    // `sent` is spread last, so it wins where both have a field of the same name.
    const all = { ...fields, ...sent }
    const answer = await webRequestObject.postRequest<{ data: { id: Id } }>('POST', url, all, 'saveWidget')
    // An id that arrives as text becomes a number: "17" is answered as 17.
    return Number(answer.data.id)
  },
  async deleteWidget(widget: Id): Promise<void> {
    // The id travels in the address, so the request has no body.
    const url = address(constanObject.DASHBOARD_WIDGETS_DELETE, widget)
    await webRequestObject.postRequest('GET', url, null, 'deleteWidget')
  },
  async dashboardWidgetsReOrder(widgets: Id[]): Promise<void> {
    // The position in the array is what carries the order, so callers pass the ids in the sequence
    // they want.
    const type = WebRequestType.DASHBOARD_WIDGETS_RE_ORDER
    await webRequestObject.postRequest('POST', constanObject.DASHBOARD_WIDGETS_RE_ORDER, { widgets }, type)
  },

  /** What a widget shows; of a list one page, the first unless told otherwise. */
  getDashboardWidgetData<Content extends WidgetContent>(
    { id, filter_query, record_count }: DashboardWidget,
    page: Id = 1,
    options?: RequestOptions,
  ): Promise<Content> {
    // Count and page only go along with a stored query. With the query {"a":1}, a count of 10 and
    // page 2, the body is { data: { a: 1 }, count: 10, page: 2 }; with an empty query it is {},
    // whatever the page.
    const asked = filter_query ? { data: parsed(filter_query), count: record_count, page } : {}
    const url = address(constanObject.DASHBOARD_WIDGETS_REFRESH, id)
    // The whole answer is returned, not just its `data`, so `Content` has to describe all of it.
    return webRequestObject.postRequest<Content>('POST', url, asked, 111, options)
  },
  async dashboardWidgetSliceData(widget_id: Id, category_id: Id, signal?: AbortSignal): Promise<CountedBy> {
    // `read` would drop `builder`, which stands beside `data` in this answer.
    const { data: query, builder } = await webRequestObject.postRequest<{
      data: CountedBy['query']
      builder: CountedBy['builder']
    }>('POST', constanObject.DASHBOARD_WIDGETS_DATA, { widget_id, category_id }, 'view_chart_data', {
      signal,
    })
    return { query, builder }
  },
}

/** Stored queries may be of another version; the server has its own copy. */
function parsed(query: string): unknown {
  try {
    return JSON.parse(query)
  } catch {
    // Text that is not JSON counts as an empty query, so the request still goes out with its count
    // and page.
    return {}
  }
}
