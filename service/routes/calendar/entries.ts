import { isOn } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { allowsRecord } from '../../../src/core/permissions'
import { addDays, type Window } from '../../../src/shared/time/calendar/days'
import { statusOf, type Kind } from '../../../src/shared/time/timeOff/statuses'
import { isAlert } from '../../data/messages/send'
import { timeOffBetween, timeOffTypes, type StoredTimeOff } from '../../data/timeOff'
import type { PlacedHours } from '../../data/workingHours'
import { visibleIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { requestFields } from '../timeOff/handOut'
import { publishedShifts } from './shifts'

type Rows = (store: Store, user: SignedIn, person: number, window: Window) => object[]

interface Category {
  module: number
  /** The field by which the calendar asks for it at all, and the one that says whether it is to be seen now. */
  asked: string
  shown: string
  count: string
  rows: Rows
}

const categories: Category[] = [
  { module: modules.work, asked: 'working_hour', shown: 'wh', count: 'count_workinghours', rows: workRows },
  {
    module: modules.holiday,
    asked: 'holidays',
    shown: 'ho',
    count: 'count_holidays',
    rows: timeOff('holiday'),
  },
  {
    module: modules.absence,
    asked: 'absence',
    shown: 'ab',
    count: 'count_absence1',
    rows: timeOff('absence'),
  },
  {
    module: modules.incidentReport,
    asked: 'incident_report',
    shown: 'inci',
    count: 'inci',
    rows: incidentRows,
  },
  {
    module: modules.alertNotification,
    asked: 'notification',
    shown: 'noti',
    count: 'count_notification',
    rows: noticeRows,
  },
]

/** What somebody's calendar shows of some days, with how much there is in each category, seen or not. */
export function entriesOf(
  store: Store,
  user: SignedIn,
  person: number,
  window: Window,
  wishes: Record<string, unknown>,
) {
  const data: object[] = []
  const count: Record<string, number> = { count_All: 0 }
  for (const { module, asked, shown, count: name, rows } of categories) {
    const reads = user.may(module, 'open') && user.may(module, 'view')
    const found = isOn(wishes[asked]) && reads ? rows(store, user, person, window) : []
    count[name] = found.length
    count.count_All += found.length
    if (isOn(wishes[shown])) data.push(...found)
  }
  return { data, count }
}

/**
 * The hours in which somebody could work, and their published shifts, which of others only planners see. On a day with
 * shifts the hours say nothing more to those who can't change them.
 */
function workRows(store: Store, user: SignedIn, person: number, window: Window) {
  const knowsShifts = person === user.id || user.may(modules.rota_management, 'edit')
  const hours = store.all<PlacedHours>(
    `SELECT working_hours.*, name AS venue FROM working_hours JOIN venues ON venues.id = venue_id
     WHERE user_id = :person AND start < :after AND end > :first || ' 00:00' AND NOT (:hidden AND EXISTS (
       SELECT 1 FROM shifts WHERE staff_id = user_id AND published = 1 AND day = date(start)))
     ORDER BY start, working_hours.id`,
    { person, ...window, hidden: knowsShifts && !mayChangeHours(user, person) },
  )
  return [
    ...hours.map((one) => ({ ...workEntry(one), wrk_id: one.id })),
    // Where there is little room, what comes later covers what began with it.
    ...(knowsShifts ? publishedShifts(store, person, window) : []),
  ]
}

/** With full access people write anybody's working hours, otherwise only their own. */
export const mayChangeHours = (user: SignedIn, person: number) =>
  allowsRecord(user.permissions[modules.work], person === user.id)

export const workEntry = ({ venue: title, ...hours }: PlacedHours) => ({
  ...hours,
  typ: 'working_hours',
  title,
})

/** Requests for certain days, whatever became of them; the title says that. */
function timeOff(kind: Kind): Rows {
  const [typ, backgroundColor] = kind === 'holiday' ? ['Holiday', '#17734a'] : ['Absence', '#b20000']
  return (store, user, person, { first, after }) =>
    timeOffBetween(store, [person], first, addDays(after, -1))
      .filter((request) => request.kind === kind)
      .map((request) => ({
        ...requestFields(user, request),
        typ,
        title: titleOf(request),
        start: `${request.first_day} 00:00`,
        end: `${request.last_day} 24:00`,
        user_id: request.user_id,
        status: request.status,
        backgroundColor,
      }))
}

function titleOf({ kind, type_id, status, first_day, last_day, first_half }: StoredTimeOff): string {
  const half = first_day === last_day && first_half ? ', half a day' : ''
  return `${timeOffTypes[kind][type_id]}${half} (${statusOf(kind, status).name})`
}

/** The incidents that somebody reported, as far as whoever looks may see them. */
function incidentRows(store: Store, user: SignedIn, person: number, { first, after }: Window) {
  const { sql, values } = visibleIncidents(store, user)
  return store.all(
    `SELECT id, 'incident' AS typ, reference || ' ' || title AS title, date AS start, '#a8480a' AS backgroundColor
     FROM incidents WHERE reporter_id = ? AND date >= ? AND date < ? AND ${sql} ORDER BY date, id`,
    [person, first, after, ...values],
  )
}

/** The alerts that somebody got. Nobody reads what was sent to a colleague but not to them. */
function noticeRows(store: Store, user: SignedIn, person: number, { first, after }: Window) {
  return store.all(
    `SELECT id, 'notification' AS typ, subject AS title, date AS start, '#4f3f80' AS backgroundColor FROM messages
     WHERE ${isAlert} AND is_draft = 0 AND date >= ? AND date < ? AND date <= datetime('now', 'localtime')
     AND id IN (SELECT message_id FROM message_copies WHERE user_id = ? AND role <> 'from' AND deleted = 0)
     AND id IN (SELECT message_id FROM message_copies WHERE user_id = ?) ORDER BY date, id`,
    [first, after, person, user.id],
  )
}
