import { afterEach, expect, test, vi } from 'vitest'
import { Turns } from './turns'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** The locks of a browser with one name. */
function oneLock() {
  let lose = () => {}
  let turn: Promise<unknown> = Promise.resolve()
  const taken = () => new DOMException('Taken', 'AbortError')
  const request = (_: string, { steal, signal }: LockOptions, work: () => Promise<unknown>) => {
    // Rejects the holder's request, but its work runs on, as nothing can stop that.
    if (steal) lose()
    const begun = (steal ? Promise.resolve() : turn).then(() => {
      signal?.throwIfAborted()
      return Promise.race([work(), new Promise((_, reject) => (lose = () => reject(taken())))])
    })
    // A failed or stolen turn must not keep the next from starting.
    turn = begun.catch(() => {})
    return Promise.race([
      begun,
      new Promise((_, reject) => signal?.addEventListener('abort', () => reject(taken()))),
    ])
  }
  vi.stubGlobal('navigator', { locks: { request } })
  return request
}

test('a page that is frozen loses its turn after a minute, and one that is at work keeps it', async () => {
  const request = oneLock()
  // Timeouts stay real, or the short wait in `minutes` would never end.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const minutes = async (count: number) => {
    for (let step = 0; step < count * 6; step++) {
      await vi.advanceTimersByTimeAsync(10_000)
      // Pages hear each other a moment later.
      await new Promise((heard) => setTimeout(heard, 5))
    }
  }
  let end = (_: string) => {}
  const slow = new Turns('send', () => new Promise<string>((done) => (end = done)))
  const quick = new Turns('send', async () => 'quick')
  const sending = slow.run()
  const waiting = quick.run()
  await minutes(3)
  end('slow')
  expect(await Promise.all([sending, waiting])).toEqual(['slow', 'quick'])

  // Nobody answers for this one.
  const frozen = request('send', {}, () => new Promise(() => {})).catch((failure: Error) => failure.name)
  const next = quick.run()
  // Nine ticks of 10 seconds: six questions go unanswered, and the seventh tick takes the turn.
  await minutes(1.5)
  expect([await next, await frozen]).toEqual(['quick', 'AbortError'])
})

test('a page that wakes takes another turn, and reports no failure', async () => {
  const request = oneLock()
  const ends: ((done: string) => void)[] = []
  const turns = new Turns('send', () => new Promise<string>((done) => ends.push(done)))
  const sending = turns.run()
  await expect.poll(() => ends.length).toBe(1)
  await request('send', { steal: true }, async () => {})
  // The robbed run waits for its own work to end before it asks again.
  ends[0]('first')
  await expect.poll(() => ends.length).toBe(2)
  ends[1]('second')
  expect(await sending).toBe('second')
})
