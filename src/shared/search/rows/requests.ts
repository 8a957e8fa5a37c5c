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
  /** The fields that are wanted beside the id; all of them without it. */
  include?: string[]
  signal?: AbortSignal
}

/** Some rows of a list of the server, with the whole answer. */
export async function fetchRestBlock<Row>(
  url: string,
  { start, limit, conditions, sort, include, signal }: Block,
): Promise<RestAnswer<Row>> {
  const query = {
    ...{ start, limit, hvl: hvlParameter(conditions) },
    sort: sort && JSON.stringify(sort),
    include: include && JSON.stringify({ include }),
  }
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
