/*
 * Registers the routes through which incident reports arrive, are opened for editing, read and
 * deleted, and through which their files go up and come back. Most handlers load the incident with
 * `incidentOf`, check the caller's right to it and only then act through the store or a helper.
 * Opening a report for editing sets a mark, progress calls renew or end it, and receiving the
 * report ends it as well. A file can arrive before or after its report is submitted, so the upload
 * reads the incident again once the file is kept. Downloads go through `fileOf`, then prove the
 * right by a key or through `mustOwn`.
 */
import { isOn } from '../../src/core/compare'
import { incidentStatus } from '../data/fixed/choices'
import { Refusal } from '../refusal'
import { incidentOf, isOwnDraft, mustEdit, mustRead, mustSee, type StoredIncident } from '../rights'
import { open, originOf, type Asked, type Service, type With } from '../server'
import { sessionOf, type SignedIn } from '../sessions'
import { dropUpload, handOut } from '../uploads'
import { documentOf } from './documents/made'
import { incidentDetails } from './incidents/details'
import { endEditing, keepEditing, otherEditor } from './reports/editing'
import { filesOf, keepFile, maySeeFile, type IncidentFile } from './reports/files'
import { editRecord } from './reports/handOut'
import { heldFiles } from './reports/heldFiles'
import { givePictures, isGiven } from './reports/named'
import { receiveReport } from './reports/receive'
import { isReport, type SentReport } from './reports/record'

