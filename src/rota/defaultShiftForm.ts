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

  protected override check() {
    return { ...super.check(), day: this.day ? undefined : 'Choose a weekday.' }
  }

  protected async store(sent: Sent): Promise<void> {
    const [start, end] = this.times
    const { changed } = this
    // A new one has no date yet; one that is changed keeps its own.
    const date = changed ? `${changed.shift_start_date_time_ssi.split(' ')[0]} ` : ''
    const shift = {
      ...changed,
      ...this.details,
      shift_week_day: this.day,
      shift_start_date_time_ssi: date + start,
      shift_end_date_time_ssi: date + end,
      shift_start_time_ssi: start,
      shift_end_time_ssi: end,
    }
    await rotaService.saveDefault(shift, sent, changed?.id_ssi)
  }
}
