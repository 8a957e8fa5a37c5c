import { JoinedRows } from '@/core/joined'
import type { IncidentLocation } from '@/elements/map/counties'
import type { HVLConditionList } from '@/shared/search/conditions/conditions'
import { convertToHVL } from '@/shared/search/conditions/filters'
import type { PageQuery } from '@/shared/records/pages'
import { findPage } from '@/shared/search/engine/find'
import { gridRow, withinCategory, type FoundIncident } from '@/shared/search/engine/incidents'
import type { SearchQuery } from '@/shared/search/engine/query'
import { fetchRestBlock } from '@/shared/search/rows/requests'
import type { IncidentSource } from '@/shared/search/rows/source'

const PAGE = 100

interface Found {
  rows: IncidentLocation[]
  /** How many there would be without the limit, where the service counts them. */
  total?: number
}

/** The newest incidents of the list that meet the conditions, page by page while there are fewer than the limit. */
export async function listedIncidents(
  { url, category }: IncidentSource,
  limit = 0,
  extra: HVLConditionList = [],
  signal = new AbortController().signal,
): Promise<Found> {
  const conditions = convertToHVL({}, category ? { category: { values: [`val:${category}`] } } : {}, extra)
  let more: unknown
  const list = new JoinedRows<IncidentLocation>(async (start, count) => {
    const block = { start, limit: count, conditions, signal }
    const { data, nextPage, totalRowCount } = await fetchRestBlock<IncidentLocation>(url, block)
    more = nextPage
    return { rows: data, total: totalRowCount, key: 'incId' }
  })
  const rows: IncidentLocation[] = []
  let part
  do {
    part = await list.read(rows.length, PAGE, signal)
    rows.push(...part.rows)
  } while (part.rows.length && more && rows.length < limit)
  return { rows, total: part.total }
}

/** What a query of the search engine finds, in the same way. */
export async function foundIncidents(
  { elasticSearchUrl, category }: IncidentSource,
  query: SearchQuery = {},
  limit = 0,
  signal?: AbortSignal,
): Promise<Found> {
  const search = withinCategory(query, category)
  const rows: IncidentLocation[] = []
  let total = 0
  let at: PageQuery | undefined
  do {
    const found = await findPage<FoundIncident>(elasticSearchUrl, search, at, { count: PAGE, signal })
    rows.push(...found.rows.map(gridRow))
    total = found.total
    at = found.rows.length ? found.next : undefined
  } while (at && rows.length < limit)
  return { rows, total }
}
