/*
 * Checks how the two incident loaders page: the list counts on by offset, while the search follows
 * the `next_page_id` of each answer. Both need the sign-in that runs before the tests.
 */
import { beforeAll, expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { service, signIn } from '../../../tests/support/service'
import { foundIncidents, listedIncidents } from './incidents'

const source = { url: constanObject.GET_LIST_INCIDENTS, elasticSearchUrl: constanObject.advancedSearch }

beforeAll(() => signIn())

test('the list is loaded page by page until the limit is reached or nothing is left', async () => {
  expect(await listedIncidents(source)).toHaveLength(100)
  // The limit is compared only between pages of 100: after 100 rows a second page is fetched, and
  // all 200 are kept.
  expect(await listedIncidents(source, 150)).toHaveLength(200)
  const all = await listedIncidents(source, 1000)
  expect(new Set(all.map(({ incId }) => incId)).size).toBe(all.length)
  expect(all.length).toBeGreaterThan(500)

  const checks = await listedIncidents({ ...source, category: 4 }, 1000)
  expect(new Set(checks.map(({ category }) => category))).toEqual(new Set(['Checks and patrols']))
})

test('a search goes on where the engine says, and ends on an empty page', async () => {
  const page = (ids: number[], next_page_id: string) => ({
    hits: { total: 2500, hits: ids.map((id) => ({ _source: { id, venueLatitude: 51 } })), next_page_id },
  })
  // Queues one answer for each request. The last has no hits, so the loop ends there although it
  // names a further page, 'd'.
  for (const answer of [page([1, 2], 'b'), page([3], 'c'), page([], 'd')]) {
    service.refuseNext('elasticSearch', 200, answer)
  }
  const { rows, total } = await foundIncidents(source, {}, 1000)
  expect(rows).toMatchObject([{ incId: 1, latitude: 51 }, { incId: 2 }, { incId: 3 }])
  expect(total).toBe(2500)
})
