import type { HVLCondition, Operand } from '../src/shared/search/conditions/conditions'
import { readQuery, type SearchQuery } from '../src/shared/search/engine/query'
import type { SearchColumn, SearchValue } from '../src/shared/search/query/builderQuery'
import { everything, joined, type Clause } from './clauses'
import { type ListFields, MOST, pageOf, where } from './conditions'
import { Refusal } from './refusal'

/** A part of a query, of one of these forms; an empty one asks nothing. */
interface Part {
  match?: Record<string, Operand>
  term?: Record<string, Operand>
  range?: Record<string, Record<string, Operand>>
  simple_query_string?: { fields: string[]; query: string }
  nested?: { query: Part }
  bool?: { must: Part[] }
}

/** Whether people chose the answer to a question, rather than wrote it. */
type OffersChoice = (question: Operand) => boolean

const bounds: Record<string, string | undefined> = {
  gte: 'greaterThanOrEquals',
  gt: 'greaterThan',
  lte: 'lessThanOrEquals',
  lt: 'lessThan',
}

/** What a part asks, all of which must hold. */
function asked({ match, term, range = {}, simple_query_string: text, nested, bool }: Part): HVLCondition[] {
  return [
    ...Object.entries({ ...match, ...term }).map(([key, value]) => ({ key, op: 'equals', value })),
    ...Object.entries(range).flatMap(([key, limits]) =>
      Object.entries(limits).map(([bound, value]) => ({ key, op: bounds[bound] ?? bound, value })),
    ),
    ...(text?.fields ?? []).map((key) => ({ key, op: 'contains', value: text!.query })),
    ...(nested ? asked(nested.query) : []),
    ...(bool?.must ?? []).flatMap(asked),
  ]
}

/** The number of a question and the answer behind it are one condition, on the field that has the answers. */
function withAnswers(conditions: HVLCondition[], offersChoice: OffersChoice): HVLCondition[] {
  return conditions.flatMap((condition, place): HVLCondition | [] => {
    const [, field, part] = /^(.+)\.(question_id|answer)$/.exec(condition.key) ?? []
    if (part === 'answer' && conditions[place - 1]?.key === `${field}.question_id`) return []
    if (part !== 'question_id') return condition
    const question = condition.value as Operand
    const next = conditions[place + 1]
    const answer = next?.key === `${field}.answer` ? (next.value as Operand) : undefined
    const tests = answer !== undefined && offersChoice(question) ? chosen(answer) : { contains: answer ?? '' }
    const value = Object.entries(tests).map(([op, text]) => ({
      key: String(question),
      op,
      value: text,
      join: 'or' as const,
    }))
    return { key: field, value }
  })
}

/** Several chosen answers are one text, "Shouted, Begged". */
const chosen = (answer: Operand) => ({
  equals: answer,
  startsWith: `${answer}, `,
  endsWith: `, ${answer}`,
  contains: `, ${answer}, `,
})

/**
 * What a query of the search screens finds, by a table of what the module's records are searched by. Of its
 * alternatives at least one must hold, whatever else must.
 */
export function searchClause(
  query: SearchQuery = {},
  fields: ListFields,
  offersChoice: OffersChoice = () => false,
): Clause {
  const clauses = (...groups: Part[][]) =>
    groups
      .map((parts) => withAnswers(parts.flatMap(asked), offersChoice))
      .filter((conditions) => conditions.length)
      .map((conditions) => where(conditions, fields))
  const each = (parts: Part[]) => parts.map((part) => [part])
  try {
    const { must, should, must_not } = readQuery(query).lists
    const alternatives = clauses(...each(should))
    const all = [
      ...clauses(must),
      ...(alternatives.length ? [joined(alternatives, ' OR ')] : []),
      ...clauses(...each(must_not)).map(({ sql, values }) => ({ sql: `NOT ifnull(${sql}, 0)`, values })),
    ]
    return all.length ? joined(all, ' AND ') : everything
  } catch (failure) {
    if (failure instanceof Refusal) throw failure
    throw new Refusal(422, 'The search could not be read.')
  }
}

/** The page of hits that a request names, with the ids of the pages around it. Records have the engine's own names. */
export function foundPage(
  input: Record<string, unknown>,
  find: (range: { start: number; limit: number }) => { data: object[]; totalRowCount: number },
) {
  const limit = Math.min(Number(input.count) || 50, MOST)
  const current = pageOf(input)
  const { data, totalRowCount } = find({ start: (current - 1) * limit, limit })
  const last = Math.max(1, Math.ceil(totalRowCount / limit))
  return {
    hits: {
      total: totalRowCount,
      hits: data.map((_source) => ({ _source })),
      current_page: current,
      last_page: last,
      prev_page_id: current > 1 ? current - 1 : null,
      next_page_id: current < last ? current + 1 : null,
    },
  }
}

/** How what is searched for can be compared, by what it is. */
export const comparisons = {
  choice: ['==', '!='],
  text: ['contains', '==', '!='],
  number: ['==', '!=', '>=', '<=', '>', '<'],
  order: ['>=', '<=', '==', '>', '<'],
}

/** A column that searches are put together from, such as `['Status', 'taskStatusId', 2, comparisons.choice, statuses]`. */
export type ColumnEntry = [
  label: string,
  column: string,
  fieldtype: number,
  operator: string[],
  values?: SearchValue[],
]

export const searchColumn = ([label, column, fieldtype, operator, values]: ColumnEntry): SearchColumn => ({
  label,
  column,
  fieldtype,
  operator,
  values,
})
