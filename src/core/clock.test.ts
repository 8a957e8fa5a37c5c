/*
 * Checks how the app finds the right time on a device whose clock is a day off, first after a
 * start without a network, then when somebody corrects the clock while the page is open.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { compareClocks, isClockWrong, present, recallClock } from './clock'
import { keys } from './keys'

afterEach(() => {
  vi.useRealTimers()
  keys.clear()
})

const answered = '2027-01-02T08:00:00.000Z'

it.each([
  ['a day behind, counts on from the last answer', '2027-01-01T08:00:00Z', '2027-01-01T10:00:00Z', 24],
  ['that was put right since, counts', '2027-01-01T08:00:00Z', '2027-01-02T10:00:00Z', 0],
  ['that was right, counts', '2027-01-02T08:00:00Z', '2027-01-02T10:00:00Z', 0],
  [
    'a day ahead can’t be told from one that was put right',
    '2027-01-03T08:00:00Z',
    '2027-01-03T10:00:00Z',
    0,
  ],
])('without a network, a clock %s', (_what, before, now, ahead) => {
  // Only `Date` is faked: `performance.now()` runs on, so a new system time looks like a clock
  // that somebody set.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(before) })
  compareClocks(new Date(answered).toUTCString())
  expect(present().toISOString()).toBe(answered)
  vi.setSystemTime(now)
  recallClock()
  expect([present().getTime() - Date.now(), isClockWrong()]).toEqual([ahead * 3_600_000, ahead > 0])
})

it.each([
  ['behind', '2027-01-01T08:00:00Z'],
  ['ahead', '2027-01-03T08:00:00Z'],
])('whoever puts a clock right that is a day %s has the right time at once', (_what, wrong) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(wrong) })
  // Makes the module note the wrong clock as its starting point, against which the later jump is
  // measured.
  dispatchEvent(new Event('blur'))
  compareClocks(new Date(answered).toUTCString())
  expect(isClockWrong()).toBe(true)
  // A jump of 1441 or -1439 minutes is within two of the known 1440 or -1440, so it counts as the
  // correction.
  vi.setSystemTime('2027-01-02T08:01:00Z')
  dispatchEvent(new Event('focus'))
  expect([isClockWrong(), present().toISOString()]).toEqual([false, '2027-01-02T08:01:00.000Z'])
})
