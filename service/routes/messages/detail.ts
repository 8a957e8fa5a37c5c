import { shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { linkedIds } from '../../data/links'
import type { Clause } from '../../clauses'
import type { MessageType } from '../../data/messages/send'
import { Refusal } from '../../refusal'
import { incidentOf, mustSee, visibleIncidents } from '../../rights'
import { originOf, type Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { moduleOf } from '../../data/messages/send'
import { fullName, NOW } from '../../texts'
import { taskId } from '../bridges/bridge'
import { incidentFields, venueNames } from '../incidents/list'
import { stateOf } from './drafts'
import { filesOf } from './files'
import { linkedIncidents, linkedPeople, linkedVehicles } from '../records/links'

/** A message with what is somebody's own about it. */
export interface OwnMessage {
  id: number
  type: MessageType
  sender_id: number
  date: string
  subject: string
  content: string
  is_draft: number
  is_confirm_mandatory: number
  /** The record that it is about. */
  module: number | null
  record_id: number | null
  /** JSON; see `MessageDetails`. */
  details: string
  is_own: number
  /** People also write to themselves; they are among its readers then. */
  role: 'from' | 'to' | 'cc' | 'bcc'
  read: number
  /** They still have to confirm it. */
  is_open: number
  answer: string | null
  starred: number
  deleted: number
}

/** What only the message's own page shows. */
interface MessageDetails {
  /** The buttons that it can be answered with. */
  custom_data?: { options: { button_title: string; url?: string }[] }
  /** Where an alert counts: ids of venues, and areas as somebody drew them. */
  venues?: number[]
  areas?: object[]
  /** Ids of documents of the organisation. */
  documents?: number[]
}

/** What people read in a message. */
export const readText = 'ifnull(words, content)'

const [kind, outcome] = [incidentFields.type.column, incidentFields.outcome.column]
const title = `coalesce(nullif(title, ''), concat_ws(', ', ${kind}, ${venueNames}))`
const facts = `iif(title <> '', concat_ws(' · ', ${kind}, ${venueNames}, ${outcome}, reference), reference)`

/** A column of a message; what tells of an incident says how that is by now. */
const present = (column: string, ofIncident: string) =>
  `iif(type = 'report', (SELECT ${ofIncident} FROM incidents WHERE incidents.id = record_id), ${column}) AS ${column}`

/** A message as it is to somebody, from its own row and their copy; what tells of an incident needs no copy. */
export const ownColumns = (user: SignedIn) => `messages.id, type, sender_id, date, is_draft,
  is_confirm_mandatory, module, record_id, details, ${present('subject', title)}, ${present('words', facts)},
  ${present('content', `replace(replace(${facts}, '&', '&amp;'), '<', '&lt;')`)}, sender_id = ${Number(user.id)} AS is_own,
  ifnull(role, 'to') AS role, ifnull(read, 1) AS read, answer, ifnull(starred, 0) AS starred, ifnull(deleted, 0) AS deleted,
  is_confirm_mandatory = 1 AND confirmed = 0 AND role <> 'from' AS is_open`

/** The messages of somebody as a table of its own. */
export const mailbox = (user: SignedIn) => `(SELECT ${ownColumns(user)}
  FROM message_copies JOIN messages ON messages.id = message_id
  WHERE user_id = ${Number(user.id)} AND date <= ${NOW} AND (is_draft = 0 OR sender_id = user_id)) AS mail`

/** Rows of messages that tell of an incident which is for somebody. */
function toldTo(store: Store, user: SignedIn): Clause {
  const { sql, values } = visibleIncidents(store, user)
  return { sql: `EXISTS (SELECT 1 FROM incidents WHERE incidents.id = record_id AND ${sql})`, values }
}

/** People may have marked or deleted what tells of an incident that is no longer for them. */
export function stillSeen(store: Store, user: SignedIn): Clause {
  const { sql, values } = toldTo(store, user)
  return { sql: `(type <> 'report' OR ${sql})`, values }
}

/** Gives somebody a copy of what tells of incidents, as far as they may see these, to mark it or to delete it. */
export function copyReports(store: Store, user: SignedIn, ids: number[]): void {
  const { sql, values } = toldTo(store, user)
  store.run(
    `INSERT OR IGNORE INTO message_copies (user_id, message_id, role, read)
     SELECT ?, id, 'to', 1 FROM messages WHERE type = 'report' AND id IN (SELECT value FROM json_each(?))
       AND ${sql}`,
    [user.id, JSON.stringify(ids), ...values],
  )
}

/** What stands on the activity wall, and may be marked and deleted there. */
const walled: MessageType[] = ['inmail', 'alert', 'notification', 'report']

/**
 * The kinds of message that are read at an address. Links don't know where somebody put their in-mail since, bookmarks
 * name all kinds alike, and the search finds alerts and notifications together.
 */
const readAt: Record<string, MessageType[] | undefined> = {
  inbox: walled,
  sent: ['inmail'],
  draft: ['inmail'],
  archive: walled,
  alert: ['alert', 'notification'],
  notification: ['alert', 'notification'],
  comms: ['comms'],
  report: ['report'],
}

/** A message that somebody has, of the kind that is read at an address if one is given. */
export function ownMessage(store: Store, user: SignedIn, id: unknown, place?: string): OwnMessage {
  const message = store.one<OwnMessage>(
    `SELECT ${ownColumns(user)} FROM messages LEFT JOIN message_copies ON message_id = id AND user_id = ?
     WHERE id = ? AND date <= ${NOW} AND (type = 'report' OR (user_id IS NOT NULL AND (is_draft = 0 OR sender_id = user_id)))`,
    [user.id, Number(id) || 0],
  )
  if (!message || (place && !readAt[place]?.includes(message.type))) {
    throw new Refusal(404, 'This message no longer exists.')
  }
  if (message.type === 'report') mustSee(store, user, incidentOf(store, user, message.record_id))
  else user.must(moduleOf[message.type], 'view')
  return message
}

/** The buttons that a message offers its reader; who only has to confirm it needs no more than one. */
export function buttonsOf(message: OwnMessage) {
  if (message.role === 'from') return []
  const { options = [] } = detailsOf(message).custom_data ?? {}
  return options.length || !message.is_confirm_mandatory ? options : [{ button_title: 'I have read this' }]
}

export const detailsOf = ({ details }: OwnMessage): MessageDetails => JSON.parse(details)

export function detailOf(store: Store, request: Asked, message: OwnMessage) {
  const { user } = request
  const { id, type } = message
  const { venues = [], areas, documents = [] } = detailsOf(message)
  return {
    message_id: id,
    message_type: type,
    message_subject: message.subject,
    message_date: shownTime(message.date),
    message_content: message.content,
    message_from: store.one<{ name: string }>(`SELECT ${fullName} AS name FROM users WHERE id = ?`, [
      message.sender_id,
    ])!.name,
    message_from_id: message.sender_id,
    ...recipients(store, message),
    message_starred: message.starred,
    is_draft: message.is_draft,
    ...(message.is_draft && { seen: stateOf(store, message) }),
    is_confirm_mandatory: message.is_open,
    custom_data: { options: buttonsOf(message) },
    custom_answer: message.answer,
    id_nwsltr: id,
    attachments: attachmentsOf(store, request, id),
    documents: listed(
      store.all<{ id: number; title: string }>(
        "SELECT id, title FROM resources WHERE kind = 'document' AND org_id = ? AND id IN (SELECT value FROM json_each(?))",
        [user.organisation, JSON.stringify(documents)],
      ),
      (document) => ({
        file_dwn: `${document.title}.pdf`,
        url: `${originOf(request)}/api/v1/getMessageDocument/${id}/${document.id}`,
      }),
    ),
    ...((type === 'comms' || type === 'alert') && linkedRecords(store, user, id)),
    ...(message.module === modules.incidentReport && {
      linked_incident: listed(
        linkedIncidents(store, user, [modules.incidentReport, Number(message.record_id)]),
      ),
    }),
    ...(type === 'alert' && {
      assigned_venues: store.all(
        `SELECT latitude, longitude, name, postcode, code AS venue_code, site_number FROM venues
         WHERE org_id = ? AND id IN (SELECT value FROM json_each(?)) ORDER BY name`,
        [user.organisation, JSON.stringify(venues)],
      ),
      map: areas && { polygon_value: [areas] },
    }),
  }
}

/** An empty list goes as the empty text. */
const listed = <Row, Shown = Row>(rows: Row[], show: (row: Row) => Shown = (row) => row as never) =>
  rows.length ? rows.map(show) : ''

/** To whom it went, by name and by id. Only its sender knows of blind copies. */
function recipients(store: Store, { id, type, is_own }: OwnMessage) {
  // Alerts go to everybody.
  const copies =
    type === 'inmail'
      ? store.all<{ id: number; name: string; role: string }>(
          `SELECT users.id, ${fullName} AS name, role FROM message_copies JOIN users ON users.id = user_id
           WHERE message_id = ? AND role <> 'from' ORDER BY place, name`,
          [id],
        )
      : []
  const named = (wanted: string) => {
    const known = copies.filter((copy) => copy.role === wanted && (wanted !== 'bcc' || is_own))
    return {
      [`message_${wanted}`]: known.map(({ name }) => name).join(', '),
      [`message_${wanted}_id`]: known.map((copy) => copy.id).join(','),
    }
  }
  return { ...named('to'), ...named('cc'), ...named('bcc') }
}

/** The files of a message. Pages show pictures without a session, so the address itself proves the right. */
const attachmentsOf = (store: Store, request: Asked, message: number) =>
  listed(filesOf(store, message), ({ id, name, media_type, content }) => ({
    id,
    attachment_name: name,
    fileType: media_type,
    attachment_url: `${originOf(request)}/api/v1/getMessageFile/${id}?key=${content}`,
  }))

/** What a comms message or an alert is about, as far as its reader may look at that. */
function linkedRecords(store: Store, user: SignedIn, message: number) {
  const linked = (
    role: 'staff' | 'taskCheckLists' | 'conferenceBridge' | 'victimWitness' | 'inMail',
    select: string,
  ) =>
    user.may(modules[role], 'view')
      ? store.all(`SELECT ${select} IN (${linkedIds})`, [modules.comms, message, modules[role]])
      : []
  const names = 'id, first_name AS firstname_usr, last_name AS lastname_usr'
  const own = `org_id = ${Number(user.organisation)} AND id`
  return {
    linked_offender: listed(linkedPeople(store, user, [modules.comms, message])),
    linked_vehicle: listed(linkedVehicles(store, user, [modules.comms, message])),
    linked_staff: listed(linked('staff', `${names} FROM users WHERE ${own}`)),
    linked_victim_witness: listed(linked('victimWitness', `${names}, kind FROM people WHERE ${own}`)),
    linked_tasks: listed(linked('taskCheckLists', `id, title FROM tasks WHERE ${own}`)),
    linked_conference: listed(
      linked('conferenceBridge', `id + ${taskId(0)} AS task_id, title FROM bridges WHERE ${own}`),
    ),
    linked_inmail: listed(
      linked('inMail', `id AS message_id, subject AS message_subject FROM ${mailbox(user)} WHERE id`),
    ),
  }
}
