import { readDay } from '../../../src/core/dates'
import type { Id } from '../../../src/core/ids'
import {
  builderQuery,
  joinedOperands,
  type BuilderQuery,
  type Operand,
} from '../../../src/shared/search/query/builderQuery'
import { conditionOn, endOf, startOf } from '../../../src/shared/search/query/operand'
import { translate } from '../../../src/shared/search/query/translate'
import type { CountedBy, TileWidth, WidgetColumn, WidgetType } from '../../../src/shared/widgets/widget'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import {
  answersTo,
  columnsOf,
  familiesOf,
  familyOf,
  type Category,
  type Family,
  type Option,
} from './families'

/** What a widget counts or lists, and how. */
export interface Definition {
  filter: number
  /** The conditions of the filter as they were when the widget was saved. */
  builder: BuilderQuery
  columns?: string[]
  record_count?: number
  category?: Id
  category_type?: WidgetColumn['type']
  /** The ids of its options, picked days, or the questions of cross-match. Without them it counts what is most frequent. */
  specific?: string[]
  /** Days such as "31/01/2027". */
  from?: string
  to?: string
  format?: number
  refresh: number
  width?: TileWidth
}

export interface StoredWidget {
  id: number
  user_id: number
  type_id: WidgetType
  module: number | null
  title: string
  definition: Definition
}

const read = ({
  definition,
  ...row
}: Omit<StoredWidget, 'definition'> & { definition: string }): StoredWidget => ({
  ...row,
  definition: JSON.parse(definition) as Definition,
})

const select = 'SELECT id, user_id, type_id, module, title, definition FROM widgets'

export const widgetsOf = (store: Store, user: SignedIn): StoredWidget[] =>
  store.all<never>(`${select} WHERE user_id = ? ORDER BY place, id`, [user.id]).map(read)

export const ownWidget = (store: Store, user: SignedIn, id: unknown): StoredWidget =>
  found(store, 'user_id = ?', id, [user.id])

/** A widget of the person's own for its form, which shows what it counts now, and keeps that. */
export function widgetToChange(store: Store, user: SignedIn, id: unknown): StoredWidget {
  const widget = ownWidget(store, user, id)
  const { module, definition } = widget
  const family = familiesOf(user).find((one) => one.module === module)
  if (family && definition.category) definition.specific ??= mostFrequent(store, user, family, definition)
  return widget
}

/** Also one on a dashboard that its owner shares with the person. */
export const seenWidget = (store: Store, user: SignedIn, id: unknown): StoredWidget =>
  found(
    store,
    `(user_id = ? OR EXISTS (
       SELECT 1 FROM stored_items JOIN users ON users.id = owner
       WHERE owner = user_id AND org_id = ? AND type = 'webAppWidgetDashboards'
         AND (? IN (SELECT value FROM json_each(stored_items.users))
           OR ? IN (SELECT value FROM json_each(access_levels)))
         AND EXISTS (SELECT 1 FROM json_each(payload, '$.widgets') WHERE value ->> 'id' = widgets.id)
     ))`,
    id,
    [user.id, user.organisation, String(user.id), String(user.accessLevel)],
  )

function found(store: Store, test: string, id: unknown, values: unknown[]): StoredWidget {
  const row = store.one<never>(`${select} WHERE id = ? AND ${test}`, [Number(id) || 0, ...values])
  if (!row) throw new Refusal(404, 'This widget no longer exists.')
  return read(row)
}

/** The kind of record that a widget is about, for whoever may look at these. */
export function familyOfWidget(user: SignedIn, { module }: StoredWidget): Family {
  const family = familyOf(module ?? 0)
  if (!family) throw new Refusal(422, 'This widget counts no records.')
  user.must(family.module, 'view')
  return family
}

export const categoryOfWidget = (
  { categories }: Family,
  { category, category_type }: Definition,
): Category | undefined =>
  category_type === 'dynamic'
    ? { name: 'Answer', field: 'customQuestionIncluded' }
    : categories[category ?? 0]

/** What a list shows of its records, in the order in which somebody chose it. */
export function chosenColumns(
  store: Store,
  user: SignedIn,
  family: Family,
  { columns = [] }: Definition,
): WidgetColumn[] {
  const known = columnsOf(store, user, family)
  return columns.flatMap((column) => known.filter(({ id, type }) => column === `${type}_${id}`))
}

const FEW = 6

function mostFrequent(store: Store, user: SignedIn, family: Family, definition: Definition): string[] {
  const { column = 'venue_id', several } = categoryOfWidget(family, definition)!
  const { sql, values } = family.found(store, user, askedBy(family, definition).query)
  const those = `FROM ${family.table} WHERE ${sql}`
  const others = `UNION ALL SELECT value FROM (
    SELECT ${column} AS first, ${several} AS list ${those} AND ${several} IS NOT NULL
  ), json_each(list) WHERE value IS NOT first`
  return store
    .all<{ id: number }>(
      `SELECT id FROM (SELECT ${column} AS id ${those} AND ${column} IS NOT NULL ${several ? others : ''})
       GROUP BY 1 ORDER BY count(*) DESC LIMIT ${FEW}`,
      several ? [...values, ...values] : values,
    )
    .map(({ id }) => String(id))
}

/** What a widget counts, as far as somebody may know of it. */
export function chosenOptions(
  store: Store,
  user: SignedIn,
  family: Family,
  definition: Definition,
): Option[] {
  const { category, category_type, specific = mostFrequent(store, user, family, definition) } = definition
  if (category_type === 'dynamic')
    return answersTo(store, user, category!).filter(({ id }) => specific.includes(String(id)))
  const { isDay, options } = categoryOfWidget(family, definition) ?? {}
  if (!isDay)
    return (options?.(store, user, specific) ?? []).filter(({ id }) => specific.includes(String(id)))
  return specific
    .map((id) => ({ id, name: id, day: readDay(id) ?? '' }))
    .sort((one, other) => (one.day < other.day ? -1 : 1))
}

/** What a widget asks the search engine; with an option only for what is counted there. Counts and lists both ask this. */
export function askedBy(family: Family, definition: Definition, option?: Option): CountedBy {
  const { from, to } = definition
  const conditions = [
    ...(from ? [dated(family.date, '>=', from)] : []),
    ...(to ? [dated(family.date, '<=', to)] : []),
    ...(option ? [counted(family, definition, option)] : []),
  ]
  const builder = builderQuery([
    ...joinedOperands(definition.builder).filter(({ operand }) => operand.colName),
    ...conditions.map((operand) => ({ operand, join: 'AND' as const })),
  ])
  return { builder, query: translate(builder, family.engine) }
}

const condition = (
  column: string,
  fieldtype: number,
  operation: string,
  more: Partial<Operand>,
): Operand => ({
  ...conditionOn({ label: '', column, fieldtype, operator: [operation] }),
  ...more,
})

function dated(field: string, operation: string, text: string): Operand {
  const day = readDay(text) ?? ''
  return condition(field, 3, operation, { value: startOf(day), value1: endOf(day) })
}

function counted(
  family: Family,
  definition: Definition,
  { id, name, question: label = '' }: Option,
): Operand {
  const { field, isDay } = categoryOfWidget(family, definition)!
  if (isDay) return dated(field, '==', String(id))
  if (definition.category_type !== 'dynamic') return condition(field, 2, '==', { value: id })
  const question = { id: definition.category!, label }
  return condition(field, 5, '==', { question, answer: name })
}