/** Reports on their way in, and their files. */
export default function routes(app: Service): void {
  const { store, files: folder } = app

  app.post('/api/v1/insertincident', { config: { queued: true } }, async ({ user, input }) => {
    const reports = input.data as SentReport[]
    // The array test comes first because `every` exists only on arrays. An empty list passes and
    // is answered with an empty list of receipts.
    if (!Array.isArray(reports) || !reports.every(isReport)) throw new Refusal(422, 'There is no report.')
    // A device that hears of one refused report sends them one by one.
    const receive = (report: SentReport) => {
      const receipt = receiveReport(store, user, report)
      // Ends the mark of this page only; the same person's marks from other pages stay.
      endEditing(store, user, receipt.inc_id, input.page)
      return receipt
    }
    // One transaction spans the whole batch, so a refusal of the third report also takes back the
    // first two.
    return { data: store.transaction(() => reports.map(receive)) }
  })

  app.post<With<'id'>>('/api/v1/UploadAllIncidentFiles/:id', async (request) => {
    const { user } = request
    const incident = incidentOf(store, user, request.params.id)
    // Reporters may add files to their own incident without the right to edit it; everybody else
    // needs that right.
    if (incident.reporter_id !== user.id) mustEdit(store, user, incident)
    const file = await request.file()
    if (!file?.filename) throw new Refusal(422, 'There is no file.')
    // Handed over as a function because `keepFile` calls it after the upload has been stored.
    // Nothing is awaited between that check and the insert, so of two copies sent at once the
    // second finds the row of the first.
    const isKnown = (temporaryId: string) =>
      filesOf(store, incident.id).some(({ temporary_id }) => temporary_id === temporaryId) ||
      isGiven(store, user, incident.id, temporaryId)
    await keepFile(store, folder, incident.id, file, isKnown)
    // The report may have been submitted while its photo was on the way.
    const { status, sent } = incidentOf(store, user, incident.id)
    // `incident` dates from before the awaits, hence the status read anew. For a draft nothing is
    // handed on yet.
    if (status !== incidentStatus.draft) {
      givePictures(store, user, incident.id, JSON.parse(sent ?? '{}'))
    }
    return { data: true }
  })

  app.get<With<'id'>>('/api/v1/editIncidentDetails/:id', async (request) => ({
    data: editRecord(store, request.user, edited(request, request.params.id), originOf(request)),
  }))
  app.get<With<'id'>>('/api/v1/Incident_edit_in_progress/:id', async (request) => {
    const { user, params, input } = request
    // Whoever may not change it any more has left it, too.
    if (isOn(input.left)) endEditing(store, user, Number(params.id) || 0, input.page)
    else edited(request, params.id)
    return { data: true }
  })

  /** The incident that somebody changes from now on, unless another person already does. */
  function edited({ user, input }: Asked, id: string): StoredIncident {
    const incident = incidentOf(store, user, id)
    mustEdit(store, user, incident)
    // Rights come first, so the editor's name is told only to those who may change the incident.
    // Marks of the same user don't count, which lets one person open it on several pages.
    const editor = otherEditor(store, user, incident.id)
    if (editor) throw new Refusal(409, `${editor} is editing this report.`)
    keepEditing(store, user, incident.id, input.page)
    return incident
  }

  app.delete<With<'id'>>('/api/v1/DeleteIncident/:id', async ({ user, params }) => {
    const incident = incidentOf(store, user, params.id)
    if (!isOwnDraft(user, incident)) throw new Refusal(403, 'Only your own drafts can be deleted.')
    // Listed while the incident still exists. The contents go last, so a failing DELETE leaves
    // them in place.
    const files = filesOf(store, incident.id)
    store.run('DELETE FROM incidents WHERE id = ?', [incident.id])
    for (const file of files) dropUpload(folder, file)
    return { data: true }
  })

  app.get<With<'id'>>('/api/v1/getIncidentDetails/:id', async (request) => {
    const incident = incidentOf(store, request.user, request.params.id)
    mustRead(store, request.user, incident)
    return { data: incidentDetails(store, request.user, incident, originOf(request)) }
  })

  // Pictures and videos on a page ask without a session; their addresses carry a key instead.
  app.get<With<'incident' | 'id'>>(
    '/api/v1/getIncidentMedia/:incident/:id',
    open,
    async ({ params, query, headers }, reply) => {
      const file = fileOf(params.id)
      // `addressOf` writes `content` into the address as the key. Without a match the request
      // needs a session from its header, and `mustOwn` answers 401 if there is none.
      if ((query as { key?: string }).key !== file.content)
        mustOwn(sessionOf(store, headers.authorization), file)
      return handOut(reply, folder, file)
    },
  )
  app.get('/api/v1/getFile', async ({ user, input }, reply) => {
    // `item` means two things: with `pdf_id` it is the id of an incident, otherwise that of a
    // file.
    if (input.pdf_id) {
      const incident = incidentOf(store, user, input.item)
      mustSee(store, user, incident)
      return handOut(reply, folder, documentOf(store, user, incident.id, input.pdf_id))
    }
    const file = fileOf(input.item)
    mustOwn(user, file)
    return handOut(reply, folder, file)
  })

  function fileOf(id: unknown): IncidentFile {
    const sql = 'SELECT * FROM incidents WHERE id = (SELECT incident_id FROM incident_files WHERE id = ?)'
    // An unknown file makes the subquery NULL, which equals no id, so no incident is found and the
    // 404 below follows.
    const incident = store.one<StoredIncident>(sql, [Number(id) || 0])
    // What somebody sets aside in a draft may come back.
    const isDraft = incident?.status === incidentStatus.draft
    // For a submitted incident only what `heldFiles` returns counts; a file that still has its row
    // but isn't among these gets the 404 too.
    const files = incident && (isDraft ? filesOf(store, incident.id) : heldFiles(store, incident))
    const file = files?.find((one) => one.id === Number(id))
    if (!file) throw new Refusal(404, 'This file has not arrived yet, or it is gone.')
    return file
  }

  function mustOwn(user: SignedIn | undefined, file: IncidentFile): void {
    if (!user) throw new Refusal(401, 'Your session has ended. Please sign in again.')
    // Seeing the incident isn't enough for every file: a photo of an offender also needs the right
    // to view that register, which `maySeeFile` checks.
    mustSee(store, user, incidentOf(store, user, file.incident_id))
    if (!maySeeFile(user, file)) throw new Refusal(403, 'You are not allowed to see this file.')
  }
}
