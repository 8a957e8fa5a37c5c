/*
 * Keeps the hours people work on given days and the weekly hours they usually work, and turns the
 * second into the first. Usual hours are laid out over a range of days and entered where they meet
 * nothing that is there. The first data follows the same path: it enters weekly shifts, lays them
 * out around today and finally removes what falls on days off. Times are text with the largest
 * unit first, so comparing them as text compares them in time.
 */
import { addDays, weekdayOf } from '../../src/shared/time/calendar/days'
import { Chance } from '../invented'
import type { Store } from '../store'
import { sentTime } from '../times'

export const after = ['staff', 'timeOff']

export const schema = `
  -- When somebody works, by the clock of the place: "2027-01-31 09:15". A day ends at 24:00.
  CREATE TABLE IF NOT EXISTS working_hours (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    venue_id INTEGER NOT NULL REFERENCES venues (id) ON DELETE CASCADE,
    start TEXT NOT NULL,
    end TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS working_hours_by_person ON working_hours (user_id, start);
  -- When somebody usually works. What ends before it begins ends on the next day.
  CREATE TABLE IF NOT EXISTS default_hours (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    venue_id INTEGER NOT NULL REFERENCES venues (id) ON DELETE CASCADE,
    weekday TEXT NOT NULL CHECK (weekday IN ('Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun')),
    start TEXT NOT NULL,
    end TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS default_hours_by_person ON default_hours (user_id);
`

export interface Hours {
  id: number
  user_id: number
  venue_id: number
  start: string
  end: string
}

/** With the name of the venue. */
export interface PlacedHours extends Hours {
  venue: string
}

/** Somebody's usual hours as they fall on the days from one up to, but without, another. */
export function usualHours(store: Store, person: number, first: string, after: string): PlacedHours[] {
  // Sorted by start within a day; as the days are gone through in order, the result is in order of
  // start too.
  const usual = store.all<PlacedHours & { weekday: string }>(
    `SELECT default_hours.*, name AS venue FROM default_hours JOIN venues ON venues.id = venue_id
     WHERE user_id = ? ORDER BY start, default_hours.id`,
    [person],
  )
  const hours: PlacedHours[] = []
  // Gives nothing if the first day isn't before the one to stop at.
  for (let day = first; day < after; day = addDays(day, 1)) {
    for (const { weekday, start, end, ...others } of usual) {
      if (weekday !== weekdayOf(day)) continue
      // "22:00" to "06:00" on a Sunday ends on Monday, while "12:00" to "24:00" stays within its
      // day. Equal times count as a full day.
      const last = end > start ? day : addDays(day, 1)
      hours.push({ ...others, start: `${day} ${start}`, end: `${last} ${end}` })
    }
  }
  return hours
}

/** Enters somebody's usual hours for some days, except where they work at that time already. */
export function enterUsualHours(store: Store, person: number, first: string, after: string): void {
  for (const { user_id, venue_id, start, end } of usualHours(store, person, first, after)) {
    // Hours that only touch don't collide: one may begin at 14:00 when another ends. Each row is
    // entered before the next is checked, so usual hours that overlap each other are entered once,
    // and a second run adds nothing.
    store.run(
      `INSERT INTO working_hours (user_id, venue_id, start, end) SELECT :user_id, :venue_id, :start, :end
       WHERE NOT EXISTS (SELECT 1 FROM working_hours WHERE user_id = :user_id AND start < :end AND end > :start)`,
      { user_id, venue_id, start, end },
    )
  }
}

/** A status of holidays. */
const APPROVED = 2

type Week = [weekdays: string[], start: string, end: string]

const office: Week = [['Mon', 'Tue', 'Wed', 'Thu', 'Fri'], '09:00', '17:30']

/** The shifts of whoever is on site, by the category of their work. */
const shifts: Record<number, Week[]> = {
  2: [
    [['Mon', 'Tue', 'Wed', 'Thu'], '07:00', '17:00'],
    [['Sun', 'Mon', 'Tue', 'Wed'], '22:00', '06:00'],
  ],
  3: [
    [['Mon', 'Tue', 'Wed', 'Thu', 'Fri'], '07:00', '15:00'],
    [['Wed', 'Thu', 'Fri', 'Sat', 'Sun'], '14:00', '22:00'],
    [['Thu', 'Fri', 'Sat', 'Sun', 'Mon'], '10:00', '18:00'],
  ],
  4: [[['Fri', 'Sat', 'Sun'], '12:00', '24:00']],
}

export function firstData(store: Store): void {
  const chance = new Chance('working hours')
  const today = sentTime(new Date()).slice(0, 10)
  // The join leaves out people without a venue, so each list of venues has at least one.
  const people = store.all<{ id: number; category_id: number; venues: string }>(
    `SELECT users.id, category_id, json_group_array(venue_id) AS venues FROM users
     JOIN staff_venues ON user_id = users.id GROUP BY users.id ORDER BY users.id`,
  )
  for (const { id: user_id, category_id, venues } of people) {
    // Categories without shifts of their own get office hours.
    const [weekdays, start, end] = chance.of(shifts[category_id] ?? [office])
    const venue = chance.inTurn(JSON.parse(venues) as number[])
    for (const weekday of weekdays) {
      store.insert('default_hours', { user_id, venue_id: venue(), weekday, start, end })
    }
    // Reads the default hours just entered. The last day is left out, which makes 56 days, or
    // eight of each weekday.
    enterUsualHours(store, user_id, addDays(today, -28), addDays(today, 28))
  }
  // Goes by the day on which work begins, so a night shift from the evening before a day off
  // stays. Absences count whatever their status.
  store.run(
    `DELETE FROM working_hours WHERE EXISTS (SELECT 1 FROM time_off WHERE time_off.user_id = working_hours.user_id
     AND (kind = 'absence' OR status = ?) AND date(start) BETWEEN first_day AND last_day)`,
    [APPROVED],
  )
}
