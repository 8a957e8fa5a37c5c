import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import { bringUpToDate } from '@/core/upToDate'
import { venueList } from '@/shared/device/lists/lists'
import { nameOf } from '@/shared/directory/pickers/staffByLevel'
import type { RotaStaff } from '@/shared/time/rota/records'
import { mayGiveWay } from '@/shared/forms/form'
import { confirmDiscard } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import { DefaultShiftForm } from './defaultShiftForm'
import { DefaultsRange } from './defaultsRange'
import { DefaultWeeks } from './defaults'
import type { GridActions, GridShift } from './grid'
import { rotaService } from './requests'
import { ShiftForm } from './shiftForm'
import { WeekTools } from './tools'
import { RotaWeeks } from './weeks'

/** The screen on which weeks are planned. */
export class Rota extends Screen {
  readonly weeks = new RotaWeeks()
  readonly tools = new WeekTools(this.weeks)
  readonly defaults = new DefaultWeeks()
  /** The names of venues and roles by their numbers. */
  private readonly names = new Loaded(async (signal) => {
    const [venues, roles] = await Promise.all([venueList.get(), rotaService.roles(undefined, signal)])
    return {
      venues: new Map(venues.map(({ id, venue_name }) => [String(id), venue_name])),
      roles: new Map(roles.map(({ id_rlp, title_rlp }) => [String(id_rlp), title_rlp])),
    }
  })
  /** Default shifts are shown in place of the week. */
  defaultShiftList = false
  /** What lies over the screen. */
  dialog?: 'form' | 'range' | 'add' | 'import'
  /** The shift or default shift that was opened last. */
  form?: ShiftForm | DefaultShiftForm
  range?: DefaultsRange

  constructor() {
    super()
    this.until(() => this.weeks.leave())
  }

  loadNames(): Promise<void> {
    return bringUpToDate(async () => {
      await this.names.refresh()
      return this.names.state === 'there'
    })
  }
  /** Where somebody works, and as what, and whether they know. */
  about({ id_ssi, shift_location_ssi: venue, shift_job_role_ssi: role }: GridShift): string {
    const { venues, roles } = this.names.value ?? {}
    const isHidden = !this.defaultShiftList && !(id_ssi in this.weeks.publishSuccess)
    return [venues?.get(String(venue)), roles?.get(String(role)), isHidden && 'not published yet']
      .filter(Boolean)
      .join(', ')
  }

  viewdefaltShifts(): void {
    this.defaultShiftList = true
    this.weeks.carried = undefined
    void this.defaults.list.refresh()
  }
  viewShifts(): void {
    this.defaultShiftList = false
  }

  /** What can be done in the grid that is shown. */
  get actions(): GridActions {
    const { weeks } = this
    return {
      about: (shift) => this.about(shift),
      openShift: (staff, day, shift) => this.editEvent(staff, day, shift),
      deleteEvent: (shift) => this.deleteEvent(shift),
      ofDays: this.defaultShiftList
        ? undefined
        : {
            openDay: (staff, day) => this.addEvent(staff, day),
            carry: (carried) => (weeks.carried = carried),
            drop: (carried, staff, day) => weeks.drop(carried, staff, day),
          },
    }
  }

  /** A shift whose member and day are still to be chosen. */
  addShifts(): void {
    this.openForm(new ShiftForm(this.weeks))
  }
  addEvent(staff: RotaStaff, day: string): void {
    this.openForm(new ShiftForm(this.weeks, staff, day))
  }
  /** For the member and the day of the shift that is open. */
  async addAnother(): Promise<void> {
    const { staff, day } = this.form as ShiftForm
    if (await this.mayLeave()) this.addEvent(staff!, day)
  }
  addDefaultShifts(): void {
    this.openForm(new DefaultShiftForm(this.defaults))
  }
  /** Opens a shift or default shift to change it. */
  private editEvent(staff: RotaStaff, day: string, shift: GridShift): void {
    if ('day_name_dssi' in shift) this.openForm(new DefaultShiftForm(this.defaults, staff, shift))
    else this.openForm(new ShiftForm(this.weeks, staff, day, shift))
  }
  private deleteEvent(shift: GridShift): void {
    if ('day_name_dssi' in shift) void this.defaults.delDefaultShift(shift)
    else void this.weeks.deleteEvent(shift)
  }

  show(dialog: Rota['dialog']): boolean {
    const may = mayGiveWay(this.form, this.range)
    if (may) this.dialog = dialog
    return may
  }

  private openForm(form: ShiftForm | DefaultShiftForm): void {
    if (this.show('form')) this.form = form
  }

  async submit(): Promise<void> {
    const { form } = this
    if (!(await form!.save())) return
    this.dialog = undefined
    if (!(form instanceof ShiftForm)) return this.viewdefaltShifts()
    // The day may lie in another week.
    if (form.showHiddenFields) tell(`${nameOf(form.staff!)} has a shift on ${form.dayTitle}.`, 'success')
    this.weeks.warn(form.warning)
  }

  /** Takes the opened shift up, to put it or a copy of it into other cells. */
  async carry(copied: boolean): Promise<void> {
    const { changed } = this.form as ShiftForm
    if (!(await this.mayLeave())) return
    this.dialog = undefined
    this.weeks.carried = { shift: changed!, copied }
  }

  /** Whether nothing of the form is lost, or somebody agrees to that. */
  private async mayLeave(): Promise<boolean> {
    return !this.form!.begun || confirmDiscard('Keep editing', this.form)
  }

  /** Asks in which days the member of the form gets their default shifts. */
  async addDefaultEvent(): Promise<void> {
    if (!(await this.mayLeave())) return
    this.range = new DefaultsRange(this.form!.staff!, this.weeks)
    this.dialog = 'range'
  }
  async getDefaultEvent(): Promise<void> {
    const { range } = this
    if (!(await range!.getDefaultEvent())) return
    this.dialog = undefined
    tell(`The default shifts of ${nameOf(range!.staff)} are in the rota.`, 'success')
    this.weeks.warn(range!.warning)
  }

  closePopup(): void {
    if (!this.form?.busy && !this.range?.busy) this.dialog = undefined
  }
}
