import { createHash } from 'node:crypto'
import { listOf } from '../../../src/core/compare'
import { readMoment } from '../../../src/core/dates'
import { pointOf } from '../../../src/core/geometry'
import { modules } from '../../../src/core/modules'
import { everything, type Clause } from '../../clauses'
import { priorities } from '../../data/fixed/choices'
import { moduleOf, type MessageType } from '../../data/messages/send'
import { all, among, happened, idsOf, venuesAt, type Search } from '../../registers'
import { visibleIncidents } from '../../rights'
import { originOf, type Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { fullName, plain } from '../../texts'
import { atVenues } from '../incidents/list'
import { mailbox, ownColumns, type OwnMessage } from '../messages/detail'

const kinds: MessageType[] = ['alert', 'notification', 'report']

/** The tabs above what is most urgent, with the kinds of message that each has. */
const tabs: Record<string, { label: string; types: MessageType[] }> = {
  all: { label: 'All', types: kinds },
  alert: { label: 'Alerts', types: ['alert'] },
  notification: { label: 'Notifications', types: ['notification'] },
  incident: { label: 'Incidents', types: ['report'] },
}

/** The highest of the priorities and severities that incidents have. */
const HIGH = 3

const MILES_A_DEGREE = 69

/** Incidents around the device, if it says where it is. */
function around({ by_radius }: Search, { current_latitude, current_longitude }: Asked['input']): Clause {
  const [chosen] = [by_radius].flat()
  const miles = Number(typeof chosen === 'object' && chosen ? (chosen as { key?: unknown }).key : chosen)
  const here = pointOf(current_latitude, current_longitude)
  if (!miles || !here) return everything
  // Towards the poles a degree of longitude is shorter.
  const width = Math.cos((here.lat * Math.PI) / 180) ** 2
  return {
    sql: '(latitude - ?) * (latitude - ?) + (longitude - ?) * (longitude - ?) * ? <= ?',
    values: [here.lat, here.lat, here.lng, here.lng, width, (miles / MILES_A_DEGREE) ** 2],
  }
}

function fitting({ input }: Asked): Clause {
  const search = (input.search ?? {}) as Search
  const venues = venuesAt(search)
  return all(
    venues === everything ? everything : atVenues(venues),
    among('category_id', search.by_category),
    among('outcome_id', search.by_outcome),
    among('type_id', search.by_type),
    among('severity', search.by_severity),
    among('priority', search.by_priority),
    among('area_id', search.by_venueArea ?? search.by_venu_details),
    around(search, input),
    happened(search, 'created'),
  )
}

type Row = OwnMessage & {
  sender: string
  priority: keyof typeof priorities | null
  /** When the incident happened of which it tells; the wall is in the order of the reports. */
  happened: string | null
}

const sender = `(SELECT ${fullName} FROM users WHERE id = sender_id) AS sender`

/** The latest messages of a kind that somebody has on their wall. Of their own only calls for help are news. */
function messages(store: Store, user: SignedIn, type: MessageType, limit: number): Row[] {
  if (!user.may(moduleOf[type], 'view')) return []
  return store.all<Row>(
    `SELECT *, ${sender}, NULL AS priority, NULL AS happened FROM ${mailbox(user)}
     WHERE type = ? AND deleted = 0 AND is_draft = 0 AND (role <> 'from' OR details ->> 'type' = 'error')
     ORDER BY date DESC, id DESC LIMIT ?`,
    [type, limit],
  )
}

/** What tells of incidents that somebody may see, the latest first. */
function reports(store: Store, user: SignedIn, test: Clause, limit: number, start = 0): Row[] {
  const { sql, values } = all(visibleIncidents(store, user), test)
  // Goes through the incidents in their order, by an index, until there are enough.
  return store.all<Row>(
    `SELECT ${ownColumns(user)}, ${sender}, priority, happened
     FROM (SELECT id AS incident, created, priority, date AS happened FROM incidents WHERE ${sql}) CROSS JOIN messages ON type = 'report' AND record_id = incident
     LEFT JOIN message_copies ON message_id = messages.id AND user_id = ?
     WHERE ifnull(deleted, 0) = 0 ORDER BY created DESC, messages.id DESC LIMIT ? OFFSET ?`,
    [...values, user.id, limit, start],
  )
}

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
    happened,
  } = row
  const moment = readMoment(happened ?? date)!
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

/** So many of each kind are urgent at once; nobody looks at more. */
const URGENT = 50

/** What nobody may miss: alerts, notifications, and of new incidents the grave ones. */
function urgent(store: Store, user: SignedIn, type: MessageType): Row[] {
  if (type !== 'report') return messages(store, user, type, URGENT)
  return reports(store, user, { sql: `${HIGH} IN (priority, severity)`, values: [] }, URGENT)
}

/** All of a tab, and whether that is other than whoever asks has seen: `last_id` stands for all that it says. */
export function urgentItems(store: Store, request: Asked) {
  const { type, last_id } = request.input
  const { types } = Object.hasOwn(tabs, String(type)) ? tabs[String(type)] : tabs.all
  const rows = types.flatMap((kind) => urgent(store, request.user, kind))
  const data = rows
    .sort((a, b) => b.date.localeCompare(a.date) || b.id - a.id)
    .map((row) => item(request, row))
  // Items change too: whoever calls for help moves, and an incident becomes grave long after its report.
  const state = createHash('sha1').update(JSON.stringify(data)).digest('base64url')
  return { data, last_id: state, update: last_id !== state }
}

export function tabCounts(store: Store, user: SignedIn) {
  const counts = Object.fromEntries(kinds.map((type) => [type, urgent(store, user, type).length]))
  const ofTab = ([name, { types }]: [string, (typeof tabs)[string]]) => [
    name,
    types.reduce((sum, type) => sum + counts[type], 0),
  ]
  return {
    data: Object.fromEntries(Object.entries(tabs).map(ofTab)),
    tabs: Object.fromEntries(Object.entries(tabs).map(([name, { label }]) => [name, label])),
  }
}

const PAGE = 20
const MOST = 100

/** What people report, as far as it fits the filter; whatever else they have to hear of is urgent. */
export function wallPage(store: Store, request: Asked) {
  const { user, url, input } = request
  const start = Math.max(0, Number(input.start) || 0)
  const limit = Math.min(Number(input.limit) || PAGE, MOST)
  const found = reports(store, user, fitting(request), limit + 1, start)
  const nextPage = found.length > limit
  const next = `${originOf(request)}${url.split('?')[0]}?start=${start + limit}&limit=${limit}`
  return {
    data: found.slice(0, limit).map((row) => item(request, row)),
    nextPage,
    next_page_url: nextPage ? next : null,
  }
}

/** Ids that came by themselves, or in records. */
export const idsIn = (sent: unknown, ...names: string[]) =>
  idsOf(
    listOf(sent as unknown[]).flatMap((one) =>
      typeof one === 'object' && one ? names.map((name) => (one as Record<string, unknown>)[name]) : one,
    ),
  )
