/*
 * Fills a calendar of regular events from twelve weeks back to twelve weeks ahead of the current
 * one. `firstData` walks through the weeks, picks the events that are due in each, and works out
 * their day from the Monday of this week.
 */
import { addDays, mondayOf, weekdays } from '../../src/shared/time/calendar/days'
import type { Store } from '../store'
import { sentTime } from '../times'

export const after = ['venues']

export const schema = `
  -- What goes on at the organisation's places, to which incidents may belong; times by the clock of the place.
  CREATE TABLE IF NOT EXISTS events (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    venue_id INTEGER REFERENCES venues (id) ON DELETE CASCADE,
    title TEXT NOT NULL,
    start TEXT NOT NULL,
    end TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS events_by_day ON events (org_id, start);
`

/**
 * Taken from the shared list, so a misspelt day in `regular` does not compile.
 */
type Weekday = (typeof weekdays)[number]['id']

/** What happens every so many weeks. */
const regular: [title: string, venue: string, weekday: Weekday, start: string, end: string, weeks: number][] =
  [
    ['Farmers’ market', 'Station Arcade', 'Wed', '09:00', '14:00', 1],
    ['Late opening', 'Harbour Gate Centre', 'Thu', '18:00', '22:00', 1],
    ['Concert', 'Meridian Hall', 'Fri', '19:30', '22:30', 1],
    ['Home match next door', 'Harbour Gate Centre', 'Sat', '15:00', '17:00', 2],
    ['Car boot sale', 'Lace Hill Car Park', 'Sun', '08:00', '13:00', 2],
    ['Fire drill', 'Pellmoor House', 'Mon', '10:00', '10:30', 4],
    ['Stocktaking', 'Tramyard Centre', 'Tue', '18:00', '23:00', 4],
    ['Guests arrive', 'Fellfoot Lodges', 'Sat', '15:00', '18:00', 1],
  ]

export function firstData(store: Store): void {
  const monday = mondayOf(sentTime(new Date()).slice(0, 10))
  for (let week = -12; week <= 12; week++) {
    for (const [title, name, weekday, start, end, weeks] of regular) {
      // A remainder other than 0, negative ones included, skips the week. An event of every four
      // weeks falls on -12, -8 and so on to 12, seven times in all; a weekly one comes 25 times.
      if (week % weeks) continue
      // The organisation is that of the venue, so the list need not name it. A venue that is not
      // stored stops the setup.
      const venue = store.one<{ id: number; org_id: number }>(
        'SELECT id, org_id FROM venues WHERE name = ?',
        [name],
      )!
      // Needs `weekdays` to begin with Monday. For week 1 and Wednesday this is 7 + 2, nine days
      // after this Monday.
      const day = addDays(monday, week * 7 + weekdays.findIndex(({ id }) => id === weekday))
      // Both times get the same day, so an event in the list may not run past midnight.
      store.insert('events', {
        org_id: venue.org_id,
        venue_id: venue.id,
        title,
        start: `${day} ${start}`,
        end: `${day} ${end}`,
      })
    }
  }
}
