import type { HVLCondition, HVLConditionList, Operand } from './conditions'
import { daysOf } from './periods'

/** The filter that a person set on one column of a grid. */
export interface ColumnFilter {
  filterType?: string
  /** The comparison chosen in the filter. */
  type?: string | null
  filter?: Operand | null
  filterTo?: Operand | null
  dateFrom?: string | null
  dateTo?: string | null
  /** One of the organisation's periods in place of days: these change while somebody looks at a list. */
  period?: string
  /** The chosen entries of a set filter: ids, or JSON texts of {label, id}. */
  values?: (string | null)[]
}

export type FilterModel = Record<string, ColumnFilter>

const QUESTION = 'custom_questions_'

const operators: Record<string, string> = {
  contains: 'contains',
  equals: 'equals',
  startsWith: 'startsWith',
  endsWith: 'endsWith',
  lessThan: 'lessThan',
  greaterThan: 'greaterThan',
  lessThanOrEqual: 'lessThanOrEquals',
  greaterThanOrEqual: 'greaterThanOrEquals',
  notEqual: 'notEquals',
  inRange: 'between',
}

/** The conditions of a grid's filters; an external filter takes the place of the grid's own for the same column. */
export function convertToHVL(
  filters: FilterModel = {},
  external: FilterModel = {},
  extra: HVLCondition | HVLConditionList = [],
  now?: Date,
): HVLConditionList {
  const conditions = Object.entries({ ...filters, ...external }).flatMap(([key, filter]) => {
    const value = operand(filter, now)
    if (value == null || value === '' || (Array.isArray(value) && !value.length)) return []
    return [{ key, op: filter.values ? 'IN' : operators[filter.type ?? ''], value }]
  })
  const fields = conditions.filter(({ key }) => !key.startsWith(QUESTION))
  const questions = conditions
    .filter(({ key }) => key.startsWith(QUESTION))
    .map((condition) => ({ ...condition, key: condition.key.slice(QUESTION.length) }))
  const group = questions.length ? [{ key: 'custom_questions', op: 'IN', value: chained(questions) }] : []
  return [...chained([...fields, ...group]), ...[extra].flat()]
}

function operand(filter: ColumnFilter, now?: Date): HVLCondition['value'] | null | undefined {
  if (filter.values) return filter.values.flatMap((value) => idOf(value ?? ''))
  if (filter.filterType === 'date') {
    if (filter.period) return daysOf(filter.period, now)?.join(' | ')
    if (filter.type === 'equals') return filter.dateFrom
    if (filter.type !== 'inRange' || !filter.dateFrom || !filter.dateTo) return undefined
    return `${day(filter.dateFrom)} | ${day(filter.dateTo)}`
  }
  if (filter.type === 'inRange') return `${filter.filter}|${filter.filterTo}`
  return filter.filter
}

const day = (date: string) => date.split(' ')[0]

/** A chosen entry stands for its id, or for several where entries of one name were merged; "val:7" stands for 7. */
function idOf(value: string): Operand | Operand[] {
  try {
    const entry: unknown = JSON.parse(value)
    if (typeof entry === 'object' && entry && 'id' in entry) return entry.id as Operand | Operand[]
  } catch {
    // A plain id.
  }
  return value.split(':')[1] ?? value
}

function chained(conditions: HVLConditionList): HVLConditionList {
  return conditions.map((condition, index) =>
    index < conditions.length - 1 ? { ...condition, join: 'and' } : condition,
  )
}
