import type { Dayjs } from 'dayjs'
import { readMoment } from '@/core/dates'
import type { DateParts } from '@/shared/questions/answers'
import { KEPT_TIME } from '../model/record'

export interface Times {
  hours: string[]
  minutes: string[]
}

export function partsOfTime(text: string): DateParts {
  const [dt = '', hrSelect = '', minSelect = ''] = text.split(' ')
  return { dt, hrSelect, minSelect }
}

export const timeOfParts = ({ dt, hrSelect, minSelect }: DateParts) => `${dt} ${hrSelect} ${minSelect}`

/** An incident lasts a minute at least. */
export const earliestFinish = (start: string): Dayjs => readMoment(start)!.add(1, 'minute')

/** The hours and minutes to choose from when a time must not lie before the given one. */
export function timesFrom(earliest: Dayjs, { dt, hrSelect }: DateParts): Times {
  const from = (first: number, last: number) =>
    Array.from({ length: last - first + 1 }, (_, index) => String(first + index).padStart(2, '0'))
  const { dt: day, hrSelect: hour, minSelect: minute } = partsOfTime(earliest.format(KEPT_TIME))
  const sameDay = dt === day
  return {
    hours: from(sameDay ? Number(hour) : 0, 23),
    minutes: from(sameDay && Number(hrSelect) <= Number(hour) ? Number(minute) : 0, 59),
  }
}

/** What is chosen stays to be seen, also where it isn't on offer any more. */
export function withChosen({ hours, minutes }: Times, { hrSelect, minSelect }: DateParts): Times {
  const and = (list: string[], chosen: string) => (list.includes(chosen) ? list : [...list, chosen].sort())
  return { hours: and(hours, hrSelect), minutes: and(minutes, minSelect) }
}
