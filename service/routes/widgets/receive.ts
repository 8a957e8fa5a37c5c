import { readDay } from '../../../src/core/dates'
import { builderQuery, type BuilderQuery } from '../../../src/shared/search/query/builderQuery'
import { widgetTypes } from '../../../src/shared/widgets/widget'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { matchedQuestions } from '../crossMatch/table'
import { formats, recordCounts, refreshIntervals, types } from './choices'
import { categoriesIn, columnsOf, familiesOf, familyOf } from './families'
import type { Definition, StoredWidget } from './widget'

type Input = Record<string, unknown>
export type SavedWidget = Pick<StoredWidget, 'type_id' | 'module' | 'title' | 'definition'>

/** In minutes, where nobody is asked: for lists, and to begin with. */
export const REFRESH = 5

const texts = (value: unknown) => [value ?? []].flat().map(String).filter(Boolean)

/** One of the choices that the dialog offers. */
function chosen<Choice>(choices: Choice[], fits: (choice: Choice) => boolean, missing: string): Choice {
  const choice = choices.find(fits)
  if (!choice) throw new Refusal(422, missing)
  return choice
}

/** What somebody saves as a widget. */
export function savedWidget(store: Store, user: SignedIn, input: Input): SavedWidget {
  const { id: type_id } = chosen(types, ({ id }) => id === Number(input.widget_type), 'Choose a type.')
  if (type_id === widgetTypes.crossMatch) {
    const specific = questionsOf(store, user, texts(input.widget_specific))
    const definition = { filter: 0, builder: builderQuery(), category: 1, specific, ...periodOf(input) }
    return {
      type_id,
      module: null,
      title: titleOf(input),
      definition: { ...definition, ...refreshOf(input) },
    }
  }
  const { name, module, builder, filter } = filterOf(store, user, Number(input.widget_filter))
  const family = familyOf(module)!
  if (type_id === widgetTypes.list) {
    const known = columnsOf(store, user, family).map(({ id, type }) => `${type}_${id}`)
    const columns = texts(input.columns).filter((column) => known.includes(column))
    if (!columns.length) throw new Refusal(422, 'Choose what the list shows.')
    const { value: record_count } = chosen(
      recordCounts,
      ({ value }) => value === Number(input.record_count),
      'Choose how many records a page has.',
    )
    return {
      type_id,
      module,
      title: name,
      definition: { filter, builder, columns, record_count, refresh: REFRESH },
    }
  }
  const { id: category, type: category_type } = chosen(
    categoriesIn(store, user, family),
    ({ id, type }) =>
      String(id) === String(input.widget_category) && type === (input.widget_category_type || 'static'),
    'Choose a category.',
  )
  const specific = texts(input.widget_specific)
  if (!specific.length) throw new Refusal(422, 'Choose at least one option.')
  const format =
    type_id === widgetTypes.bars
      ? formats.find(({ id }) => id === Number(input.widget_format))?.id
      : undefined
  const counted = { filter, builder, category, category_type, specific, format }
  const definition: Definition = { ...counted, ...periodOf(input), ...refreshOf(input) }
  return { type_id, module, title: titleOf(input), definition }
}

function titleOf({ widget_name }: Input): string {
  const title = String(widget_name ?? '').trim()
  if (!title) throw new Refusal(422, 'Enter a name.')
  return title
}

function periodOf({ widget_dateFrom, widget_dateTo }: Input) {
  const [from, to] = [widget_dateFrom, widget_dateTo].map((day) => String(day ?? ''))
  const [first, last] = [from, to].map((day) => readDay(day))
  if (!first || !last) throw new Refusal(422, 'Choose the first and the last day.')
  if (last < first) throw new Refusal(422, 'The last day is before the first.')
  return { from, to }
}

const refreshOf = ({ widget_refresh }: Input) => ({
  refresh: refreshIntervals.find(({ id }) => id === Number(widget_refresh))?.id ?? 0,
})

function questionsOf(store: Store, user: SignedIn, ids: string[]): string[] {
  const questions = matchedQuestions(store, user).map(({ id }) => String(id))
  const known = ids.filter((id) => questions.includes(id))
  if (!known.length) throw new Refusal(422, 'Choose at least one question.')
  return known
}

interface Filter {
  filter: number
  name: string
  module: number
  builder: BuilderQuery
}

/** A filter that widgets can count by: all records of a kind, or a search that the person has saved. */
function filterOf(store: Store, user: SignedIn, id: number): Filter {
  const all = familiesOf(user).find((family) => family.all.id === id)
  if (all) return { filter: id, name: all.all.name, module: all.module, builder: builderQuery() }
  const saved = store.one<{ name: string; module: number; data: string }>(
    'SELECT name, module, data FROM saved_filters WHERE id = ? AND user_id = ?',
    [id, user.id],
  )
  if (!saved || !familiesOf(user).some(({ module }) => module === saved.module))
    throw new Refusal(422, 'Choose a filter.')
  return { ...saved, filter: id, builder: JSON.parse(saved.data) as BuilderQuery }
}
