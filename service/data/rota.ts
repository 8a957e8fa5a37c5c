/*
 * Sets up who works when: job roles, the hours that people usually have, and the dated shifts made
 * from them. Data flows one way in firstData, from default_hours to default_shifts and from there
 * week by week to shifts, so its statements depend on their order. Shifts on days away are taken
 * out last, once all of them are there; a day away for only half of it loses its shift too.
 */
import { addDays, mondayOf, today } from '../../src/shared/time/calendar/days'
import { statuses } from '../../src/shared/time/timeOff/statuses'
import { Chance } from '../invented'
import type { Store } from '../store'
import { PELLMOOR, TARNBROOK } from './organisation'

export const after = ['workingHours']

/**
 * Goes into both shift tables ahead of their own columns, so it has to end without a comma. The
 * copy from default_shifts to shifts relies on both having these columns.
 */
const duty = `
    id INTEGER PRIMARY KEY AUTOINCREMENT,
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

/**
 * A role with null as its category is never drawn in firstData, because category_id = ? does not
 * match null.
 */
const roles: [title: string, category: number | null, colour: string][] = [
  ['Control room operator', 2, '#1d5fa8'],
  ['Patrol officer', 3, '#17734a'],
  ['Door supervisor', 3, '#4f3f80'],
  ['Car park guard', 4, '#7a4a1e'],
  ['Shift supervisor', null, '#b20000'],
]

interface Member {
  id: number
  org_id: number
  category_id: number
}

/** Default shifts for the usual hours of all, the last weeks as they were worked, this one and half of the next. */
export function firstData(store: Store): void {
  const chance = new Chance('rota')
  for (const org_id of [PELLMOOR, TARNBROOK]) {
    for (const [title, category_id, colour] of roles) {
      store.insert('job_roles', { org_id, title, category_id, colour })
    }
  }
  const members = store.all<Member>(
    `SELECT id, org_id, category_id FROM users WHERE category_id IN (${rotaCategories.join()}) ORDER BY id`,
  )
  for (const [place, { id, org_id, category_id }] of members.entries()) {
    const roles = store.all<{ id: number }>('SELECT id FROM job_roles WHERE org_id = ? AND category_id = ?', [
      org_id,
      category_id,
    ])
    // instr gives 1 for Mon, 4 for Tue and 19 for Sun, and whole division by 3 makes these 0, 1
    // and 6. An end of 24:00 becomes 00:00:00, which counts as the next day, and areas that do not
    // begin with a number become null. Somebody without default_hours gets no rows here, and so no
    // shifts below.
    store.run(
      `INSERT INTO default_shifts (org_id, staff_id, weekday, start_time, end_time, break_time, venue_id, area_id, role_id)
       SELECT :org_id, user_id, instr('MonTueWedThuFriSatSun', weekday) / 3, start || ':00',
         replace(end, '24:00', '00:00') || ':00', '30', venue_id, nullif(CAST(areas AS INTEGER), 0), :role
       FROM default_hours JOIN venues ON venues.id = venue_id WHERE user_id = :id`,
      { id, org_id, role: chance.of(roles).id },
    )
    // Next week is still being planned.
    for (const week of place % 2 ? [-2, -1, 0] : [-2, -1, 0, 1]) {
      // Monday plus the weekday is the date, so weekday 2 falls on Wednesday. Weekdays end at 6: a
      // free of 2 drops the Wednesday of that week, and one of 7 or more leaves the week whole.
      // Weeks up to the current one are published, the next one is not.
      store.run(
        `INSERT INTO shifts (org_id, staff_id, day, start_time, end_time, break_time, venue_id, area_id, role_id, published)
         SELECT org_id, staff_id, date(:monday, weekday || ' days'), start_time, end_time, break_time, venue_id, area_id,
           role_id, :published
         FROM default_shifts WHERE staff_id = :id AND weekday <> :free`,
        { id, monday: addDays(mondayOf(today()), 7 * week), published: week < 1, free: chance.below(20) },
      )
    }
  }
  // Nobody works while they are away.
  store.run(
    `DELETE FROM shifts WHERE EXISTS (SELECT 1 FROM time_off WHERE user_id = staff_id AND day BETWEEN first_day AND last_day
       AND (kind = 'absence' OR status = ?))`,
    [statuses.holiday.find(({ name }) => name === 'Approved')!.code],
  )
}
