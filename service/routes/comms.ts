import { modules } from '../../src/core/modules'
import { receiveForm, receiveFormFile } from '../received'
import { Refusal } from '../refusal'
import { open, originOf, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import { handOutByKey } from '../uploads'
import { listedNote, noteDetail, notesWith, type StoredFile, type StoredNote } from './comms/handOut'
import { methodsFor, noteTitles } from './comms/methods'
import { columnsOf, problemsOf } from './comms/receive'
import { ownModule, subjectOf } from './comms/records'

type WithRecord = With<'module' | 'record'>

/** Notes about records: calls, visits, comments. */
export default function routes(app: Service): void {
  const { store, files: folder } = app

  app.get<WithRecord>('/api/v1/GetCommsConfig/:module/:record', async ({ user, params }) => {
    const subject = subjectOf(store, user, params.module, params.record)
    const { module } = subject
    return { data: { comm_row_title: noteTitles[ownModule(store, subject)], comms: methodsFor(module) } }
  })

  app.get<WithRecord>('/api/v1/GetCommsDetails/:module/:record', async (request) => {
    const { user, params } = request
    const { module, record } = subjectOf(store, user, params.module, params.record)
    const notes = store.all<StoredNote>(
      `${notesWith} WHERE module = ? AND record_id = ? AND comms_notes.org_id = ? ORDER BY added DESC, comms_notes.id DESC`,
      [module, record, user.organisation],
    )
    return { data: { list_data: notes.map((note) => listedNote(store, note, originOf(request))) } }
  })

  app.get<With<'id'>>('/api/v1/GetCommDetail/:id', async (request) => ({
    data: noteDetail(store, noteOf(request.user, request.params.id), originOf(request)),
  }))

  app.post('/api/v1/insertComms', async (request, reply) => {
    const { user, input } = request
    const { module, record } = subjectOf(store, user, input.module_id, input.id_jno_jnt)
    user.must(modules.comms, 'add')
    const wrong = problemsOf(input, module)
    if (Object.keys(wrong).length) return reply.status(422).send(refused(wrong))
    const note = {
      org_id: user.organisation,
      module,
      record_id: record,
      author_id: user.id,
      latitude: Number(input.latitude) || null,
      longitude: Number(input.longitude) || null,
      ...columnsOf(store, user, input),
    }
    const note_id = receiveForm(store, request, 'comms_notes', (_put, known) => {
      if (!known) return store.insert('comms_notes', note)
      store.update('comms_notes', known, note)
      return known
    })
    return { data: { note_id, message: 'Your note has been added.' } }
  })

  app.post<With<'id'>>('/api/v1/UpdateComms/:id', async ({ user, params, input }, reply) => {
    const { id, module } = noteOf(user, params.id)
    user.must(modules.comms, 'edit')
    const wrong = problemsOf(input, module)
    if (Object.keys(wrong).length) return reply.status(422).send(refused(wrong))
    store.update('comms_notes', id, columnsOf(store, user, input))
    return { data: { note_id: id, message: 'Your note has been changed.' } }
  })

  app.post<With<'id'>>('/api/v1/UploadCommsFiles/:id', async (request) => {
    const { user, params } = request
    const note = noteOf(user, params.id)
    if (note.author_id !== user.id) user.must(modules.comms, 'edit')
    const file = await request.file()
    if (!file?.filename) throw new Refusal(422, 'There is no file.')
    const about = { table: 'comms_files', record: note.id, folder }
    await receiveFormFile(store, request, about, file, (kept) =>
      store.insert('comms_files', { note_id: note.id, ...kept }),
    )
    return { data: true }
  })

  app.get<With<'id'>>('/api/v1/getCommsFile/:id', open, async ({ params }, reply) => {
    const file = store.one<StoredFile>('SELECT * FROM comms_files WHERE id = ?', [Number(params.id) || 0])
    return handOutByKey(reply, folder, file)
  })

  /** A note that the person may see. */
  function noteOf(user: SignedIn, id: string): StoredNote {
    const note = store.one<StoredNote>(`${notesWith} WHERE comms_notes.id = ? AND comms_notes.org_id = ?`, [
      Number(id) || 0,
      user.organisation,
    ])
    if (!note) throw new Refusal(404, 'This note no longer exists.')
    subjectOf(store, user, note.module, note.record_id)
    return note
  }
}

/** Texts for the fields, and for each that it is wrong. */
const refused = (wrong: object) => ({
  error: 'Please correct what is marked below.',
  error_message: wrong,
  static_error_message: Object.fromEntries(Object.keys(wrong).map((field) => [field, true])),
})
