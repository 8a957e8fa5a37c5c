/*
 * Runs condition lists through two routes that have to agree: `listPage`, which turns them into
 * SQL for an in-memory database, and `fitting`, which tests the same rows in plain code. Both
 * start from `rows`, so a difference points to one of the translations. The later tests cover
 * order and paging, input that has to be refused, and the short form of the parameter.
 */
import { expect, test } from 'vitest'
import type { HVLCondition, HVLConditionList } from '../src/shared/search/conditions/conditions'
import { fitting } from '../src/shared/search/conditions/fitting'
import { conditionsOf, listPage, type List } from './conditions'
import { Refusal } from './refusal'
import { Store } from './store'

/**
 * Each row sits on an edge. The names hold "_" and "%", which LIKE would take as wildcards; the
 * scores 9, 10 and 112 sort differently as text; and the second day begins at the very midnight
 * after the first one.
 */
const rows = [
  { id: 1, name: 'Harbour Gate', score: 9, day: '2026-03-31 18:00:00' },
  { id: 2, name: 'harbour_view', score: 10, day: '2026-04-01 00:00:00' },
  { id: 3, name: '100% Mill', score: 112, day: '2026-02-28 09:30:00' },
]

const store = new Store(':memory:')
// NOCASE lets "harbour gate" equal "Harbour Gate" and keeps capitals out of the order by name.
store.execute(
  'CREATE TABLE places (id INTEGER PRIMARY KEY, name TEXT COLLATE NOCASE, score INTEGER, day TEXT)',
)
for (const row of rows) store.insert('places', row)

const list: List = {
  from: 'places',
  id: 'id',
  select: 'id',
  fields: {
    id: { column: 'id', type: 'number' },
    name: 'name',
    score: { column: 'score', type: 'number' },
    day: { column: 'day', type: 'date' },
  },
  order: 'name',
}

/**
 * Wraps the conditions as a request carries them, as JSON text with the list under `hvl`; `others`
 * adds paging or sorting.
 */
const asked = (conditions: HVLConditionList, others = {}) =>
  listPage<{ id: number }>(store, list, { hvl: JSON.stringify({ hvl: conditions }), ...others })

const is = (key: string, op: string, value: HVLCondition['value'], join?: 'and' | 'or') => ({
  key,
  op,
  value,
  join,
})

// Days are compared whole: up to "2026-03-31" means up to "2026-03-31~", which takes in 18:00 on
// that day but not midnight of 1 April. In the last case, row 1 passes with its score of 9, while
// row 3 fails the limit of 100 with 112.
test.each<[conditions: HVLConditionList, ids: number[]]>([
  [[], [1, 2, 3]],
  [[is('name', 'contains', 'HARBOUR')], [1, 2]],
  [[is('name', 'contains', '_')], [2]],
  [[is('name', 'contains', '%')], [3]],
  [[is('name', 'startsWith', '100%')], [3]],
  [[is('name', 'endsWith', 'gate')], [1]],
  [[is('name', 'equals', 'harbour gate')], [1]],
  [[is('name', 'notEquals', 'harbour gate')], [2, 3]],
  [[is('name', 'contains', "' OR 1 = 1 --")], []],
  [[is('id', 'in', '(1,12)')], [1]],
  [[is('id', 'In', ['3', 1])], [1, 3]],
  [[is('id', 'in', '()')], []],
  [[is('id', '=', '2')], [2]],
  [[is('score', 'lessThan', 10)], [1]],
  [[is('score', 'lessThanOrEquals', 10)], [1, 2]],
  [[is('score', 'greaterThan', '10')], [3]],
  [[is('score', 'greaterThanOrEquals', 10)], [2, 3]],
  [[is('score', 'between', '9|10')], [1, 2]],
  [[is('day', 'between', '2026-03-01 | 2026-03-31')], [1]],
  [[is('day', 'equals', '2026-03-31 00:00:00')], [1]],
  [[is('day', 'notEquals', '2026-03-31')], [2, 3]],
  [[is('day', 'greaterThan', '2026-03-31')], [2]],
  [[is('day', 'lessThanOrEquals', '2026-03-31')], [1, 3]],
  [[is('id', '=', 1, 'or'), is('id', '=', 3, 'and'), is('score', 'lessThan', 100, 'or')], [1]],
])('%j finds %j, in the database as in memory', (conditions, ids) => {
  const found = asked(conditions)
  // The database answers in order of name, so the ids are sorted before comparing. This sort goes
  // by text, which is right for ids of one digit; 10 would come before 2.
  expect(found.data.map(({ id }) => id).sort()).toEqual(ids)
  expect(found.totalRowCount).toBe(ids.length)
  expect(rows.filter(fitting(conditions)).map(({ id }) => id)).toEqual(ids)
})

test('pages follow the order that is asked for', () => {
  // By name the order is 3, 1, 2, because "1" comes before letters and a space before "_". A limit
  // of 2 therefore gives 3 and 1, and a start of 2 leaves only 2.
  const ids = (others: object) => asked([], others).data.map(({ id }) => id)
  expect(ids({ limit: 2 })).toEqual([3, 1])
  expect(ids({ start: '2', limit: '2' })).toEqual([2])
  expect(ids({ sort: '{"colId":"score","sort":"desc"}' })).toEqual([3, 2, 1])
  expect(ids({ orderby: '{"orderby":["day"]}' })).toEqual([3, 1, 2])
})

// Keys and comparisons must be known ones, as keys decide what gets into the statement as text.
// "constructor" is there because every object inherits it, and only own keys of `fields` count.
// "all" fails as JSON, while {"hvl":"all"} can be read but holds no list.
test.each([
  { hvl: '{"hvl":[{"key":"password","op":"=","value":1}]}' },
  { hvl: '{"hvl":[{"key":"constructor","op":"=","value":1}]}' },
  { hvl: '{"hvl":[{"key":"id","op":"drop","value":1}]}' },
  { hvl: '{"hvl":[{"key":"id","op":"=","value":"1 OR 1"}]}' },
  { hvl: '{"hvl":"all"}' },
  { hvl: 'all' },
  { sort: '{"colId":"1; DROP TABLE places","sort":"asc"}' },
  { orderby: '{"orderby":["random()"]}' },
])('%j is refused', (input) => {
  expect(() => listPage(store, list, input)).toThrow(Refusal)
})

// A bare array is put under the parameter's own name first, so both forms are read alike from
// there on.
test('the parameter may hold the list itself', () => {
  expect(conditionsOf({ hvl: '[{"key":"id","op":"=","value":1}]' })).toHaveLength(1)
})
