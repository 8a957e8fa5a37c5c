import { shownDate, shownTime } from '../../../src/core/dates'
import type { Id } from '../../../src/core/ids'
import { modules } from '../../../src/core/modules'
import { extensionOf } from '../../../src/shared/media/items'
import {
  noteLabels,
  type ListedNote,
  type NoteDetail,
  type NoteFile,
} from '../../../src/shared/records/notes/note'
import type { FormField } from '../../../src/shared/forms/onlineForm/onlineForm'
import type { Clause } from '../../clauses'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { KeptFile } from '../../uploads'
import { commsMethods } from './methods'

/** A note as its table has it, with its author. */
export interface StoredNote {
  id: number
  org_id: number
  module: number
  record_id: number
  method_id: number
  author_id: number
  firstname: string
  lastname: string
  added: string
  text: string
  duration: string
  deadline: string
  reminder: string
  tagged: string
  signature: string
  form: string
  latitude: number | null
  longitude: number | null
  place: string
  /** When it was last changed, and by whom. */
  changed: string | null
  changer: string | null
  incident_id: number | null
}

export type StoredFile = KeptFile & { id: number; note_id: number }

/** Who had a blind copy of a message is known to its sender alone, so no note on it tells others. */
const mayKnow = (user: SignedIn, person: string) => `(${person} = ${Number(user.id)} OR NOT EXISTS (
  SELECT 1 FROM messages JOIN message_copies ON message_id = messages.id AND user_id = ${person} AND role = 'bcc'
  WHERE comms_notes.module = ${modules.inMail} AND messages.id = comms_notes.record_id AND sender_id NOT IN (${person}, ${Number(user.id)})))`

/** Notes with who wrote and who changed them, as far as somebody may know that. */
export const notesFor = (
  user: SignedIn,
) => `SELECT comms_notes.*, first_name AS firstname, last_name AS lastname,
    (SELECT first_name || ' ' || last_name FROM users WHERE id = changed_by AND ${mayKnow(user, 'changed_by')}) AS changer
  FROM comms_notes JOIN users ON users.id = author_id WHERE ${mayKnow(user, 'author_id')}`

/** The notes of a record; those of an incident stand on the wall, too. */
export const ofRecord = (module: number, record: number): Clause => ({
  sql: `(module = ? AND record_id = ?${module === modules.incidentReport ? ' OR incident_id = ?' : ''})`,
  values: [module, record, ...(module === modules.incidentReport ? [record] : [])],
})

const nameOf = (method: number) => commsMethods.find(({ id_comms }) => id_comms === method)?.name ?? 'Note'

/** Where a page can show a file: pictures ask without a session, so the address itself proves the right. */
const entryOf =
  (origin: string) =>
  ({ id, name, content }: StoredFile): NoteFile => ({
    id,
    file_name: name,
    extn: extensionOf(name),
    fileLocation: `${origin}/api/v1/getCommsFile/${id}?key=${content}`,
  })

const filesOf = (store: Store, note: number) =>
  store.all<StoredFile>('SELECT * FROM comms_files WHERE note_id = ? ORDER BY id', [note])

export function listedNote(store: Store, note: StoredNote, origin: string): ListedNote {
  const { id, firstname, lastname, text, latitude, longitude } = note
  const place = JSON.parse(note.place)
  return {
    note_id: id,
    note_title: nameOf(note.method_id),
    comm_type: nameOf(note.method_id),
    firstname,
    lastname,
    message: text,
    date: shownTime(note.added),
    files: filesOf(store, id).map(entryOf(origin)),
    ...(note.changer && { changed: shownTime(note.changed), changed_by: note.changer }),
    ...(place.overlayType && { ...place, latitude, longitude }),
  }
}

/** A note field by field. What it doesn't have is left out. */
export function noteDetail(store: Store, note: StoredNote, origin: string): NoteDetail {
  const tagged = store.all(
    `SELECT users.id AS id_usr, first_name || ' ' || last_name AS name FROM json_each(?) JOIN users ON users.id = value ORDER BY key`,
    [note.tagged],
  )
  const answers = (JSON.parse(note.form) as FormField[]).map(({ label, answer, field_id }) => [
    label,
    answer,
    field_id,
  ])
  const fields = [
    ['Type', nameOf(note.method_id)],
    [noteLabels.message, note.text],
    ...answers,
    [noteLabels.with, tagged],
    [noteLabels.duration, note.duration],
    [noteLabels.deadline, shownDate(note.deadline)],
    [noteLabels.reminder, shownDate(note.reminder)],
    [noteLabels.files, filesOf(store, note.id).map(entryOf(origin))],
    [noteLabels.signature, note.signature],
    ['Added By', `${note.firstname} ${note.lastname}`],
    [noteLabels.added, shownTime(note.added)],
    ['Changed By', note.changer],
    ['Date Changed', note.changer && shownTime(note.changed)],
  ] as [string, unknown, Id?][]
  return {
    fields: fields
      .filter(([, value]) => (Array.isArray(value) ? value.length : value))
      .map(([label, value, field_id]) => ({ label, value, field_id })),
  }
}
