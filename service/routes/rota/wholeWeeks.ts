import { addDays, daysBetween, mondayOf } from '../../../src/shared/time/calendar/days'
import type { Clause } from '../../clauses'
import { declined } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { Days } from './weeks'

/** So many days can be filled with default shifts at once. */
const MOST_DAYS = 366

const details = 'org_id, staff_id, start_time, end_time, break_time, notes, venue_id, area_id, role_id'

/** The rows of some staff. No ids mean nobody. */
const ofStaff = (user: SignedIn, ids: unknown): Clause => ({
  sql: 'org_id = ? AND staff_id IN (SELECT value FROM json_each(?))',
  values: [user.organisation, JSON.stringify([ids ?? []].flat().map((id) => Number(id) || 0))],
})

/** Makes shifts of those that a query finds, each for its `new_day`, except where they are already. */
function insertMissing(store: Store, { sql, values }: Clause): void {
  store.run(
    `INSERT INTO shifts (${details}, day) SELECT ${details}, new_day FROM (${sql}) AS source
     WHERE NOT EXISTS (SELECT 1 FROM shifts WHERE staff_id = source.staff_id AND day = new_day
       AND start_time = source.start_time AND end_time = source.end_time)`,
    values,
  )
}

/** Gives staff their default shifts from the first to the last day. */
export function insertDefaults(
  store: Store,
  user: SignedIn,
  ids: unknown,
  first: string,
  last: string,
): void {
  const days = daysBetween(first, last) + 1
  if (days < 1) throw declined('The last day is before the first.')
  if (days > MOST_DAYS) throw declined('Choose a year at most.')
  const { sql, values } = ofStaff(user, ids)
  for (let index = 0; index < days; index++) {
    const day = addDays(first, index)
    insertMissing(store, {
      sql: `SELECT *, ? AS new_day FROM default_shifts WHERE ${sql} AND weekday = ?`,
      values: [day, ...values, daysBetween(mondayOf(day), day)],
    })
  }
}

export function copyWeek(store: Store, user: SignedIn, ids: unknown, from: Days, to: Days): void {
  const { sql, values } = ofStaff(user, ids)
  insertMissing(store, {
    sql: `SELECT *, date(day, ? || ' days') AS new_day FROM shifts WHERE ${sql} AND day BETWEEN ? AND ?`,
    values: [daysBetween(from.monday, to.monday), ...values, from.monday, from.sunday],
  })
}

/** Deletes the shifts of some staff in a week; where somebody names those that they saw, as JSON, only these. */
export function clearWeek(
  store: Store,
  user: SignedIn,
  ids: unknown,
  { monday, sunday }: Days,
  seen?: unknown,
): void {
  const { sql, values } = ofStaff(user, ids)
  const named = seen === undefined ? null : JSON.stringify(idsIn(seen))
  store.run(
    `DELETE FROM shifts WHERE ${sql} AND day BETWEEN ? AND ? AND (? IS NULL OR id IN (SELECT value FROM json_each(?)))`,
    [...values, monday, sunday, named, named],
  )
}

function idsIn(json: unknown): number[] {
  try {
    return [JSON.parse(String(json))].flat().map(Number)
  } catch {
    throw declined('The shifts to clear could not be read.')
  }
}

export function publishWeek(
  store: Store,
  user: SignedIn,
  ids: unknown,
  { monday, sunday }: Days,
  published: boolean,
): void {
  const { sql, values } = ofStaff(user, ids)
  const change = `UPDATE shifts SET published = ? WHERE ${sql} AND day BETWEEN ? AND ?`
  store.run(change, [published, ...values, monday, sunday])
}
