/*
 * Checks two helpers of the pickers against the test service: the paged search, which has to
 * survive refused requests, and the store of records by id, which must not ask twice.
 */
import { beforeAll, expect, test } from 'vitest'
import type { Id } from '@/core/ids'
import { SearchedOptions } from '@/elements/select/options'
import { venueService } from '@/shared/directory/venues'
import { service, signIn } from '../../../../tests/support/service'
import { KnownRecords } from './records'

beforeAll(() => signIn())

test('after a failure the picker goes on where it was', async () => {
  const venues = new SearchedOptions((text, start, limit, signal) =>
    venueService.search(text, { start, limit, signal }),
  )
  await venues.more()
  service.refuseNext('v2/venue', 500)
  await venues.more()
  expect(venues).toMatchObject({ state: 'failed', failure: 'The service could not do this.' })
  expect(venues.rows).toHaveLength(50)
  await venues.more()
  // A retry that fetched the first page again would leave only 50 different ids, and one that
  // skipped a page would be caught only by its rows.
  expect(new Set(venues.rows.map(({ id }) => id)).size).toBe(Math.min(100, venues.total!))

  service.refuseNext('v2/venue', 500)
  await venues.search('quayside')
  // A failed new search keeps no rows of the old text, and `more()` then repeats the new one.
  expect(venues).toMatchObject({ state: 'failed', rows: [] })
  await venues.more()
  expect(venues.rows.map(({ name }) => name)).toEqual(['Quayside Car Park'])
})

test('ids of a form get their records, each asked for once', async () => {
  const asked: unknown[] = []
  const fetch = (ids: Id[]) => {
    asked.push(ids)
    return venueService.getVenuesById(ids)
  }
  const venues = new KnownRecords(fetch, ({ id }) => id)
  await venues.learn([1, '2'])
  await venues.learn(['1', 2, 3])
  // Ids are compared as texts: '1' and 2 are known from 1 and '2', which leaves only 3 to fetch.
  expect(asked).toEqual([[1, '2'], [3]])
  expect(venues.get(2)?.name).toBe((await venueService.getVenuesById([2]))[0].name)
})
