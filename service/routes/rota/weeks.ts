import { readMoment } from '../../../src/core/dates'
import type { RotaDay, RotaDefaultShift, RotaShift, StaffDays } from '../../../src/shared/rota/records'
import { DAY, mondayOfWeek, weekdays, weekOf } from '../../../src/shared/rota/weeks'
import { dayText } from '../../data/rota'
import { declined } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { daysOff } from './daysOff'
import { rotaStaff } from './staff'

/** The first and last day of a week, as the tables have them. */
export interface Days {
  monday: string
  sunday: string
}

export function daysOf(week: unknown, year: unknown): Days {
  const monday = mondayOfWeek({ week: Number(week), year: Number(year) })
  const known = Number(week) > 0 && Number(week) < 55 && Number(year) > 1900 && Number(year) < 10_000
  if (!known) throw declined('Choose a week.')
  return { monday: dayText(monday), sunday: dayText(monday.add(6, 'day')) }
}

/** The week of this number that is nearest to today: whoever publishes names no year. */
export function nearestWeek(week: unknown): Days {
  const today = readMoment(new Date())!
  const distance = ({ monday }: Days) => Math.abs(today.diff(monday))
  return [-1, 0, 1]
    .map((years) => daysOf(week, today.year() + years))
    .reduce((nearest, days) => (distance(days) < distance(nearest) ? days : nearest))
}

/** The fields in which shifts and default shifts are handed out, for a day in the form DD/MM/YYYY. */
const duty = (day: string) => `
  duties.id AS id_ssi, staff_id AS shift_staff_id,
  ${day} || ' ' || start_time AS shift_start_date_time_ssi, ${day} || ' ' || end_time AS shift_end_date_time_ssi,
  start_time AS shift_start_time_ssi, end_time AS shift_end_time_ssi, break_time AS shift_break_time_ssi,
  notes AS shift_notes_ssi, venue_id AS shift_location_ssi, area_id AS shift_venue_area_ssi,
  role_id AS shift_job_role_ssi`

/** The shifts of a week, in the order of their times. */
export function shiftsOf(store: Store, user: SignedIn, { monday, sunday }: Days): RotaShift[] {
  const { week } = weekOf(readMoment(monday)!)
  return store
    .all<RotaShift>(
      `SELECT ${duty(`strftime('%d/%m/%Y', day)`)}, colour AS eventColor1 FROM shifts AS duties LEFT JOIN job_roles ON job_roles.id = role_id
       WHERE duties.org_id = ? AND day BETWEEN ? AND ? ORDER BY day, start_time, duties.id`,
      [user.organisation, monday, sunday],
    )
    .map((shift) => ({ ...shift, week_no_ssi: week, eventColor1: shift.eventColor1 ?? '#5b6b79' }))
}

/** What everybody has in a week; days on which somebody has nothing are left out. */
export function staffDays(store: Store, user: SignedIn, days: Days): StaffDays {
  const events: StaffDays = {}
  const dayOf = (staff: unknown, date: string): RotaDay =>
    ((events[String(staff)] ??= {})[date] ??= { shift_info: [], working_hours: [], holiday: [], absence: [] })
  for (const shift of shiftsOf(store, user, days)) {
    dayOf(shift.shift_staff_id, shift.shift_start_date_time_ssi.split(' ')[0]).shift_info.push(shift)
  }
  const { monday, sunday } = days
  const staff = rotaStaff(store, user).map(({ id_usr }) => id_usr)
  for (const { user_id, kind, first_day, last_day } of daysOff(store, staff, monday, sunday)) {
    const [start, end] = [first_day, last_day].map(shown)
    for (const date of daysBetween(first_day, last_day, days)) {
      const day = dayOf(user_id, date)
      if (kind === 'holiday')
        day.holiday.push({ holiday_start_date: start, holiday_end_date: end, ...stripes.holiday })
      else day.absence.push({ absence_start_date: start, absence_end_date: end, ...stripes.absence })
    }
  }
  return events
}

const stripes = {
  holiday: { eventColor1: '#bfe3d0', eventColor2: '#e3f4ec' },
  absence: { eventColor1: '#f3c4c4', eventColor2: '#fdecec' },
}

const shown = (day: string) => readMoment(day)!.format(DAY)

/** The days of a week that lie between two others, as the rota writes them. */
function daysBetween(first: string, last: string, { monday }: Days): string[] {
  const start = readMoment(monday)!
  return weekdays
    .map((_, index) => start.add(index, 'day'))
    .filter((day) => dayText(day) >= first && dayText(day) <= last)
    .map((day) => day.format(DAY))
}

/** The published shifts of a week, each id under itself. */
export function publishedShifts(
  store: Store,
  user: SignedIn,
  { monday, sunday }: Days,
): Record<string, number> {
  const shifts = store.all<{ id: number }>(
    'SELECT id FROM shifts WHERE org_id = ? AND day BETWEEN ? AND ? AND published = 1',
    [user.organisation, monday, sunday],
  )
  return Object.fromEntries(shifts.map(({ id }) => [id, id]))
}

/** The usual weeks by member of staff and weekday; everybody who has any shift has all seven days. */
export function defaultShifts(
  store: Store,
  user: SignedIn,
): Record<string, Record<string, RotaDefaultShift[]>> {
  const someMonday = mondayOfWeek(weekOf(readMoment(new Date())!))
  const date = `strftime('%d/%m/%Y', '${dayText(someMonday)}', weekday || ' days')`
  const staff: Record<string, Record<string, RotaDefaultShift[]>> = {}
  const rows = store.all<RotaDefaultShift & { weekday: number }>(
    `SELECT ${duty(date)}, weekday FROM default_shifts AS duties WHERE org_id = ? ORDER BY weekday, start_time, id`,
    [user.organisation],
  )
  for (const { weekday, ...shift } of rows) {
    const days = (staff[shift.shift_staff_id] ??= Object.fromEntries(weekdays.map((name) => [name, []])))
    const day_name_dssi = weekdays[weekday]
    days[day_name_dssi].push({ ...shift, day_name_dssi })
  }
  return staff
}
