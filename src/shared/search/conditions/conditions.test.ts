/*
 * Follows search conditions from the filters of a grid to a request and to a record.
 * `convertToHVL` makes conditions of filters, `mergeHvl` strings several lists together and
 * `hvlParameter` writes them for a request, while `conditionGroups` and `fitting` show how a list
 * is read. Most cases are rows of a table with input and expected result.
 */
import { describe, expect, test } from 'vitest'
import { conditionGroups, hvlParameter, mergeHvl, type HVLCondition } from './conditions'
import { convertToHVL, type FilterModel } from './filters'
import { fitting } from './fitting'

/**
 * `join` ties a condition to the one after it and is left out unless given.
 */
const is = (key: string, join?: 'and' | 'or'): HVLCondition => ({
  key,
  op: '=',
  value: 1,
  ...(join && { join }),
})

// The last condition of a list gets an "and" before the next list, even in place of an "or", so
// that `b` can't form a group with `p`. `p` gets one although the list after it is empty; `c`, in
// the last list, gets none.
test.each([
  { lists: [[is('a')], undefined, [is('c')]], merged: { hvl: [is('a', 'and'), is('c')] } },
  {
    lists: [[is('a', 'or'), is('b', 'or')], [is('p')], []],
    merged: { hvl: [is('a', 'or'), is('b', 'and'), is('p', 'and')] },
  },
  { lists: [undefined, undefined, undefined], merged: {} },
])('merging gives $merged', ({ lists, merged }) => {
  // A deep copy, to show that merging sets its joins without touching the lists it was given.
  const before = structuredClone(lists)
  expect(mergeHvl(...lists)).toEqual(merged)
  expect(lists).toEqual(before)
})

test('a request without conditions has no such parameter', () => {
  expect(hvlParameter([], undefined)).toBeUndefined()
  expect(hvlParameter([is('a')])).toBe('{"hvl":[{"key":"a","op":"=","value":1}]}')
})

test('"or" binds tighter than "and", and a missing join is an "and"', () => {
  // The "and" of `b` and the missing join of `c` each end a group. The "or" of `e` has nothing
  // after it and changes nothing.
  const list = [is('a', 'or'), is('b', 'and'), is('c'), is('d', 'or'), is('e', 'or')]
  expect(conditionGroups(list).map((group) => group.map(({ key }) => key).join())).toEqual([
    'a,b',
    'c',
    'd,e',
  ])
})

describe('filters of a grid', () => {
  // An empty text, half a range and an empty choice give no condition, but a zero does. Ranges of
  // numbers are joined by a bare "|", those of dates by one with spaces and without the time. A
  // chosen entry gives its id, or each of several, and loses a leading "val:"; other text stays.
  // Questions are gathered in one condition behind the rest, even if one came first.
  test.each<[name: string, filters: FilterModel, conditions: HVLCondition[]]>([
    ['none', {}, []],
    [
      'text',
      { reference: { filterType: 'text', type: 'contains', filter: 'INC' } },
      [{ key: 'reference', op: 'contains', value: 'INC' }],
    ],
    ['an empty text', { reference: { filterType: 'text', type: 'contains', filter: '' } }, []],
    [
      'zero',
      { score: { filterType: 'number', type: 'equals', filter: 0 } },
      [{ key: 'score', op: 'equals', value: 0 }],
    ],
    [
      'at least',
      { score: { filterType: 'number', type: 'greaterThanOrEqual', filter: 3 } },
      [{ key: 'score', op: 'greaterThanOrEquals', value: 3 }],
    ],
    [
      'a range of numbers',
      { score: { filterType: 'number', type: 'inRange', filter: 0, filterTo: 10 } },
      [{ key: 'score', op: 'between', value: '0|10' }],
    ],
    [
      'a range of dates',
      {
        date: {
          filterType: 'date',
          type: 'inRange',
          dateFrom: '2026-03-01 00:00:00',
          dateTo: '2026-03-31 00:00:00',
        },
      },
      [{ key: 'date', op: 'between', value: '2026-03-01 | 2026-03-31' }],
    ],
    ['half a range of dates', { date: { filterType: 'date', type: 'inRange', dateFrom: '2026-03-01' } }, []],
    [
      'chosen entries',
      {
        status: {
          filterType: 'set',
          values: ['{"label":"Open","id":4}', 'val:7', 'Other', '{"label":"Restricted","id":[8,9]}'],
        },
      },
      [{ key: 'status', op: 'IN', value: [4, '7', 'Other', 8, 9] }],
    ],
    ['no chosen entry', { status: { filterType: 'set', values: [] } }, []],
    [
      'questions',
      {
        custom_questions_17: { filterType: 'set', values: ['Yes'] },
        status: { filterType: 'set', values: ['4'] },
        custom_questions_18: { filterType: 'text', type: 'startsWith', filter: 'A' },
      },
      [
        { key: 'status', op: 'IN', value: ['4'], join: 'and' },
        {
          key: 'custom_questions',
          op: 'IN',
          value: [
            { key: '17', op: 'IN', value: ['Yes'], join: 'and' },
            { key: '18', op: 'startsWith', value: 'A' },
          ],
        },
      ],
    ],
  ])('%s', (_name, filters, conditions) => {
    expect(convertToHVL(filters)).toEqual(conditions)
  })

  test("the screen's filter replaces the grid's in its place, and its conditions come last", () => {
    const text = (filter: string) => ({ filterType: 'text', type: 'contains', filter })
    // The screen's `a` takes over the value but keeps the first place, `c` is new and follows `b`,
    // and the separate condition `d` ends the list.
    const list = convertToHVL({ a: text('1'), b: text('2') }, { a: text('3'), c: text('4') }, is('d'))
    expect(list.map(({ key, value }) => `${key}${value}`)).toEqual(['a3', 'b2', 'c4', 'd1'])
  })
})

// Null fits neither the text "null" nor a number below 5, and an unknown operator fits nothing.
// `IN` takes "a,b" as one value, matches 4 with "4" and needs only one entry of a list.
// `startsWith` overlooks case and the form of an apostrophe, `endsWith` a trailing space, but
// `equals` tells the two apostrophes apart.
test.each<[record: object, condition: Omit<HVLCondition, 'key'>, fits: boolean]>([
  [{ x: null }, { op: 'contains', value: 'null' }, false],
  [{ x: null }, { op: 'lessThan', value: 5 }, false],
  [{ x: 'a,b' }, { op: 'IN', value: ['a,b'] }, true],
  [{ x: [3, 4] }, { op: 'IN', value: ['4'] }, true],
  [{ x: 'a' }, { op: 'sounds like', value: 'a' }, false],
  [{ x: 'Lace Hill Centre' }, { op: 'endsWith', value: 'Centre ' }, true],
  [{ x: 'O’Brien' }, { op: 'startsWith', value: "o'b" }, true],
  [{ x: 'O’Brien' }, { op: 'equals', value: "O'Brien" }, false],
])('%j fits %j: %s', (record, condition, expected) => {
  expect(fitting([{ key: 'x', ...condition }])(record)).toBe(expected)
})
