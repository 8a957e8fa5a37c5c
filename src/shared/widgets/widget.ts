import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { modules } from '@/core/modules'
import type { SearchQuery } from '@/shared/search/engine/query'
import type { BuilderQuery } from '@/shared/search/query/builderQuery'

/** How a widget shows what it counts or lists. */
export const widgetTypes = { list: 1, bars: 2, pie: 3, counts: 4, crossMatch: 5 } as const
export type WidgetType = (typeof widgetTypes)[keyof typeof widgetTypes]

/** Part of the row of tiles that a widget takes, in percent. */
export type TileWidth = 25 | 50 | 100

/** A widget as the server lists it and dashboards keep it. */
export interface DashboardWidget {
  id: number
  type_id: WidgetType
  /** The name of its type, in words. */
  type: string
  title: string
  /** The module whose records it is about. Cross-match has none of its own: it leads to incidents. */
  filter_type: typeof modules.incidentReport | typeof modules.taskCheckLists
  /** Of a list: what it asks the search engine, as JSON. */
  filter_query?: string
  /** Of a list: the rows of a page. */
  record_count?: number
  /** Of a list: what it shows of each record. */
  columns?: WidgetColumn[]
  /** Of bars: the pattern by which their numbers are written, such as "#,##0". */
  format?: string
  /** In minutes; 0 or nothing for a widget that stays as it is. */
  widget_refresh?: number
  width?: TileWidth
}

/**
 * What a list shows of a record: a field of `FoundRow`, or the answer to a question, whose id it has. Also what the
 * other widgets count by: then the id of a category.
 */
export interface WidgetColumn {
  id: Id
  type: 'static' | 'dynamic'
  name: string
}

/** Categories whose options are picked otherwise than from a list. The numbers are the server's. */
export const categoryPickers: Partial<Record<Id, 'staff' | 'venue' | 'dates'>> = {
  10: 'staff',
  46: 'staff',
  37: 'venue',
  47: 'dates',
  16: 'dates',
}

/** What the dialog of a widget offers. */
export interface WidgetChoices {
  types: { id: WidgetType; name: string }[]
  /** "All incidents" and "All tasks" have ids below 0, the person's saved searches their own. */
  filters: { id: number; name: string; type: DashboardWidget['filter_type'] }[]
  recordCounts: { value: number }[]
  /** The ids are minutes. */
  refreshIntervals: { id: number; name: string }[]
  formats: { id: number; name: string; format: string }[]
  options: { id: Id; name: string }[]
}

/** What the dialog saves. Days are written "31/01/2027". */
export interface WidgetFields {
  widget_type: WidgetType
  /** The id of a filter; 0 for cross-match. */
  widget_filter: number
  /** Of a list: each column's type and id, such as "static_incidentDate". */
  columns?: string[]
  record_count?: number
  /** Of all others. Cross-match has the category 1. */
  widget_category?: Id
  widget_category_type?: WidgetColumn['type']
  /** The ids of the options, the picked days, or for cross-match those of the questions. */
  widget_specific?: Id[]
  widget_dateFrom?: string
  widget_dateTo?: string
  widget_name?: string
  /** Of bars: the id of a format. */
  widget_format?: number
  widget_refresh?: number
  order: number
}

/** What the dialog reads of a widget that is there already. */
export interface WidgetDetail {
  widget_type: WidgetType
  widget_filter: number
  columns: Pick<WidgetColumn, 'id' | 'type'>[]
  record_count: number | null
  widget_category: Id | null
  widget_category_type: WidgetColumn['type'] | null
  widget_specific: { id: string }[]
  widget_dateFrom: string | null
  widget_dateTo: string | null
  widget_name: string
  widget_format_id: number | null
  widget_refresh: number
  cross_match_options: string[]
}

/** A listed record by the names that the search engine has for its fields. */
export type FoundRow = Record<string, unknown> & {
  id: Id
  customQuestionIncluded?: { question_id: Id; answer: string }[]
}

/** What a column of a list says of a record, in words. */
export function cellOf(row: FoundRow, { id, type }: Pick<WidgetColumn, 'id' | 'type'>): string {
  const answers = row.customQuestionIncluded ?? []
  const value = type === 'static' ? row[id] : answers.find((one) => same(one.question_id, id))?.answer
  return [value ?? ''].flat().join(', ')
}

export interface ListContent {
  id: number
  hits: {
    total: number
    hits: { _source: FoundRow }[]
    current_page: number
    last_page: number
    prev_page_id: Id | null
    next_page_id: Id | null
  }
}

interface Counted<Rows> {
  id: number
  /** Without it the message stands in place of the rows. */
  show: boolean
  no_data_message: string
  /** The days that it counts, such as "31/01/2027", where the server tells. */
  widget_dateFrom?: string
  widget_dateTo?: string
  data: Rows
}

/** The last value is the category's id, which a click on the bar or slice sends. */
export type Bar = [label: string, value: number, style: string, category: Id]
export type Slice = [label: string, value: number, category: Id]
/** The headings, then the bars. */
export type BarContent = Counted<[headings: string[], ...bars: Bar[]]>
export type PieContent = Counted<Slice[]>
export type CountContent = Counted<{ cat_id: Id; name: string; count: number }[]>

/** What to ask the query service for. */
export interface CrossMatchContent {
  id: number
  cross_match_options: Id[]
  widget_dateFrom: string
  widget_dateTo: string
}

/** The query that counted a bar, slice or row, and how people put it together. */
export interface CountedBy {
  query: SearchQuery
  builder: BuilderQuery
}

export type WidgetContent = ListContent | BarContent | PieContent | CountContent | CrossMatchContent
