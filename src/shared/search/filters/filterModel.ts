import dayjs from 'dayjs'
import { readMoment } from '@/core/dates'
import type { ColumnFilter, FilterModel } from '@/shared/search/conditions/filters'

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

type Span = [from: dayjs.Dayjs, to: dayjs.Dayjs]

/** The organisation's periods by their keys, as they lie at this moment. Any other means any time. */
const periods: Record<string, (now: dayjs.Dayjs) => Span> = {
  2: (now) => [now.startOf('day'), now],
  ...Object.fromEntries(
    Object.entries({ 3: 1, 4: 2, 5: 4, 6: 8, 7: 16, 8: 24, 9: 24, 10: 48 }).map(([key, hours]) => [
      key,
      (now: dayjs.Dayjs): Span => [now.subtract(hours, 'hour'), now],
    ]),
  ),
  // Lists take whole days, so the end must not touch today.
  11: (now) => [now.subtract(1, 'day').startOf('day'), now.subtract(1, 'day').endOf('day')],
  12: (now) => [now.subtract(7, 'day'), now],
  13: (now) => [now.subtract(30, 'day'), now],
  14: (now) => [now.startOf('month'), now.endOf('month').startOf('day')],
  15: (now) => [now.subtract(1, 'month').startOf('month'), now.subtract(1, 'month').endOf('month')],
  16: (now) => [now.startOf('year'), now],
}

/** Begins before the first incident. */
const EVER = dayjs(0)

function spanOf(values: Record<string, unknown>, now: dayjs.Dayjs): Span | undefined {
  const from = readMoment(String(values.by_custom_date_from ?? ''))
  const to = readMoment(String(values.by_custom_date_to ?? ''))
  // One day alone leaves the other end open.
  if (from || to) return [from ?? EVER, to ?? now]
  return periods[String(values.by_date_range)]?.(now)
}

/** The choices of the filter of incidents as one of a grid, for lists and maps that take conditions. */
export function filterModel(values: Record<string, unknown>, now = new Date()): FilterModel {
  const sets = Object.entries(members).flatMap(([member, name]): [string, ColumnFilter][] => {
    const ids = [values[name] || []].flat()
    return ids.length ? [[member, { values: ids.map((id) => `val:${id}`), filterType: 'set' }]] : []
  })
  const [dateFrom, dateTo] = spanOf(values, dayjs(now))?.map((day) => day.format('YYYY-MM-DD HH:mm')) ?? []
  return {
    ...Object.fromEntries(sets),
    ...(dateFrom && { date: { type: 'inRange', dateFrom, dateTo, filterType: 'date' } }),
  }
}
