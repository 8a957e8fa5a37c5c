/*
 * Puts into sentences what stands against shifts that are stored already, and refuses none of
 * them. One saved shift is held against its member's other shifts and days off; a batch is held
 * against days off alone, after the callback that plans it has run. Both answer undefined when
 * there is nothing to tell.
 */
import { endTime, periodText } from '../../../src/shared/time/calendar/days'
import type { Store } from '../../store'
import { daysOff } from './daysOff'

interface Planned {
  id: number
  staff_id: number
  day: string
  start_time: string
  end_time: string
}

/** A shift that ends before it begins goes on until the next day. */
const end = (shift: string) => `iif(${shift}.end_time < ${shift}.start_time, '24:00:00', ${shift}.end_time)`

const away = { holiday: 'is on holiday', absence: 'is reported absent' }

/** What speaks against a shift that was just saved; nothing if its member is free then. */
export function warningOf(store: Store, id: number): string | undefined {
  const { staff_id, day, name } = store.one<Planned & { name: string }>(
    `SELECT shifts.*, first_name || ' ' || last_name AS name FROM shifts JOIN users ON users.id = staff_id
     WHERE shifts.id = ?`,
    [id],
  )!
  // Times are compared as text, and shifts that only touch don't clash: 09:00 to 13:00 leaves room
  // for 13:00 to 17:00, as 13:00 is not before 13:00.
  const other = store.one<Planned>(
    `SELECT other.* FROM shifts AS saved JOIN shifts AS other
       ON other.staff_id = saved.staff_id AND other.day = saved.day AND other.id <> saved.id
     WHERE saved.id = ? AND other.start_time < ${end('saved')} AND saved.start_time < ${end('other')}`,
    [id],
  )
  const facts = [
    other && `has another shift from ${other.start_time.slice(0, 5)} to ${endTime(other.end_time)}`,
    ...daysOff(store, [staff_id], day, day).map(({ kind }) => away[kind]),
  ].filter(Boolean)
  return facts.length ? `${name} ${facts.join(' and ')} that day.` : undefined
}

/** Plans many shifts at once, and answers who of their members is away on these days. */
export function planned(store: Store, plan: () => void): string | undefined {
  // Read before `plan` runs, since a higher id is the only sign of a new shift. An empty table
  // gives 0.
  const { last } = store.one<{ last: number }>('SELECT ifnull(max(id), 0) AS last FROM shifts')!
  plan()
  const members = store.all<{ id: number; name: string; days: string }>(
    `SELECT staff_id AS id, first_name || ' ' || last_name AS name, json_group_array(day) AS days
     FROM shifts JOIN users ON users.id = staff_id WHERE shifts.id > ? GROUP BY staff_id ORDER BY name`,
    [last],
  )
  const facts = members.flatMap(({ id, name, days }) => {
    const own = (JSON.parse(days) as string[]).sort()
    return daysOff(store, [id], own[0], own.at(-1)!).flatMap(({ kind, first_day, last_day }) => {
      // Time off can fall between somebody's shifts: with shifts on the 3rd and 7th, a holiday
      // from the 4th to the 5th misses none and is left out.
      const missed = own.filter((day) => day >= first_day && day <= last_day)
      return missed.length ? `${name} ${away[kind]} (${periodText(missed[0], missed.at(-1)!)}).` : []
    })
  })
  return facts.join(' ') || undefined
}
