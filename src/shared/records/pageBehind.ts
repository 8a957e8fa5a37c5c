import { seamIn } from '@/core/joined'
import type { ListPage, PageQuery } from './pages'

/** Where somebody reads on: behind a page that was read, at the next one, with the ids of all rows so far. */
export interface ReadOn {
  from: PageQuery
  known: ReadonlySet<unknown>
}

/**
 * The next page of a list that may have changed since the last one was read: with the rows that have moved to the pages
 * before it meanwhile, and without those that were read already.
 */
export async function pageBehind<Row>(
  { from, known }: ReadOn,
  next: PageQuery,
  key: keyof Row,
  load: (at: PageQuery) => Promise<ListPage<Row>>,
): Promise<ListPage<Row>> {
  let [before, page] = await Promise.all([load(from), load(next)])
  const isKnown = (row: Row) => known.has(row[key])
  const moved: Row[] = []
  for (;;) {
    const { seam, joins } = seamIn(before.rows.map(isKnown))
    moved.unshift(...before.rows.slice(seam))
    if (joins || !before.previous) break
    before = await load(before.previous)
  }
  // So many may have come in front that the page has nothing new.
  while (page.next && page.rows.every(isKnown)) page = await load(page.next)
  const rows = new Map([...moved, ...page.rows].map((row) => [row[key], row]))
  return { ...page, rows: [...rows.values()].filter((row) => !isKnown(row)) }
}
