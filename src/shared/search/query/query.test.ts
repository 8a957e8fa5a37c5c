import { describe, expect, test } from 'vitest'
import { readQuery } from '@/shared/search/engine/query'
import {
  blankOperand,
  builderQuery,
  joinedOperands,
  tokensOf,
  type BuilderQuery,
  type Operand,
} from './builderQuery'
import { incidentSearch, taskSearch, type SearchKind } from './kinds'
import { listsOf, meaningOf, withCategory } from './translate'

const operand = (colName: string, more: Partial<Operand> = {}): Operand => ({
  ...blankOperand(),
  colName,
  fieldtype: 1,
  operation: '==',
  value: 'x',
  ...more,
})
const [A, B, C, D] = ['a', 'b', 'c', 'd'].map((name) => operand(name))
const notA = { ...A, operation: '!=' }
const custom: Operand = { ...blankOperand('custom'), custom: 'Ask the shop' }

/** A search as it reads: conditions with the operators between them. */
const search = (first: Operand, ...others: (Operand | 'AND' | 'OR')[]) =>
  builderQuery([
    { operand: first, join: 'AND' },
    ...others.flatMap((part, place) =>
      typeof part === 'string' ? [{ join: part, operand: others[place + 1] as Operand }] : [],
    ),
  ])

const stored = (more: object): BuilderQuery => ({
  expression: null,
  operands: [A],
  operatorList: ['AND'],
  bracketIds: [],
  ...more,
})

describe('conditions become lists of what must hold, of alternatives and of what must not', () => {
  test.each<[string, BuilderQuery, must: string, should: string, mustNot?: string]>([
    ['A', search(A), 'a', ''],
    ['A or B', search(A, 'OR', B), '', 'ab'],
    ['A and B', search(A, 'AND', B), 'ab', ''],
    ['A or B and C', search(A, 'OR', B, 'AND', C), 'c', 'ab'],
    ['A and B or C', search(A, 'AND', B, 'OR', C), 'a', 'bc'],
    ['A or B and C or D', search(A, 'OR', B, 'AND', C, 'OR', D), '', 'abcd'],
    ['not A or B', search(notA, 'OR', B), '', 'b', 'a'],
    ['A or a note or C', search(A, 'OR', custom, 'OR', C), '', 'ac'],
    ['a note and C', search(custom, 'AND', C), 'c', ''],
    [
      'B or C, after A was taken out in front of them',
      stored({ operands: [null, B, C], operatorList: [null, 'OR', 'OR'] }),
      '',
      'bc',
    ],
    ['nothing', {} as BuilderQuery, '', ''],
  ])('%s', (_, query, must, should, mustNot = '') => {
    const names = Object.entries(listsOf(query)).map(([list, found]) => [
      list,
      found.map(({ colName }) => colName).join(''),
    ])
    expect(Object.fromEntries(names)).toEqual({ must, should, must_not: mustNot })
  })
})

test.each<[string, BuilderQuery, all?: string, any?: string]>([
  ['A or B and C', search(A, 'OR', B, 'AND', C), 'c', 'ab'],
  ['not A or not A', search(notA, 'OR', notA), 'aa', ''],
  ['not A and B', search(notA, 'AND', B)],
  ['A or B', search(A, 'OR', B)],
])('%s is explained where it could be read in another way', (_, query, all, any) => {
  const names = (found?: Operand[]) => found?.map(({ colName }) => colName).join('')
  const meaning = meaningOf(query)
  expect([names(meaning?.all), names(meaning?.any)]).toEqual([all, any])
})

const { translate } = incidentSearch
const asked = (kind: SearchKind, ...parts: Parameters<typeof search>) =>
  readQuery(kind.translate(search(...parts))).lists

const day = { value: '2026-12-24T00:00:00+01:00', value1: '2026-12-24T23:59:59+01:00' }
const question = { id: 7, label: 'Was the van locked?' }
const inside = (path: string, ...must: object[]) => ({ nested: { path, query: { bool: { must } } } })

test.each<[number, string, Partial<Operand>, clause: object]>([
  [1, '==', {}, { match: { a: 'x' } }],
  [1, '==', { value: ' x y ' }, { match: { a: 'x y' } }],
  [1, '!=', {}, { match: { a: 'x' } }],
  [1, '<=', { value: 5 }, { range: { a: { lte: 5 } } }],
  [1, '>', { value: 5 }, { range: { a: { gt: 5 } } }],
  [1, 'contains', {}, { simple_query_string: { fields: ['a'], query: 'x' } }],
  [2, '==', { value: 3 }, { term: { a: 3 } }],
  [2, '<=', { value: 3 }, {}],
  [3, '==', day, { range: { a: { gte: day.value, lte: day.value1 } } }],
  [
    3,
    '==',
    { ...day, colName: 'offenderDob' },
    { range: { 'offenderDob.date': { gte: day.value, lte: day.value1 } } },
  ],
  [3, '<=', day, { range: { a: { lte: day.value1 } } }],
  [3, '>=', day, { range: { a: { gte: day.value } } }],
  [3, '>', day, { range: { a: { gt: day.value1 } } }],
  [3, '<', day, { range: { a: { lt: day.value } } }],
  [4, 'between', day, { range: { a: { gte: day.value, lte: day.value1 } } }],
  [
    5,
    '==',
    { question, answer: 'No' },
    inside('a', { match: { 'a.question_id': 7 } }, { match: { 'a.answer': 'No' } }),
  ],
  [5, '==', { question, answer: null }, inside('a', { match: { 'a.question_id': 7 } })],
  [6, '!=', { question }, inside('a', { match: { 'a.question_id': 7 } })],
  [7, '==', { value: '10:30' }, {}],
  [8, '==', { value: 4 }, inside('a.location', { match: { 'a.location.id': 4 } })],
])('a condition of type %i with %s and %j', (fieldtype, operation, more, clause) => {
  const lists = asked(incidentSearch, { ...A, fieldtype, operation, ...more })
  expect(lists[operation === '!=' ? 'must_not' : 'must']).toEqual([clause])
})

