/*
 * Holds what is entered for one shift and turns it into the record that rotaService saves. The day
 * is kept as YYYY-MM-DD and converted whenever it is read for sending. Rota builds a form for each
 * opening, calls save, and then reads the warning that store left behind.
 */
import type { Id } from '@/core/ids'
import { dayText, mondayOf, today } from '@/shared/time/calendar/days'
import type { RotaShift, RotaStaff } from '@/shared/time/rota/records'
import { DAY, weekOf } from '@/shared/time/rota/weeks'
import { DutyForm } from './dutyForm'
import type { Sent } from '@/shared/forms/entries/entry'
import { rotaService } from './requests'
import type { RotaWeeks } from './weeks'

/** One shift, to be added or changed. */
export class ShiftForm extends DutyForm<RotaShift> {
  readonly showHiddenFields: boolean
  readonly about: string
  /** What speaks against the shift that was saved. */
  warning?: string
  /** YYYY-MM-DD */
  clickedDate: string
  /** The number of the week that was on show. */
  private readonly week: Id

  constructor(
    private readonly weeks: RotaWeeks,
    staff?: RotaStaff,
    /** DD/MM/YYYY */
    day?: string,
    changed?: RotaShift,
  ) {
    super(staff, changed)
    // A week must be on show already. Its number is kept, so turning the grid later doesn't move
    // the shift.
    this.week = weeks.shown!.week
    this.showHiddenFields = !day
    this.about = `shift ${changed?.id_ssi ?? `to be added ${staff?.id_usr} ${day}`}`
    // 04/01/2021 becomes 2021-01-04; without a day from the grid, today is the start.
    this.clickedDate = day?.split('/').reverse().join('-') ?? today()
  }

  protected get chosenDay(): string {
    return this.clickedDate
  }
  protected set chosenDay(day: string) {
    this.clickedDate = day
  }

  protected override renew(): void {
    this.weeks.renew()
  }

  get title(): string {
    return this.changed ? 'Edit Shifts' : 'Add Shifts'
  }
  get button(): string {
    return this.changed ? 'Update' : 'Add Event'
  }

  /** "Monday 4 January" */
  get dayTitle(): string {
    return dayText(this.clickedDate, 'dddd D MMMM')
  }

  /** As it is sent: DD/MM/YYYY where it comes from the grid; days that are chosen here have no leading zeros. */
  get day(): string {
    // An empty date stays empty, which problems reports as a missing date.
    return this.clickedDate && dayText(this.clickedDate, this.showHiddenFields ? 'D/M/YYYY' : DAY)
  }

  protected override get problems() {
    // Only a shift being added is checked here, and an end problem found by the base form takes
    // precedence.
    const isBefore = !this.changed && this.end < this.start
    const wrong = super.problems
    return {
      ...wrong,
      end: wrong.end ?? (isBefore ? 'End Time is before start Time!' : undefined),
      day: this.day ? undefined : 'Choose a date.',
    }
  }

  protected override get date(): string {
    return this.day
  }

  protected async store(sent: Sent): Promise<void> {
    const { location, SWASArea, role } = this
    // Going back to Monday first matters: a Saturday's own number would already be that of the
    // next week.
    const shift = {
      ...this.fields,
      week_no_ssi: this.showHiddenFields ? weekOf(mondayOf(this.clickedDate)).week : this.week,
      ...(location && { location }),
      ...(SWASArea && { SWASArea }),
      ...(role && { jobRole: role }),
    }
    this.warning = (await rotaService.save(shift, sent, this.changed?.id_ssi)).warning
  }
}
