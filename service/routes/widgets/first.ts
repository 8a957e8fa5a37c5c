/*
 * Builds the starting set of widgets for a user, as definitions of the same shape that savedWidget
 * returns. The helpers list and counted each give an array of one widget, or an empty one where
 * the user may not view that family, so the final spread needs no checks of its own. Nothing is
 * stored here.
 */
import dayjs from 'dayjs'
import { builderQuery } from '../../../src/shared/search/query/builderQuery'
import { widgetTypes, type TileWidth, type WidgetType } from '../../../src/shared/widgets/widget'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { matchedQuestions } from '../crossMatch/table'
import { familiesOf, incidents, tasks, type Family } from './families'
import { REFRESH, type SavedWidget } from './receive'
import type { Definition } from './widget'

/** What somebody's dashboard shows before they arranged it: what happened lately, and what is to be done. */
export function firstWidgets(store: Store, user: SignedIn): SavedWidget[] {
  const day = (moment: dayjs.Dayjs) => moment.format('DD/MM/YYYY')
  // The period spans 18 whole months, the current one being the seventh: on any day in May it runs
  // from 1 November of the previous year to 30 April of the next.
  const begin = dayjs().startOf('month').subtract(6, 'month')
  // Nobody wants to move the end of it every day.
  const period = { from: day(begin), to: day(begin.add(18, 'month').subtract(1, 'day')) }
  const families = familiesOf(user)
  const all = { builder: builderQuery(), refresh: REFRESH }

  const list = (family: Family, title: string, width: TileWidth, ...shown: string[]): SavedWidget[] => {
    // Compares by identity, which works because familiesOf filters the same two objects that are
    // imported here.
    if (!families.includes(family)) return []
    // The same "type_id" form that savedWidget accepts, so siteName becomes static_siteName.
    const columns = shown.map((column) => `static_${column}`)
    const definition = { ...all, filter: family.all.id, columns, record_count: 10, width }
    return [{ type_id: widgetTypes.list, module: family.module, title, definition }]
  }
  const counted = (type_id: WidgetType, family: Family, name: string, width: TileWidth): SavedWidget[] => {
    if (!families.includes(family)) return []
    // The name must be exactly that of a category in families.ts, such as Venue; renaming one
    // there without changing the calls below makes this destructuring throw.
    const [category, { byCount, options }] = Object.entries(family.categories).find(
      ([, one]) => one.name === name,
    )!
    // What has no order is worked out whenever it is shown: nobody knows yet what will happen here most.
    const specific = byCount ? undefined : options?.(store, user).map(({ id }) => String(id))
    const definition: Definition = { ...all, ...period, filter: family.all.id, width, format: 1 }
    const title = `${family.name} by ${name.toLowerCase()}`
    const by = { category: Number(category), category_type: 'static' as const, specific }
    return [{ type_id, module: family.module, title, definition: { ...definition, ...by } }]
  }

  const { bars, pie, counts, crossMatch } = widgetTypes
  const questions = matchedQuestions(store, user).map(({ id }) => String(id))
  // Filter 0 and category 1 are what savedWidget gives a cross match too, which has no family and
  // so no filter of its own.
  const matched = { ...all, ...period, filter: 0, category: 1, specific: questions, width: 100 as const }
  const mayCompare = questions.length > 0 && families.includes(incidents)
  return [
    ...counted(bars, incidents, 'Type', 50),
    ...counted(pie, incidents, 'Status', 25),
    ...counted(counts, tasks, 'Status', 25),
    ...list(incidents, 'Latest incidents', 50, 'incidentDate', 'incidentType', 'siteName', 'incidentStatus'),
    ...counted(bars, incidents, 'Venue', 50),
    ...list(tasks, 'Tasks by urgency', 100, 'content', 'date', 'type', 'assigned_to', 'venue'),
    ...(mayCompare
      ? [{ type_id: crossMatch, module: null, title: 'Answers by organisation', definition: matched }]
      : []),
  ]
}
