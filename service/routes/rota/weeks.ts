import { addDays, dayText, mondayOf, today, weekdays } from '../../../src/shared/time/calendar/days'
import type { RotaDay, RotaDefaultShift, RotaShift, StaffDays } from '../../../src/shared/time/rota/records'
import { DAY, mondayOfWeek, nearestMonday, weekOf } from '../../../src/shared/time/rota/weeks'
import type { Hours } from '../../data/workingHours'
import { declined } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { daysOff } from './daysOff'
import { rotaStaff } from './staff'

/** The first and last day of a week. */
export interface Days {
  monday: string
  sunday: string
}

export function daysOf(week: unknown, year: unknown): Days {
  const number = { week: Number(week), year: Number(year) }
  if (!(number.week > 0 && number.week < 55 && number.year > 1900 && number.year < 10_000)) {
    throw declined('Choose a week.')
  }
  return weekFrom(mondayOfWeek(number))
}

const weekFrom = (monday: string): Days => ({ monday, sunday: addDays(monday, 6) })

/** The week that somebody publishes, who names no year. */
export function publishedWeek(week: unknown): Days {
  // Refuses what is no week.
  daysOf(week, today().slice(0, 4))
  return weekFrom(nearestMonday(Number(week)))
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
  const { week } = weekOf(monday)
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
  for (const { user_id, start, end } of hoursBetween(store, staff, monday, addDays(sunday, 1))) {
    const [day, from] = start.split(' ')
    const to = end.split(' ')[1]
    const hours = { working_hour_start: from, working_hour_end: to, eventColour: '#5b6b79' }
    dayOf(user_id, dayText(day, DAY)).working_hours.push(hours)
  }
  for (const { user_id, kind, first_day, last_day } of daysOff(store, staff, monday, sunday)) {
    const [start, end] = [first_day, last_day].map((day) => dayText(day, DAY))
    for (const date of weekOfDays(days).filter((date) => date >= first_day && date <= last_day)) {
      const day = dayOf(user_id, dayText(date, DAY))
      if (kind === 'holiday')
        day.holiday.push({ holiday_start_date: start, holiday_end_date: end, ...stripes.holiday })
      else day.absence.push({ absence_start_date: start, absence_end_date: end, ...stripes.absence })
    }
  }
  return events
}

/** When people are there to work, from one day up to, but without, another. */
const hoursBetween = (store: Store, staff: number[], first: string, after: string) =>
  store.all<Hours>(
    `SELECT * FROM working_hours WHERE user_id IN (SELECT value FROM json_each(?)) AND start >= ? AND start < ?
     ORDER BY start`,
    [JSON.stringify(staff), first, after],
  )

const stripes = {
  holiday: { eventColor1: '#bfe3d0', eventColor2: '#e3f4ec' },
  absence: { eventColor1: '#f3c4c4', eventColor2: '#fdecec' },
}

const weekOfDays = ({ monday }: Days) => weekdays.map((_, index) => addDays(monday, index))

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
  const date = `strftime('%d/%m/%Y', '${mondayOf(today())}', weekday || ' days')`
  const staff: Record<string, Record<string, RotaDefaultShift[]>> = {}
  const rows = store.all<RotaDefaultShift & { weekday: number }>(
    `SELECT ${duty(date)}, weekday FROM default_shifts AS duties WHERE org_id = ? ORDER BY weekday, start_time, id`,
    [user.organisation],
  )
  for (const { weekday, ...shift } of rows) {
    const days = (staff[shift.shift_staff_id] ??= Object.fromEntries(weekdays.map(({ name }) => [name, []])))
    const day_name_dssi = weekdays[weekday].name
    days[day_name_dssi].push({ ...shift, day_name_dssi })
  }
  return staff
}
