import { modules } from '../../../src/core/modules'
import { allows } from '../../../src/core/permissions'
import type { Store } from '../../store'
import { plain } from '../../texts'

/** A 'report' tells of a new incident; it stands on the activity wall, and in the trash of whoever deleted it there. */
export type MessageType = 'inmail' | 'alert' | 'notification' | 'comms' | 'report'

/** The module that a kind of message belongs to. */
export const moduleOf: Record<MessageType, number> = {
  inmail: modules.inMail,
  alert: modules.alertNotification,
  notification: modules.alertNotification,
  comms: modules.comms,
  report: modules.incidentReport,
}

/** How somebody with these rights hears of what concerns them alone. */
export const noticeFor = (permissions: string): MessageType =>
  allows(JSON.parse(permissions)[modules.alertNotification], 'view') ? 'alert' : 'inmail'

/** What stands among people's alerts, as a test of the rows of `messages`. Data folders have an index of just these. */
export const isAlert = "type IN ('alert', 'notification')"

/** The alerts by which a colleague calls for help, as a test of the rows of `messages`. */
export const isCall = "(messages.type = 'alert' AND messages.details ->> 'type' IS 'error')"

/** The alert of the call for help that made an incident, if one did. */
export const callOf = (store: Store, incident: number) =>
  store.one<{ id: number; details: string }>(
    `SELECT id, details FROM messages
     WHERE ${isAlert} AND ${isCall} AND module = ? AND record_id = ?`,
    [modules.incidentReport, incident],
  )

export interface NewMessage {
  org_id: number
  type: MessageType
  sender_id: number
  /** Local time; a message with a time to come is there from then on. */
  date: string
  subject: string
  /** Formatted text. */
  content: string
  /** Readers are asked to confirm that they read it. */
  is_confirm_mandatory?: number
  is_draft?: number
  /** The record that it is about. */
  module?: number
  record_id?: number
  /** What only the message's own page shows, by the names of its fields there, such as `custom_data`. */
  details?: Record<string, unknown>
}

/** To whom a message is addressed: ids in the order in which they were chosen. */
export interface Readers {
  to: number[]
  cc: number[]
  bcc: number[]
}

/** The content of a message with the words by which it is found. */
export const findable = (content: string) => ({
  content,
  words: /[<&]/.test(content) ? plain(content) : null,
})

/**
 * Stores a message with a copy for everybody whom it names and for its sender, in place of an earlier one if that is
 * given; answers its id.
 */
export function putMessage(
  store: Store,
  message: NewMessage,
  readers: Partial<Readers>,
  earlier?: number,
): number {
  const written = { ...message, ...findable(message.content) }
  if (earlier) {
    store.update('messages', earlier, written)
    store.run('DELETE FROM message_copies WHERE message_id = ?', [earlier])
  }
  const id = earlier ?? store.insert('messages', written)
  deliver(store, id, message.sender_id, readers)
  return id
}

/** The same for one that goes to some people alike. */
export const sendMessage = (store: Store, message: NewMessage, to: number[], earlier?: number): number =>
  // Whoever writes to everybody has their own message read.
  putMessage(store, message, { to: to.filter((reader) => reader !== message.sender_id) }, earlier)

/** Gives everybody whom a message names a copy, and its sender one unless they wrote to themselves. */
function deliver(store: Store, message: number, sender: number, readers: Partial<Readers>): void {
  const copy =
    'INSERT OR IGNORE INTO message_copies (message_id, user_id, role, place, read) VALUES (?, ?, ?, ?, ?)'
  for (const role of ['to', 'cc', 'bcc'] as const) {
    readers[role]?.forEach((reader, place) => store.run(copy, [message, reader, role, place, 0]))
  }
  store.run(copy, [message, sender, 'from', 0, 1])
}
