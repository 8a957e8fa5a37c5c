import { same } from '@/core/compare'
import { failureText } from '@/core/failure'
import type { Id } from '@/core/ids'
import { Latest } from '@/core/latest'
import { Screen } from '@/core/screen'
import { bringUpToDate } from '@/core/upToDate'
import { addDays, dayText, mondayOf, today } from '@/shared/time/calendar/days'
import type { RotaShift, RotaStaff, StaffDays } from '@/shared/time/rota/records'
import { DAY, weekOf, type RotaWeekNumber } from '@/shared/time/rota/weeks'
import { withUnchanged } from '@/shared/forms/entries/difference'
import { Sent } from '@/shared/forms/entries/entry'
import { carryOut } from '@/ui/carryOut'
import { tellFailure } from '@/ui/notices'
import { Changes, newId } from './changes'
import type { Carried, GridColumn, GridDay, GridRow, StaffRow } from './grid'
import { moments, rotaService, type Group, type Published } from './requests'

/** How long somebody can read what speaks against a shift. */
const WARNING = 30_000

interface Place {
  /** A working day of the week: after Friday weeks already have the next one's number. */
  day: string
  /** Whether the rows stand in groups. */
  grouped: boolean
}

/** A week with its rows as the server sent them. */
interface ShownWeek extends Place, RotaWeekNumber {
  events: StaffDays
  groups: Group[]
}

/** The weeks of the rota, with everybody's shifts. */
export class RotaWeeks extends Screen {
  shown?: ShownWeek
  /** Why there is no week at all. */
  failure = ''
  staffList: RotaStaff[] = []
  /** Whose rows are shown, and whom the tools mean. */
  selectedStaff: RotaStaff[] = []
  publishSuccess: Published = {}
  /** Whether people's availability is shown. */
  working_hrs = true
  warning = ''
  carried?: Carried
  private closedGroups: string[] = []
  /** What somebody chose last; it is shown once it is there. */
  private wanted: Place = { day: mondayOf(today()), grouped: false }
  /** The staff are to be asked for as well, and all of them chosen. */
  private isNew = true
  private readonly changes = new Changes<RotaShift>()
  private readonly loads = new Latest()
  private endWarning = () => {}

  constructor() {
    super()
    this.until(() => this.loads.stop())
    // Others may have planned on while somebody was elsewhere.
    this.listen(globalThis, 'visibilitychange', () => {
      if (!document.hidden && this.shown && !this.isTurning) this.renew()
    })
  }

  get currentDate(): string {
    return this.wanted.day
  }
  /** What is shown is about to give way to another week or view. */
  get isTurning(): boolean {
    return !!this.shown && (this.shown.day !== this.wanted.day || this.shown.grouped !== this.wanted.grouped)
  }

  addDays(): Promise<void> {
    return this.turn({ day: addDays(mondayOf(this.currentDate), 7) })
  }
  minusDays(): Promise<void> {
    return this.turn({ day: addDays(mondayOf(this.currentDate), -3) })
  }
  /** Shows the week of a day. */
  choose(day: string): Promise<void> {
    return this.turn({ day: mondayOf(day) })
  }
  showGroups(): Promise<void> {
    this.closedGroups = []
    return this.turn({ grouped: true })
  }
  backToRotaCal(): Promise<void> {
    return this.turn({ grouped: false })
  }

  private async turn(place: Partial<Place>): Promise<void> {
    this.wanted = { ...this.wanted, ...place }
    this.isNew = !this.wanted.grouped
    await this.init()
  }

  /**
   * Gets the wanted week. Until it is there, and when it can't be had, the one before stays with its number. Where a
   * newer call comes in between, only that one ends. Resolves with whether it is there.
   */
  async init(complain = tellFailure): Promise<boolean> {
    const { wanted, isNew } = this
    const number = weekOf(wanted.day)
    const applyAnswer = this.changes.expectAnswer()
    try {
      const [staff, week, groups] = await this.loads.run((signal) =>
        Promise.all([
          isNew ? rotaService.staff(signal) : undefined,
          wanted.grouped ? undefined : rotaService.week(number, signal),
          wanted.grouped ? rotaService.groups(number, signal) : [],
        ]),
      )
      applyAnswer()
      if (staff) this.staffList = this.selectedStaff = staff
      if (week) this.publishSuccess = week.publishedShifts ?? {}
      this.shown = { ...wanted, ...number, events: week?.events ?? {}, groups }
      this.isNew = false
      this.failure = ''
      return true
    } catch (failure) {
      if (this.shown) {
        const { day, grouped } = this.shown
        this.wanted = { day, grouped }
        this.isNew = false
        complain(failure)
      } else this.failure = failureText(failure)
      return false
    }
  }

