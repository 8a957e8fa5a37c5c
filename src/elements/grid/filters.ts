import { friendlyTime } from '@/core/dates'
import type { Id } from '@/core/ids'

export type FilterKind = 'text' | 'number' | 'date' | 'set'

/** What somebody filters a column by. */
export interface GridFilter {
  filterType: FilterKind
  /** How it compares. */
  type?: string
  filter?: string | number | null
  filterTo?: number | null
  /** Both days of a range, such as "2027-01-31". */
  dateFrom?: string
  dateTo?: string
  /** The chosen entries of a set filter, packed. */
  values?: string[]
}

/** By the field of the column. */
export type GridFilters = Record<string, GridFilter>

export interface Choice {
  label: string
  /** Several where entries of one name were merged. */
  id: Id | Id[]
  /** Tells it from others of its name where it is chosen. */
  about?: string
}

/** Chosen entries keep their names, so that a filter can be read without its list. */
export const packed = ({ label, id }: Choice): string => JSON.stringify({ label, id })

export function unpacked(value: string): Choice {
  try {
    const entry: unknown = JSON.parse(value)
    if (typeof entry === 'object' && entry && 'label' in entry) return entry as Choice
  } catch {
    // A plain value stands for itself.
  }
  return { label: value, id: value }
}

/** The comparisons that a filter offers, with the words that choose them and the sign that sums them up. */
export const comparisons: Record<'text' | 'number', { type: string; label: string; sign: string }[]> = {
  text: [
    { type: 'contains', label: 'Contains', sign: '' },
    { type: 'startsWith', label: 'Starts with', sign: 'starts with ' },
    { type: 'endsWith', label: 'Ends with', sign: 'ends with ' },
  ],
  number: [
    { type: 'equals', label: 'Equals', sign: '= ' },
    { type: 'notEqual', label: 'Does not equal', sign: '≠ ' },
    { type: 'lessThan', label: 'Less than', sign: '< ' },
    { type: 'lessThanOrEqual', label: 'At most', sign: '≤ ' },
    { type: 'greaterThan', label: 'Greater than', sign: '> ' },
    { type: 'greaterThanOrEqual', label: 'At least', sign: '≥ ' },
    { type: 'inRange', label: 'Between', sign: '' },
  ],
}

const given = (value: unknown) => value != null && value !== ''

/** Whether a filter holds anything back; one that is only half filled in doesn't yet. */
export function isSet(filter: GridFilter | undefined): filter is GridFilter {
  if (!filter) return false
  const { filterType, type, values, dateFrom, dateTo } = filter
  if (filterType === 'set') return !!values?.length
  if (filterType === 'date') return !!dateFrom && !!dateTo
  return given(filter.filter) && (type !== 'inRange' || given(filter.filterTo))
}

/** The filter in a few words. */
export function filterText(filter: GridFilter): string {
  const { filterType, type, values = [], dateFrom, dateTo } = filter
  if (filterType === 'set') {
    const labels = values.map((value) => unpacked(value).label)
    return labels.length > 3
      ? `${labels.slice(0, 2).join(', ')} and ${labels.length - 2} more`
      : labels.join(', ')
  }
  if (filterType === 'date') {
    return dateFrom === dateTo
      ? friendlyTime(dateFrom)
      : `${friendlyTime(dateFrom)} – ${friendlyTime(dateTo)}`
  }
  const sign = comparisons[filterType].find((one) => one.type === type)?.sign ?? ''
  return `${sign}${filter.filter}${type === 'inRange' ? ` – ${filter.filterTo}` : ''}`
}
