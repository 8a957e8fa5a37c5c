/*
 * Takes the check of the server through one long story on a faked clock, with `fetch` replaced.
 * The steps build on each other: each starts from the network state, the loop and the time that
 * the one before it left.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { keys } from './keys'
import { hostReachable, network, noteAnswer } from './network'

const sent = vi.spyOn(globalThis, 'fetch')
const answer = (answers: boolean) =>
  sent.mockImplementation(() => (answers ? Promise.resolve(new Response()) : Promise.reject(new TypeError())))

afterEach(() => vi.useRealTimers())

test('whoever is at work is asked for again until the server answers, by one loop however often it is checked', async () => {
  vi.useFakeTimers()
  keys.set('loginUsername', 'ravi')
  keys.set('token', 'Bearer x')
  answer(false)
  await hostReachable()
  // Pauses double from 250 ms and are at their longest, 10 s, after 15.75 s; from then on the
  // requests come evenly.
  await vi.advanceTimersByTimeAsync(120_000)
  const before = sent.mock.calls.length
  for (let minute = 0; minute < 10; minute++) {
    await hostReachable()
    await vi.advanceTimersByTimeAsync(60_000)
  }
  // Ten checks of others, and one each ten seconds.
  expect(sent.mock.calls.length - before).toBe(70)

  // This begins a new turn, so the loop finds that its own is over and stops.
  dispatchEvent(new Event('offline'))
  sent.mockClear()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent).not.toHaveBeenCalled()

  dispatchEvent(new Event('online'))
  // Checks fail at 0, 0.25, 0.75, 1.75 and 3.75 s; the next one, at 7.75 s, gets the answer.
  await vi.advanceTimersByTimeAsync(5000)
  answer(true)
  await vi.advanceTimersByTimeAsync(5000)
  expect(network.online).toBe(true)
  sent.mockClear()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent).not.toHaveBeenCalled()

  // A slow server is there, too, though it was asked again meanwhile.
  sent.mockImplementation(() => new Promise((done) => setTimeout(() => done(new Response()), 12_000)))
  dispatchEvent(new Event('offline'))
  dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(13_000)
  expect(network.online).toBe(true)
  answer(true)
  await vi.advanceTimersByTimeAsync(30_000)

  // An answer to anything else says more than a check that was lost before.
  let lose = () => {}
  sent.mockImplementationOnce(() => new Promise((_, reject) => (lose = () => reject(new TypeError()))))
  const lost = hostReachable()
  // Makes the noted question later than the lost one, whose failure then no longer sets the
  // network offline.
  await vi.advanceTimersByTimeAsync(10)
  noteAnswer(performance.now())
  lose()
  expect(await lost).toBe(true)

  await vi.advanceTimersByTimeAsync(10)
  sent.mockClear()
  // Without a session nothing is repeated, so the failed check stays the only request.
  keys.clear()
  answer(false)
  expect(await hostReachable()).toBe(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent).toHaveBeenCalledTimes(1)
})
