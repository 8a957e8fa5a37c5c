import { friendlyTime, readMoment } from '@/core/dates'
import { label } from '@/core/labels'
import type { IncidentDetails } from '@/shared/registers/incidents/details'
import { entered } from '@/shared/records/record'

/** What somebody may look for: that it is missing is worth a word, unless it is kept from them. */
export const orMissing = (value: unknown): string | undefined =>
  value === undefined ? undefined : (entered(value) ?? label('incident', 2722, 'Not supplied'))

/** When it happened: "Yesterday 16:42 to 17:10", or a whole second time where it ended on another day. */
export function periodOf({ date, finish_date }: IncidentDetails): string {
  const [began, ended] = [readMoment(date), readMoment(finish_date)]
  if (!began) return ''
  if (!ended || ended.isSame(began)) return momentText(date)
  return `${momentText(date)} to ${ended.isSame(began, 'day') ? ended.format('HH:mm') : momentText(finish_date)}`
}

/** Old incidents need their time of day too. */
export function momentText(value: Parameters<typeof friendlyTime>[0]): string {
  const text = friendlyTime(value)
  return !text || /\d:\d/.test(text) ? text : `${text}, ${readMoment(value)!.format('HH:mm')}`
}

export const money = (value: unknown) =>
  `£${(Number(value) || 0).toLocaleString('en-GB', { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`

/** A number or address, with what choosing it starts. */
export const reached = (by: 'tel:' | 'mailto:', value: unknown) => ({
  value: orMissing(value),
  href: entered(value) && `${by}${entered(value)}`,
})
