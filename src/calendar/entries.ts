import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { ModuleRole } from '@/core/modules'
import type { CalendarEntry } from '@/shared/time/calendar/CalendarView.vue'
import type { Venue } from './requests'

/** One entry of a calendar as the server sends it. Requests of time off have more fields, which their form reads. */
export interface CalendarEvent {
  id: Id
  /** "working_hours", "Holiday" or "Absence"; others, such as "shift", open nothing. */
  typ: string
  /** "default" for hours of the default week. */
  classname?: string
  title: string
  /** "2027-01-31 09:15", by the clock of the place. */
  start: string
  end?: string
  user_id?: Id
  wrk_id?: Id
  venue_id?: Id
  backgroundColor?: string
  absence_type?: Id
  duration?: Id
  [field: string]: unknown
}

/** The modules whose entries open. */
export const moduleOf: Partial<Record<string, ModuleRole>> = {
  working_hours: 'work',
  Holiday: 'holiday',
  Absence: 'absence',
}

const palette = ['blue', 'yellow', 'red', 'pink', 'orange', 'gray', 'green']

export const coloured = (venues: Venue[]): Venue[] =>
  listOf(venues).map((venue, place) => ({ ...venue, color: palette[place % palette.length] }))

/** How an entry looks among somebody's venues. */
export function shown(event: CalendarEvent, venues: Venue[], opens: boolean): CalendarEntry<CalendarEvent> {
  const { title, start, typ, venue_id, backgroundColor } = event
  const venue = venues.find(({ id }) => same(id, venue_id))
  const wholeDays = typ === 'Holiday' || typ === 'Absence'
  // A request for a single day may say anything about its end.
  const end = wholeDays && !same(event.duration, 2) ? start : event.end
  return { row: event, title, start, end, wholeDays, color: venue?.color ?? backgroundColor, opens }
}
