/*
 * Drives poll, Latest and Loaded on fake timers, with promises that are mostly settled by hand, so
 * a test picks when an answer comes and in which order. Each poll runs in an effect scope, because
 * it ties its watcher and its clean-up to the active one. Advancing the clock asynchronously also
 * lets promise callbacks run, and those set the next timer or state.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { network } from './network'
import { Latest } from './latest'
import { Loaded } from './loaded'
import { poll } from './screen'

afterEach(() => void vi.useRealTimers())

test('a view repeats its work while it is seen and online, once at a time, and at once when somebody returns', async () => {
  vi.useFakeTimers()
  const page = Object.assign(new EventTarget(), { hidden: false })
  vi.stubGlobal('document', page)
  const turnTo = async (hidden: boolean) => {
    page.hidden = hidden
    page.dispatchEvent(new Event('visibilitychange'))
    await vi.advanceTimersByTimeAsync(0)
  }
  let runs = 0
  let answer = () => {}
  const scope = effectScope()
  scope.run(() =>
    poll(1000, () => {
      runs++
      // Runs end by failing, so the later counts also prove that a failure still sets the next
      // timer.
      return new Promise((_, fail) => (answer = () => fail(new Error('Nobody answers.'))))
    }),
  )
  await vi.advanceTimersByTimeAsync(5000)
  expect(runs).toBe(1)
  answer()
  await vi.advanceTimersByTimeAsync(1000)
  expect(runs).toBe(2)

  await turnTo(true)
  // This sets a timer, but its run finds the page hidden and sets no other.
  answer()
  await vi.advanceTimersByTimeAsync(5000)
  expect(runs).toBe(2)
  await turnTo(false)
  expect(runs).toBe(3)
  answer()

  // The tests here share this object: left offline, it would keep the next test's poll from
  // running.
  network.online = false
  await vi.advanceTimersByTimeAsync(5000)
  expect(runs).toBe(3)
  network.online = true
  await nextTick()
  expect(runs).toBe(4)
  answer()

  // Comes before the fourth rejection is handled, so wait() then finds the signal aborted.
  scope.stop()
  await vi.advanceTimersByTimeAsync(5000)
  expect(runs).toBe(4)
})

test('work that something newer overtook holds up no later run', async () => {
  vi.useFakeTimers()
  const latest = new Latest()
  let runs = 0
  const scope = effectScope()
  scope.run(() => poll(1000, () => latest.run(async () => void runs++)))
  // The synchronous advance leaves promise callbacks pending, so the first run is still busy when
  // stop() comes.
  vi.advanceTimersByTime(1000)
  latest.stop()
  await vi.advanceTimersByTimeAsync(60_000)
  scope.stop()
  expect(runs).toBeGreaterThan(1)
})

test('what gets no answer offers to try again, and is there all the same once it comes', async () => {
  vi.useFakeTimers()
  const answers: ((value: string) => void)[] = []
  const record = new Loaded(() => new Promise<string>((answer) => answers.push(answer)))
  void record.refresh()
  await vi.advanceTimersByTimeAsync(19_000)
  expect(record.state).toBe('loading')
  // Now at 20,500 ms, past the limit that 19,000 had not reached.
  await vi.advanceTimersByTimeAsync(1500)
  expect([record.state, record.failure]).toEqual(['failed', 'The server has not answered yet.'])
  answers[0]('late')
  await vi.advanceTimersByTimeAsync(0)
  expect([record.state, record.value]).toEqual(['there', 'late'])

  // An earlier answer never replaces that of whoever asked again.
  void record.refresh()
  void record.refresh()
  answers[2]('second')
  answers[1]('first')
  // Long enough that a time limit left over from either call would show as failed.
  await vi.advanceTimersByTimeAsync(30_000)
  expect([record.state, record.value]).toEqual(['there', 'second'])

  // What is late may be brought up to date as well.
  record.value = undefined
  void record.refresh()
  await vi.advanceTimersByTimeAsync(21_000)
  void record.renew()
  await vi.advanceTimersByTimeAsync(0)
  answers[4]('renewed')
  answers[3]('older')
  await vi.advanceTimersByTimeAsync(0)
  expect([record.state, record.value]).toEqual(['there', 'renewed'])
})
