import {
  comparison,
  conditionGroups,
  operands,
  range,
  type HVLCondition,
  type HVLConditionList,
} from '../src/shared/search/conditions/conditions'
import { everything, joined, spelled, written, type Clause } from './clauses'
import { Refusal } from './refusal'
import type { Store } from './store'

/** Something that a list may be filtered and sorted by. */
export interface ListField {
  /** Column or expression of the list's own tables. */
  column: string
  type?: 'text' | 'name' | 'number' | 'date'
  /** For values that lie in another table: puts the test on `column` into a query of that table. */
  within?: (test: string) => string
  /** For names that stand in another table: finds them there first, in place of looking them up for each row. */
  named?: (fits: (column: string) => Clause) => Clause
}

export const number = (column: string): ListField => ({ column, type: 'number' })

/** The keys that a client may name, each with its text column, its field or a translation of its own. */
export type ListFields = Record<string, string | ListField | ((condition: HVLCondition) => Clause)>

/** Translates a condition list. Only the listed keys get into the statement, and every value is bound. */
export function where(conditions: HVLConditionList, fields: ListFields): Clause {
  const groups = conditionGroups(conditions).map((group) =>
    joined(
      group.map((one) => test(one, fields)),
      ' OR ',
    ),
  )
  return groups.length ? joined(groups, ' AND ') : everything
}

function test(condition: HVLCondition, fields: ListFields): Clause {
  const field = allowed(fields, condition.key)
  if (typeof field === 'function') return field(condition)
  const { column, type = 'text', within, named } = typeof field === 'string' ? { column: field } : field
  if (named) return named((name) => compared(condition, name, type))
  const { sql, values } = compared(condition, column, type)
  return { sql: within ? within(sql) : sql, values }
}

function allowed(fields: ListFields, key: unknown) {
  if (typeof key !== 'string' || !Object.hasOwn(fields, key))
    throw new Refusal(422, `There is no field "${key}".`)
  return fields[key]
}

/** Sorts after every text that begins with the same day. */
const END_OF_DAY = '~'

function compared(condition: HVLCondition, column: string, type: ListField['type']): Clause {
  const bound = (value: unknown) => {
    if (type === 'date') return String(value).slice(0, 10)
    if (type !== 'number') return String(value ?? '')
    if (value === '' || Number.isNaN(Number(value))) throw new Refusal(422, `"${value}" is no number.`)
    return Number(value)
  }
  const one = (sql: string, ...values: unknown[]): Clause => ({ sql: `${column} ${sql}`, values })
  const text = () => String(condition.value)
  const value = () => bound(condition.value)
  const end = type === 'date' ? END_OF_DAY : undefined
  const last = (from: unknown) => (end ? from + end : from)
  const typed = type === 'name' ? spelled : written

  switch (comparison(condition)) {
    case 'contains':
      return typed(column, text())
    case 'startsWith':
      return typed(column, text(), { begins: true })
    case 'endsWith':
      return typed(column, text(), { ends: true })
    case 'equals':
      return end ? one('BETWEEN ? AND ?', value(), last(value())) : one('= ?', value())
    case 'notEquals':
      return end ? one('NOT BETWEEN ? AND ?', value(), last(value())) : one('<> ?', value())
    case 'lessThan':
      return one('< ?', value())
    case 'lessThanOrEquals':
      return one('<= ?', last(value()))
    case 'greaterThan':
      return one('> ?', last(value()))
    case 'greaterThanOrEquals':
      return one('>= ?', value())
    case 'between': {
      const [from, to] = range(condition.value)
      return one('BETWEEN ? AND ?', bound(from), last(bound(to)))
    }
    case 'in':
      return one('IN (SELECT value FROM json_each(?))', JSON.stringify(operands(condition.value).map(bound)))
    default:
      throw new Refusal(422, `There is no comparison "${condition.op}".`)
  }
}