const [isAsked, isAnswered] = [{ match: { 'a.question_id': 7 } }, { match: { 'a.answer': 'No' } }]

test.each<[number, string, Partial<Operand>, ...clauses: object[]]>([
  [2, '==', { value: 3 }, { term: { a: 3 } }],
  [2, 'contains', { value: 3 }, {}],
  [5, '==', { question, answer: 'No' }, isAsked, isAnswered],
  [6, '!=', { question }, isAsked],
  [7, '>', { value: '1:30' }, { range: { a: { gt: 90 } } }],
  [7, '!=', { value: '0:05' }, { match: { a: 5 } }],
  [7, '==', { value: '90' }, { match: { a: '90' } }],
  [8, '==', { value: 4 }, inside('a.location', { match: { 'a.location.id': 4 } })],
])('a condition on tasks of type %i with %s and %j', (fieldtype, operation, more, ...clauses) => {
  const lists = asked(taskSearch, { ...A, fieldtype, operation, ...more })
  expect(lists[operation === '!=' ? 'must_not' : 'must']).toEqual(clauses)
})

test('an answer that is one of several alternatives stays with its question', () => {
  const answer = { ...A, fieldtype: 5, question, answer: 'No' }
  const { should } = asked(taskSearch, answer, 'OR', B)
  expect(should).toEqual([{ bool: { must: [isAsked, isAnswered] } }, { match: { b: 'x' } }])
})

const [a, b, c] = ['a', 'b', 'c'].map((name) => ({ match: { [name]: 'x' } }))

test('each module has its lists where its search engine looks for them', () => {
  const bool = { must: [a], should: [], must_not: [] }
  expect(incidentSearch.translate(search(A))).toEqual({
    query: { constant_score: { filter: { bool: { must: { bool } } } } },
  })
  expect(taskSearch.translate(search(A))).toEqual({ query: { constant_score: { filter: { bool } } } })
})

test('alternatives count also beside what must hold, such as the category of a list', () => {
  const must = [{ term: { incidentCategoryId: '14' } }]
  const bool = { must, should: [a, b], must_not: [], minimum_should_match: 1 }
  expect(translate(search(A, 'OR', B), '14')).toEqual({
    query: { constant_score: { filter: { bool: { must: { bool } } } } },
  })
  expect(taskSearch.translate(search(A, 'OR', B, 'AND', C))).toMatchObject({
    query: { constant_score: { filter: { bool: { must: [c], minimum_should_match: 1 } } } },
  })
})

test('a search that is kept within a category finds the same outside', () => {
  const kept = withCategory(search(A, 'OR', B), '14')
  expect(translate(kept)).toEqual(translate(search(A, 'OR', B), '14'))
  expect(withCategory(kept, 14)).toBe(kept)
})

test('a search is stored without gaps', () => {
  const gaps = stored({
    operands: [null, B, null, D],
    operatorList: [null, 'AND', null, 'OR'],
    expression: '1OR3NaN',
  })
  expect(builderQuery(joinedOperands(gaps))).toEqual({
    expression: '0OR1NaNNaNNaNNaNNaN',
    operands: [B, D],
    operatorList: ['AND', 'OR'],
    bracketIds: [],
  })
})

test.each<[BuilderQuery, tokens: string]>([
  [stored({ expression: '0NaNNaNNaN' }), 'a'],
  [stored({}), 'a'],
  [search(A, 'AND', B, 'OR', C), 'a AND b OR c'],
  [
    stored({ expression: '(0OR1)AND2', operands: [A, B, C], operatorList: ['AND', 'OR', 'AND'] }),
    '( a OR b ) AND c',
  ],
  // As they were stored until 2.0 after a condition was taken out.
  [stored({ expression: '1AND2NaN', operands: [B, C], operatorList: ['AND', 'AND'] }), 'b AND c'],
  [stored({ expression: '0OR1AND2', operands: [B, C], operatorList: ['AND', 'AND'] }), 'b AND c'],
])('%j reads "%s"', (query, tokens) => {
  const read = tokensOf(query).map((token) => (typeof token === 'string' ? token : token.colName))
  expect(read.join(' ')).toBe(tokens)
})
