import type { Id } from '@/core/ids'
import { addDays, addMonths, type Window } from '@/shared/calendar/days'
import { Form } from '@/shared/security/form'
import { calendarService } from './requests'
import type { StaffCalendar } from './staffCalendar'

export type Range = 'thisweek' | 'multiweek' | 'ongoing'

/** The days of a range as the server takes them. A week that is filled ends with its last day, any other after it. */
export function daysOf(range: Range, weeks: number, { first, after }: Window, fills: boolean) {
  const ends = {
    thisweek: () => (fills ? addDays(after, -1) : after),
    multiweek: () => addDays(first, 7 * weeks),
    ongoing: () => addMonths(after, 6),
  }
  return { start: first, end: ends[range]() }
}

/** Fills weeks with somebody's default hours, or clears them, from the first day that the calendar shows. */
export class WeeksForm extends Form {
  range?: Range
  weeks = 1

  constructor(
    private readonly calendar: StaffCalendar,
    private readonly fills: boolean,
  ) {
    super()
  }

  /** Resolves with whether the server did it. */
  async save(staff: Id = this.calendar.person.id_usr): Promise<boolean> {
    const { range, weeks, calendar, fills } = this
    if (this.busy || !range) return false
    const days = daysOf(range, weeks, calendar.window, fills)
    return !(await this.send(() => calendarService[fills ? 'fill' : 'clear'](staff, days)))
  }
}
