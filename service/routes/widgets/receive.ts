/*
 * Turns what the widget form sends into a definition to store, or throws a Refusal with status 422
 * and a message for the person. savedWidget first settles the type, since a cross match, a list
 * and a counted widget need different fields. For the last two, filterOf then decides the family,
 * and the columns or the category are looked up within it. A change to an existing widget is first
 * combined with its stored fields and passes the same checks as a new one.
 */
import { same } from '../../../src/core/compare'
import { readDay } from '../../../src/core/dates'
import { builderQuery, type BuilderQuery } from '../../../src/shared/search/query/builderQuery'
import { widgetTypes } from '../../../src/shared/widgets/widget'
import { withChanges } from '../../changes'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { textOf } from '../../texts'
import { matchedQuestions } from '../crossMatch/table'
import { formats, recordCounts, refreshIntervals, types } from './choices'
import { categoriesIn, columnsOf, familiesOf, familyOf } from './families'
import type { Definition, StoredWidget } from './widget'

/**
 * Raw form input: a value may be missing, a number, a text or an array, so each is converted
 * before it is compared.
 */
type Input = Record<string, unknown>
export type SavedWidget = Pick<StoredWidget, 'type_id' | 'module' | 'title' | 'definition'>

/** In minutes, where nobody is asked: for lists, and to begin with. */
export const REFRESH = 5

/**
 * Accepts nothing, one value or an array: undefined gives [], 7 gives ['7'], and ['3', ''] gives
 * ['3'].
 */
const texts = (value: unknown) => [value ?? []].flat().map(String).filter(Boolean)

/** One of the choices that the dialog offers. */
function chosen<Choice>(choices: Choice[], fits: (choice: Choice) => boolean, missing: string): Choice {
  const choice = choices.find(fits)
  if (!choice) throw new Refusal(422, missing)
  return choice
}

/** A widget that is there, by the names that its form has for it. What a form adds to its options is of one category. */
const fieldsOf = ({ type_id, title, definition }: SavedWidget, sent: Input): Input => ({
  widget_type: type_id,
  widget_filter: definition.filter,
  columns: definition.columns,
  record_count: definition.record_count,
  widget_category: definition.category,
  widget_category_type: definition.category_type,
  widget_specific:
    same(sent.widget_category, definition.category) && sent.widget_category_type === definition.category_type
      ? definition.specific
      : undefined,
  widget_dateFrom: definition.from,
  widget_dateTo: definition.to,
  widget_name: title,
  widget_format: definition.format,
  widget_refresh: definition.refresh,
})

/** What somebody saves as a widget, or as changes to one that is there. */
export function savedWidget(store: Store, user: SignedIn, sent: Input, known?: SavedWidget): SavedWidget {
  // Stored options are handed over only while the category and its type stay the same. After a
  // change of category the old ids would mean something else, so the form has to send new ones.
  const input = known ? withChanges(fieldsOf(known, sent), sent) : sent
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
  // filterOf refuses a module outside the families that the user may view, so familyOf finds one
  // on the next line.
  const { name, module, builder, filter } = filterOf(store, user, Number(input.widget_filter), known)
  const family = familyOf(module)!
  if (type_id === widgetTypes.list) {
    const known = columnsOf(store, user, family).map(({ id, type }) => `${type}_${id}`)
    // Unknown columns are dropped without a word, and the rest keep the order in which they were
    // sent. Only when none is left is the widget refused.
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
  // The type has to match as well as the id, because a static category and a question may have the
  // same number. A missing type counts as static.
  const { id: category, type: category_type } = chosen(
    categoriesIn(store, user, family),
    ({ id, type }) =>
      String(id) === String(input.widget_category) && type === (input.widget_category_type || 'static'),
    'Choose a category.',
  )
  const specific = texts(input.widget_specific)
  if (!specific.length) throw new Refusal(422, 'Choose at least one option.')
  // Only bars keep a number format; an unknown one is left undefined rather than refused.
  const format =
    type_id === widgetTypes.bars
      ? formats.find(({ id }) => id === Number(input.widget_format))?.id
      : undefined
  const counted = { filter, builder, category, category_type, specific, format }
  const definition: Definition = { ...counted, ...periodOf(input), ...refreshOf(input) }
  return { type_id, module, title: titleOf(input), definition }
}

function titleOf({ widget_name }: Input): string {
  const title = textOf(widget_name)
  if (!title) throw new Refusal(422, 'Enter a name.')
  return title
}

/**
 * Returns the days as they were sent but compares what readDay makes of them, since text such as
 * 31/01 would sort after 01/02. A period of a single day is allowed.
 */
function periodOf({ widget_dateFrom, widget_dateTo }: Input) {
  const [from, to] = [widget_dateFrom, widget_dateTo].map((day) => String(day ?? ''))
  const [first, last] = [from, to].map((day) => readDay(day))
  if (!first || !last) throw new Refusal(422, 'Choose the first and the last day.')
  if (last < first) throw new Refusal(422, 'The last day is before the first.')
  return { from, to }
}

/**
 * Anything that isn't offered falls back to 0, which is no refresh: 15 stays 15, while 7 or a
 * missing value becomes 0.
 */
const refreshOf = ({ widget_refresh }: Input) => ({
  refresh: refreshIntervals.find(({ id }) => id === Number(widget_refresh))?.id ?? 0,
})

/**
 * Ids that matchedQuestions doesn't return for this user are dropped; it takes at least one known
 * question to go on.
 */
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

/**
 * A filter that widgets can count by: all records of a kind, or a search that the person has saved. A widget keeps the
 * conditions of one that was deleted since.
 */
function filterOf(store: Store, user: SignedIn, id: number, known?: SavedWidget): Filter {
  // The ids for all records are negative, -1 for incidents and -2 for tasks, and are looked up
  // only among the families that the user may view.
  const families = familiesOf(user)
  const all = families.find((family) => family.all.id === id)
  if (all) return { filter: id, name: all.all.name, module: all.module, builder: builderQuery() }
  const saved = store.one<{ name: string; module: number; data: string }>(
    'SELECT name, module, data FROM saved_filters WHERE id = ? AND user_id = ?',
    [id, user.id],
  )
  // The stored copy counts only if the widget still names the same filter. A cross match has no
  // module and can't supply one.
  const kept = known?.definition.filter === id && known.module ? known : undefined
  // A saved filter that still exists comes before the copy, so saving the widget again takes over
  // its current conditions. With the copy, the title serves as the name, which a list then keeps
  // as its own title.
  const found: Filter | undefined = saved
    ? { ...saved, filter: id, builder: JSON.parse(saved.data) as BuilderQuery }
    : kept && { filter: id, name: kept.title, module: kept.module!, builder: kept.definition.builder }
  // Applies to the stored copy too: whoever has lost the right to view the module can't save the
  // widget again.
  if (!found || !families.some(({ module }) => module === found.module))
    throw new Refusal(422, 'Choose a filter.')
  return found
}
