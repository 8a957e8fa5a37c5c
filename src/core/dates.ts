import dayjs, { type Dayjs } from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat.js'

dayjs.extend(customParseFormat)

export type Moment = Date | Dayjs | number | string | null | undefined

/** The forms in which the server and our own records hold times, besides ISO 8601 and milliseconds. */
const forms = ['YYYY-MM-DD', 'DD-MM-YYYY', 'DD/MM/YYYY'].flatMap((day) =>
  ['', ' HH:mm:ss', ' HH:mm', ' HH mm'].map((time) => day + time),
)

/** The moment that a value names, or nothing: also for what stands for no date, such as "00-00-0000". */
export function readMoment(value: Moment): Dayjs | undefined {
  if (value == null || value === '') return undefined
  const plain = typeof value === 'string' && !value.includes('T')
  const moment =
    plain && /^\d{9,}$/.test(value) ? dayjs(Number(value)) : plain ? dayjs(value, forms, true) : dayjs(value)
  return moment.isValid() ? moment : undefined
}

/** As people read it: "01-12-2026 16:42". */
export const shownTime = (value: Moment) => readMoment(value)?.format('DD-MM-YYYY HH:mm') ?? ''

export const shownDate = (value: Moment) => readMoment(value)?.format('DD-MM-YYYY') ?? ''

/** As the server takes it: "2026-12-01 16:42:00". */
export const sentTime = (value: Moment) => readMoment(value)?.format('YYYY-MM-DD HH:mm:ss') ?? ''

/** Short and near, for lists: "Today 16:42", "Yesterday 19:31", "30 Dec 20:40", "30 Dec 2025". */
export function friendlyTime(value: Moment, now: Moment = new Date()): string {
  const moment = readMoment(value)
  const today = readMoment(now)!
  if (!moment) return ''
  if (moment.isSame(today, 'day')) return moment.format('[Today] HH:mm')
  if (moment.isSame(today.subtract(1, 'day'), 'day')) return moment.format('[Yesterday] HH:mm')
  return moment.format(Math.abs(moment.diff(today, 'month')) < 6 ? 'D MMM HH:mm' : 'D MMM YYYY')
}
