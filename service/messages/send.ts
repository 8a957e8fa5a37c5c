import type { Store } from '../store'

export type MessageType = 'inmail' | 'alert' | 'notification' | 'comms'

export interface NewMessage {
  org_id: number
  type: MessageType
  sender_id: number
  /** Local time; a message with a time to come is there from then on. */
  date: string
  subject: string
  /** Formatted text. */
  content?: string
  is_draft?: number
  /** Readers are asked to confirm that they read it. */
  is_confirm_mandatory?: number
  /** The record that it is about. */
  module?: number
  record_id?: number
  /** What only the message's own page shows, by the names of its fields there, such as `custom_data`. */
  details?: Record<string, unknown>
}

export type Recipients = Partial<Record<'to' | 'cc' | 'bcc', number[]>>

/** Stores a message with a copy for everybody who gets it and for its sender; answers its id. */
export function sendMessage(store: Store, message: NewMessage, recipients: Recipients): number {
  const message_id = store.insert('messages', { ...message })
  // Whoever writes to everybody has their own message read.
  const copies = Object.entries({ from: [message.sender_id], ...recipients }).flatMap(([role, people]) =>
    people.map((user_id) => ({ message_id, user_id, role, read: Number(role === 'from') })),
  )
  for (const { user_id, role, read } of copies) {
    store.run('INSERT OR IGNORE INTO message_copies (message_id, user_id, role, read) VALUES (?, ?, ?, ?)', [
      message_id,
      user_id,
      role,
      read,
    ])
  }
  return message_id
}
