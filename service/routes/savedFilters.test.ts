/*
 * Tries the incident search and the saved filters through the client's own request code.
 * Conditions built from the offered columns go through `translate` and are counted by `findPage`;
 * the filter test stores what the same `translate` makes. Who is signed in is shared by all calls,
 * so the filter test has to change back to the first person before it can delete.
 */
import { beforeAll, expect, test } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject, type Method } from '@/core/requests'
import {
  blankOperand,
  builderQuery,
  type Operand,
  type SearchColumn,
} from '@/shared/search/query/builderQuery'
import { choicesOf, searchColumns } from '@/shared/search/query/columns'
import { findPage } from '@/shared/search/engine/find'
import { incidentSearch } from '@/shared/search/query/kinds'
import { signIn } from '../../tests/support/service'

beforeAll(() => signIn())

const { translate } = incidentSearch
const searchFor = (operand: Operand) => translate(builderQuery([{ operand, join: 'AND' }]))
const found = async (operand: Operand) =>
  (await findPage(constanObject.advancedSearch, searchFor(operand), {}, { count: 1 })).total

/** A condition on a column with some value that fits it. */
function conditionOn(column: SearchColumn, operation: string): Operand {
  const fieldtype = Number(column.fieldtype)
  const [first] = choicesOf(column)
  const texts = { incidentScore: 5, incidentReference: 'IR-2', siteName: 'harbour' }
  // The field type picks the value: 1 takes a text by column name, 2 the first choice or else 1,
  // and 8 the first choice. Whatever gets none here, such as type 3, falls back to the date in
  // 1990 below, which with `value1` in 2200 makes a wide span for `between`.
  const value = { 1: texts[column.column as keyof typeof texts], 2: first?.id ?? 1, 8: first?.id }[fieldtype]
  return {
    ...blankOperand(),
    colName: column.column,
    fieldtype,
    operation,
    value: value ?? '1990-01-01T00:00:00+01:00',
    value1: '2200-01-01T23:59:59+01:00',
    question: first,
    answer: 'No',
  }
}

test('whatever is offered can be searched for', async () => {
  const conditions = (await searchColumns()).flatMap((column) =>
    column.operator.map((operation) => conditionOn(column, operation)),
  )
  const counts = await Promise.all(
    conditions.map(async (one) => [`${one.colName} ${one.fieldtype} ${one.operation}`, await found(one)]),
  )
  const totals = Object.fromEntries(counts) as Record<string, number>
  // The span from 1990 to 2200 stands for every incident. Each pair of == and != has to add up to
  // it, so no incident may be missed by both or counted by both.
  const all = totals['incidentDate 4 between']
  expect(totals['incidentStatusId 2 ==']).toBeGreaterThan(0)
  expect(totals['incidentStatusId 2 =='] + totals['incidentStatusId 2 !=']).toBe(all)
  expect(totals['customQuestionIncluded 6 =='] + totals['customQuestionIncluded 6 !=']).toBe(all)
  expect(totals['incidentDate 3 >=']).toBe(all)
  expect(totals['siteName 1 contains']).toBeGreaterThan(0)
  expect(totals['offenderDob 3 >=']).toBeGreaterThan(0)
})

test('an answer that people chose beside others is found, and no longer one that begins alike', async () => {
  const column = (await searchColumns()).find(({ fieldtype }) => fieldtype === 5)!
  const { id, options } = choicesOf(column).find(({ id }) => id === 5201)!
  const withAnswer = (answer: string) =>
    found({ ...conditionOn(column, '=='), question: { id, label: '' }, answer })
  expect(options).toContain('Begged')
  expect(await withAnswer('Begged')).toBeGreaterThan(0)
  // "Beg" is how "Begged" begins, so a search by prefix would find something here.
  expect(await withAnswer('Beg')).toBe(0)
})

const send = <Answer>(method: Method, url: string, fields?: object) =>
  webRequestObject.postRequest<{ data: Answer }>(method, url, fields)
const listed = async () =>
  (await send<{ id: Id; name: string }[]>('GET', address(constanObject.LIST_DASHBOARD_WIDGETS_FILTERS, 213)))
    .data

test('people keep searches for themselves', async () => {
  const builder = builderQuery([{ operand: { ...blankOperand(), colName: 'siteId', value: 3 }, join: 'AND' }])
  const filter = { query: JSON.stringify(translate(builder)), data: JSON.stringify(builder) }
  const save = (method: Method, fields: object) =>
    send(method, constanObject.saveFilter, { ...filter, ...fields })

  // A name of blanks alone counts as no title.
  await expect(save('POST', { name: ' ', type: 213 })).rejects.toThrow('Please add title')
  await save('POST', { name: 'Third venue', type: 213 })
  await save('POST', { name: 'Tasks', type: 204 })
  // Only module 213 is listed, so "Tasks", saved under 204, must not turn up among the others.
  const [{ id, name }, ...others] = await listed()
  expect([name, others]).toEqual(['Third venue', []])
  await save('PUT', { name: 'Venue 3', type: 213, filter_id: id })
  // Saved as `query`, the translated search comes back as `data`, and the builder the other way
  // round.
  expect((await send('GET', address(constanObject.reApplyFilter, 213, id))).data).toEqual({
    query: builder,
    data: translate(builder),
  })

  await signIn('ravi.imlay@example.org')
  expect(await listed()).toEqual([])
  // Somebody else's filter is refused in the words used for one that is gone, and it must still be
  // there for its owner to delete below.
  await expect(send('POST', constanObject.deleteSavedFilter, { id })).rejects.toThrow('no longer exists')
  await signIn()
  await send('POST', constanObject.deleteSavedFilter, { id })
  expect(await listed()).toEqual([])
})
