/*
 * Tests what a list does apart from its drawing: filters in words, arranged and filtered columns,
 * export, tones and marked cells. Settings and ranges get their columns from a function, and the
 * sources are plain functions over rows in memory, so the export meets short and early ending
 * parts without a server.
 */
import { expect, it, test } from 'vitest'
import { time, words, yesNo } from './cellText'
import type { GridColumn, GridSource } from './column'
import { allRows, csvOf } from './exportCsv'
import { filterText, isSet, packed, type GridFilter } from './filters'
import { CellRange, figuresOf } from './range'
import { GridSettings } from './settings'
import { toneOf } from './tone'

/**
 * The place of a label serves as its id, so two calls with the same labels pack to equal values.
 */
const set = (...labels: string[]): GridFilter => ({
  filterType: 'set',
  values: labels.map((label, id) => packed({ label, id })),
})

// A zero counts as given, while an empty text, a missing end of a range and an empty set leave the
// filter unset. Up to three labels are all named; of four, two are named and 4 - 2 = 2 are
// counted.
it.each<[GridFilter, string | undefined]>([
  [{ filterType: 'text', type: 'contains', filter: 'till' }, 'till'],
  [{ filterType: 'text', type: 'startsWith', filter: 'IR' }, 'starts with IR'],
  [{ filterType: 'text', type: 'contains', filter: '' }, undefined],
  [{ filterType: 'number', type: 'equals', filter: 0 }, '= 0'],
  [{ filterType: 'number', type: 'inRange', filter: 5, filterTo: 10 }, '5 – 10'],
  [{ filterType: 'number', type: 'inRange', filter: 5, filterTo: null }, undefined],
  [{ filterType: 'date', dateFrom: '2027-01-01', dateTo: '2027-01-31' }, '1 Jan 2027 – 31 Jan 2027'],
  [{ filterType: 'date', dateFrom: '2027-01-01' }, undefined],
  [set('Open', 'In review'), 'Open, In review'],
  [set('A', 'B', 'C', 'D'), 'A, B and 2 more'],
  [set(), undefined],
])('the filter %j reads %j', (filter, text) => {
  expect(isSet(filter) ? filterText(filter) : undefined).toBe(text)
})

const column = (field: string, others: Partial<GridColumn> = {}): GridColumn => ({
  field,
  headerName: field.toUpperCase(),
  ...others,
})

test('columns stay as somebody arranged them until they are defined anew', () => {
  // The function below reads this variable anew with each call, so assigning another list is
  // enough to define the columns anew.
  let defined = [column('a'), column('b', { hide: true }), column('c')]
  const settings = new GridSettings(() => defined)
  const shown = () => settings.columns.filter(({ hide }) => !hide).map(({ field }) => field)
  expect(shown()).toEqual(['a', 'c'])

  // This is just how the columns are defined, so there is no arrangement to keep.
  settings.arrange([
    { colId: 'a', hide: false },
    { colId: 'b', hide: true },
    { colId: 'c', hide: false },
  ])
  expect(settings.arrangement).toBeUndefined()

  settings.show(['b'], true)
  settings.move('c', 'a')
  expect(shown()).toEqual(['c', 'a', 'b'])
  // Only a width differs, with the same fields in the same order, so the arrangement holds.
  defined = [column('a', { width: 80 }), column('b', { hide: true }), column('c')]
  expect(shown()).toEqual(['c', 'a', 'b'])
  // Here "b" has given way to "new", so the order falls back to the definition, without the
  // earlier move of "c".
  defined = [column('a'), column('new'), column('c')]
  expect(shown()).toEqual(['a', 'new', 'c'])
})

test('filters change together, and an equal one is no change', () => {
  const settings = new GridSettings(() => [column('a'), column('b')])
  settings.filter({ a: { filterType: 'text', type: 'contains', filter: 'x' }, b: set('Open') })
  expect(settings.chosen.map(({ label }) => label)).toEqual(['A: x', 'B: Open'])
  const { filters } = settings
  // Names only "b", so "a" has to keep its filter. The very same object must remain, which an
  // equal copy would not satisfy.
  settings.filter({ b: set('Open') })
  expect(settings.filters).toBe(filters)
  // Both undefined and a set without values take a filter away, leaving no key behind.
  settings.filter({ a: undefined, b: set() })
  expect(settings.filters).toEqual({})
})

