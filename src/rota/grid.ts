import type { InjectionKey, Ref } from 'vue'
import type { Id } from '@/core/ids'
import { nameOf } from '@/shared/directory/pickers/staffByLevel'
import { endTime } from '@/shared/time/calendar/days'
import type { RotaDay, RotaDefaultShift, RotaShift, RotaStaff } from '@/shared/time/rota/records'
import type { Published } from './requests'

export type GridShift = RotaShift | RotaDefaultShift

/** A day of the shown week, or a weekday of usual weeks. */
export interface GridColumn {
  /** The date as DD/MM/YYYY, or the name of the weekday. */
  key: string
  title: string
  /** Stands below the title. */
  about?: string
  today?: boolean
}

/** What somebody has on one day. */
export interface GridDay extends Partial<Omit<RotaDay, 'shift_info'>> {
  shift_info: readonly GridShift[]
}

export interface StaffRow {
  key: string
  staff: RotaStaff
  day: (column: string) => GridDay
}

/** Heads the rows of a group. */
interface GroupRow {
  key: string
  group: string
  closed: boolean
}

export type GridRow = StaffRow | GroupRow

/** A shift that somebody took up to put it into other cells. */
export interface Carried {
  shift: RotaShift
  /** It stays where it is, and every cell that is chosen gets a new one like it. */
  copied: boolean
}

/** What can be done in a grid. */
export interface GridActions {
  /** What else there is to know of a shift. */
  about(shift: GridShift): string
  openShift(staff: RotaStaff, day: string, shift: GridShift): void
  deleteEvent(shift: GridShift): void
  /** Only weeks have days to put shifts into. */
  ofDays?: {
    openDay(staff: RotaStaff, day: string): void
    carry(carried?: Carried): void
    drop(carried: Carried, staff: RotaStaff, day: string): void
  }
}

/** What the cells of a grid know of it. */
interface GridContext {
  readonly actions: GridActions
  readonly published: Published
  readonly carried?: Carried
  /** The cell that the keyboard stands on. */
  current: Ref<string>
  /** What is being dragged, and the cell that it is over. */
  dragged: Ref<Carried | undefined>
  target: Ref<string>
}

export const gridKey: InjectionKey<GridContext> = Symbol('grid')

/** Clock texts are cut, never converted: "08:00:00" is "08:00". */
export const timesOf = ({ shift_start_time_ssi: start, shift_end_time_ssi: end }: GridShift) =>
  `${start.slice(0, 5)} - ${endTime(end)}`

/** The identity of a cell, such as "05/03/2025+17". */
export const cellId = (day: string, staff: Id) => `${day}+${staff}`

/** The names that several people in these rows have. Somebody may stand in several groups. */
export function sharedNames(rows: readonly GridRow[]): Set<string> {
  const people = new Map(rows.flatMap((row) => ('staff' in row ? [[row.staff.id_usr, row.staff]] : [])))
  const [once, shared] = [new Set<string>(), new Set<string>()]
  for (const name of [...people.values()].map(nameOf)) (once.has(name) ? shared : once).add(name)
  return shared
}
