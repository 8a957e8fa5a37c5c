import { watch } from 'vue'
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
  private readonly requests: Record<Kind, TimeOffForm>
  /** The time off that was on show last. */
  private asked?: TimeOffForm

  constructor(
    readonly calendar: StaffCalendar,
    /** The free time that was pressed, "2027-01-31 10:45". */
    free?: string,
  ) {
    super()
    this.hours = new HoursForm(calendar, undefined, free)
    this.weeks = new WeeksForm(calendar, true)
    const wishes = {
      staff: calendar.person.id_usr,
      day: free?.slice(0, 10),
      renew: () => calendar.feed.renew(),
    }
    this.requests = {
      holiday: new TimeOffForm('holiday', wishes),
      absence: new TimeOffForm('absence', wishes),
    }
    if (calendar.usual) this.mode = 'work'
    this.until(
      watch(
        () => calendar.person,
        (person) => this.hours.follow(person),
        { flush: 'sync' },
      ),
    )
  }

  private get forms() {
    return [this.hours, this.requests.holiday, this.requests.absence, this.weeks]
  }

  /** What was left comes back with the part that it was written in. */
  async show(): Promise<void> {
    const modes: Mode[] = this.calendar.usual ? ['work'] : this.calendar.additions
    for (const mode of modes) {
      const form = mode === 'work' ? this.hours : this.requests[mode]
      await form.show()
      if (form.resumed) return void (this.mode = mode)
    }
  }

  get resumed(): boolean {
    return !!this.form?.resumed
  }

  get arrived(): string | undefined {
    return this.form?.arrived
  }
  get mayHaveArrived(): boolean {
    return !!this.form?.mayHaveArrived
  }

  async startAnew(): Promise<void> {
    await this.form?.startAnew()
  }

  async discard(): Promise<void> {
    await this.form?.discard()
  }

  close(): void {
    for (const form of this.forms) form.close()
    super.leave()
  }

  override leave(): void {
    for (const form of this.forms) form.leave()
    super.leave()
  }

  /** All kinds are for whoever was picked, and another kind of time off for the same days. */
  choose(mode: Mode): void {
    this.asked = this.timeOff ?? this.asked
    const { from, to, several } = this.asked?.content ?? {}
    const owner = this.owner ?? this.calendar.finding ?? this.calendar.person.id_usr
    this.mode = mode
    const { timeOff } = this
    if (timeOff && !timeOff.resumed) {
      Object.assign(timeOff.content, { owner, ...((from || several) && { from, to, several }) })
    }
    this.begin()
  }

  chooseFilling(fills: boolean): void {
    this.fills = fills
    this.begin()
  }

  private begin(): void {
    this.form?.forgive()
    void this.form?.show()
  }

  get timeOff(): TimeOffForm | undefined {
    const { mode } = this
    return mode && mode !== 'work' ? this.requests[mode] : undefined
  }

  private get form() {
    if (this.mode === 'work') return this.fills ? this.weeks : this.hours
    return this.timeOff
  }

  get title(): string {
    return this.calendar.usual ? 'Add New Default Hours' : 'Add New'
  }

  get owner(): Id | undefined {
    return this.timeOff?.owner
  }

  get busy(): boolean {
    return !!this.form?.busy
  }

  get refusal(): string {
    return this.form?.refusal ?? ''
  }

  get begun(): boolean {
    return this.forms.some(({ begun }) => begun)
  }

  /** Hours wait for the person who was picked. */
  get ready(): boolean | undefined {
    return this.mode === 'work' && this.calendar.finding ? false : this.form?.ready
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
