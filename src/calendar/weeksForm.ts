import { addDays, addMonths, dayText, type Window } from '@/shared/time/calendar/days'
import { ownPerson, type Person } from '@/shared/directory/pickers/staffByLevel'
import { Entry } from '@/shared/forms/entries/entry'
import { hasFullAccess } from '@/shared/time/timeOff/rights'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import { calendarService } from './requests'
import type { StaffCalendar } from './staffCalendar'

export type Range = 'thisweek' | 'multiweek' | 'ongoing'

function lastDay(range: Range, weeks: number, { first, after }: Window): string {
  const ends = { thisweek: after, multiweek: addDays(first, 7 * weeks), ongoing: addMonths(after, 6) }
  return addDays(ends[range], -1)
}

/** A range as the server takes it. A week that is filled ends with its last day, any other range after it. */
export function daysOf(range: Range, weeks: number, window: Window, fills: boolean) {
  const last = lastDay(range, weeks, window)
  return { start: window.first, end: fills && range === 'thisweek' ? last : addDays(last, 1) }
}

interface Written {
  range?: Range
  weeks: number
}

/** Fills weeks with somebody's default hours, or clears them, from the first day that the calendar shows. */
export class WeeksForm extends Entry<Written> implements SavedForm {
  readonly title = 'Clear working hours'
  readonly saveLabel = 'Clear'
  range?: Range
  weeks = 1
  readonly about: string
  protected override readonly actsAnew = true
  /** What was on show when the form opened. */
  private readonly window: Window

  constructor(
    private readonly calendar: StaffCalendar,
    readonly fills: boolean,
  ) {
    super()
    this.window = calendar.window
    this.about = `weeks to ${fills ? 'fill' : 'clear'} ${this.person.id_usr} ${this.window.first}`
  }

  get written(): Written {
    return { range: this.range, weeks: this.weeks }
  }
  set written(written: Written) {
    Object.assign(this, written)
  }

  /** Two choices are nothing to lose. */
  override get begun(): boolean {
    return false
  }

  protected override renew(): unknown {
    return this.calendar.feed.renew()
  }

  get ready(): boolean {
    return !!this.range
  }

  get success(): string {
    return this.fills ? 'The default hours are entered.' : 'The working hours are cleared.'
  }

  get unsaved(): string {
    return this.fills ? 'The default hours were not entered.' : 'The working hours were not cleared.'
  }

  /** The days that are meant, in words. */
  get days(): string {
    const { range, weeks, window } = this
    const { first } = window
    const last = range && lastDay(range, weeks, window)
    const [begin, end] = [first, last].map((day) => day && dayText(day, 'dddd D MMMM YYYY'))
    if (begin === end) return `on ${begin}`
    return end ? `from ${begin} to ${end}` : `from ${begin} on`
  }

  /** Whoever may only manage their own hours clears these, whosever calendar is on show. */
  get person(): Person {
    return this.fills || hasFullAccess('work') ? this.calendar.person : ownPerson()
  }

  async save(): Promise<boolean> {
    const { range, weeks, calendar, window, fills, person } = this
    if (this.busy || !range) return false
    const days = daysOf(range, weeks, window, fills)
    const shown = calendar.person
    await this.submit((sent) => calendarService[fills ? 'fill' : 'clear'](person.id_usr, days, sent))
    // The form comes back to somebody who went on to another calendar.
    if (this.refusal) await calendar.turnTo(shown)
    return !this.refusal
  }
}
