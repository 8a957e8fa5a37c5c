/*
 * Checks the tables built from cross-match answers, and the sorting that presses on their headers
 * lead to. The expected values spell out field names, row order and sort lists in full, so a
 * change to any of these rules shows here.
 */
import { expect, it, test } from 'vitest'
import { countTable, detailsTable } from './crossMatch'
import { pressed, sorted, type Sort } from './sorted'

test('every question that any organisation counts has a column, titles alike or not', () => {
  // Ids come as numbers and as texts on purpose: '7' has to find the title of 7. Question 99 has
  // no title, so it gets neither a column nor a value in the row.
  const { columns, rows } = countTable({
    categoryName: [
      { id: 7, catName: 'goods taken?' },
      { id: '3', catName: 'Value (£)' },
      { id: 4, catName: 'Value ($)' },
    ],
    data: {
      data: {
        getCrossMatch: [
          { category: 'A', data: [{ question: '7', count: 2 }] },
          {
            category: 'B',
            data: [
              { question: 3, count: 0 },
              { question: 4, count: 5 },
              { question: 99, count: 1 },
            ],
          },
        ],
      },
    },
  })
  // Both "Value" titles turn into `Value____`, as each sign and space becomes an underscore. The
  // second therefore has `_4_` added from its question's id.
  expect(columns.map(({ title, field }) => [title, field])).toEqual([
    ['Organisation', 'category'],
    ['Goods taken?', 'goods_taken_'],
    ['Value (£)', 'Value____'],
    ['Value ($)', 'Value_____4_'],
  ])
  // A count of 0 is kept like any other, and the question's id stays in the form in which it was
  // sent.
  expect(rows).toEqual([
    { category: 'A', goods_taken_: 2, goods_taken_id: '7' },
    { category: 'B', Value____: 0, Value____id: 3, Value_____4_: 5, Value_____4_id: 4 },
  ])
  expect(countTable(undefined)).toMatchObject({ columns: [{ title: 'Organisation' }], rows: [] })
})

test('the details of a question come as they are', () => {
  const rows = [{ answer: 'Knife', incidentCount: 2 }]
  const { columns } = detailsTable()
  expect(columns.map(({ title }) => title)).toEqual([
    'Answer',
    'Incident count',
    'Organisation count',
    'Total product stock value',
  ])
  expect(detailsTable({ data: { getCrossMatchDetails: rows } }).rows).toEqual(rows)
})

// Capitals sort before small letters, so "essex" follows "Kent" when sorting upwards. The row
// without a count comes last even when sorting downwards.
it.each<[Sort[], string]>([
  [[{ field: 'name', descending: false }], 'Avon Kent Kent essex'],
  [
    [
      { field: 'name', descending: true },
      { field: 'count', descending: false },
    ],
    'essex Kent Kent Avon',
  ],
  [[{ field: 'count', descending: true }], 'Kent Avon essex Kent'],
])('sorts by %j', (sorts, names) => {
  const rows = [
    { name: 'Kent', count: 10 },
    { name: 'essex', count: 2 },
    { name: 'Avon', count: 9 },
    { name: 'Kent', count: undefined },
  ]
  expect(
    sorted(rows, sorts)
      .map(({ name }) => name)
      .join(' '),
  ).toBe(names)
})

test('headers sort upwards, downwards and not at all, alone or with others', () => {
  const name = pressed([], 'name', false)
  const both = pressed(name, 'count', true)
  expect(both.map(({ field }) => field)).toEqual(['name', 'count'])
  expect(pressed(both, 'name', true)).toEqual([{ field: 'name', descending: true }, both[1]])
  // A press without `further` drops the other sorts: the first leaves only `name`, downwards, and
  // the second leaves nothing.
  expect(pressed(pressed(both, 'name', false), 'name', false)).toEqual([])
})
