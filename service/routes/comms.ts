/*
 * Answers requests about the notes on records: what the form offers, lists and single notes,
 * adding, changing, and attached files. Every route except getCommsFile goes through subjectOf or
 * noteOf, which throw a refusal unless the person may see the record. Adding and changing keep one
 * order: refuse problems, write the columns, set the reminder from the stored row, then remove
 * files that were taken out.
 */
import { pointOf } from '../../src/core/geometry'
import { modules } from '../../src/core/modules'
import { withChanges } from '../changes'
import { cutKey } from '../formKeys'
import { filesIn, receiveFile, receiveForm, uploadsOf } from '../receivedForms'
import { Refusal } from '../refusal'
import { open, originOf, type Asked, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import { sentTime } from '../times'
import { dropUpload, handOutByKey, type KeptFile } from '../uploads'
import { listedNote, noteDetail, notesFor, ofRecord, type StoredFile, type StoredNote } from './comms/handOut'
import { methodsFor, noteTitles } from './comms/methods'
import { columnsOf, problemsOf, sentFields } from './comms/receive'
import { incidentOnWall, ownModule, subjectOf } from './comms/records'
import { remind } from './comms/reminder'

type WithRecord = With<'module' | 'record'>

/** Notes about records: calls, visits, comments. */
export default function routes(app: Service): void {
  const { store, files: folder } = app

  app.get<WithRecord>('/api/v1/GetCommsConfig/:module/:record', async ({ user, params }) => {
    const subject = subjectOf(store, user, params.module, params.record)
    const { module } = subject
    // The title goes by the module that the record really belongs to, so equipment sent under the
    // number of vehicles gets its own. The kinds of note go by the module as sent.
    return { data: { comm_row_title: noteTitles[ownModule(store, subject)], comms: methodsFor(module) } }
  })

  app.get<WithRecord>('/api/v1/GetCommsDetails/:module/:record', async (request) => {
    const { user, params } = request
    const { module, record } = subjectOf(store, user, params.module, params.record)
    // The placeholders of this clause stand before the one for the organisation, so its values
    // must come first in the list, too.
    const { sql, values } = ofRecord(module, record)
    const notes = store.all<StoredNote>(
      `${notesFor(user)} AND ${sql} AND comms_notes.org_id = ? ORDER BY added DESC, comms_notes.id DESC`,
      [...values, user.organisation],
    )
    return { data: { list_data: notes.map((note) => listedNote(store, note, originOf(request))) } }
  })

  app.get<With<'id'>>('/api/v1/GetCommDetail/:id', async (request) => ({
    data: noteDetail(store, noteOf(request.user, request.params.id), originOf(request)),
  }))

  app.post('/api/v1/insertComms', async (request) => {
    const { user, input } = request
    return receiveForm(store, request, 'comms_notes', (making) => {
      const { module, record } = subjectOf(store, user, input.module_id, input.id_jno_jnt)
      user.must(modules.comms, 'add')
      refuseProblems(problemsOf(input, module))
      // Read before put writes the columns, because remind compares the old day with the new one.
      // Without a known note this is undefined, which remind takes as empty.
      const before = reminderOf(making.known)
      // Other drawings say 0 and 0 beside their own points.
      const point = input.overlayType === 'marker' ? pointOf(input.latitude, input.longitude) : undefined
      // A note on a wall message also keeps the number of the incident that the message tells of.
      // That is how ofRecord finds it for the incident's page.
      const note_id = making.put({
        org_id: user.organisation,
        module,
        record_id: record,
        incident_id: module === modules.inMail ? incidentOnWall(store, record) : null,
        author_id: user.id,
        latitude: point?.lat ?? null,
        longitude: point?.lng ?? null,
        ...columnsOf(store, user, input),
      })
      // Comes after put, since remind reads the note back from its table by this id.
      remind(store, note_id, before)
      dropTakenOut(user, input)
      return { data: { note_id, message: 'Your note has been added.' } }
    })
  })

  app.post<With<'id'>>('/api/v1/UpdateComms/:id', async (request) =>
    receiveForm(store, request, 'comms_notes', (making) => {
      const { user, params, input } = request
      const known = noteOf(user, params.id)
      const { id, module } = known
      user.must(modules.comms, 'edit')
      // The stored note is put under the form's field names first, so that the input can be
      // combined with it and the result checked as a whole.
      const note = withChanges(sentFields(known), input)
      refuseProblems(problemsOf(note, module))
      const columns = columnsOf(store, user, note)
      // Both versions pass through columnsOf before they are compared. A date that is merely
      // written differently comes out as the same day and doesn't count as a change.
      const before = columnsOf(store, user, sentFields(known))
      const isChanged = JSON.stringify(columns) !== JSON.stringify(before)
      // The columns are written in any case, but the time and name of the changer only if
      // something differs.
      making.change(id, {
        ...columns,
        ...(isChanged && changedBy(user)),
      })
      // The day comes from the note as read before the change. If it is the same and its message
      // is already due, remind does nothing; if the message is still to come, it gets the new
      // text.
      remind(store, id, known.reminder)
      dropTakenOut(user, input)
      return { data: { note_id: id, message: 'Your note has been changed.' } }
    }),
  )

  app.post<With<'id'>>('/api/v1/UploadCommsFiles/:id', async (request) => {
    const { user, params } = request
    const note = noteOf(user, params.id)
    // Writers may add files to their own notes without the right to edit; anybody else needs it.
    if (note.author_id !== user.id) user.must(modules.comms, 'edit')
    const file = await request.file()
    if (!file?.filename) throw new Refusal(422, 'There is no file.')
    const add = (kept: KeptFile) => {
      // A file from somebody other than the writer counts as a change of the note and is marked
      // with that person's name.
      if (note.author_id !== user.id) store.update('comms_notes', note.id, changedBy(user))
      return store.insert('comms_files', { note_id: note.id, ...kept })
    }
    return receiveFile(app, request, 'comms_files', file, add)
  })

  // Needs no signed-in user: the address that entryOf builds carries the file's content value as
  // its key, and handOutByKey decides by the request and the row.
  app.get<With<'id'>>('/api/v1/getCommsFile/:id', open, async ({ params }, reply) => {
    const file = store.one<StoredFile>('SELECT * FROM comms_files WHERE id = ?', [Number(params.id) || 0])
    return handOutByKey(reply, folder, file)
  })

  /** Takes out of a note what the same form had sent, and no longer holds; no other form names its files. */
  function dropTakenOut(user: SignedIn, input: Asked['input']): void {
    // Keys whose form part differs from this request's form_key are passed over without an error.
    const own = (filesIn(input, 'taken_out') ?? []).filter(
      (key) => cutKey(key).form === String(input.form_key),
    )
    for (const key of own) {
      for (const { id } of uploadsOf(store, user, 'comms_files', key)) {
        // The row is read before it is deleted, because dropUpload still needs it afterwards.
        const file = store.one<StoredFile>('SELECT * FROM comms_files WHERE id = ?', [id])!
        store.run('DELETE FROM comms_files WHERE id = ?', [id])
        dropUpload(folder, file)
      }
    }
  }

  /** A note that the person may see. */
  function noteOf(user: SignedIn, id: string): StoredNote {
    // A note of another organisation, one hidden by notesFor and one that doesn't exist all end in
    // the same 404. An id that isn't a number is looked up as 0.
    const note = store.one<StoredNote>(
      `${notesFor(user)} AND comms_notes.id = ? AND comms_notes.org_id = ?`,
      [Number(id) || 0, user.organisation],
    )
    if (!note) throw new Refusal(404, 'This note no longer exists.')
    // The note's own record is tried first. Somebody who may not open the wall message but may see
    // its incident still gets the note; if the incident is refused as well, that second refusal
    // reaches the caller.
    try {
      subjectOf(store, user, note.module, note.record_id)
    } catch (refusal) {
      // It stands on its incident's page, too.
      if (!note.incident_id) throw refusal
      subjectOf(store, user, modules.incidentReport, note.incident_id)
    }
    return note
  }

  const reminderOf = (note?: number) =>
    store.one<{ reminder: string }>('SELECT reminder FROM comms_notes WHERE id = ?', [note ?? 0])?.reminder
}

const changedBy = ({ id }: SignedIn) => ({ changed: sentTime(new Date()), changed_by: id })

/** Answers texts for the fields, and for each that it is wrong. */
function refuseProblems(wrong: object): void {
  // An empty object lets the request go on. With a note_jnt text in it, the answer is a 422 that
  // holds the text in error_message and note_jnt: true in static_error_message.
  if (!Object.keys(wrong).length) return
  throw new Refusal(422, 'Please correct what is marked below.', undefined, {
    error_message: wrong,
    static_error_message: Object.fromEntries(Object.keys(wrong).map((field) => [field, true])),
  })
}
