import { modules } from '../../../src/core/modules'
import type { Clause } from '../../clauses'
import { isCall } from '../../data/messages/send'
import { vehicleKinds } from '../../data/vehicles'
import { Refusal } from '../../refusal'
import { incidentOf, mustSee, ofOrganisation, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { ownMessage } from '../messages/detail'
import { noteTitles } from './methods'

/** Refuses unless the person may see the record. */
type RecordCheck = (store: Store, user: SignedIn, record: number) => unknown

type Visible = (store: Store, user: SignedIn) => Clause

const inOrganisation: Visible = (_store, user) => ofOrganisation(user)

const among =
  (table: string, visible = inOrganisation): RecordCheck =>
  (store, user, record) => {
    const { sql, values } = visible(store, user)
    if (!store.one(`SELECT id FROM ${table} WHERE id = ? AND ${sql}`, [record, ...values])) {
      throw new Refusal(404, 'This record no longer exists.')
    }
  }

/** Who may see the notes of a record, by module. Records of other modules have none until their check stands here. */
const recordChecks = new Map<number, RecordCheck>([
  [
    modules.incidentReport,
    (store, user, record) => {
      const incident = incidentOf(store, user, record)
      // People may add to what they reported, also those who see no other incidents.
      if (incident.reporter_id !== user.id) mustSee(store, user, incident)
    },
  ],
  [modules.offender, among('offenders')],
  [modules.vehicle, among('vehicles')],
  [modules.victimWitness, among('people')],
  [modules.staff, among('users')],
  [modules.venuesManager, among('venues', visibleVenues)],
  [modules.taskCheckLists, among('tasks')],
  [modules.conferenceBridge, among('bridges')],
  [modules.inMail, ownMessage],
])

/** The incident of which a message on the wall tells everybody. */
export const incidentOnWall = (store: Store, message: number): number | null =>
  store.one<{ record_id: number }>(
    `SELECT record_id FROM messages WHERE id = ? AND module = ? AND (type = 'report' OR ${isCall})`,
    [message, modules.incidentReport],
  )?.record_id ?? null

/** The module that a record really belongs to: equipment has the number of vehicles, but other people may see it. */
export function ownModule(store: Store, { module, record }: { module: number; record: number }): number {
  const isEquipment =
    module === modules.vehicle &&
    store.count('vehicles WHERE id = ? AND kind = ?', [record, vehicleKinds.equipment])
  return isEquipment ? modules.Equipment : module
}

/** The record that a request names, if the person may look into it. */
export function recordOf(store: Store, user: SignedIn, module: unknown, record: unknown) {
  const subject = { module: Number(module), record: Number(record) }
  const check = recordChecks.get(subject.module)
  if (!subject.record || !check) throw new Refusal(404, 'This record no longer exists.')
  if (subject.module !== modules.incidentReport) user.must(ownModule(store, subject), 'view')
  check(store, user, subject.record)
  return subject
}

/** The same, if its notes are the person's business. */
export function subjectOf(store: Store, user: SignedIn, module: unknown, record: unknown) {
  if (!noteTitles[Number(module)] || !recordChecks.has(Number(module)) || !Number(record)) {
    throw new Refusal(404, 'Comms Config Not Generated')
  }
  user.must(modules.comms, 'open')
  return recordOf(store, user, module, record)
}
