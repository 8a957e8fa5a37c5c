/*
 * Reads one person's published shifts and turns each into a calendar entry with start and end as
 * text. The query reaches back one day before the window, endOf settles on which day each shift
 * ends, and the last filter drops what was over before the window began.
 */
import { addDays, type Window } from '../../../src/shared/time/calendar/days'
import type { Store } from '../../store'

interface Published {
  id: number
  user_id: number
  venue_id: number | null
  day: string
  start_time: string
  end_time: string
  venue: string | null
  area: string | null
  role: string | null
}

/** When, where and as what somebody works by the rota. What planners note about that is for them alone. */
export function publishedShifts(store: Store, person: number, { first, after }: Window) {
  return store
    .all<Published>(
      `SELECT shifts.id, staff_id AS user_id, venue_id, day, start_time, end_time,
         venues.name AS venue, areas.name AS area, job_roles.title AS role
       FROM shifts LEFT JOIN venues ON venues.id = venue_id LEFT JOIN areas ON areas.id = area_id
         LEFT JOIN job_roles ON job_roles.id = role_id
       WHERE staff_id = ? AND published = 1 AND day >= ? AND day < ? ORDER BY day, start_time, shifts.id`,
      // The first morning may belong to the night before.
      [person, addDays(first, -1), after],
    )
    .map(({ day, start_time, end_time, venue, area, role, ...shift }) => ({
      ...shift,
      typ: 'shift',
      title: `Shift: ${[venue, area, role].filter(Boolean).join(', ')}`.replace(/: $/, ''),
      start: `${day} ${start_time.slice(0, 5)}`,
      end: endOf(day, start_time, end_time),
    }))
    .filter(({ end }) => end > first)
}

function endOf(day: string, start: string, end: string): string {
  // Midnight stays on the shift's own day, so one of 30 January ends at "2027-01-30 24:00". As
  // text that comes before "2027-01-31", so a window beginning there leaves it out.
  if (end === '00:00:00') return `${day} 24:00`
  // From 22:00 to 06:00 the end is smaller as text, so it falls on the next day.
  return `${end < start ? addDays(day, 1) : day} ${end.slice(0, 5)}`
}
