import { present } from '@/core/clock'
import { pickedTime, readDay, readMoment } from '@/core/dates'
import type { DateParts } from './answers'
import type { Role } from './check'
import type { Question } from './question'

const two = (value: number) => String(value).padStart(2, '0')

export function partsOf(moment: Date): DateParts {
  return {
    dt: `${two(moment.getDate())}-${two(moment.getMonth() + 1)}-${moment.getFullYear()}`,
    hrSelect: two(moment.getHours()),
    minSelect: two(moment.getMinutes()),
  }
}

/** What was picked last decides the text: 11 the date, or a time question; 12 hour or minute of a date question. */
type DateKind = 11 | 12

const full = ({ dt, hrSelect, minSelect }: DateParts) => `${dt} ${hrSelect}:${minSelect}`
const time = ({ hrSelect, minSelect }: DateParts) => `${hrSelect}:${minSelect}`

/** The server reads these texts as they are, different as they look. */
const texts: Record<Role, Record<DateKind, (parts: DateParts) => string>> = {
  parent: { 11: full, 12: time },
  child: { 11: time, 12: (parts) => `${parts.dt}:${time(parts)}` },
  member: { 11: full, 12: full },
}

export function dateText(role: Role, kind: DateKind, parts: DateParts): string {
  return texts[role][kind](parts)
}

/** The parts of any of these texts; those that it lacks are empty. */
export function readDate(text: string): DateParts {
  const packed = /^\s*\{/.test(text) ? (JSON.parse(text) as Partial<DateParts>) : undefined
  const [, hrSelect = '', minSelect = ''] = /(\d{1,2}):(\d{2})\s*$/.exec(text) ?? []
  const dt = /\d{2}-\d{2}-\d{4}/.exec(text)?.[0] ?? ''
  return { dt, hrSelect: hrSelect && hrSelect.padStart(2, '0'), minSelect, ...packed }
}

/** Whether somebody picks a moment rather than a day, or a time of any day. */
export function picksMoment(question: Question): boolean {
  const { date, time } = controlsOf(question) ?? {}
  return !!date && !!time
}

/** A moment that was picked by the device's clock, as the server's clock shows it. */
export function byServer(parts: DateParts): DateParts {
  const moment = pickedTime(readDay(parts.dt), time(parts))
  const [year, month, day, hrSelect, minSelect] = moment.split(/\D/)
  return moment ? { dt: `${day}-${month}-${year}`, hrSelect, minSelect } : parts
}

/** The other way round. */
export function byDevice(parts: DateParts): DateParts {
  const moment = readMoment(full(parts))
  return moment ? partsOf(moment.toDate()) : parts
}

/** Hours and minutes to choose from. */
export interface Times {
  hours: string[]
  minutes: string[]
}

const upTo = (last: number) => Array.from({ length: last + 1 }, (_, value) => two(value))

export const everyTime: Times = { hours: upTo(23), minutes: upTo(59) }

/** The times of a day that are not in the future; all of a day that is. */
export function pastTimes({ dt, hrSelect }: DateParts, now = present()): Times {
  const [day, month, year] = dt.split('-').map(Number)
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate())
  if (new Date(year, month - 1, day).getTime() !== today.getTime()) return everyTime
  const isOver = Number(hrSelect) < now.getHours()
  return { hours: upTo(now.getHours()), minutes: isOver ? everyTime.minutes : upTo(now.getMinutes()) }
}

/** Which controls a date question has, by its format; others have none. */
const dateControls: Record<string, { date: boolean; time: boolean } | undefined> = {
  5: { date: true, time: false },
  7: { date: true, time: false },
  12: { date: false, time: true },
  13: { date: true, time: true },
}

export const controlsOf = ({ type, format }: Pick<Question, 'type' | 'format'>) =>
  type === 'time' ? { date: false, time: true } : dateControls[format]

/** Formats of a text question that are picked rather than typed. */
export const pickedFormats = ['5', '7', '8', '10', '11', '13']
