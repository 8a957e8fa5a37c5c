import { randomUUID } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { modules } from '../../../src/core/modules'
import { receiveForm } from '../../receivedForms'
import { Refusal } from '../../refusal'
import { visibleIncidents, type StoredIncident } from '../../rights'
import type { Asked, Service } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { KeptFile } from '../../uploads'

/** What a document tells of besides its own incident. */
export interface Told {
  modules: number[]
  incidents: number[]
}

interface MadeDocument extends KeptFile {
  id: number
  record_id: number
  template_id: number
  made: string
  first_name: string
  last_name: string
  tells: string
}

/** Keeps a document that was made of an incident, once for each time that somebody asked. */
export const keepDocument = (
  { store, files: folder }: Service,
  request: Asked,
  incident: StoredIncident,
  document: { template_id: number; name: string; file: Buffer; tells: Told },
) =>
  receiveForm(store, request, undefined, () => {
    const { file, ...described } = document
    const content = randomUUID()
    writeFileSync(join(folder, content), file)
    store.insert('documents', {
      ...described,
      module: modules.incidentReport,
      record_id: incident.id,
      made_by: request.user.id,
      content,
    })
    return { data: true }
  })

/** The documents of an incident that somebody may read, the newest first. */
export function documentsOf(store: Store, user: SignedIn, incident: number): MadeDocument[] {
  return store
    .all<MadeDocument>(
      `SELECT documents.*, first_name, last_name FROM documents JOIN users ON users.id = made_by
       WHERE module = ? AND record_id = ? ORDER BY documents.id DESC`,
      [modules.incidentReport, incident],
    )
    .filter(({ tells }) => mayRead(store, user, JSON.parse(tells)))
}

export function documentOf(store: Store, user: SignedIn, incident: number, id: unknown): KeptFile {
  const document = documentsOf(store, user, incident).find((one) => one.id === Number(id))
  if (!document) throw new Refusal(404, 'This document no longer exists.')
  return document
}

function mayRead(store: Store, user: SignedIn, told: Told): boolean {
  if (!told.modules.every((module) => user.may(module, 'view'))) return false
  if (!told.incidents.length) return true
  const { sql, values } = visibleIncidents(store, user)
  // An incident without a venue is neither true nor false for people of a few.
  const hidden = `incidents WHERE id IN (SELECT value FROM json_each(?)) AND (${sql}) IS NOT TRUE`
  return store.count(hidden, [JSON.stringify(told.incidents), ...values]) === 0
}
