import dayjs, { type Dayjs } from 'dayjs'
import { readMoment } from '@/core/dates'
import type { DateParts } from '@/shared/questions/answers'
import { everyTime, partsOf, type Times } from '@/shared/questions/dates'

/** How a report keeps its times. */
export const KEPT_TIME = 'DD-MM-YYYY HH mm'

export function partsOfTime(text: string): DateParts {
  const [dt = '', hrSelect = '', minSelect = ''] = text.split(' ')
  return { dt, hrSelect, minSelect }
}

export const timeOfParts = ({ dt, hrSelect, minSelect }: DateParts) => `${dt} ${hrSelect} ${minSelect}`

/** An incident lasts a minute at least, by the clock: where that is put back, the next minute has an earlier time. */
export const firstFinish = (start: string): Dayjs =>
  readMoment(dayjs.utc(start, KEPT_TIME).add(1, 'minute').format(KEPT_TIME))!

/** A finish that a later start has overtaken moves on with it. */
export function finishFor(start: string, finish: string): string {
  const first = firstFinish(start)
  return readMoment(finish)?.isBefore(first) === false ? finish : first.format(KEPT_TIME)
}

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
