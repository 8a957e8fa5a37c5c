import dayjs, { type Dayjs } from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat.js'
import utc from 'dayjs/plugin/utc.js'
import { ref } from 'vue'
import { isClockWrong, present } from './clock'

dayjs.extend(customParseFormat)
dayjs.extend(utc)

export type Moment = Date | Dayjs | number | string | null | undefined

const days = ['YYYY-MM-DD', 'DD-MM-YYYY', 'DD/MM/YYYY']
/** The forms in which the server writes times, by its own clock; the last one is that of calls to keyholders. */
const served = [...days.flatMap((day) => [`${day} HH:mm:ss`, `${day} HH:mm`]), 'D/M/YYYY H:m']
/** Days, and the times of our own records, by the clock of the device. */
const own = days.flatMap((day) => [day, `${day} HH mm`])

const { timeZone } = globalThis.APP_CONFIG ?? {}
const serverClock =
  timeZone && new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'medium' })

/** The moment that a value names, or nothing: also for what stands for no date, such as "00-00-0000". */
export function readMoment(value: Moment): Dayjs | undefined {
  if (value == null || value === '') return undefined
  const moment = typeof value === 'string' ? readText(value) : dayjs(value)
  return moment.isValid() ? moment : undefined
}

function readText(text: string): Dayjs {
  if (/^\d{4}-\d\d-\d\dT/.test(text)) {
    // The 31st of February would be the 3rd of March.
    const isDay = dayjs.utc(text.slice(0, 10), days[0], true).isValid()
    return dayjs(isDay ? text : null)
  }
  if (/^\d{9,}$/.test(text)) return dayjs(Number(text))
  for (const form of served) {
    const shown = dayjs.utc(text, form, true)
    if (shown.isValid()) return dayjs(whenServerShows(shown.valueOf()))
  }
  const shown = own.map((form) => dayjs.utc(text, form, true)).find((time) => time.isValid())
  // In the hour that summer time leaves out, people read clocks that nobody has put forward yet.
  return dayjs(shown?.format('YYYY-MM-DDTHH:mm') ?? null)
}

/** A moment, the present unless said otherwise, as the server's clock shows it: "2026-12-01 16:42:00". */
export const serverTime = (moment = present()) =>
  serverClock ? serverClock.format(moment) : dayjs(moment).format('YYYY-MM-DD HH:mm:ss')

const shownDays = () => `${dayjs(present()).format(days[0])} ${serverTime().slice(0, 10)}`
/** Changes at midnight, here and by the server's clock. */
const midnight = ref(shownDays())
if (globalThis.document) setInterval(() => (midnight.value = shownDays()), 12_000)

/** The present for what tells of today: a view says it anew once the day is over, however long it is open. */
export function presentDay(): Date {
  void midnight.value
  return present()
}

/**
 * What somebody picked as it is sent: a day, "2027-01-31", and a time of day, "16:30", by the clock of their device, in
 * the form of `serverTime`. Empty while one of them is missing. `readMoment` reads it back.
 */
export function pickedTime(day: string | null | undefined, time: string): string {
  const [hour, minute] = readTime(time)?.split(':').map(Number) ?? []
  const moment = hour === undefined ? undefined : readMoment(day)?.hour(hour).minute(minute)
  return moment ? serverTime(moment.toDate()) : ''
}

/** The moment at which the server's clock shows a time, both in milliseconds; the time as if it were Greenwich's. */
function whenServerShows(time: number): number {
  const ahead = (moment: number) =>
    serverClock
      ? Date.parse(`${serverClock.format(moment).replace(' ', 'T')}Z`) - moment
      : new Date(moment).getTimezoneOffset() * -60_000
  // The first guess may lie on the other side of a change of summer time.
  return time - ahead(time - ahead(time))
}

