import type { Id } from '@/core/ids'
import type { RowPage } from '@/core/loaded'
import type { Sort } from '@/elements/grid/column'
import type { HVLCondition, HVLConditionList } from '@/shared/search/conditions/conditions'
import { convertToHVL, type FilterModel } from '@/shared/search/conditions/filters'
import { fitting } from '@/shared/search/conditions/fitting'
import { findPage } from '@/shared/search/engine/find'
import { gridRow, withinCategory, type FoundIncident } from '@/shared/search/engine/incidents'
import type { SearchQuery } from '@/shared/search/engine/query'
import { fetchRestBlock } from './requests'

/** Where a list's rows come from, whatever shows them. The page has a `total` once the end of the list is known. */
export type RowSource<Row> = (
  start: number,
  limit: number,
  filter?: FilterModel,
  sort?: readonly Sort[],
  signal?: AbortSignal,
  /** When the list was begun of which these rows are a part. */
  began?: Date,
) => Promise<RowPage<Row>>

interface RestList {
  url: string
  /** Keeps the list to one category, whatever else is filtered. */
  category?: Id
  /** The service's name for a column where it filters by another field than it shows. */
  filteredBy?: Record<string, string>
  /** The field that tells its rows apart. */
  key?: string
  /** The service always says how long the list is. Without that its end is found by asking for one row more. */
  counted?: boolean
}

/** A list of the server, narrowed by the screen's own filter and conditions beside those of the grid. */
export function restDataSource<Row>(
  { url, category, filteredBy = {}, key, counted }: RestList,
  external: FilterModel = {},
  extra: HVLCondition | HVLConditionList = [],
): RowSource<Row> {
  const fixed = category ? { ...external, category: { values: [`val:${category}`] } } : external
  return async (start, limit, filter = {}, sort, signal, began) => {
    const own = Object.fromEntries(
      Object.entries(filter).map(([key, value]) => [filteredBy[key] ?? key, value]),
    )
    const { data, totalRowCount } = await fetchRestBlock<Row>(url, {
      start,
      limit: counted ? limit : limit + 1,
      conditions: convertToHVL(own, fixed, extra, began),
      // The service knows one column only.
      sort: sort?.[0],
      signal,
    })
    const ended = data.length <= limit
    const total = totalRowCount ?? (ended ? start + data.length : undefined)
    return { rows: data.slice(0, limit), total, key }
  }
}

/** Where a screen's incidents come from. */
export interface IncidentSource {
  /** The list of incidents. */
  url: string
  /** The search engine. */
  elasticSearchUrl: string
  /** Only the incidents of this category. */
  category?: Id
}

/** The incidents that a query of the search engine finds; the engine neither filters nor sorts them further. */
export function elasticDataSource(
  { elasticSearchUrl, category }: Omit<IncidentSource, 'url'>,
  query: SearchQuery,
): RowSource<ReturnType<typeof gridRow>> {
  const search = withinCategory(query, category)
  /** As many rows as the engine gives at once, when it has shown that. */
  let most = Infinity
  const load: RowSource<ReturnType<typeof gridRow>> = async (start, limit, filter, sort, signal) => {
    // The engine knows only whole pages: they are made as large as it takes for one to have all these rows.
    let count = Math.min(limit, most)
    while (count < most && (start % count) + limit > count) count++
    const at = { page: Math.floor(start / count) + 1 }
    const { rows, next, total } = await findPage<FoundIncident>(elasticSearchUrl, search, at, {
      count,
      signal,
    })
    if (next && rows.length && rows.length < count) {
      most = rows.length
      return load(start, limit, filter, sort, signal)
    }
    const first = start % count
    return { rows: rows.slice(first, first + limit).map(gridRow), total, key: 'incId' }
  }
  return load
}

/** Rows that are all there already. */
export function memorySource<Row extends object>(
  all: () => readonly Row[] | Promise<readonly Row[]>,
): RowSource<Row> {
  return async (start, limit, filter, sort) => {
    const rows = await all()
    const ids = new Set(rows.map((row) => (row as { id?: unknown }).id))
    const key = ids.size === rows.length && !ids.has(undefined) ? 'id' : undefined
    const found = rows.filter(fitting(convertToHVL(filter)))
    found.sort((a, b) => {
      const orders = sort?.map(({ colId, sort }) => compared(a, b, colId) * (sort === 'desc' ? -1 : 1))
      return orders?.find(Boolean) ?? 0
    })
    return { rows: found.slice(start, start + limit), total: found.length, key }
  }
}

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })

function compared(a: object, b: object, field: string): number {
  const text = (row: object) => String((row as Record<string, unknown>)[field] ?? '')
  return collator.compare(text(a), text(b))
}
