/*
 * Checks how texts, numbers and dates are read as moments, days and times of day, and how moments
 * are put into words. Two clocks run through the cases: texts in the server's forms are expected
 * to follow London time, picked times and days the zone of the device, which some cases set
 * through `TZ`. The last test loads the module afresh, because its watch for midnight starts while
 * it loads.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { computed } from 'vue'
import {
  friendlyTime,
  pickedTime,
  readDay,
  readMoment,
  readTime,
  serverTime,
  shownByServer,
  shownDate,
  shownTime,
} from './dates'

describe('times', () => {
  // Built by the device's clock, while the texts with a colon are read by the server's: the cases
  // need both to agree on that day.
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
  })

  describe('without a zone', () => {
    const { TZ } = process.env
    afterEach(() => {
      process.env.TZ = TZ
      // Here rather than at the end of the case, so that a failed expectation leaves no faked
      // `Date` to the next one.
      vi.useRealTimers()
    })

    it.each(['Europe/London', 'UTC', 'America/New_York', 'Australia/Sydney'])(
      'are the server’s, wherever the device is: %s',
      (zone) => {
        process.env.TZ = zone
        // The pairs of March and October lie just before and after a change of summer time: 02:00
        // is 01:00 in Greenwich on 29 March, but 02:00 on 25 October.
        for (const [text, moment] of [
          ['2026-01-05 13:45:00', '2026-01-05T13:45:00.000Z'],
          ['05-07-2026 13:45', '2026-07-05T12:45:00.000Z'],
          ['2026-03-29 00:59:00', '2026-03-29T00:59:00.000Z'],
          ['2026-03-29 02:00:00', '2026-03-29T01:00:00.000Z'],
          ['2026-10-25 00:59:00', '2026-10-24T23:59:00.000Z'],
          ['2026-10-25 02:00:00', '2026-10-25T02:00:00.000Z'],
        ]) {
          expect(readMoment(text)?.toISOString()).toBe(moment)
        }
        // A blank between hour and minute means the device's clock, so the time comes out
        // unchanged in each zone.
        expect(shownTime('05-07-2026 13 45')).toBe('05-07-2026 13:45')
        expect(shownDate('2026-07-05')).toBe('05-07-2026')
        // Both name one moment. In Sydney the 6th has begun by then, yet the server's day is
        // shown.
        for (const time of ['2026-07-05 23:45:00', '2026-07-05T22:45:00Z']) {
          expect(shownByServer(time)).toBe('05-07-2026 23:45')
        }
        vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-07-05T23:45:06Z') })
        expect(serverTime()).toBe('2026-07-06 00:45:06')
        // There and back: 23:59 in Sydney is sent as 14:59 and read as 23:59 again.
        for (const time of ['09:00', '23:59']) {
          expect(shownTime(pickedTime('2026-07-05', time))).toBe(`05-07-2026 ${time}`)
        }
      },
    )

    // 14:30 in New York is 18:30 in Greenwich and 19:30 in London. On 8 March 02:30 doesn't exist
    // there and counts as 03:30, which is 07:30 in London.
    it.each([
      ['Europe/London', '2026-07-05', '14:30', '2026-07-05 14:30:00'],
      ['America/New_York', '2026-07-05', '14:30', '2026-07-05 19:30:00'],
      ['Australia/Sydney', '2026-07-05', '08:00', '2026-07-04 23:00:00'],
      ['America/New_York', '2026-03-08', '02:30', '2026-03-08 07:30:00'],
      ['Europe/London', '2026-07-05', '24:00', '2026-07-06 00:00:00'],
      ['Europe/London', '2026-07-05', '', ''],
      ['Europe/London', '', '14:30', ''],
    ])('are sent by its clock, too, when they are picked in %s', (zone, day, time, sent) => {
      process.env.TZ = zone
      expect(pickedTime(day, time)).toBe(sent)
    })

    it.each([
      ['Europe/London', '29-03-2026 01 30', '29-03-2026 02:30'],
      ['America/New_York', '2026-03-08 02 30', '08-03-2026 03:30'],
    ])('are read by a clock that missed the start of summer time in %s', (zone, text, shown) => {
      process.env.TZ = zone
      expect(shownTime(text)).toBe(shown)
    })
  })

  // Forms are matched strictly. The ISO text needs a check of its own, since `Date` may roll 31
  // February over into March.
  it.each([
    [''],
    [null],
    ['00-00-0000'],
    ['0000-00-00 00:00:00'],
    ['31-02-2026'],
    ['2026-02-31T10:00:00Z'],
    ['soon'],
    ['12 OCT'],
    ['01/02/2026 10:00 GMT'],
  ])('takes %j for no time', (value) => {
    expect(readMoment(value)).toBeUndefined()
    expect(shownTime(value)).toBe('')
  })

  // Six whole months away, the year replaces the time. "24-12-2026" is only days ago, but has no
  // time to show.
  it.each([
    ['2027-01-01 00:05:00', 'Today 00:05'],
    ['2026-12-31 19:31:00', 'Yesterday 19:31'],
    ['2027-03-04 09:00:00', '4 Mar, 09:00'],
    ['2026-12-30 20:40:00', '30 Dec, 20:40'],
    ['2026-03-30 20:40:00', '30 Mar 2026'],
    ['24-12-2026', '24 Dec 2026'],
  ])('says %s in short as %s', (value, text) => {
    expect(friendlyTime(value, '2027-01-01 12:00:00')).toBe(text)
  })
})

// "1512" lacks a year, and "010120277" has a digit too many. A text that starts with the year
// skips the reordering.
it.each([
  ['31-01-2027', '2027-01-31'],
  ['2027-01-31', '2027-01-31'],
  ['31/1/27', '2027-01-31'],
  ['31.1.2027 ', '2027-01-31'],
  ['31012027', '2027-01-31'],
  ['31-02-2027', undefined],
  ['31-01-20', '2020-01-31'],
  ['31-01-202', undefined],
  ['15-12', undefined],
  ['1512', undefined],
  ['010120277', undefined],
  ['12 AUGUST', undefined],
  ['2027-01-31T10:00:00Z', undefined],
  ['', undefined],
])('somebody who types "%s" means %s', (typed, day) => {
  expect(readDay(typed)).toBe(day)
})

// "27" is first taken for 2027-03-12, which is after the last day, so it becomes 1927. Four digits
// are never moved to another century.
it.each([
  ['12-3-62', '1962-03-12'],
  ['12-3-26', '2026-03-12'],
  ['12-3-27', '1927-03-12'],
  ['12-3-2062', '2062-03-12'],
])('somebody who was born by 2027 and types "%s" means %s', (typed, day) => {
  expect(readDay(typed, '2027-01-31')).toBe(day)
})

// "930" can't start with the hour 93, so 9 is taken. "140" stays open, as it may become 14:05.
it.each([
  ['16:30', '16:30'],
  ['930', '09:30'],
  ['0930', '09:30'],
  [' 7.05', '07:05'],
  ['8', '08:00'],
  ['4:30 pm', '16:30'],
  ['4PM', '16:00'],
  ['12:15 am', '00:15'],
  ['12 pm', '12:00'],
  ['16:30 pm', undefined],
  ['24:00', '24:00'],
  ['24:15', undefined],
  ['12:60', undefined],
  ['12:3', undefined],
  ['140', undefined],
  ['', undefined],
])('somebody who types the time "%s" means %s', (typed, time) => {
  expect(readTime(typed)).toBe(time)
})

it('tells of today as yesterday after midnight, on a page that stays open', async () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 3, 23, 58) })
  // The module starts its interval only if there is a document when it loads, so this and the
  // faked timers come before the import.
  vi.stubGlobal('document', new EventTarget())
  vi.resetModules()
  const { friendlyTime } = await import('./dates')
  const told = computed(() => friendlyTime(new Date(2027, 0, 3, 23, 57)))
  // Read now, because a computed value is worked out only when asked for.
  const before = told.value
  vi.advanceTimersByTime(180_000)
  expect([before, told.value]).toEqual(['Today 23:57', 'Yesterday 23:57'])
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
