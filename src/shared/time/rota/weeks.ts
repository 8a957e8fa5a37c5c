import { addDays, daysBetween, mondayOf, today } from '../calendar/days'

/** How the rota writes days, which are "2027-01-04" elsewhere: "04/01/2027". */
export const DAY = 'DD/MM/YYYY'

/**
 * A week of the rota. The one that contains 1 January has two names: the last number of the old year and the first of
 * the new.
 */
export interface RotaWeekNumber {
  week: number
  year: number
}

/** How many days a year's first week is short of, counted from Sunday. */
function missing(newYear: string): number {
  return (daysBetween(mondayOf(newYear), newYear) + 1) % 7
}

/** The week of a working day. Numbers change after Friday, so a Saturday or Sunday must not be asked for its own. */
export function weekOf(day: string): RotaWeekNumber {
  const year = day.slice(0, 4)
  const newYear = `${year}-01-01`
  const week = Math.ceil((daysBetween(newYear, day) + missing(newYear) + 1) / 7)
  return { week, year: Number(year) }
}

export function mondayOfWeek({ week, year }: RotaWeekNumber): string {
  const newYear = `${year}-01-01`
  return addDays(newYear, 7 * (week - 1) + 1 - missing(newYear))
}

/** The Monday of the week of a number that is nearest to today: whoever publishes a week names no year. */
export function nearestMonday(week: number): string {
  const year = Number(today().slice(0, 4))
  const distance = (monday: string) => Math.abs(daysBetween(monday, today()))
  return [year - 1, year, year + 1]
    .map((year) => mondayOfWeek({ week, year }))
    .reduce((nearest, monday) => (distance(monday) < distance(nearest) ? monday : nearest))
}
