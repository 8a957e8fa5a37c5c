/*
 * Builds a widget's contents as a table with a title, column names and portions of rows. A cross
 * match is left to matchedTable, counts fit in one portion, and a list is read portion by portion
 * while the caller goes through it.
 */
import { readDay } from '../../../src/core/dates'
import { limitsOf } from '../../../src/shared/widgets/crossMatch/period'
import { cellOf, widgetTypes, type FoundRow } from '../../../src/shared/widgets/widget'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { Table, TableRow } from '../../tableFile'
import { inTurn } from '../../turns'
import { matchedQuestions, matchedTable, periodOf } from '../crossMatch/table'
import { portionsOf } from '../imports/portions'
import { countsOf } from './content'
import { askedBy, categoryOfWidget, chosenColumns, familyOfWidget, type StoredWidget } from './widget'

/** All that a widget shows, a list with all of its pages. */
export async function tableOf(store: Store, user: SignedIn, widget: StoredWidget): Promise<Table> {
  const { type_id, title, definition } = widget
  const { specific = [], from = '', to = '' } = definition
  if (type_id === widgetTypes.crossMatch) {
    // The questions come in the order of matchedQuestions, not in the order they were chosen, and
    // a chosen one that it no longer returns is left out.
    const questions = matchedQuestions(store, user).filter(({ id }) => specific.includes(String(id)))
    const period = periodOf(limitsOf({ from: readDay(from)!, to: readDay(to)! }))
    return matchedTable(store, user, title, questions, period)
  }
  const family = familyOfWidget(user, widget)
  if (type_id === widgetTypes.list) return listTable(store, user, widget)
  const counted = await countsOf(store, user, widget)
  const names = [categoryOfWidget(family, definition)?.name ?? '', family.name]
  return { title, names, portions: [counted.map(({ name, count }): TableRow => [name, count])] }
}

/**
 * Fixes the ids and their order with one query, then reads the rows later by those ids. Paging
 * through the query itself could repeat or skip a record that moves between two pages.
 */
async function listTable(store: Store, user: SignedIn, widget: StoredWidget): Promise<Table> {
  const { title, definition } = widget
  const family = familyOfWidget(user, widget)
  const columns = chosenColumns(store, user, family, definition)
  const { sql, values } = family.found(store, user, askedBy(family, definition).query)
  // Others go on working meanwhile: whatever moves within the list is there once.
  const found = await inTurn(() =>
    store.all<{ id: number }>(
      `SELECT id FROM ${family.table} WHERE ${sql} ORDER BY ${family.order}, id`,
      values,
    ),
  )
  // A generator runs only as it is read, so the cells hold what the records contain when their
  // portion is reached.
  async function* portions() {
    for await (const some of portionsOf(found)) {
      const ids = JSON.stringify(some.map(({ id }) => id))
      // The ids travel as one JSON parameter, however many there are. The clause doesn't repeat
      // the widget's query, so it doesn't drop a record that has stopped matching since.
      const fit = { sql: `${family.table}.id IN (SELECT value FROM json_each(?))`, values: [ids] }
      // The limit equals the size of the portion, so one call covers all its ids.
      const { data } = family.rows(store, user, fit, { start: 0, limit: some.length })
      yield data.map((row): TableRow => columns.map((column) => cellOf(row as FoundRow, column)))
    }
  }
  return { title, names: columns.map(({ name }) => name), portions: portions() }
}
