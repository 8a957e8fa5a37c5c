import { beforeAll, expect, test } from 'vitest'
import { configuration } from '@/core/configuration'
import { dataBaseObj } from '@/core/tables'
import type { IncidentColumnDefinition } from '@/shared/rows/columns'
import { service, signIn } from '../../../tests/support/service'
import { ownColumns, resetColumns, saveColumns } from './columns'
import { filterModel } from './filterModel'

beforeAll(() => signIn())

const now = new Date('2027-03-15T14:35:20')

test.each([
  ['1', undefined],
  ['2', ['2027-03-15 00:00', '2027-03-15 14:35']],
  ['9', ['2027-03-14 14:35', '2027-03-15 14:35']],
  ['11', ['2027-03-14 00:00', '2027-03-15 00:00']],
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

const shown = (columns: IncidentColumnDefinition[]) =>
  columns.filter(({ hidden }) => !hidden).map(({ field }) => field.path)
/** What another device has of the person: nothing but what the service keeps. */
const elsewhere = () => configuration.replace({ incidentColumnInfo: undefined }).then(() => ownColumns())

test('columns keep the order that somebody gave them, on every device, until they take it back', async () => {
  const usual = shown(await ownColumns())
  const states = [
    { colId: 'actions', hide: false },
    { colId: 'date', hide: false },
    { colId: 'reference', hide: false },
    { colId: 'type', hide: true },
  ]
  await saveColumns(states)
  expect(shown(await ownColumns())).toEqual(['date', 'reference'])
  const again = await elsewhere()
  expect(again.slice(0, 3).map(({ field, hidden }) => [field.path, hidden])).toEqual([
    ['date', false],
    ['reference', false],
    ['type', true],
  ])
  expect(new Set(again.map(({ field }) => field.path)).size).toBeGreaterThan(usual.length)

  await resetColumns()
  expect(shown(await ownColumns())).toEqual(usual)
})

test('nobody goes without columns because their order cannot be had', async () => {
  await dataBaseObj.replaceDocuments({ incidentColumnInfo: [] })
  service.refuseNext('share', 500)
  expect((await ownColumns()).length).toBeGreaterThan(5)
})