test('a file holds all rows as they read, and no formulas', async () => {
  // The first row has a line break within a name and a score of zero; the last lacks tags and
  // score altogether.
  const rows = [
    { name: '=1+1\nor 2', seen: '2027-01-31 09:05:00', active: 0, tags: ['a', 'b'], score: 0, secret: 1 },
    { name: 'Dana "D" Whitlow', seen: '', active: '1', tags: [], secret: 2 },
    { name: '+44 20', seen: null, active: 1, secret: 3 },
  ]
  const source: GridSource = async (start, limit) => ({ rows: rows.slice(start, start + limit) })
  const all = await allRows(source, { filters: {}, sort: [] }, new AbortController().signal)
  const columns = [
    column('name'),
    column('seen', { cellRenderer: 'time' }),
    column('active', { cellRenderer: 'yesNo' }),
    column('tags'),
    column('score'),
    column('secret', { hide: true }),
    column('actions', { pinned: 'right' }),
  ]
  const cells = { emptyCellRenderer: { text: words }, time: { text: time }, yesNo: { text: yesNo } }
  // Rows end in "\r\n", so the lone "\n" stays within its quoted cell. The score 0 is written
  // although words() gives nothing for it, and hidden and pinned columns are left out.
  expect(csvOf(columns, cells, all).split('\r\n')).toEqual([
    'NAME,SEEN,ACTIVE,TAGS,SCORE',
    `"'=1+1\nor 2",31-01-2027 09:05,No,"a, b",0`,
    '"Dana ""D"" Whitlow",,Yes,,',
    `"'+44 20",,Yes,,`,
  ])
})

test.each<[given: number, total: boolean]>([
  [2, true],
  [3, false],
  [1000, true],
])('a list of 11 is loaded whole from a service that gives %i at once', async (given, total) => {
  // Gives at most `given` rows whatever the limit, so a short part doesn't mean the end: with 2 at
  // once, 11 rows take several parts.
  const source: GridSource = async (start, limit) => ({
    rows: Array.from({ length: 11 }, (_, id) => ({ id })).slice(start, start + Math.min(limit, given)),
    total: total ? 11 : undefined,
  })
  const rows = await allRows(source, { filters: {}, sort: [] }, new AbortController().signal)
  expect(rows.map(({ id }) => id)).toEqual([...Array(11).keys()])
})

test('a list that ends too early is no whole list', async () => {
  // Promises 11 rows but has none after the first, so the empty part comes while 1 is still less
  // than 11.
  const source: GridSource = async (start) => ({ rows: start ? [] : [{ id: 1 }], total: 11 })
  const rows = allRows(source, { filters: {}, sort: [] }, new AbortController().signal)
  await expect(rows).rejects.toThrow('Only 1 of 11 rows came')
})

it.each([
  ['Open', 'accent'],
  ['In review', 'info'],
  ['Closed', 'success'],
  ['High', 'danger'],
  ['Normal', 'neutral'],
])('%s has the tone %s', (name, tone) => expect(toneOf(name)).toBe(tone))

test('marked cells are those between two corners, and their numbers are summed up', () => {
  const range = new CellRange(() => ['a', 'b', 'c'])
  // A beginning alone marks nothing yet; it takes a second corner.
  range.begin({ row: 5, field: 'b' })
  expect(range.size).toBe(0)
  // The second corner lies above and to the left of the first, yet rows and columns come in
  // ascending order: 3 rows by 2 columns make 6 cells.
  range.extend({ row: 3, field: 'a' })
  expect([range.rows, range.columns, range.size]).toEqual([[3, 4, 5], ['a', 'b'], 6])
  // Only the numbers count: 4 + 1 + 7 = 12, over three values, is 4. A text such as "4" gives no
  // figures.
  expect(figuresOf(['x', 4, null, 1, 7])).toEqual({ Sum: 12, Average: 4, Min: 1, Max: 7 })
  expect(figuresOf(['4'])).toBeUndefined()
})
