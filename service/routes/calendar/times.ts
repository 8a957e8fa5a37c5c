import {
  addDays,
  dayOfSeconds,
  daysBetween,
  isDay,
  type Window,
} from '../../../src/shared/time/calendar/days'
import { declined } from '../../refusal'

/** As many days as anybody looks at or fills at once. */
const MOST = 400

/** A month with the whole of its first and last weeks. */
const MOST_SHOWN = 42

/** A day as screens send it: "2027-01-31", or "31-01-2027" where somebody picked it. */
export function dayIn(sent: unknown): string {
  const text = String(sent ?? '')
  const day = text.replace(/^(\d\d)-(\d\d)-(\d{4})$/, '$3-$2-$1')
  if (!isDay(day)) throw declined('Please choose a date.')
  return day
}

/** A time of day without its seconds; a day ends at 24:00. */
function timeIn(sent: unknown): string {
  const time = /^(([01]\d|2[0-3]):[0-5]\d|24:00)(:00)?$/.exec(String(sent ?? ''))?.[1]
  if (!time) throw declined('Please choose a time between 00:00 and 24:00.')
  return time
}

/** From and to when somebody works on certain days, each as "2027-01-31 09:15". */
export function momentsIn(from: unknown, to: unknown) {
  const [start, end] = [from, to].map((sent) => {
    const [day, time] = String(sent).split(' ')
    return `${dayIn(day)} ${timeIn(time)}`
  })
  if (end <= start) throw declined('The end must be later than the start.')
  return { start, end }
}

/** From and to when somebody usually works; what ends earlier than it begins ends on the next day. */
export function timesIn(from: unknown, to: unknown) {
  const [start, end] = [from, to].map(timeIn)
  if (end === start) throw declined('The end must be later than the start.')
  return { start, end }
}

/** The days between two moments in seconds. The same moment twice means its day. */
export function windowIn(start: unknown, end: unknown): Window {
  const [from, to] = [start, end].map((seconds) => dayOfSeconds(Math.min(Number(seconds) || 0, 1e11)))
  return checked(from, to === from ? addDays(from, 1) : to)
}

/** The days to fill. What is on show is named with its last day; a number of weeks, or months, with the day after. */
export function filledDays(start: unknown, end: unknown): Window {
  const [first, last] = [dayIn(start), dayIn(end)]
  const days = daysBetween(first, last)
  const isShown = days === 0 || (days < MOST_SHOWN && days % 7 > 0)
  return checked(first, isShown ? addDays(last, 1) : last)
}

function checked(first: string, after: string): Window {
  const days = daysBetween(first, after)
  if (!(days > 0 && days < MOST)) throw declined('These days can’t be shown or filled at once.')
  return { first, after }
}
