/*
 * Loads incidents in two ways, as a paged list and as a search, after one sign-in that both tests
 * share. The list test goes by how many rows come back for a given limit, while the search test
 * queues its own answers and checks how they are put together.
 */
import { beforeAll, expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { service, signIn } from '../../../../tests/support/service'
import { foundIncidents, listedIncidents } from './incidents'

const source = { url: constanObject.GET_LIST_INCIDENTS, elasticSearchUrl: constanObject.advancedSearch }

beforeAll(() => signIn())

test('the list is loaded page by page until the limit is reached or nothing is left', async () => {
  expect((await listedIncidents(source)).rows).toHaveLength(100)
  // A limit of 150 gives 200 rows: it says when to stop asking for pages, and the last page is
  // kept whole.
  expect((await listedIncidents(source, 150)).rows).toHaveLength(200)
  const { rows: all } = await listedIncidents(source, 1000)
  // Equal sizes mean that no incident came twice.
  expect(new Set(all.map(({ incId }) => incId)).size).toBe(all.length)
  expect(all.length).toBeGreaterThan(500)

  const open = [{ key: 'status', op: 'IN', value: [1] }]
  const { rows: checks, total } = await listedIncidents({ ...source, category: 4 }, 1000, open)
  expect(total).toBe(checks.length)
  expect(new Set(checks.map(({ category, status }) => `${category}, ${status}`))).toEqual(
    new Set(['Checks and patrols, Open']),
  )
})

test('a search goes on where the engine says, and ends on an empty page', async () => {
  const page = (ids: number[], next_page_id: string) => ({
    hits: { total: 2500, hits: ids.map((id) => ({ _source: { id, venueLatitude: 51 } })), next_page_id },
  })
  // The last answer still names a next page, so only its lack of hits can end the search, at 3
  // rows of 2500.
  for (const answer of [page([1, 2], 'b'), page([3], 'c'), page([], 'd')]) {
    service.refuseNext('elasticSearch', 200, answer)
  }
  const { rows, total } = await foundIncidents(source, {}, 1000)
  expect(rows).toMatchObject([{ incId: 1, latitude: 51 }, { incId: 2 }, { incId: 3 }])
  expect(total).toBe(2500)
})
