/*
 * Checks how the panel's values become column filters, and how `convertToHVL` then turns a period
 * into days. Each call is given its own `now`, so the results don't hang on the day the tests run.
 */
import { expect, test } from 'vitest'
import { convertToHVL } from '@/shared/search/conditions/filters'
import { filterModel } from './filterModel'

test.each([
  ['1', undefined],
  ['2', '2027-03-15 | 2027-03-15'],
  ['9', '2027-03-14 | 2027-03-15'],
  ['11', '2027-03-14 | 2027-03-14'],
  ['12', '2027-03-08 | 2027-03-15'],
  ['14', '2027-03-01 | 2027-03-31'],
  ['15', '2027-02-01 | 2027-02-28'],
  ['16', '2027-01-01 | 2027-03-15'],
])('the period %s lies between %j', (by_date_range, value) => {
  const now = new Date('2027-03-15T14:35:20')
  const conditions = convertToHVL({}, filterModel({ by_date_range }), [], now)
  expect(conditions).toEqual(value ? [{ key: 'date', op: 'between', value }] : [])
})

test('a period moves on with the time, while nobody chose anything', () => {
  // The model is built once and holds the period, not its days, so twenty seconds across midnight
  // are enough for it to give the next day.
  const today = filterModel({ by_date_range: 2 })
  const on = (now: string) => convertToHVL({}, today, [], new Date(now))[0].value
  expect([on('2027-03-15T23:59:50'), on('2027-03-16T00:00:10')]).toEqual([
    '2027-03-15 | 2027-03-15',
    '2027-03-16 | 2027-03-16',
  ])
})

test('choices of the panel become sets of the grid, and one day alone leaves the other end open', () => {
  const values = {
    by_severity: ['2'],
    by_reporter: [7, 9],
    venue: 0,
    region: [3],
    by_custom_date_from: '24/12/2026',
  }
  // The 0 of `venue` makes no set. The day beats the period, and its missing end becomes
  // 9999-12-31.
  expect(filterModel({ ...values, by_date_range: 1 })).toEqual({
    by_severity: { values: ['val:2'], filterType: 'set' },
    reportedBy: { values: ['val:7', 'val:9'], filterType: 'set' },
    region: { values: ['val:3'], filterType: 'set' },
    date: { type: 'inRange', dateFrom: '2026-12-24', dateTo: '9999-12-31', filterType: 'date' },
  })
})
