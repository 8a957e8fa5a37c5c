/*
 * Checks the paging of lists against arrays in memory: each loader slices its array by `start`, so
 * a test can imitate a changing list by replacing the array between two calls. The later cases
 * also cover reading links as page queries and reading on with a key.
 */
import { expect, test } from 'vitest'
import { PagedRows, pageFrom, pageOf } from './pages'

interface Row {
  id: number
  name?: string
}

/**
 * The index becomes the id, so the first page of three holds ids 0 to 2, one of them without a
 * name, and the second holds 3 and 4.
 */
const names = ['Cora', 'Ben', undefined, 'Dan', 'Ada']
const rows: Row[] = names.map((name, id) => ({ id, name }))

async function open() {
  const pages = new PagedRows(async (_asked: string, { start = 0 }) =>
    pageFrom({ rows: rows.slice(Number(start), Number(start) + 3), total: 5 }, Number(start), 3),
  )
  await pages.ask('all')
  return pages
}
const shown = ({ value }: PagedRows<Row, string>) => value?.map(({ name }) => name)

test('a list that is renewed before it knows what to ask for waits for that', async () => {
  const pages = new PagedRows(async (asked: string[]) => ({ rows: [...asked] }))
  // Nothing has been asked yet, so this loads nothing and the state stays as the constructor set
  // it.
  await pages.refresh()
  expect(pages.state).toBe('loading')
  await pages.ask(['Ada'])
  expect([pages.state, pages.value]).toEqual(['there', ['Ada']])
})

test('whoever comes back to a page that is gone by now sees the first', async () => {
  let all = [1, 2, 3, 4]
  const pages = new PagedRows(async (_asked: string, { start = 0 }) =>
    pageFrom({ rows: all.slice(Number(start), Number(start) + 3), total: all.length }, Number(start), 3),
  )
  await pages.ask('all')
  await pages.next()
  // The second page starts at 3, where three rows leave nothing. The empty result makes `refresh`
  // turn to the first page.
  all = [1, 2, 3]
  await pages.refresh()
  expect([pages.value, pages.shown.page]).toEqual([[1, 2, 3], 1])
})

test('a page is sorted where it is shown, and so is the next one', async () => {
  const pages = await open()
  const byName = { name: 'name', sorts: ['name'] }
  pages.sortBy(byName)
  expect(shown(pages)).toEqual([undefined, 'Ben', 'Cora'])
  // The same column again turns the order round, which puts the absent name, counted as lowest, at
  // the end.
  pages.sortBy(byName)
  expect(shown(pages)).toEqual(['Cora', 'Ben', undefined])
  await pages.next()
  // The descending order carries over to the new page. As 3 + 3 is not below 5, no page follows.
  expect([shown(pages), pages.shown.next, pages.shown.page]).toEqual([['Dan', 'Ada'], undefined, 2])
})

test('a record changes and goes without loading the list', async () => {
  const pages = await open()
  pages.replace(({ id }) => id === 1, { name: 'Eve' })
  pages.remove(({ id }) => id === 0)
  expect(shown(pages)).toEqual(['Eve', undefined])
})

test('pages are named by the query of the links to them, wherever these lead', () => {
  const link = 'http://elsewhere.example/list?page=4&by=name'
  // Without `current_page` the number comes from the query asked with, hence 3. Values read from a
  // link stay strings, hence '4'.
  const page = pageOf({ data: null, next_page_url: link, prev_page_url: null, last_page: 9 }, { page: 3 })
  expect(page).toMatchObject({ rows: [], next: { page: '4', by: 'name' }, page: 3, pages: 9 })
  expect(page.previous).toBeUndefined()
})

// Ids 1 to 5 are read before the change. When two go, the first page is now 3 to 7 and the second
// 8 to 12, so 6 and 7 are fetched from the first. When two come, the second page is 4 to 8, and 4
// and 5 are dropped as known.
test.each<[string, change: (ids: number[]) => number[], next: number[]]>([
  ['nothing changes', (ids) => ids, [6, 7, 8, 9, 10]],
  ['two go', (ids) => ids.slice(2), [6, 7, 8, 9, 10, 11, 12]],
  ['all go that were read', (ids) => ids.slice(5), [6, 7, 8, 9, 10, 11, 12, 13, 14, 15]],
  ['two come', (ids) => [-1, -2, ...ids], [6, 7, 8]],
  ['as many come behind as go', (ids) => [...ids.slice(1), 21], [6, 7, 8, 9, 10, 11]],
])('whoever reads on while %s misses nothing and reads nothing twice', async (_, change, next) => {
  let ids = Array.from({ length: 20 }, (_, index) => index + 1)
  // The key `id` makes `next` load the page before again; without it, the case where two go would
  // skip 6 and 7.
  const pages = new PagedRows<Row>(async (_asked, { start = 0 }) => {
    const found = ids.slice(Number(start), Number(start) + 5).map((id) => ({ id }))
    return pageFrom({ rows: found, total: ids.length }, Number(start), 5)
  }, 'id')
  await pages.ask()
  ids = change(ids)
  await pages.next()
  expect(pages.value!.map(({ id }) => id)).toEqual(next)
})
