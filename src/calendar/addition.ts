import type { Id } from '@/core/ids'
import { Screen } from '@/core/screen'
import type { Kind } from '@/shared/time/timeOff/statuses'
import { TimeOffForm } from '@/shared/time/timeOff/timeOffForm'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import { HoursForm } from './hoursForm'
import type { StaffCalendar } from './staffCalendar'
import { WeeksForm } from './weeksForm'

export type Mode = 'work' | Kind

/** What somebody adds to a calendar: working hours, whole weeks of them, or a request of time off. */
export class Addition extends Screen implements SavedForm {
  mode?: Mode
  /** Weeks are filled with the default hours, in place of a single entry. */
  fills = false
  readonly hours: HoursForm
  readonly weeks: WeeksForm
  timeOff?: TimeOffForm

  constructor(
    readonly calendar: StaffCalendar,
    /** The free time that was pressed, "2027-01-31 10:45". */
    private readonly free?: string,
  ) {
    super()
    this.hours = new HoursForm(calendar, undefined, free)
    this.weeks = new WeeksForm(calendar, true)
    if (calendar.usual) this.mode = 'work'
  }

  /** What was left comes back with the part that it was written in. */
  async show(): Promise<void> {
    await this.hours.show()
    if (this.hours.resumed) this.choose('work')
  }

  get resumed(): boolean {
    return this.hours.resumed
  }

  discard(): Promise<void> {
    return this.hours.discard()
  }

  override leave(): void {
    this.hours.leave()
    super.leave()
  }

  choose(mode: Mode): void {
    this.mode = mode
    this.form?.forgive()
    if (mode === 'work') return
    const staff = this.calendar.person.id_usr
    this.timeOff ??= new TimeOffForm(mode, { staff, day: this.free?.slice(0, 10) })
    if (this.timeOff.kind !== mode) this.timeOff.choose(mode)
    this.timeOff.content.owner = staff
  }

  chooseFilling(fills: boolean): void {
    this.fills = fills
    this.form?.forgive()
  }

  private get form() {
    if (this.mode === 'work') return this.fills ? this.weeks : this.hours
    return this.mode && this.timeOff
  }

  get title(): string {
    return this.calendar.usual ? 'Add New Default Hours' : 'Add New'
  }

  /** Another day that is pressed is something else. */
  get about(): string {
    const { person, usual } = this.calendar
    return `addition ${person.id_usr} ${usual} ${this.free?.slice(0, 10)}`
  }

  get owner(): Id | undefined {
    return this.mode === 'work' ? undefined : this.timeOff?.owner
  }

  get busy(): boolean {
    return !!this.form?.busy
  }

  get refusal(): string {
    return this.form?.refusal ?? ''
  }

  get changed(): boolean {
    return this.hours.changed || !!this.timeOff?.changed
  }

  get ready(): boolean | undefined {
    return this.form?.ready
  }

  get success(): string {
    return this.form?.success ?? ''
  }

  get unsaved(): string | undefined {
    return this.form?.unsaved
  }

  async save(): Promise<boolean> {
    return (await this.form?.save()) ?? false
  }
}
