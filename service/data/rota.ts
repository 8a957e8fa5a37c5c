import type { Dayjs } from 'dayjs'
import { readMoment } from '../../src/core/dates'
import { mondayOf } from '../../src/shared/rota/weeks'
import { statuses } from '../../src/shared/timeOff/statuses'
import { Chance } from '../invented'
import type { Store } from '../store'
import { PELLMOOR, TARNBROOK } from './organisation'

export const after = ['staff', 'timeOff']

const duty = `
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    staff_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    -- HH:MM:SS; an end before the start is on the next day.
    start_time TEXT NOT NULL,
    end_time TEXT NOT NULL,
    -- In minutes, as somebody typed it.
    break_time TEXT NOT NULL DEFAULT '',
    notes TEXT NOT NULL DEFAULT '',
    venue_id INTEGER REFERENCES venues (id) ON DELETE SET NULL,
    area_id INTEGER REFERENCES areas (id) ON DELETE SET NULL,
    role_id INTEGER REFERENCES job_roles (id) ON DELETE SET NULL`

export const schema = `
  CREATE TABLE IF NOT EXISTS job_roles (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    title TEXT NOT NULL,
    -- The category of staff that has it; all without one.
    category_id INTEGER,
    colour TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS shifts (${duty},
    -- YYYY-MM-DD
    day TEXT NOT NULL,
    published INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS shifts_by_day ON shifts (org_id, day, staff_id);
  CREATE INDEX IF NOT EXISTS shifts_by_staff ON shifts (staff_id, day);
  -- What somebody usually works; weekdays count from Monday, 0.
  CREATE TABLE IF NOT EXISTS default_shifts (${duty},
    weekday INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS default_shifts_by_staff ON default_shifts (org_id, staff_id);
`

/** The categories of staff that work by the rota. */
export const rotaCategories = [2, 3, 4]

const roles: [title: string, category: number | null, colour: string][] = [
  ['Control room operator', 2, '#1d5fa8'],
  ['Patrol officer', 3, '#17734a'],
  ['Door supervisor', 3, '#4f3f80'],
  ['Car park guard', 4, '#7a4a1e'],
  ['Shift supervisor', null, '#b20000'],
]

type Times = [start: string, end: string]
const early: Times = ['07:00:00', '15:00:00']
const late: Times = ['14:00:00', '22:00:00']
const day: Times = ['09:00:00', '17:00:00']

/** Usual weeks: the times of work and the weekdays, counted from Monday. */
const patterns: [times: Times, weekdays: number[]][] = [
  [early, [0, 1, 2, 3, 4]],
  [late, [0, 1, 2, 3, 4]],
  [day, [2, 3, 4, 5, 6]],
  [early, [0, 1, 4, 5, 6]],
  [late, [1, 2, 3, 5, 6]],
]

interface Member {
  id: number
  category_id: number
  venue_id: number | null
  areas: string | null
}

/** Usual weeks for all, the last weeks as they were worked, this week and half of the next. */
export function firstData(store: Store): void {
  plan(store)
  // Nobody works while they are away.
  store.run(
    `DELETE FROM shifts WHERE EXISTS (SELECT 1 FROM time_off WHERE user_id = staff_id AND day BETWEEN first_day AND last_day
       AND (kind = 'absence' OR status = ?))`,
    [statuses.holiday.find(({ name }) => name === 'Approved')!.code],
  )
}

function plan(store: Store): void {
  const thisMonday = mondayOf(readMoment(new Date())!)
  for (const org_id of [PELLMOOR, TARNBROOK]) {
    const chance = new Chance(`rota of ${org_id}`)
    const known = roles.map(([title, category_id, colour]) => ({
      id: store.insert('job_roles', { org_id, title, category_id, colour }),
      category_id,
    }))
    const members = store.all<Member>(
      `SELECT users.id, users.category_id, venue_id, areas FROM users
       LEFT JOIN venues ON venues.id = (SELECT min(venue_id) FROM staff_venues WHERE user_id = users.id)
       LEFT JOIN staff_venues ON staff_venues.user_id = users.id AND staff_venues.venue_id = venues.id
       WHERE users.org_id = ? AND users.category_id IN (${rotaCategories.join()}) ORDER BY users.id`,
      [org_id],
    )
    members.forEach((member, place) => {
      const [[start_time, end_time], weekdays] = patterns[place % patterns.length]
      const usual = {
        org_id,
        staff_id: member.id,
        start_time,
        end_time,
        break_time: '30',
        venue_id: member.venue_id,
        area_id: Number(member.areas?.split(',')[0]) || null,
        role_id: chance.of(known.filter(({ category_id }) => category_id === member.category_id)).id,
      }
      for (const weekday of weekdays) store.insert('default_shifts', { ...usual, weekday })
      for (const week of [-2, -1, 0, 1]) {
        // Next week is still being planned.
        const planned = week < 1 || place % 2 === 0
        for (const weekday of planned ? weekdays : []) {
          if (chance.below(12) === 0) continue
          const day = dayText(thisMonday.add(7 * week + weekday, 'day'))
          store.insert('shifts', { ...usual, day, published: week < 1 })
        }
      }
    })
  }
}

export const dayText = (day: Dayjs) => day.format('YYYY-MM-DD')
