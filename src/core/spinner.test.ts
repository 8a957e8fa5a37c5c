/*
 * Follows a forty-second work, whose last ten seconds are a nested step, through the texts shown
 * at 0, 20, 30 and 40 seconds.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { spinner } from './spinner'

afterEach(() => vi.useRealTimers())

test('slow work holds the page for twenty seconds, and its next steps no more', async () => {
  vi.useFakeTimers()
  const shown = () => [spinner.text, spinner.lateText]
  const wait = (seconds: number) => new Promise((done) => setTimeout(done, seconds * 1000))
  const whole = spinner.during(async () => {
    await wait(30)
    await spinner.during(() => wait(10), 'Sending')
  }, 'Saving')
  expect(shown()).toEqual(['Saving', ''])
  await vi.advanceTimersByTimeAsync(20_000)
  expect(shown()).toEqual(['', 'Saving'])
  await vi.advanceTimersByTimeAsync(10_000)
  // The step starts late because the outer work already is, and the newest late text wins.
  expect(shown()).toEqual(['', 'Sending'])
  await vi.advanceTimersByTimeAsync(10_000)
  await whole
  expect([spinner.visible, ...shown()]).toEqual([false, '', ''])
})
