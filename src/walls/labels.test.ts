/*
 * Checks the wording of times on the wall against fixed moments: the label of the last reload and
 * the age of an item.
 */
import { expect, test } from 'vitest'
import { ageOf, reloadLabel } from './labels'

const at = (text: string) => new Date(`2025-${text}`)

// Forty seconds make no whole minute, so the bare time stands. "Yesterday" goes by the calendar:
// 0:30 still counts at 23:50 the next day, over 47 hours later.
test.each([
  ['03-07T15:05:10', '03-07T15:05:50', '7/03/2025 15:05'],
  ['03-07T15:05', '03-07T15:06', '7/03/2025 1 Minutes Ago'],
  ['03-07T15:05', '03-07T16:04', '7/03/2025 59 Minutes Ago'],
  ['03-07T15:05', '03-07T16:05', '7/03/2025 Today At 15:05'],
  ['03-07T00:05', '03-07T23:59', '7/03/2025 Today At 0:05'],
  ['03-07T22:30', '03-08T00:10', '7/03/2025 Yesterday At 22:30'],
  ['03-07T00:30', '03-08T23:50', '7/03/2025 Yesterday At 0:30'],
  ['10-07T15:05', '10-09T00:10', '7/10/2025 15:05'],
])('a wall that was reloaded at %s says at %s: %s', (reloaded, now, label) => {
  expect(reloadLabel(at(reloaded), at(now))).toBe(label)
})

// Here 60 minutes still count as minutes, while a reload label stops at 59. A time still to come
// gets no day word, and "?" is no number, so the service's own words stand.
test.each([
  ['7', '15:05', '03-07T15:05:30', '15:05'],
  ['7', '15:05', '03-07T15:06', '1 Minutes Ago'],
  ['7', '23:50', '03-08T00:20', '30 Minutes Ago'],
  ['7', '15:05', '03-07T16:05', '60 Minutes Ago'],
  ['7', '00:05', '03-07T23:00', 'Today At 00:05'],
  ['7', '22:30', '03-08T00:10', 'Yesterday At 22:30'],
  ['7', '00:05', '03-09T00:01', '00:05'],
  ['8', '09:00', '03-07T15:05', '09:00'],
  ['?', '09:00', '03-07T15:05', '09:00'],
])('what happened on March %s at %s is told at %s as "%s"', (date, time, now, told) => {
  const day = `0${date}-03-2025`
  expect(ageOf({ date, month: 'March', year: '2025', time, date_show: day }, at(now))).toEqual({
    day,
    time: told,
  })
})

// 02:30 becomes 21:30 of the day before, and 04:00Z is 23:00 there: 90 minutes later on the same
// local day, hence "Today".
test('somebody in another zone reads their own clock', () => {
  const { TZ } = process.env
  process.env.TZ = 'America/New_York'
  const date = { date: '8', month: 'January', year: '2025', time: '02:30', date_show: '08-01-2025' }
  const told = ageOf(date, new Date('2025-01-08T04:00:00Z'))
  process.env.TZ = TZ
  expect(told).toEqual({ day: '07-01-2025', time: 'Today At 21:30' })
})
