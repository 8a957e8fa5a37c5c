import { modules } from '../../src/core/modules'
import { Refusal } from '../refusal'
import { incidentOf, mustSee } from '../reports/access'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { noteTitles } from './methods'

/** Refuses unless the person may see the record. */
type RecordCheck = (store: Store, user: SignedIn, record: number) => void

const inOrganisation =
  (table: string): RecordCheck =>
  (store, user, record) => {
    const sql = `SELECT id FROM ${table} WHERE id = ? AND org_id = ?`
    if (!store.one(sql, [record, user.organisation])) throw new Refusal(404, 'This record no longer exists.')
  }

/** Who may see the notes of a record, by module. A feature that keeps records of its own adds its check here. */
export const recordChecks = new Map<number, RecordCheck>([
  [
    modules.incidentReport,
    (store, user, record) => {
      const incident = incidentOf(store, user, record)
      // People may add to what they reported, also those who see no other incidents.
      if (incident.reporter_id !== user.id) mustSee(store, user, incident)
    },
  ],
  [modules.staff, inOrganisation('users')],
  [modules.venuesManager, inOrganisation('venues')],
])

/** The record that a request names, if its notes are the person's business. */
export function subjectOf(store: Store, user: SignedIn, module: unknown, record: unknown) {
  const subject = { module: Number(module), record: Number(record) }
  if (!noteTitles[subject.module] || !subject.record) throw new Refusal(404, 'Comms Config Not Generated')
  user.must(modules.comms, 'open')
  if (subject.module !== modules.incidentReport) user.must(subject.module, 'open')
  recordChecks.get(subject.module)?.(store, user, subject.record)
  return subject
}
