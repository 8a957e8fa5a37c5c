import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import type { ListPage, PageQuery } from '@/shared/records/pages'
import type { SearchQuery } from './query'

interface SearchAnswer<Found> {
  hits?: {
    total?: number
    hits?: { _source: Found }[] | null
    current_page?: number
    last_page?: number
    prev_page_id?: Id | null
    next_page_id?: Id | null
  }
}

interface FindOptions {
  /** How many rows a page has, for lists that decide that themselves; these ask with a document, others with a form. */
  count?: number
  signal?: AbortSignal
}

/** A page of what a query finds, by the names that the search engine has for the fields. */
export async function findPage<Found>(
  url: string,
  data: SearchQuery,
  at: PageQuery = {},
  { count, signal }: FindOptions = {},
): Promise<ListPage<Found> & { total: number }> {
  const { hits = {} } = count
    ? await webRequestObject.postRequestJSON<SearchAnswer<Found>>(
        'POST',
        url,
        { data, ...at, count },
        undefined,
        { signal },
      )
    : await webRequestObject.postRequest<SearchAnswer<Found>>(
        'POST',
        url,
        { data, ...at },
        'advancedSearch',
        { signal },
      )
  const named = (page: Id | null | undefined) => (page == null ? undefined : { page })
  return {
    rows: listOf(hits.hits).map(({ _source }) => _source),
    next: named(hits.next_page_id),
    previous: named(hits.prev_page_id),
    page: Number(hits.current_page ?? at.page ?? 1),
    pages: hits.last_page,
    total: hits.total ?? 0,
  }
}