  /** Brings it up to date behind somebody's back, be it later. */
  renew(): void {
    void bringUpToDate(this.catchUp)
  }
  private readonly catchUp = () => this.init(() => {})

  get columns(): GridColumn[] {
    if (!this.shown) return []
    const monday = mondayOf(this.shown.day)
    return Array.from({ length: 7 }, (_, index) => {
      const day = addDays(monday, index)
      return {
        key: dayText(day, DAY),
        title: dayText(day, 'D MMM'),
        about: dayText(day, 'dddd'),
        today: day === today(),
      }
    })
  }

  get rows(): GridRow[] {
    const { grouped, groups, events } = this.shown ?? {}
    if (!grouped) return this.selectedStaff.map((staff) => this.row(staff, [events ?? {}]))
    return groups!.flatMap(({ name, staff, days }) => {
      const closed = this.closedGroups.includes(name)
      const members = closed ? [] : staff.map((one) => this.row(one, days, name))
      return [{ key: name, group: name, closed }, ...members]
    })
  }

  private row(staff: RotaStaff, maps: StaffDays[], group = ''): StaffRow {
    const id = staff.id_usr
    const day = (date: string): GridDay => {
      const days = maps.flatMap((map) => map[id]?.[date] ?? [])
      const shifts = days.flatMap(({ shift_info }) => shift_info ?? [])
      return {
        shift_info: this.changes.applied(id, date, shifts),
        working_hours: this.working_hrs || group ? days.flatMap((one) => one.working_hours ?? []) : [],
        holiday: days.flatMap((one) => one.holiday ?? []),
        absence: days.flatMap((one) => one.absence ?? []),
      }
    }
    return { key: `${group}+${id}`, staff, day }
  }

  hidegrouptable(group: string): void {
    const { closedGroups } = this
    this.closedGroups = closedGroups.includes(group)
      ? closedGroups.filter((one) => one !== group)
      : [...closedGroups, group]
  }

  staffSelected(chosen: RotaStaff[]): void {
    const ids = new Set(chosen.map(({ id_usr }) => String(id_usr)))
    this.selectedStaff = this.staffList.filter(({ id_usr }) => ids.has(String(id_usr)))
  }
  get staffIds(): Id[] {
    return this.selectedStaff.map(({ id_usr }) => id_usr)
  }

  /** All shifts that stand in the rows. */
  get shiftIds(): Id[] {
    const { columns, rows } = this
    const days = rows.flatMap((row) => ('day' in row ? columns.map(({ key }) => row.day(key)) : []))
    return days.flatMap(({ shift_info }) => shift_info.map(({ id_ssi }) => id_ssi))
  }

  /** Shows or hides people's availability, where there is any to be seen. */
  checkWorkHr(): void {
    const days = this.selectedStaff.flatMap(({ id_usr }) => Object.values(this.shown?.events[id_usr] ?? {}))
    if (days.some(({ working_hours }) => working_hours?.length)) this.working_hrs = !this.working_hrs
  }

  /** Removes a shift at once; what the server keeps is back with the next answer. */
  async deleteEvent({ id_ssi }: RotaShift): Promise<void> {
    if (same(this.carried?.shift.id_ssi, id_ssi)) this.carried = undefined
    await carryOut(
      () => this.changes.during({ removed: id_ssi }, () => rotaService.remove(id_ssi)),
      () => this.renew(),
    )
  }

  /** Puts a shift onto a day of somebody's, or a copy of it. It stands there at once, and is put back if refused. */
  async drop({ shift, copied }: Carried, staff: RotaStaff, day: string): Promise<void> {
    // A copy can go into further cells; what was moved has arrived.
    if (!copied) this.carried = undefined
    const on = (date: string) => ({
      ...shift,
      ...moments(date, shift.shift_start_time_ssi, shift.shift_end_time_ssi),
    })
    const there = { ...on(day), shift_staff_id: staff.id_usr }
    const change = copied
      ? { added: { staff: staff.id_usr, day, shift: { ...there, id_ssi: newId() } } }
      : { removed: shift.id_ssi, added: { staff: staff.id_usr, day, shift: there } }
    const before = on(shift.shift_start_date_time_ssi.split(' ')[0])
    // A colleague may have given it to somebody else meanwhile: it goes where it was put.
    const moved = () => withUnchanged(there, before, [['shift_staff_id', 'day']])
    const send = () =>
      copied ? rotaService.save(there, Sent.once()) : rotaService.save(moved(), Sent.once(), shift.id_ssi)
    await carryOut(
      async () => this.warn((await this.changes.during(change, send)).warning),
      () => this.renew(),
    )
  }

  /** Says what speaks against a shift that was saved. */
  warn(warning = ''): void {
    this.endWarning()
    this.warning = warning
    if (warning) this.endWarning = this.after(WARNING, () => (this.warning = ''))
  }
}
