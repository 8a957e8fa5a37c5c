import type { IncidentLocation } from '@/elements/map/counties'
import { convertToHVL } from '@/shared/conditions/filters'
import { fetchRestBlock, mapSearchHits, postSearchQuery, type SearchQuery } from '@/shared/rows/requests'
import type { IncidentSource } from '@/shared/rows/source'

const PAGE = 100

/** The newest incidents of the list, page by page for as long as there are fewer than the limit. */
export async function listedIncidents(
  { url, category }: IncidentSource,
  limit = 0,
  signal?: AbortSignal,
): Promise<IncidentLocation[]> {
  const conditions = category ? convertToHVL({ category: { values: [`val:${category}`] } }) : []
  const rows: IncidentLocation[] = []
  let more
  do {
    const block = { start: rows.length, limit: PAGE, conditions, signal }
    const { data, nextPage } = await fetchRestBlock<IncidentLocation>(url, block)
    rows.push(...data)
    more = data.length > 0 && nextPage
  } while (more && rows.length < limit)
  return rows
}

/** What a query of the search engine finds, in the same way, with the number of all that it would find. */
export async function foundIncidents(
  { elasticSearchUrl }: IncidentSource,
  query: SearchQuery = {},
  limit = 0,
  signal?: AbortSignal,
): Promise<{ rows: IncidentLocation[]; total: number }> {
  const rows: IncidentLocation[] = []
  let total = 0
  let page: string | number | undefined
  do {
    const answer = await postSearchQuery(elasticSearchUrl, query, { page, count: PAGE }, signal)
    const found = mapSearchHits(answer)
    rows.push(...found.data)
    total = found.totalRowCount
    page = (found.data.length && answer.hits?.next_page_id) || undefined
  } while (page && rows.length < limit)
  return { rows, total }
}
