import { escaped } from '../../../src/core/escaped'
import { modules } from '../../../src/core/modules'
import { linkRecords } from '../../data/links'
import { noticeFor, putMessage } from '../../data/messages/send'
import type { Store } from '../../store'
import { sentTime } from '../../times'
import type { StoredNote } from './handOut'

type Known = StoredNote & {
  org_id: number
  reminder_id: number | null
  due: string | null
  permissions: string
}

/** Reminds its writer of a note in the morning of the day that it names; a note that changes takes that along until then. */
export function remind(store: Store, id: number, before = ''): void {
  const note = store.one<Known>(
    `SELECT comms_notes.*, messages.date AS due, permissions FROM comms_notes JOIN users ON users.id = author_id
     LEFT JOIN messages ON messages.id = reminder_id WHERE comms_notes.id = ?`,
    [id],
  )!
  const { reminder, reminder_id, due, text, author_id: writer } = note
  const now = sentTime(new Date())
  // Whoever corrects a note of which its writer has heard tells them nothing new.
  if (reminder === before && !(due && due > now)) return
  if (!reminder) return void store.run('DELETE FROM messages WHERE id = ?', [reminder_id])
  const morning = `${reminder} 08:00:00`
  const message = {
    org_id: note.org_id,
    type: noticeFor(note.permissions),
    sender_id: writer,
    date: morning > now ? morning : now,
    subject: 'Reminder',
    content: `<b>You wanted to be reminded</b> of your note: ${escaped(text)}`,
    module: note.module,
    record_id: note.record_id,
    details: {
      ...{ type: 'information', icon: 'schedule', color: '#1d5fa8' },
      venues: note.module === modules.venuesManager ? [note.record_id] : undefined,
    },
  }
  const sent = putMessage(store, message, { to: [writer] }, reminder_id ?? undefined)
  store.update('comms_notes', id, { reminder_id: sent })
  // Its page leads to what the note is about.
  linkRecords(store, [modules.comms, sent], [note.module, note.record_id])
}
