/*
 * Checks how column definitions become grid columns and how notes are counted, against a test
 * service rather than a browser. The column tests pass small definitions to `incidentGridColumns`
 * and look at the filter, renderer, choices and values that come out. The last test prepares
 * answers of the service and follows `NoteCounts` from its placeholder to the count.
 */
import { beforeAll, expect, it, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import type { IncidentColumnDefinition } from '@/shared/search/rows/columns'
import { service, signIn } from '../../../../tests/support/service'
import { incidentGridColumns } from './columns'
import { NoteCounts } from './noteCounts'

beforeAll(() => signIn())

const definition = (
  path: string,
  dataType: string,
  others: Partial<IncidentColumnDefinition> = {},
): IncidentColumnDefinition => ({ title: path, field: { type: 'static', path }, dataType, ...others })
const config = { url: constanObject.GET_LIST_INCIDENTS, elasticSearchUrl: constanObject.advancedSearch }

// The kind alone doesn't decide: `productTotalValue` and `score` are both numbers, but just the
// first can be filtered. An unknown kind falls back to a text filter without a renderer.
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
  // The slice leaves out the actions column, which follows the three defined ones.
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
  // The category is the number 4 here and the text '4' in question 17, and they have to match.
  // Question 18 belongs to '2' and drops out, while the date, which names no category, stays.
  const columns = incidentGridColumns(
    [definition('date', 'date'), question(17, '1', '4'), question(18, '2')],
    { ...config, category: 4 },
    undefined,
    [],
  )
  expect(columns.map(({ field }) => field)).toEqual(['date', 'custom_questions_17', 'actions'])
  // The answer is found although the record holds the question's id as text and the definition as
  // a number.
  expect(columns[1].value!({ custom_questions: [{ question_id: '17', answer: 'Till' }] })).toBe('Till')
  expect(columns[1].value!({})).toBeUndefined()
})

test('notes are counted once for each incident, and a failure shows', async () => {
  const notes = new NoteCounts()
  // Answers have to be prepared before `of` is called, because the first call for an id sends the
  // request at once.
  service.refuseNext('GetCommsDetails/213/7', 200, { data: { list_data: [{}, {}] } })
  service.refuseNext('GetCommsDetails/213/8', 500)
  expect(notes.of(7)).toBe('Loading...')
  notes.of(8)
  // Polling calls `of` again and again without new requests, since both ids are already noted as
  // asked. The failed request ends as '-', not as a lasting 'Loading...'.
  await expect.poll(() => [notes.of(7), notes.of(8)]).toEqual(['2', '-'])
  service.refuseNext('GetCommsDetails/213/7', 200, { data: { list_data: [{}, {}, {}] } })
  // Forgets texts and asked ids alike, so the next `of(7)` shows the placeholder and fetches the
  // new answer.
  notes.refresh()
  expect(notes.of(7)).toBe('Loading...')
  await expect.poll(() => notes.of(7)).toBe('3')
})
