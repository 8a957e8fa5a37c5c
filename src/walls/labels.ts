import type { Dayjs } from 'dayjs'
import { readMoment, shownTime } from '@/core/dates'

/** The time of an item in the parts in which the service writes it: "31", "January", "2027", "09:05". */
export interface ItemDate {
  date: string | number
  month: string
  year: string | number
  time: string
  /** The day as it is shown. */
  date_show: string
}

/** A day, and how long ago or at what time of it. */
export interface Told {
  day: string
  time: string
}

const wholeMinutes = (from: Dayjs, to: Date) => Math.floor((to.getTime() - from.valueOf()) / 60_000)

const minutesAgo = (minutes: number) => `${minutes} Minutes Ago`

/** Which of the last days a moment lies on; nothing for any other. */
function nearDay(moment: Dayjs, now: Date): string {
  const today = readMoment(now)!
  if (moment.isSame(today, 'day')) return 'Today At '
  return moment.isSame(today.subtract(1, 'day'), 'day') ? 'Yesterday At ' : ''
}

/** When a wall was last reloaded: "7/03/2025 7 Minutes Ago". */
export function reloadLabel(reloaded: Date, now: Date): string {
  const moment = readMoment(reloaded)!
  const minutes = wholeMinutes(moment, now)
  const time =
    minutes > 0 && minutes < 60
      ? minutesAgo(minutes)
      : (minutes > 0 ? nearDay(moment, now) : '') + moment.format('H:mm')
  return `${moment.format('D/MM/YYYY')} ${time}`
}

/** When something on the wall happened, by the clock of whoever reads it. */
export function ageOf(date: ItemDate, now: Date): Told {
  const moment = momentOf(date)
  if (!moment) return { day: date.date_show, time: date.time }
  const [day, time] = shownTime(moment).split(' ')
  const minutes = wholeMinutes(moment, now)
  if (minutes > 0 && minutes <= 60) return { day, time: minutesAgo(minutes) }
  return { day, time: (minutes > 0 ? nearDay(moment, now) : '') + time }
}

function momentOf({ date, month, year, time }: ItemDate): Dayjs | undefined {
  const day = Number(date) ? readMoment(new Date(`${date} ${month} ${year}`)) : undefined
  return day && readMoment(`${day.format('YYYY-MM-DD')} ${time}`)
}
