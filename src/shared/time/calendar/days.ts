import dayjs from 'dayjs'
import utc from 'dayjs/plugin/utc.js'
import { presentDay, serverTime } from '../../../core/dates'

dayjs.extend(utc)

/**
 * Days as texts, "2027-01-31", and times of day as clocks show them: cut from what the server sends and never moved to
 * another zone.
 */

export const weekdays = [
  { id: 'Mon', name: 'Monday' },
  { id: 'Tue', name: 'Tuesday' },
  { id: 'Wed', name: 'Wednesday' },
  { id: 'Thu', name: 'Thursday' },
  { id: 'Fri', name: 'Friday' },
  { id: 'Sat', name: 'Saturday' },
  { id: 'Sun', name: 'Sunday' },
]

/** When something ends on its day. That the day is over reads as 24:00, whatever a server calls it. */
export const endTime = (time: string) => (/^(00:00|23:59)/.test(time) ? '24:00' : time.slice(0, 5))

/** The present day by the server's clock. */
export const today = () => serverTime(presentDay()).slice(0, 10)

const read = (day: string) => dayjs.utc(day)
const written = (day: dayjs.Dayjs) => day.format('YYYY-MM-DD')

/** Whether a text from outside is a day that there is, as these are written. */
export const isDay = (text: string) => /^\d{4}-\d\d-\d\d$/.test(text) && addDays(text, 0) === text

export const addDays = (day: string, days: number) => written(read(day).add(days, 'day'))

/** The same day of another month, or its last where it is shorter. */
export const addMonths = (day: string, months: number) => written(read(day).add(months, 'month'))

const place = (day: string) => (read(day).day() + 6) % 7

/** "Mon" to "Sun". */
export const weekdayOf = (day: string) => weekdays[place(day)].id

export const mondayOf = (day: string) => addDays(day, -place(day))

/** In the words of a form such as "D MMMM". */
export const dayText = (day: string, form: string) => read(day).format(form)

/** "31 Jan 2027", "12 – 15 Jan 2027", "30 Dec 2026 – 2 Jan 2027". */
export function periodText(first: string, last: string): string {
  const end = dayText(last, 'D MMM YYYY')
  if (first === last) return end
  const isSame = (length: number) => first.slice(0, length) === last.slice(0, length)
  return `${dayText(first, isSame(7) ? 'D' : isSame(4) ? 'D MMM' : 'D MMM YYYY')} – ${end}`
}

export type View = 'day' | 'week' | 'month'

/** What a calendar shows: days from the first up to, but without, another. */
export interface Window {
  first: string
  after: string
}

/** The days that a view shows around one of them; a month with the whole of its first and last weeks. */
export function windowOf(view: View, day: string): Window {
  if (view === 'day') return { first: day, after: addDays(day, 1) }
  if (view === 'week') return { first: mondayOf(day), after: addDays(mondayOf(day), 7) }
  const begin = written(read(day).startOf('month'))
  return { first: mondayOf(begin), after: addDays(mondayOf(addDays(addMonths(begin, 1), -1)), 7) }
}

/** Midnight at Greenwich as a day begins, in seconds: how the server takes the days of a window. */
export const secondsOf = (day: string) => read(day).unix()

/** The day on which such seconds fall. */
export const dayOfSeconds = (seconds: number) => written(dayjs.unix(seconds).utc())

export const daysBetween = (first: string, after: string) => read(after).diff(read(first), 'day')
