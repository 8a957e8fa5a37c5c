/*
 * Lets `JoinedRows` read from a pretended service whose list changes between reads, and compares
 * the ids and totals that come back. `changing` answers by place from `service.ids`; a test reads
 * one part, puts another array there and reads on, so the reader has to find its rows again by id.
 * The last two tests look at the number of requests and at one that gets no answer.
 */
import { expect, test, vi } from 'vitest'
import { JoinedRows } from './joined'
import { PATIENCE } from './patience'

const { signal } = new AbortController()
const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, one) => from + one)

/** A list that a service has, of which it gives at most so many rows at once. */
function changing(ids: number[], most = Infinity, counted = true) {
  const service = { ids, asked: 0 }
  const list = new JoinedRows<{ id: number }>(async (start, limit) => {
    service.asked++
    const rows = service.ids.slice(start, start + Math.min(limit, most)).map((id) => ({ id }))
    return { rows, total: counted ? service.ids.length : undefined, key: 'id' }
  })
  const read = async (start: number) => {
    const { rows, total } = await list.read(start, 50, signal)
    return { ids: rows.map(({ id }) => id), total }
  }
  // The loader reads from this same object, so `ids` that a test sets count from the next request
  // on.
  return Object.assign(service, { read })
}

const without =
  (...gone: number[]) =>
  (ids: number[]) =>
    ids.filter((id) => !gone.includes(id))

// Totals are as if nothing had changed in front. Where all but a few close, 48 of the 50 rows seen
// are gone, and 52 too: the service counts 151, and 151 + 48 gives 199. The 80 that moves up
// stands in front afterwards, so neither the part nor the total has it.
test.each<[string, change: (ids: number[]) => number[], behind: number[], total: number]>([
  ['nothing changes', (ids) => ids, numbers(51, 100), 200],
  ['four close', without(3, 4, 5, 6), numbers(51, 100), 200],
  ['the last ones seen close', without(...numbers(41, 50)), numbers(51, 100), 200],
  ['all but a few close', without(...numbers(3, 50), 52), [51, ...numbers(53, 101)], 199],
  ['all that were seen close', without(...numbers(1, 50)), numbers(51, 100), 200],
  ['four come', (ids) => [-1, -2, -3, -4, ...ids], numbers(51, 100), 200],
  ['forty come', (ids) => [...numbers(1000, 1039), ...ids], numbers(51, 100), 200],
  ['as many come as go', (ids) => [-1, ...without(7)(ids)], numbers(51, 100), 200],
  [
    'one moves down',
    (ids) => [...without(50)(ids).slice(0, 55), 50, ...ids.slice(56)],
    numbers(51, 100),
    200,
  ],
  ['one moves up', (ids) => [80, ...without(80)(ids)], [...numbers(51, 79), ...numbers(81, 101)], 199],
])('whoever reads on while %s misses nothing and reads nothing twice', async (_, change, behind, total) => {
  const service = changing(numbers(1, 200))
  await service.read(0)
  service.ids = change(service.ids)
  expect(await service.read(50)).toEqual({ ids: behind, total })
})

// Here 101 to 150 are known first, and the part must end right in front of 101. After a hundred
// came, that takes requests from 50, 100 and 150. With only 30 left in front, the part begins at
// the top and 101 to 120 fill it up.
test.each<[string, change: (ids: number[]) => number[], inFront: number[]]>([
  ['nothing changes', (ids) => ids, numbers(51, 100)],
  ['four close', without(3, 4, 5, 6), numbers(51, 100)],
  ['four come', (ids) => [-1, -2, -3, -4, ...ids], numbers(51, 100)],
  ['a hundred come', (ids) => [...numbers(1000, 1099), ...ids], numbers(51, 100)],
  ['fewer are left in front', without(...numbers(1, 70)), numbers(71, 120)],
  ['all behind close', without(...numbers(101, 150)), numbers(51, 100)],
])('whoever reads upwards while %s finds what stood in front', async (_, change, inFront) => {
  const service = changing(numbers(1, 200))
  await service.read(100)
  service.ids = change(service.ids)
  expect((await service.read(50)).ids).toEqual(inFront)
})

// Two or three rows are fewer than the overlap of five, so an answer may hold known rows alone,
// and reading must still get on.
test.each([
  [2, true],
  [3, true],
  [60, true],
  [Infinity, true],
  [Infinity, false],
])('a list is read whole from a service that gives %i at once (and counts: %s)', async (most, counted) => {
  const service = changing(numbers(1, 130), most, counted)
  const read: number[] = []
  for (let part; (part = await service.read(read.length)).ids.length;) {
    read.push(...part.ids)
    // Every time the first two go, and one comes in their place.
    service.ids = [-read.length, ...service.ids.slice(2)]
  }
  // Newcomers have negative ids and may turn up; the first 130 must come once each, in order.
  expect(read.filter((id) => id > 0)).toEqual(numbers(1, 130))
})

test('a list that stays as it is costs one request for each part', async () => {
  const service = changing(numbers(1, 200))
  for (const start of [0, 50, 100, 150]) await service.read(start)
  expect(service.asked).toBe(4)
})

test('one part that never comes holds up others only for a while', async () => {
  vi.useFakeTimers()
  const list = new JoinedRows<number>((start) =>
    start ? Promise.resolve({ rows: [start] }) : new Promise(() => {}),
  )
  void list.read(0, 50, signal)
  const later = list.read(200, 50, signal)
  // Until then the second read waits for the first.
  await vi.advanceTimersByTimeAsync(PATIENCE)
  expect((await later).rows).toEqual([200])
  vi.useRealTimers()
})
