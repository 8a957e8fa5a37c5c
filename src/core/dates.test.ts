import { describe, expect, it } from 'vitest'
import { friendlyTime, readMoment, sentTime, shownTime } from './dates'

describe('times', () => {
  const moment = new Date(2026, 11, 1, 16, 42)

  it.each([
    ['2026-12-01 16:42:00'],
    ['01-12-2026 16:42'],
    ['01-12-2026 16 42'],
    ['01/12/2026 16:42'],
    [moment.toISOString()],
    [moment.getTime()],
    [String(moment.getTime())],
  ])('reads %s', (value) => {
    expect(shownTime(value)).toBe('01-12-2026 16:42')
    expect(sentTime(value)).toBe('2026-12-01 16:42:00')
  })

  it.each([[''], [null], ['00-00-0000'], ['0000-00-00 00:00:00'], ['31-02-2026'], ['soon']])(
    'takes %j for no time',
    (value) => {
      expect(readMoment(value)).toBeUndefined()
      expect(shownTime(value)).toBe('')
    },
  )

  it.each([
    ['2027-01-01 00:05:00', 'Today 00:05'],
    ['2026-12-31 19:31:00', 'Yesterday 19:31'],
    ['2027-03-04 09:00:00', '4 Mar 09:00'],
    ['2026-12-30 20:40:00', '30 Dec 20:40'],
    ['2026-03-30 20:40:00', '30 Mar 2026'],
  ])('says %s in short as %s', (value, text) => {
    expect(friendlyTime(value, '2027-01-01 12:00:00')).toBe(text)
  })
})
