import { beforeAll, expect, it, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import type { IncidentColumnDefinition } from '@/shared/search/rows/columns'
import { service, signIn } from '../../../../tests/support/service'
import { incidentGridColumns } from './columns'
import { coloursOf, isOpen, rowsOf, withValue } from './gridQuestion'
import { NoteCounts } from './noteCounts'

beforeAll(() => signIn())

const definition = (
  path: string,
  dataType: string,
  others: Partial<IncidentColumnDefinition> = {},
): IncidentColumnDefinition => ({ title: path, field: { type: 'static', path }, dataType, ...others })
const config = { url: constanObject.GET_LIST_INCIDENTS, elasticSearchUrl: constanObject.advancedSearch }

it.each([
  ['reference', 'reference', 'text', 'titleCellRenderer'],
  ['date', 'date', 'date', 'dateCellRenderer'],
  ['status', 'set', 'set', 'chipCellRenderer'],
  ['productTotalValue', 'number', 'number', undefined],
  ['something', 'unheard of', 'text', undefined],
  ['score', 'number', false, undefined],
  ['comments', 'count', false, 'commCellRenderer'],
])('the column %s of kind %s is filtered by %s and drawn by %s', (path, dataType, filter, cellRenderer) => {
  const [column, actions] = incidentGridColumns([definition(path, dataType)], config, undefined, [])
  expect(column).toMatchObject({ field: path, filter, cellRenderer })
  expect(actions).toMatchObject({ headerName: 'Actions', pinned: 'right' })
})

test('filters offer the values of the service, of the screen or of the column itself', async () => {
  const columns = incidentGridColumns(
    [
      definition('status', 'set'),
      definition('venues', 'set'),
      definition('type', 'set', { options: [{ id: 'x', label: 'X' }] }),
    ],
    { ...config, dataSource: { venues: [{ id: 5, label: 'Old Mill' }] } },
    undefined,
    [],
  )
  const offered = await Promise.all(
    columns.slice(0, 3).map(async ({ choices }) => {
      const { rows } = await choices!('', 0, 2, new AbortController().signal)
      return rows.map(({ label }) => label)
    }),
  )
  expect(offered).toEqual([['Open', 'In review'], ['Old Mill'], ['X']])
})

test('a category has its own questions only, which show their answers', () => {
  const question = (id: number, ...category: string[]) =>
    definition(`custom_questions_${id}`, 'string', {
      field: {
        type: 'dynamic',
        path: `custom_questions_${id}`,
        question_id: id,
        answerPath: 'answer',
        category,
      },
    })
  const columns = incidentGridColumns(
    [definition('date', 'date'), question(17, '1', '4'), question(18, '2')],
    { ...config, category: 4 },
    undefined,
    [],
  )
  expect(columns.map(({ field }) => field)).toEqual(['date', 'custom_questions_17', 'actions'])
  expect(columns[1].value!({ custom_questions: [{ question_id: '17', answer: 'Till' }] })).toBe('Till')
  expect(columns[1].value!({})).toBeUndefined()
})

test('notes are counted once for each incident, and a failure shows', async () => {
  const notes = new NoteCounts()
  service.refuseNext('GetCommsDetails/213/7', 200, { data: { list_data: [{}, {}] } })
  service.refuseNext('GetCommsDetails/213/8', 500)
  expect(notes.of(7)).toBe('Loading...')
  notes.of(8)
  await expect.poll(() => [notes.of(7), notes.of(8)]).toEqual(['2', '-'])
  service.refuseNext('GetCommsDetails/213/7', 200, { data: { list_data: [{}, {}, {}] } })
  notes.refresh()
  expect(notes.of(7)).toBe('Loading...')
  await expect.poll(() => notes.of(7)).toBe('3')
})

test.each([
  [0, '', false],
  [1, '0', false],
  [2, '', true],
  [2, '0', false],
  [3, '0', true],
  [3, '2', false],
])('a cell of kind %i that holds %j waits for an answer: %s', (option, value, open) => {
  expect(isOpen({ template_column_option: option, template_column_value: value })).toBe(open)
})

test('a grid question has rows as long as its columns, and colours for what is chosen', () => {
  const options = [
    { id: 1, question_options: 'Good', color: '17734a' },
    { id: 2, question_options: 'Worn', color: 'ffc94d' },
    { id: 3, question_options: 'Other', color: '' },
  ]
  const cell = { template_column_option: 3, template_column_value: '0', template_dropdown_value: options }
  const grid = { columns: Array(3).fill({ template_column_name: '' }), questions: Array(7).fill(cell) }
  expect(rowsOf(grid).map((row) => row.length)).toEqual([3, 3, 1])
  expect(rowsOf({ ...grid, columns: [] })).toEqual([])

  const answered = withValue(grid, 4, '2')
  expect(rowsOf(answered)[1][1]).toMatchObject({ template_column_value: '2', place: 4 })
  expect(grid.questions[4]).toBe(cell)
  const colours = ['0', '1', '2', '3'].map((value) => coloursOf({ ...cell, template_column_value: value }))
  expect(colours).toEqual([
    undefined,
    { color: 'var(--on-slate)', background: '#17734a' },
    { color: 'var(--text)', background: '#ffc94d' },
    undefined,
  ])
})
