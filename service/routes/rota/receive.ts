import dayjs from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat.js'
import { same } from '../../../src/core/compare'
import { dayText, weekdays } from '../../../src/shared/time/calendar/days'
import { DAY } from '../../../src/shared/time/rota/weeks'
import { withChanges } from '../../changes'
import { declined } from '../../refusal'
import { visibleVenues } from '../../rights'
import type { Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { memberOf, rolesOf } from './staff'

dayjs.extend(customParseFormat)

type Input = Asked['input']

const LONGEST_NOTES = 1000
const LONGEST_BREAK = 20

/** A day as devices write it, such as 5/3/2025 or 05-03-2025, as the tables have it. */
export function sentDay(sent: unknown): string {
  const [text] = String(sent ?? '').split(' ')
  const day = dayjs(text.replaceAll('-', '/'), ['DD/MM/YYYY', 'D/M/YYYY'], true)
  if (!day.isValid()) throw declined('Choose a date.')
  return day.format('YYYY-MM-DD')
}

/** The time of a moment "05/03/2025 09:00:00", or one that stands alone. */
function sentTime(sent: unknown): string {
  const time = String(sent ?? '')
    .split(' ')
    .at(-1)!
  if (!/^([01]\d|2[0-3]):[0-5]\d:[0-5]\d$/.test(time)) throw declined('Enter when the shift begins and ends.')
  return time
}

/** A duty that is there already. Who works where may stay, also where nobody could choose it any longer. */
export interface KnownDuty {
  id: number
  staff_id: number
  start_time: string
  end_time: string
  break_time: string
  notes: string
  venue_id: number | null
  area_id: number | null
  role_id: number | null
  /** Of a shift, YYYY-MM-DD. */
  day?: string
  /** Of a default shift. */
  weekday?: number
}

/** The day and the times, which people change apart. Some devices send them only as moments. */
const apart = (input: Input): Input => ({
  day: input.shift_start_date_time_ssi,
  shift_start_time_ssi: input.shift_start_date_time_ssi,
  shift_end_time_ssi: input.shift_end_date_time_ssi,
  ...input,
})

/** A duty as it is now, with what somebody changed in its form. */
const changed = (known: KnownDuty, input: Input): Input =>
  withChanges(
    {
      shift_staff_id: known.staff_id,
      shift_start_time_ssi: known.start_time,
      shift_end_time_ssi: known.end_time,
      shift_break_time_ssi: known.break_time,
      shift_notes_ssi: known.notes,
      shift_location_ssi: known.venue_id,
      shift_venue_area_ssi: known.area_id,
      shift_job_role_ssi: known.role_id,
      day: known.day && dayText(known.day, DAY),
      shift_week_day: weekdays[known.weekday!]?.name,
    },
    apart(input),
  )

/** What a shift and a default shift have in common, as their tables have it. */
function dutyColumns(store: Store, user: SignedIn, input: Input, known?: KnownDuty) {
  const notes = String(input.shift_notes_ssi ?? '')
  const break_time = String(input.shift_break_time_ssi ?? '')
  if (notes.length > LONGEST_NOTES) throw declined(`Notes can have ${LONGEST_NOTES} characters at most.`)
  if (break_time.length > LONGEST_BREAK) throw declined('Enter the break in minutes.')
  const { sql, values } = visibleVenues(store, user)
  const chosen = (
    id: unknown,
    before: number | null | undefined,
    table: string,
    test = 'org_id = ?',
    bound: unknown[] = [user.organisation],
  ) => {
    if (!id) return null
    if (same(id, before)) return before
    const found = store.one<{ id: number }>(`SELECT id FROM ${table} WHERE id = ? AND ${test}`, [
      Number(id) || 0,
      ...bound,
    ])
    if (!found) throw declined('This place or role can’t be chosen.')
    return found.id
  }
  const staff_id = same(input.shift_staff_id, known?.staff_id)
    ? known!.staff_id
    : memberOf(store, user, input.shift_staff_id).id
  const role_id = chosen(input.shift_job_role_ssi, known?.role_id, 'job_roles')
  // A role comes along with a shift that is moved or copied. Whoever chooses one may not know who works there by now.
  const isNewRole = known && role_id && role_id !== known.role_id
  if (isNewRole && !rolesOf(store, user, staff_id).some(({ id_rlp }) => id_rlp === role_id))
    throw declined('Whoever has this shift now can’t have this role.')
  return {
    staff_id,
    start_time: sentTime(input.shift_start_time_ssi),
    end_time: sentTime(input.shift_end_time_ssi),
    break_time,
    notes,
    venue_id: chosen(input.shift_location_ssi, known?.venue_id, 'venues', sql, values),
    area_id: chosen(input.shift_venue_area_ssi, known?.area_id, 'areas'),
    role_id,
  }
}

export function shiftColumns(store: Store, user: SignedIn, sent: Input, known?: KnownDuty) {
  const input = known ? changed(known, sent) : apart(sent)
  return { ...dutyColumns(store, user, input, known), day: sentDay(input.day) }
}

export function defaultShiftColumns(store: Store, user: SignedIn, sent: Input, known?: KnownDuty) {
  const input = known ? changed(known, sent) : apart(sent)
  const chosen = input.shift_week_day || input.day_name_dssi
  const weekday = weekdays.findIndex(({ name }) => name === chosen)
  if (weekday < 0) throw declined('Choose a weekday.')
  return { ...dutyColumns(store, user, input, known), weekday }
}
