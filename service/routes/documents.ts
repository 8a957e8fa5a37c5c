/*
 * Lists the documents that can be made of an incident, makes one, and lists those made earlier.
 * The three routes share subject, which finds the incident and checks that the person may see it
 * before anything else happens. A new document goes from incidentReport to keepDocument, and what
 * that returns is the answer.
 */
import { shownDate } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { Refusal } from '../refusal'
import { incidentOf, mustSee, type StoredIncident } from '../rights'
import { originOf, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import { incidentReport, templates } from './documents/incidentReport'
import { documentsOf, keepDocument } from './documents/made'

type WithRecord = With<'module' | 'id'>

/** Incidents as PDF files. */
export default function routes(app: Service): void {
  const { store, files: folder } = app

  function subject(user: SignedIn, { module, id }: WithRecord['Params']): StoredIncident {
    // The module is part of the path and so arrives as text; compared without Number it would
    // never equal the module's number.
    if (Number(module) !== modules.incidentReport) throw new Refusal(404, 'No documents can be made of this.')
    const incident = incidentOf(store, user, id)
    // The result isn't used, so mustSee can stop the request only by throwing.
    mustSee(store, user, incident)
    return incident
  }

  app.get<WithRecord>('/api/v1/getDocumentTemplate/:module/:id', async ({ user, params }) => {
    subject(user, params)
    return { pdfDocumentTemplate: templates.map(({ id_it, name_it }) => ({ id_it, name_it })) }
  })

  app.get<WithRecord>('/api/v1/generatePDF/:module/:id', async (request) => {
    const { user, params, input } = request
    const incident = subject(user, params)
    // A missing doc_id becomes NaN, which equals no id, and is refused before any work on the PDF
    // begins.
    const template = templates.find(({ id_it }) => id_it === Number(input.doc_id))
    if (!template) throw new Refusal(422, 'There is no such document.')
    const made = await incidentReport(store, folder, user, incident, template, originOf(request))
    // The same template made twice on one day gets the same name here; the list tells such
    // documents apart by generatedPdfId.
    const name = `${incident.reference} ${template.name_it} ${shownDate(new Date())}.pdf`
    return keepDocument(app, request, incident, { ...made, name, template_id: template.id_it })
  })

  app.get<WithRecord>('/api/v1/getAllPDFDocument/:module/:id', async ({ user, params }) => ({
    pdfFileList: documentsOf(store, user, subject(user, params).id).map((document) => ({
      generatedPdfId: document.id,
      documentId: document.template_id,
      fileName: document.name,
      dateCreatedWithTime: document.made,
      generatedByFirstName: document.first_name,
      generatedByLastName: document.last_name,
    })),
  }))
}
