import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { SearchClause, SearchQuery } from '@/shared/search/rows/requests'
import { blankOperand, builderQuery, joinedOperands, type BuilderQuery, type Operand } from './builderQuery'

/** What must hold, of what at least one must, and what must not. */
export type Lists<Entry> = Record<'should' | 'must' | 'must_not', Entry[]>

/**
 * How the search engine takes the conditions: it knows no order and no brackets. Those beside an "OR" are alternatives
 * of which at least one must hold.
 */
export function listsOf(query: Partial<BuilderQuery>): Lists<Operand> {
  const lists: Lists<Operand> = { should: [], must: [], must_not: [] }
  const conditions = joinedOperands(query)
  for (const [place, { operand, join }] of conditions.entries()) {
    if (!operand.colName) continue
    const alternative = join === 'OR' || conditions[place + 1]?.join === 'OR'
    lists[operand.operation === '!=' ? 'must_not' : alternative ? 'should' : 'must'].push(operand)
  }
  return lists
}

/**
 * What a search finds where it could be read in another way: all of the one must hold, and at least one of the others,
 * where there are any. What must not be is no alternative, whatever stands in front of it.
 */
export function meaningOf(query: Partial<BuilderQuery>): { all: Operand[]; any: Operand[] } | undefined {
  const { should, must, must_not } = listsOf(query)
  const all = [...must, ...must_not]
  const hasOr = joinedOperands(query).some(({ join }) => join === 'OR')
  return hasOr && all.length && all.length + should.length > 1 ? { all, any: should } : undefined
}

const CATEGORY = 'incidentCategoryId'

type Translator = (operand: Operand) => SearchClause

const match: Translator = ({ colName, value }) => ({ match: { [colName]: value } })
const term: Translator = ({ colName, value }) => ({ term: { [colName]: value } })
const words: Translator = ({ colName, value }) => ({
  simple_query_string: { fields: [colName], query: value },
})

type Limits = Partial<Record<'gte' | 'lte' | 'gt' | 'lt', 'value' | 'value1'>>

const range =
  (limits: Limits): Translator =>
  (operand) => {
    const { colName, fieldtype } = operand
    const key = colName === 'offenderDob' && Number(fieldtype) === 3 ? `${colName}.date` : colName
    const bounds = Object.entries(limits).map(([bound, end]) => [bound, operand[end]])
    return { range: { [key]: Object.fromEntries(bounds) } }
  }

const nested = (path: string, fields: Record<string, unknown>): SearchClause => ({
  nested: {
    path,
    query: {
      bool: {
        must: Object.entries(fields).map(([name, value]) => ({ match: { [`${path}.${name}`]: value } })),
      },
    },
  },
})
const asked = ({ question }: Operand) => ({ question_id: question ? question.id : undefined })
const question: Translator = (operand) => nested(operand.colName, asked(operand))

/** By the type of the field and the operation. The search engine has no others for incidents. */
const clauses: Record<string, Translator> = {
  '1 ==': match,
  '1 !=': match,
  '1 <=': range({ lte: 'value' }),
  '1 >=': range({ gte: 'value' }),
  '1 >': range({ gt: 'value' }),
  '1 <': range({ lt: 'value' }),
  '1 contains': words,
  '2 ==': term,
  '2 !=': term,
  '2 contains': words,
  '3 ==': range({ gte: 'value', lte: 'value1' }),
  '3 <=': range({ lte: 'value1' }),
  '3 >=': range({ gte: 'value' }),
  '3 >': range({ gt: 'value1' }),
  '3 <': range({ lt: 'value' }),
  '4 between': range({ gte: 'value', lte: 'value1' }),
  '5 ==': (operand) =>
    nested(operand.colName, {
      ...asked(operand),
      ...(operand.answer != null && { answer: operand.answer }),
    }),
  '6 ==': question,
  '6 !=': question,
  '8 ==': ({ colName, value }) => nested(`${colName}.location`, { id: value }),
}

/** Keyboards of phones leave a blank behind the last word. */
const trimmed = <Value>(value: Value) => (typeof value === 'string' ? value.trim() : value) as Value

const clauseOf: Translator = (operand) => {
  const { fieldtype, operation, value, answer } = operand
  const typed = { ...operand, value: trimmed(value), answer: trimmed(answer) }
  return clauses[`${fieldtype} ${operation}`]?.(typed) ?? {}
}

/** The category stands among the conditions, for a search that is kept and may be run elsewhere. */
export function withCategory(query: BuilderQuery, category: Id): BuilderQuery {
  const known = joinedOperands(query)
  const operand: Operand = {
    ...blankOperand(),
    colName: CATEGORY,
    fieldtype: 2,
    operation: '==',
    value: category,
  }
  const isThere = known.some(
    ({ operand: { colName, value } }) => colName === CATEGORY && same(value, category),
  )
  return isThere ? query : builderQuery([...known, { operand, join: 'AND' }])
}

/** The search engine's query for incidents that fit; on request only those of a category. */
export function translate(builder: Partial<BuilderQuery>, category?: Id): SearchQuery {
  const { should, must, must_not } = listsOf(builder)
  const ofCategory = category ? [{ term: { [CATEGORY]: category } }] : []
  const bool = {
    should: should.map(clauseOf),
    must: [...ofCategory, ...must.map(clauseOf)],
    must_not: must_not.map(clauseOf),
  }
  return { query: { constant_score: { filter: { bool: { must: { bool } } } } } }
}
