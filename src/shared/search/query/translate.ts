import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { CATEGORY } from '@/shared/search/engine/incidents'
import { queryOf, type Lists, type SearchClause, type SearchQuery } from '@/shared/search/engine/query'
import { blankOperand, builderQuery, joinedOperands, type BuilderQuery, type Operand } from './builderQuery'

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

/** Several clauses hold only together. */
type Translator = (operand: Operand) => SearchClause | SearchClause[]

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
  nested: { path, query: { bool: { must: matches(path, fields) } } },
})
const matches = (path: string, fields: Record<string, unknown>): SearchClause[] =>
  Object.entries(fields).map(([name, value]) => ({ match: { [`${path}.${name}`]: value } }))

const asked = ({ question }: Operand) => ({ question_id: question ? question.id : undefined })
const answered = (operand: Operand) => ({
  ...asked(operand),
  ...(operand.answer != null && { answer: operand.answer }),
})

/** What the search engine knows of a module's records. */
export interface Engine {
  /** By the type of the field and the operation; there are no others. */
  clauses: Record<string, Translator>
  /** Whether the lists of a query lie one level deeper. */
  isDeeper: boolean
}

const everywhere: Engine['clauses'] = {
  '1 ==': match,
  '1 !=': match,
  '1 <=': range({ lte: 'value' }),
  '1 >=': range({ gte: 'value' }),
  '1 >': range({ gt: 'value' }),
  '1 <': range({ lt: 'value' }),
  '1 contains': words,
  '2 ==': term,
  '2 !=': term,
  '3 ==': range({ gte: 'value', lte: 'value1' }),
  '3 <=': range({ lte: 'value1' }),
  '3 >=': range({ gte: 'value' }),
  '3 >': range({ gt: 'value1' }),
  '3 <': range({ lt: 'value' }),
  '4 between': range({ gte: 'value', lte: 'value1' }),
  '8 ==': ({ colName, value }) => nested(`${colName}.location`, { id: value }),
}

const questionOfIncident: Translator = (operand) => nested(operand.colName, asked(operand))

export const incidentEngine: Engine = {
  isDeeper: true,
  clauses: {
    ...everywhere,
    '2 contains': words,
    '5 ==': (operand) => nested(operand.colName, answered(operand)),
    '6 ==': questionOfIncident,
    '6 !=': questionOfIncident,
  },
}

/** Such as 90 for "1:30"; what is typed without a colon stands for itself. */
function minutes(value: Id): Id {
  const [hours, rest] = String(value).split(':')
  return rest === undefined ? value : Math.trunc(Number(hours) * 60) + (parseInt(rest, 10) || 0)
}
const lasting =
  (translator: Translator): Translator =>
  (operand) =>
    translator({ ...operand, value: minutes(operand.value) })

const questionOfTask: Translator = (operand) => matches(operand.colName, asked(operand))

export const taskEngine: Engine = {
  isDeeper: false,
  clauses: {
    ...everywhere,
    '5 ==': (operand) => matches(operand.colName, answered(operand)),
    '6 ==': questionOfTask,
    '6 !=': questionOfTask,
    ...Object.fromEntries(
      ['==', '!=', '<=', '>=', '>', '<'].map((operation) => [
        `7 ${operation}`,
        lasting(everywhere[`1 ${operation}`]),
      ]),
    ),
  },
}

/** Keyboards of phones leave a blank behind the last word. */
const trimmed = <Value>(value: Value) => (typeof value === 'string' ? value.trim() : value) as Value

function clausesOf(operand: Operand, { clauses }: Engine): SearchClause[] {
  const { fieldtype, operation, value, answer } = operand
  const typed = { ...operand, value: trimmed(value), answer: trimmed(answer) }
  return [clauses[`${fieldtype} ${operation}`]?.(typed) ?? {}].flat()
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

/** The query of a module's search engine for records that fit. */
export function translate(builder: Partial<BuilderQuery>, engine: Engine): SearchQuery {
  const { should, must, must_not } = listsOf(builder)
  const together = (operand: Operand): SearchClause => {
    const [first, ...others] = clausesOf(operand, engine)
    return others.length ? { bool: { must: [first, ...others] } } : first
  }
  const lists = {
    should: should.map(together),
    must: must.flatMap((operand) => clausesOf(operand, engine)),
    must_not: must_not.map(together),
  }
  return queryOf(lists, engine.isDeeper)
}