/** The conditions that a request carries. */
export function conditionsOf(input: Record<string, unknown>): HVLConditionList {
  const { hvl } = document(input.hvl, 'hvl') as { hvl?: unknown }
  if (hvl === undefined) return []
  if (!Array.isArray(hvl) || hvl.some((one) => typeof one !== 'object' || !one)) {
    throw new Refusal(422, 'The filter could not be read.')
  }
  return hvl as HVLConditionList
}

function document(text: unknown, name: string): object {
  if (text == null || text === '') return {}
  try {
    const value: unknown = typeof text === 'string' ? JSON.parse(text) : text
    if (typeof value === 'object' && value) return Array.isArray(value) ? { [name]: value } : value
  } catch {
    // Refused below.
  }
  throw new Refusal(422, `The parameter "${name}" could not be read.`)
}

/** A list that the service pages, filters and sorts. */
export interface List {
  /** The tables, with their joins. */
  from: string
  /** The column that tells the rows apart. */
  id: string
  /** What a row consists of. */
  select: string
  fields: ListFields
  /** The usual order. */
  order: string | Clause
  /** What always holds: the user's organisation and rights. */
  always?: Clause
}

/** Fields or expressions by the names that a row has them under. */
export const columns = (fields: Record<string, string | ListField>) =>
  Object.entries(fields)
    .map(([name, field]) => `${typeof field === 'string' ? field : field.column} AS ${name}`)
    .join()

interface ListPage<Row> {
  data: Row[]
  /** Rows on this page. */
  count: number
  /** Rows in the whole filtered list. */
  totalRowCount: number
}

/** No page of a list is longer. */
export const MOST = 1000

/** Answers a page of a list as `start`, `limit`, `hvl`, `sort` and `orderby` ask for it; without a limit a long one. */
export function listPage<Row>(store: Store, list: List, input: Record<string, unknown>): ListPage<Row> {
  const start = whole(input.start ?? input.offset, 0)
  const limit = Math.min(whole(input.limit, MOST), MOST)
  const filter = where(conditionsOf(input), list.fields)
  const { sql, values } = list.always ? joined([list.always, filter], ' AND ') : filter
  const usual = typeof list.order === 'string' ? { sql: list.order, values: [] } : list.order
  const order = [...sorting(input, list.fields), usual.sql, list.id].join()
  // Finds the page by its ids first: that needs no more than an index, however far down the page is.
  const ids = `SELECT ${list.id} FROM ${list.from} WHERE ${sql} ORDER BY ${order} LIMIT ? OFFSET ?`
  const data = store.all<Row>(
    `SELECT ${list.select} FROM ${list.from} WHERE ${list.id} IN (${ids}) ORDER BY ${order}`,
    [...values, ...usual.values, limit, start, ...usual.values],
  )
  return { data, count: data.length, totalRowCount: store.countOnce(`${list.from} WHERE ${sql}`, values) }
}

/** The page that a request names; the first is 1. */
export const pageOf = (input: Record<string, unknown>) => Math.max(1, whole(input.page, 1))

function whole(value: unknown, usual: number): number {
  const number = parseInt(String(value), 10)
  return number >= 0 ? number : usual
}

function sorting(input: Record<string, unknown>, fields: ListFields): string[] {
  const { colId, sort } = document(input.sort, 'sort') as { colId?: string; sort?: string }
  const { orderby = [] } = document(input.orderby, 'orderby') as { orderby?: string[] }
  const column = (key: string) => {
    const field = allowed(fields, key)
    if (typeof field === 'function' || (typeof field === 'object' && field.within)) {
      throw new Refusal(422, `The list can't be sorted by "${key}".`)
    }
    return typeof field === 'string' ? field : field.column
  }
  return [
    ...(colId ? [`${column(colId)} ${sort === 'desc' ? 'DESC' : 'ASC'}`] : []),
    ...[orderby].flat().map(column),
  ]
}
