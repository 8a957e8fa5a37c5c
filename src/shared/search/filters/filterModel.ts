import { readMoment } from '@/core/dates'
import { packed, type GridFilters } from '@/elements/grid/filters'
import type { ColumnFilter, FilterModel } from '@/shared/search/conditions/filters'
import { daysOf } from '@/shared/search/conditions/periods'
import type { FieldChoices } from './fields'

/** What the service calls the filters of the panel in the conditions of the list. */
const members = {
  category: 'by_category',
  outcome: 'by_outcome',
  reportedBy: 'by_reporter',
  access_level: 'by_access_level',
  status: 'by_status',
  priority: 'by_priority',
  by_severity: 'by_severity',
  type: 'by_type',
  country: 'country',
  organisation: 'organisation',
  region: 'region',
  sector: 'sector',
  venue: 'venue',
  zone: 'zone',
} as const

const dates = ['by_date_range', 'by_custom_date_from', 'by_custom_date_to']

/** The columns of the list that the panel filters too, with the names of its filters. */
const columns: Record<string, readonly string[]> = {
  date: dates,
  type: [members.type],
  outcome: [members.outcome],
  category: [members.category],
  status: [members.status],
  priority: [members.priority],
  severity: [members.by_severity],
}

/** The filters of the panel behind a column. */
export const panelNames = (column: string): readonly string[] => columns[column]

/** What is chosen in the panel as filters of the columns. */
export const columnFilters = (fields: FieldChoices): GridFilters =>
  Object.fromEntries(
    Object.entries(columns).flatMap(([column, names]) => {
      const chosen = names.flatMap((name) => fields[name] ?? [])
      return chosen.length ? [[column, { filterType: 'set', values: chosen.map(packed) }]] : []
    }),
  )

/** Before the first incident, and after the last. */
const [EVER, EVERMORE] = ['1970-01-01', '9999-12-31']

/** Days of one's own, of which one alone leaves the other end open; or a period, which moves on with the time. */
function dateFilter({
  by_custom_date_from: first,
  by_custom_date_to: last,
  by_date_range: period,
}: Record<string, unknown>): ColumnFilter | undefined {
  const filter = { type: 'inRange', filterType: 'date' }
  const day = (value: unknown) => readMoment(String(value ?? ''))?.format('YYYY-MM-DD')
  const [dateFrom, dateTo] = [day(first), day(last)]
  if (dateFrom || dateTo) return { ...filter, dateFrom: dateFrom ?? EVER, dateTo: dateTo ?? EVERMORE }
  return daysOf(String(period)) && { ...filter, period: String(period) }
}

/** The choices of the filter of incidents as one of a grid, for lists and maps that take conditions. */
export function filterModel(values: Record<string, unknown>): FilterModel {
  const sets = Object.entries(members).flatMap(([member, name]): [string, ColumnFilter][] => {
    const ids = [values[name] || []].flat()
    return ids.length ? [[member, { values: ids.map((id) => `val:${id}`), filterType: 'set' }]] : []
  })
  const date = dateFilter(values)
  return { ...Object.fromEntries(sets), ...(date && { date }) }
}
