/*
 * Adds to the common duty form what a weekly shift needs: a weekday instead of a date, and storing
 * through the service for default shifts. The base class reads and writes the weekday through the
 * chosen day, checks the problems before saving, and then calls the store method here. Renewing
 * reloads the list of the weeks that the form was opened from.
 */
import type { RotaDefaultShift, RotaStaff } from '@/shared/time/rota/records'
import { DutyForm } from './dutyForm'
import type { Sent } from '@/shared/forms/entries/entry'
import type { DefaultWeeks } from './defaults'
import { rotaService } from './requests'

/** A shift that somebody has every week. */
export class DefaultShiftForm extends DutyForm<RotaDefaultShift> {
  readonly showHiddenFields = true
  readonly about: string
  day?: string

  constructor(
    private readonly weeks: DefaultWeeks,
    staff?: RotaStaff,
    changed?: RotaDefaultShift,
  ) {
    super(staff, changed)
    this.day = changed?.day_name_dssi
    this.about = `default shift ${changed?.id_ssi ?? 'to be added'}`
  }

  protected get chosenDay(): string | undefined {
    return this.day
  }
  protected set chosenDay(day: string | undefined) {
    this.day = day
  }

  protected override renew(): unknown {
    return this.weeks.list.renew()
  }

  get title(): string {
    return this.changed ? 'Edit Default Shifts' : 'Add Default Shifts'
  }
  get button(): string {
    return this.changed ? 'Update Default Shifts' : 'Add Default Shifts'
  }

  protected override get problems() {
    return { ...super.problems, day: this.day ? undefined : 'Choose a weekday.' }
  }

  /** A new one has no date yet; one that is changed keeps its own. */
  protected override get date(): string {
    return this.changed?.shift_start_date_time_ssi.split(' ')[0] ?? ''
  }

  protected override fieldsOf(written: Parameters<DutyForm['fieldsOf']>[0]) {
    // Later entries win: the shift's own fields come first, what was entered replaces them, and
    // the weekday is added last. For a new shift the first part is empty.
    return { ...this.changed, ...super.fieldsOf(written), shift_week_day: written.day }
  }

  protected async store(sent: Sent): Promise<void> {
    await rotaService.saveDefault(this.fields, sent, this.changed?.id_ssi)
  }
}
