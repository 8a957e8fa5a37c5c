import type { Dayjs } from 'dayjs'
import type { DateParts } from '@/shared/questions/answers'
import { everyTime, partsOf, type Times } from '@/shared/questions/dates'

/** How a report keeps its times. */
export const KEPT_TIME = 'DD-MM-YYYY HH mm'

export function partsOfTime(text: string): DateParts {
  const [dt = '', hrSelect = '', minSelect = ''] = text.split(' ')
  return { dt, hrSelect, minSelect }
}

export const timeOfParts = ({ dt, hrSelect, minSelect }: DateParts) => `${dt} ${hrSelect} ${minSelect}`

/** The times of a day that don't lie before the given one. */
export function timesFrom(earliest: Dayjs, { dt, hrSelect }: DateParts): Times {
  const first = partsOf(earliest.toDate())
  if (dt !== first.dt) return everyTime
  const { hours, minutes } = everyTime
  return {
    hours: hours.slice(earliest.hour()),
    minutes: hrSelect > first.hrSelect ? minutes : minutes.slice(earliest.minute()),
  }
}

/** What is chosen stays to be seen, also where it isn't on offer any more. */
export function withChosen({ hours, minutes }: Times, { hrSelect, minSelect }: DateParts): Times {
  const and = (list: string[], chosen: string) =>
    !chosen || list.includes(chosen) ? list : [...list, chosen].sort()
  return { hours: and(hours, hrSelect), minutes: and(minutes, minSelect) }
}
