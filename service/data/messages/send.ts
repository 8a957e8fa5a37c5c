import type { Store } from '../../store'

export type MessageType = 'inmail' | 'alert' | 'notification' | 'comms'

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
  /** The record that it is about. */
  module?: number
  record_id?: number
  /** What only the message's own page shows, by the names of its fields there, such as `custom_data`. */
  details?: Record<string, unknown>
}

/** Stores a message with a copy for everybody who gets it and for its sender; answers its id. */
export function sendMessage(store: Store, message: NewMessage, to: number[]): number {
  const id = store.insert('messages', { ...message })
  const copy =
    'INSERT OR IGNORE INTO message_copies (message_id, user_id, role, place, read) VALUES (?, ?, ?, ?, ?)'
  // Whoever writes to everybody has their own message read.
  store.run(copy, [id, message.sender_id, 'from', 0, 1])
  to.forEach((reader, place) => store.run(copy, [id, reader, 'to', place, 0]))
  return id
}
