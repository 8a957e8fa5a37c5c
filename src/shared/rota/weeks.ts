import dayjs, { type Dayjs } from 'dayjs'

/** How the rota writes days: "04/01/2027". */
export const DAY = 'DD/MM/YYYY'

export const weekdays = [
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
  'Sunday',
] as const
export type Weekday = (typeof weekdays)[number]

/**
 * A week of the rota. The one that contains 1 January has two names: the last number of the old year and the first of
 * the new.
 */
export interface RotaWeekNumber {
  week: number
  year: number
}

export const mondayOf = (day: Dayjs): Dayjs => day.startOf('day').subtract((day.day() + 6) % 7, 'day')

/** The week of a working day. Numbers change after Friday, so a Saturday or Sunday must not be asked for its own. */
export function weekOf(day: Dayjs): RotaWeekNumber {
  const first = day.startOf('year')
  const days = day.startOf('day').diff(first, 'day')
  return { week: Math.ceil((days + first.day() + 1) / 7), year: day.year() }
}

export function mondayOfWeek({ week, year }: RotaWeekNumber): Dayjs {
  const first = dayjs(new Date(year, 0, 1))
  return first.add(7 * (week - 1) + 1 - first.day(), 'day')
}
