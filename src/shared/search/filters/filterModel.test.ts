import { expect, test } from 'vitest'
import { filterModel } from './filterModel'

const now = new Date('2027-03-15T14:35:20')

test.each([
  ['1', undefined],
  ['2', ['2027-03-15 00:00', '2027-03-15 14:35']],
  ['9', ['2027-03-14 14:35', '2027-03-15 14:35']],
  ['11', ['2027-03-14 00:00', '2027-03-14 23:59']],
  ['12', ['2027-03-08 14:35', '2027-03-15 14:35']],
  ['14', ['2027-03-01 00:00', '2027-03-31 00:00']],
  ['15', ['2027-02-01 00:00', '2027-02-28 23:59']],
  ['16', ['2027-01-01 00:00', '2027-03-15 14:35']],
])('the period %s lies between %j', (by_date_range, span) => {
  const [dateFrom, dateTo] = span ?? []
  expect(filterModel({ by_date_range }, now)).toEqual(
    span ? { date: { type: 'inRange', dateFrom, dateTo, filterType: 'date' } } : {},
  )
})

test('choices of the panel become sets of the grid, and one day alone leaves the other end open', () => {
  const values = {
    by_severity: ['2'],
    by_reporter: [7, 9],
    venue: 0,
    region: [3],
    by_custom_date_from: '24/12/2026',
  }
  expect(filterModel({ ...values, by_date_range: 1 }, now)).toEqual({
    by_severity: { values: ['val:2'], filterType: 'set' },
    reportedBy: { values: ['val:7', 'val:9'], filterType: 'set' },
    region: { values: ['val:3'], filterType: 'set' },
    date: { type: 'inRange', dateFrom: '2026-12-24 00:00', dateTo: '2027-03-15 14:35', filterType: 'date' },
  })
})