/**
 * The day that somebody typed, as "2027-01-31"; nothing while it isn't one yet. A year of two digits lies in this
 * century, unless that is after the last day that can be meant. One digit alone needs a sign behind it: "15-12" isn't the
 * first of May. Times of machines are no days that people type.
 */
export function readDay(text: string, last = '9999'): string | undefined {
  const [, day, month, year] = /^\s*(\d\d|\d(?=\W))\W*(\d\d|\d(?=\W))\W*(\d{4}|\d\d)\s*$/.exec(text) ?? []
  const dayIn = (century: string) =>
    day ? [year.padStart(4, century), month.padStart(2, '0'), day.padStart(2, '0')].join('-') : text.trim()
  const read = (shown: string) =>
    /^\d{4}-\d\d-\d\d$/.test(shown) ? readMoment(shown)?.format('YYYY-MM-DD') : undefined
  const typed = read(dayIn('20'))
  return typed && typed > last && year?.length === 2 ? read(dayIn('19')) : typed
}

/** The first and the last day on which somebody may have been born, in this year and the hundred before. */
export function birthDays(): { min: string; max: string } {
  const today = readMoment(present())!
  return { min: `${today.year() - 100}-01-01`, max: today.format('YYYY-MM-DD') }
}

/**
 * The time of day that somebody typed, as "16:30"; nothing while it isn't one yet. A day ends at 24:00. "930" is a time,
 * "163" and "140" may still become one.
 */
export function readTime(text: string): string | undefined {
  const [, shown, minute = '00', half] =
    /^\s*(\d\d|[3-9]|\d(?!\d))(?:\D?(\d\d))?\s*(am|pm)?\s*$/i.exec(text) ?? []
  if (!shown || (half && !(Number(shown) >= 1 && Number(shown) <= 12))) return undefined
  const hour = half ? (Number(shown) % 12) + (/pm/i.test(half) ? 12 : 0) : shown
  const time = `${String(hour).padStart(2, '0')}:${minute}`
  return minute < '60' && time <= '24:00' ? time : undefined
}

/** As people read it: "01-12-2026 16:42". */
export const shownTime = (value: Moment) => readMoment(value)?.format('DD-MM-YYYY HH:mm') ?? ''

/** For whoever says when something happened. */
export const wrongClockText = () =>
  isClockWrong() ? `The clock of your device is wrong. It is ${shownTime(present())} now.` : undefined

/** The same as the server's clock shows it, for what people elsewhere read too. */
export function shownByServer(value: Moment): string {
  const moment = readMoment(value)
  if (!moment || isDay(value)) return shownTime(moment)
  return dayjs.utc(serverTime(moment.toDate())).format('DD-MM-YYYY HH:mm')
}

/** A day without a time is the same by all clocks. */
const isDay = (value: Moment) => days.some((form) => String(value).length === form.length)

export const shownDate = (value: Moment) => readMoment(value)?.format('DD-MM-YYYY') ?? ''

/** Where the server may have put it into words itself. */
export const toldTime = (text: string | undefined) => friendlyTime(text) || text

/**
 * How people read times wherever no other form is asked for: "Today 16:42", "Yesterday 19:31", "30 Dec, 20:40"; those
 * long ago, and days without a time, as "24 Dec 2026".
 */
export function friendlyTime(value: Moment, now: Moment = presentDay()): string {
  const moment = readMoment(value)
  const today = readMoment(now)!
  if (!moment) return ''
  if (isDay(value) || Math.abs(moment.diff(today, 'month')) >= 6) return moment.format('D MMM YYYY')
  if (moment.isSame(today, 'day')) return moment.format('[Today] HH:mm')
  if (moment.isSame(today.subtract(1, 'day'), 'day')) return moment.format('[Yesterday] HH:mm')
  return moment.format('D MMM, HH:mm')
}

/** The same within other words, where it doesn't break into two lines. */
export const wholeTime = (value: Moment) => friendlyTime(value).replaceAll(' ', '\u00a0')
