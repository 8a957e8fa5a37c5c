/*
 * Checks both directions on one table: typed to sent, then sent to shown.
 */
import { expect, test } from 'vitest'
import { sentDuration, typedDuration } from './duration'

// "90 m" is 90 minutes, hence 1:30; "1.5" has no unit and is refused.
test.each([
  ['5h 30m', '5:30', '5h 30m'],
  ['2h', '2:00', '2h'],
  ['45m', '0:45', '45m'],
  ['1:05', '1:05', '1h 5m'],
  ['90 m', '1:30', '1h 30m'],
  ['30 min', '0:30', '30m'],
  ['45', '0:45', '45m'],
  ['1.5h', '1:30', '1h 30m'],
  ['2 hours 5 minutes', '2:05', '2h 5m'],
  ['1.5', undefined, ''],
  ['', undefined, ''],
  ['soon', undefined, ''],
])('the duration %j is sent as %j', (typed, sent, shown) => {
  expect(sentDuration(typed)).toBe(sent)
  expect(typedDuration(sent ?? '')).toBe(shown)
})
