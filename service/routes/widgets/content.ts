/*
 * Works out what a widget's tile shows at the moment it is asked for. contentOf answers a cross
 * match with its settings alone, then turns away whoever may not view the kind of record, and only
 * then queries. A list gets one page of rows; the other types take their numbers from countsOf and
 * differ only in how they lay them out.
 */
import { readDay } from '../../../src/core/dates'
import {
  widgetTypes,
  type BarContent,
  type CountContent,
  type PieContent,
  type WidgetContent,
} from '../../../src/shared/widgets/widget'
import { foundPage } from '../../search'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { inTurn } from '../../turns'
import { familyOf, type Option } from './families'
import { askedBy, categoryOfWidget, chosenOptions, familyOfWidget, type StoredWidget } from './widget'

interface Counted extends Option {
  count: number
}

/** How many records each option of a widget has. */
export async function countsOf(store: Store, user: SignedIn, widget: StoredWidget): Promise<Counted[]> {
  const { definition } = widget
  const family = familyOfWidget(user, widget)
  const category = categoryOfWidget(family, definition)
  const options = await inTurn(() => chosenOptions(store, user, family, definition))
  if (!category || !options.length) return []
  const { column, isDay, byCount } = category
  // Without an option the clause serves one grouped query; with one it is made for that option
  // alone.
  const found = (option?: Option) => family.found(store, user, askedBy(family, definition, option).query)
  const counted: Counted[] = []
  if (column) {
    const { sql, values } = found()
    const rows = await inTurn(() =>
      store.all<{ key: Option['id']; count: number }>(
        `SELECT ${column} AS key, count(*) AS count FROM ${family.table} WHERE ${sql} GROUP BY 1`,
        values,
      ),
    )
    // Keys become text on both sides, so a numeric column still meets an option whose id is a
    // string. GROUP BY returns no row for a value without records, hence the 0 below. Values that
    // aren't among the options are dropped.
    const counts = new Map(rows.map(({ key, count }) => [String(key), count]))
    const keyOf = ({ id }: Option) => (isDay ? readDay(String(id))! : String(id))
    counted.push(...options.map((option) => ({ ...option, count: counts.get(keyOf(option)) ?? 0 })))
  } else {
    // One query for each option: an incident with two venues counts under both, so the counts may
    // add up to more than there are records.
    for (const option of options) {
      const { sql, values } = found(option)
      const count = await inTurn(() => store.count(`${family.table} WHERE ${sql}`, values))
      counted.push({ ...option, count })
    }
  }
  // The sort is stable: counts of 2, 5 and 2 put the second option first and leave the other two
  // in their order.
  return byCount ? counted.sort((one, other) => other.count - one.count) : counted
}

/** What a tile shows; of a list the page that is asked for. */
export async function contentOf(
  store: Store,
  user: SignedIn,
  widget: StoredWidget,
  { page, count }: Record<string, unknown>,
): Promise<WidgetContent> {
  const { id, type_id, definition } = widget
  const { specific = [], from = '', to = '', record_count } = definition
  if (type_id === widgetTypes.crossMatch)
    return { id, cross_match_options: specific, widget_dateFrom: from, widget_dateTo: to }
  const kind = familyOf(widget.module ?? 0)
  // Others may share it, or somebody's rights have changed; trying again wouldn't help.
  if (kind && !user.may(kind.module, 'view')) {
    const no_data_message = `You are not allowed to see ${kind.name.toLowerCase()}.`
    return { id, show: false, no_data_message, data: [] } satisfies CountContent
  }
  const family = familyOfWidget(user, widget)
  if (type_id === widgetTypes.list) {
    const fit = family.found(store, user, askedBy(family, definition).query)
    // The page size in the request wins over the one stored with the widget.
    const asked = { page, count: count ?? record_count }
    const found = await inTurn(() => foundPage(asked, (range) => family.rows(store, user, fit, range)))
    return { id, ...found } as WidgetContent
  }
  const counted = await countsOf(store, user, widget)
  // Counts of 0 and 0 give show false, 0 and 3 give true with both options in the data.
  const isThere = counted.some((one) => one.count > 0)
  const period = { widget_dateFrom: from, widget_dateTo: to }
  const content = { id, show: isThere, no_data_message: `There were none from ${from} to ${to}.`, ...period }
  // A table of zeros is still shown; only one without any options isn't.
  if (type_id === widgetTypes.counts) {
    const data = counted.map(({ id: cat_id, name, count }) => ({ cat_id, name, count }))
    return { ...content, show: data.length > 0, data } satisfies CountContent
  }
  if (type_id === widgetTypes.pie)
    return { ...content, data: counted.map(({ id, name, count }) => [name, count, id]) } satisfies PieContent
  if (type_id === widgetTypes.bars) {
    const { name: heading = '' } = categoryOfWidget(family, definition) ?? {}
    const bars = counted.map(({ id, name, count }): BarContent['data'][1] => [name, count, '', id])
    return { ...content, data: [[heading, family.name, '', ''], ...bars] } satisfies BarContent
  }
  // Fails to compile once a widget type is added that no branch above returns for.
  return type_id satisfies never
}
