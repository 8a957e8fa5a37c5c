/*
 * Checks the columns and filters of the incident grid against the test service, without a page.
 * The column tests work on what this device caches and what the service keeps for the person, and
 * take away one or the other to see what ownColumns falls back on. The grid tests wait until the
 * filters are there, since their sections are read straight after.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import { dataBaseObj } from '@/core/tables'
import type { IncidentColumnDefinition } from '@/shared/search/rows/columns'
import { service, signIn } from '../../../tests/support/service'
import { ownColumns, resetColumns, saveColumns } from './columns'
import { IncidentGrid } from './incidentGrid'

beforeAll(() => signIn())

const shown = (columns: IncidentColumnDefinition[]) =>
  columns.filter(({ hidden }) => !hidden).map(({ field }) => field.path)
/** What another device has of the person: nothing but what the service keeps. */
const elsewhere = () => configuration.replace({ incidentColumnInfo: undefined }).then(() => ownColumns())

test('columns keep the order that somebody gave them, on every device, until they take it back', async () => {
  const usual = shown(await ownColumns())
  // No column is called 'actions', so saving skips it. 'type' is kept as hidden, which is why only
  // two columns show afterwards.
  const states = [
    { colId: 'actions', hide: false },
    { colId: 'date', hide: false },
    { colId: 'reference', hide: false },
    { colId: 'type', hide: true },
  ]
  await saveColumns(states)
  expect(shown(await ownColumns())).toEqual(['date', 'reference'])
  // A device that could not have the order once asks for it again.
  service.refuseNext('share', 500)
  // Without an order the usual columns are returned but not cached. That is what lets the next
  // call ask again and get the order.
  expect(shown(await elsewhere())).toEqual(usual)
  expect(shown(await ownColumns()).slice(0, 2)).toEqual(['date', 'reference'])
  const again = await elsewhere()
  expect(again.slice(0, 3).map(({ field, hidden }) => [field.path, hidden])).toEqual([
    ['date', false],
    ['reference', false],
    ['type', true],
  ])
  // Columns that the order doesn't name follow behind it, hidden ones too. Counting distinct paths
  // keeps a doubled column from passing for a missing one.
  expect(new Set(again.map(({ field }) => field.path)).size).toBeGreaterThan(usual.length)

  await resetColumns()
  expect(shown(await ownColumns())).toEqual(usual)
})

test('nobody goes without columns because their order cannot be had, or kept', async () => {
  // An empty list counts as nothing cached, so the columns are asked for.
  await dataBaseObj.replaceDocuments({ incidentColumnInfo: [] })
  service.refuseNext('share', 500)
  expect((await ownColumns()).length).toBeGreaterThan(5)
  // The call before cached nothing, so this one has the order and tries to write. The mock is
  // taken back even on failure, or later writes would fail too.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  expect((await ownColumns().finally(() => put.mockRestore())).length).toBeGreaterThan(5)
})

test('of a status chosen above the list and in its column, only the last is shown and counts', async () => {
  const list = new IncidentGrid()
  await expect.poll(() => list.filters.record.state).toBe('there')
  const status = list.filters.sections
    .flatMap(({ fields = [] }) => fields)
    .find((f) => f.name === 'by_status')!
  const above = (id: number, label: string) => {
    list.filters.choose(status, [{ id, label }])
    list.filters.apply()
  }
  // The choices as the panel's chips, as the columns' own filters and as the conditions for the
  // query, side by side.
  const shown = () => [
    list.filters.chips.map(({ label }) => label),
    Object.keys(list.settings.filters),
    list.conditions().map(({ value }) => String(value)),
  ]
  above(1, 'Open')
  list.settings.filter({ status: { filterType: 'set', values: ['{"label":"Closed","id":3}'] } })
  expect(shown()).toEqual([[], ['status'], ['3']])
  above(2, 'In review')
  expect(shown()).toEqual([['Status: In review'], [], ['2']])
  // The column shows the panel's choice as its filter without owning it; clearing it there
  // therefore releases the panel's choice as well.
  expect(list.settings.filterOf('status')?.values).toEqual(['{"label":"In review","id":2}'])
  list.settings.filter({ status: undefined })
  expect(shown()).toEqual([[], [], []])
})

test('a list that takes whole days offers no last hour', async () => {
  const list = new IncidentGrid()
  await expect.poll(() => list.filters.record.state).toBe('there')
  const periods = list.filters.sections
    .flatMap(({ fields = [] }) => fields)
    .find(({ name }) => name === 'by_date_range')!.options as readonly { label: string }[]
  const labels = periods.map(({ label }) => label)
  // An empty list would pass the check below, so some periods must be there first.
  expect(labels).toEqual(expect.arrayContaining(['Today', 'Yesterday', 'Last 7 days']))
  expect(labels.filter((label) => /hour|Last day/.test(label))).toEqual([])
})
