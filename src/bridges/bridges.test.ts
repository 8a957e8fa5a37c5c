/*
 * Checks how a conference's duration reads in different time zones, and how its length is counted
 * in minutes.
 */
import { afterEach, expect, test } from 'vitest'
import { lengthOf } from './booking'
import { duration } from './register'

const { TZ } = process.env
afterEach(() => void (process.env.TZ = TZ))

test.each([
  ['Europe/London', '4 Jul 2040, 22:30 to 5 Jul 2040, 00:15'],
  ['America/New_York', '4 Jul 2040, 17:30 to 19:15'],
])('in %s people read of a conference %s', (zone, told) => {
  process.env.TZ = zone
  // The server's times are London ones: in New York, five hours behind, both fall on 4 July, so
  // the day isn't repeated.
  expect(duration({ date: '04-07-2040 22:30', date_end: '05-07-2040 00:15' })).toBe(told)
})

test.each([
  ['2030-12-31T23:45', '2031-01-01T00:15', 30],
  ['T23:45', '2031-01-01T00:15', undefined],
  ['2030-12-31T23:45', '2031-01-01T', undefined],
  ['2030-12-31T23:45', '2030-12-31T23:15', undefined],
])('from %s to %s it takes %s minutes', (start, end, minutes) => {
  expect(lengthOf({ start, end })).toBe(minutes)
})
