import { listOf } from '../../../src/core/compare'
import { readMoment } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { everything, type Clause } from '../../clauses'
import { priorities } from '../../data/fixed/choices'
import { moduleOf, type MessageType } from '../../data/messages/send'
import { all, among, happened, idsOf, venuesAt, type Search } from '../../registers'
import { originOf, type Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { fullName, plain } from '../../texts'
import { mailbox, type OwnMessage } from '../messages/detail'

/** The tabs above what is most urgent, with the kind of message that each has. */
export const tabs: Record<string, { label: string; types: MessageType[] }> = {
  all: { label: 'All', types: ['alert', 'notification', 'report'] },
  alert: { label: 'Alerts', types: ['alert'] },
  notification: { label: 'Notifications', types: ['notification'] },
  incident: { label: 'Incidents', types: ['report'] },
}

/** What stands on somebody's wall: messages to them, and what they told everybody themselves. */
function onWall(user: SignedIn, { types } = tabs.all): Clause {
  const visible = types.filter((type) => user.may(moduleOf[type], 'view'))
  return {
    sql: `deleted = 0 AND is_draft = 0 AND type IN (SELECT value FROM json_each(?))
      AND (type <> 'notification' OR role <> 'from')`,
    values: [JSON.stringify(visible)],
  }
}

const incidentsThat = ({ sql, values }: Clause): Clause => ({
  sql: `(module = ${modules.incidentReport}
    AND EXISTS (SELECT 1 FROM incidents WHERE incidents.id = mail.record_id AND ${sql}))`,
  values,
})

/** The highest of the priorities and severities that incidents have. */
const HIGH = 3
const grave = incidentsThat({ sql: `${HIGH} IN (priority, severity)`, values: [] })

/** What nobody may miss: alerts, notifications, and of new incidents the grave ones. */
const urgent = (user: SignedIn, tab = 'all'): Clause =>
  all(onWall(user, tabs[tab]), { ...grave, sql: `(type <> 'report' OR ${grave.sql})` })

const MILES_A_DEGREE = 69

/** Incidents around the device, if it says where it is. */
function around({ by_radius }: Search, { current_latitude, current_longitude }: Asked['input']): Clause {
  const [chosen] = [by_radius].flat()
  const miles = Number(typeof chosen === 'object' && chosen ? (chosen as { key?: unknown }).key : chosen)
  const [latitude, longitude] = [Number(current_latitude), Number(current_longitude)]
  if (!miles || !latitude || !longitude) return everything
  // Towards the poles a degree of longitude is shorter.
  const width = Math.cos((latitude * Math.PI) / 180) ** 2
  return incidentsThat({
    sql: '(latitude - ?) * (latitude - ?) + (longitude - ?) * (longitude - ?) * ? <= ?',
    values: [latitude, latitude, longitude, longitude, width, (miles / MILES_A_DEGREE) ** 2],
  })
}

function fitting({ input }: Asked): Clause {
  const search = (input.search ?? {}) as Search
  const venues = venuesAt(search)
  const asked = all(
    venues === everything
      ? everything
      : { ...venues, sql: `venue_id IN (SELECT id FROM venues WHERE ${venues.sql})` },
    among('category_id', search.by_category),
    among('outcome_id', search.by_outcome),
    among('type_id', search.by_type),
    among('severity', search.by_severity),
    among('priority', search.by_priority),
    among('area_id', search.by_venueArea ?? search.by_venu_details),
  )
  return all(
    asked === everything ? everything : incidentsThat(asked),
    around(search, input),
    happened(search),
  )
}

type Row = OwnMessage & { sender: string; priority: keyof typeof priorities | null }

function item(request: Asked, row: Row) {
  const {
    id,
    type,
    subject,
    content,
    module,
    record_id,
    sender,
    sender_id,
    starred,
    date,
    details,
    priority,
  } = row
  const moment = readMoment(date)!
  const { icon, color } = JSON.parse(details) as { icon?: string; color?: string }
  return {
    unique_id: id,
    type: type === 'report' ? 'incident' : type,
    inc_id: module === modules.incidentReport && record_id ? record_id : '0',
    inmail_id: id,
    id_nwsltr: id,
    message_starred: starred,
    title: subject,
    text: plain(content),
    name: sender,
    sender_id,
    icon: icon ?? '',
    color: color ?? '',
    priority: priority ? priorities[priority] : '',
    image: `${originOf(request)}/api/v1/getStaffImage/${sender_id}/1`,
    date: {
      date: moment.format('D'),
      month: moment.format('MMMM'),
      year: moment.format('YYYY'),
      time: moment.format('HH:mm'),
      date_show: moment.format('DD-MM-YYYY'),
    },
  }
}

function items(store: Store, request: Asked, { sql, values }: Clause, limit: number, start = 0) {
  const rows = store.all<Row>(
    `SELECT *, (SELECT ${fullName} FROM users WHERE id = sender_id) AS sender,
       iif(module = ${modules.incidentReport}, (SELECT priority FROM incidents WHERE id = record_id), NULL) AS priority
     FROM ${mailbox(request.user)}
     WHERE ${sql} ORDER BY date DESC, id DESC LIMIT ? OFFSET ?`,
    [...values, limit, start],
  )
  return rows.map((row) => item(request, row))
}

const URGENT = 20

/** The latest of a tab, and whether that is other than whoever asks has seen. */
export function urgentItems(store: Store, request: Asked) {
  const { type, last_id } = request.input
  const data = items(store, request, urgent(request.user, type), URGENT)
  const newest = Math.max(0, ...data.map(({ unique_id }) => unique_id))
  return { data, last_id: newest, update: last_id === undefined || Number(last_id) !== newest }
}

export function tabCounts(store: Store, user: SignedIn) {
  const names = Object.keys(tabs)
  const count = (tab: string) => {
    const { sql, values } = urgent(user, tab)
    return store.count(`${mailbox(user)} WHERE ${sql}`, values)
  }
  return {
    data: Object.fromEntries(names.map((name) => [name, count(name)])),
    tabs: Object.fromEntries(names.map((name) => [name, tabs[name].label])),
  }
}

const PAGE = 20
const MOST = 100

/** What people report, as far as it fits the filter; whatever else they have to hear of is urgent. */
export function wallPage(store: Store, request: Asked) {
  const { user, url, input } = request
  const start = Math.max(0, Number(input.start) || 0)
  const limit = Math.min(Number(input.limit) || PAGE, MOST)
  const found = items(store, request, all(onWall(user, tabs.incident), fitting(request)), limit + 1, start)
  const nextPage = found.length > limit
  const next = `${originOf(request)}${url.split('?')[0]}?start=${start + limit}&limit=${limit}`
  return { data: found.slice(0, limit), nextPage, next_page_url: nextPage ? next : null }
}

/** Ids that came by themselves, or in records. */
export const idsIn = (sent: unknown, ...names: string[]) =>
  idsOf(
    listOf(sent as unknown[]).flatMap((one) =>
      typeof one === 'object' && one ? names.map((name) => (one as Record<string, unknown>)[name]) : one,
    ),
  )
