import { address } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { hvlParameter, type HVLConditionList } from '@/shared/search/conditions/conditions'

interface RestAnswer<Row> {
  data: Row[]
  /** Rows in the whole list, where the service counts them. */
  totalRowCount?: number
  /** Set by the incident list while more rows follow. */
  nextPage?: unknown
}

interface Block {
  start: number
  limit: number
  conditions?: HVLConditionList
  sort?: object
  signal?: AbortSignal
}

/** Some rows of a list of the server, with the whole answer. */
export async function fetchRestBlock<Row>(
  url: string,
  { start, limit, conditions, sort, signal }: Block,
): Promise<RestAnswer<Row>> {
  const query = { start, limit, hvl: hvlParameter(conditions), sort: sort && JSON.stringify(sort) }
  const answer = await fetchJson<RestAnswer<Row>>(address(url, query), signal)
  if (!Array.isArray(answer?.data)) throw new Error('The server sent no list.')
  return answer
}

export function fetchJson<Answer>(url: string, signal?: AbortSignal): Promise<Answer> {
  return webRequestObject.postRequestJSON<Answer>('GET', url, undefined, undefined, { signal })
}

interface Named {
  name: string
  id: unknown
}

/** A list that names its next page in each answer, as one. All entries named "Restricted" become one with all ids. */
export async function fetchAllPages<Row extends Named>(url: string, signal?: AbortSignal): Promise<Row[]> {
  const rows: Row[] = []
  for (let next: string | undefined = url; next;) {
    const page: { data: Row[]; next_page_url?: string } = await fetchJson(next, signal)
    rows.push(...page.data)
    next = page.data.length && page.next_page_url ? atServer(page.next_page_url) : undefined
  }
  const restricted = rows.filter(({ name }) => name === 'Restricted')
  if (!restricted.length) return rows
  const merged = { name: 'Restricted', id: restricted.map(({ id }) => id) } as Row
  return [...rows.filter(({ name }) => name !== 'Restricted'), merged]
}

/** The session goes to our own server alone, however it spells its address. */
function atServer(url: string): string {
  const { pathname, search } = new URL(url, APP_CONFIG.apiURL)
  return new URL(pathname + search, APP_CONFIG.apiURL).href
}

/** A query of the search engine as the search screens make it. */
export interface SearchQuery {
  query?: {
    constant_score?: {
      filter?: { bool?: { must?: { bool?: Record<'should' | 'must' | 'must_not', SearchClause[]> } } }
    }
  }
}

export type SearchClause = Record<string, object>

export interface SearchAnswer {
  hits?: {
    total: number
    hits: { _source: Record<string, unknown> }[]
    next_page_id?: string | number | null
  }
}

/** One page of what the search engine finds; the first one when no page is named. */
export function postSearchQuery(
  url: string,
  data: SearchQuery,
  { page, count }: { page?: string | number; count: number },
  signal?: AbortSignal,
): Promise<SearchAnswer> {
  return webRequestObject.postRequestJSON<SearchAnswer>('POST', url, { data, page, count }, undefined, {
    signal,
  })
}

const fields = {
  date: 'incidentDate',
  reference: 'incidentReference',
  category: 'incidentCategory',
  outcome: 'incidentOutcome',
  type: 'incidentType',
  reportedBy: 'incidentReporter',
  status: 'incidentStatus',
  priority: 'incidentPriority',
  score: 'incidentScore',
  incId: 'id',
  venues: 'siteName',
  severity: 'incidentSeverity',
  organisation: 'organisationName',
  productTotalValue: 'totalProductStockValue',
  productDamagedValue: 'productsDamagedValue',
  productRecoveredValue: 'productsRecoveredValue',
  custom_questions: 'customQuestionIncluded',
} as const

export type IncidentGridRow = Record<keyof typeof fields | 'latitude' | 'longitude', unknown> & {
  productLocation: string[]
}

/** The search engine names an incident's fields in its own way; grids and maps know only the list's. */
export function mapSearchHits({ hits }: SearchAnswer): { data: IncidentGridRow[]; totalRowCount: number } {
  const data = hits?.hits.map(({ _source: found }) => {
    const products = (found.products ?? []) as { location?: { name: string } }[]
    return {
      ...Object.fromEntries(Object.entries(fields).map(([field, source]) => [field, found[source]])),
      latitude: found.incidentLatitude || found.venueLatitude,
      longitude: found.incidentLongitude || found.venueLongitude,
      productLocation: products.flatMap(({ location }) => (location ? [location.name] : [])),
    } as IncidentGridRow
  })
  return { data: data ?? [], totalRowCount: hits?.total ?? 0 }
}
