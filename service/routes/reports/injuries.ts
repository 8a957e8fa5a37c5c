import { listOf, same } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { receivedAs } from '../../receivedReports'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { NamedEntry } from './named'
import { idWithin, type SentReport } from './record'

interface Named {
  id_usr?: number | string
  key?: number | string
  is_injury?: number | string
}

/** Whether somebody was hurt whom an incident names, as far as its writer has said more about it. */
export const knownInjury = (store: Store, incident: number, person: unknown) =>
  store.count('incident_injuries WHERE incident_id = ? AND person_id = ?', [incident, Number(person)])
    ? { is_injury: 1 }
    : {}

/** By which ids injuries may name these people: a device goes on with its own. */
export const personIdsOf = (people: readonly NamedEntry[]) =>
  people.flatMap(({ id_usr, key }) => [id_usr, key].map(Number))

const peopleOf = (report: SentReport): Named[] => {
  const { offender, victim, Witness } = report as Record<string, Record<string, Named[] | ''> | undefined>
  return [offender?.offenderDetails, victim?.victimDetails, Witness?.witnesses]
    .flatMap(listOf)
    .filter(Boolean)
}

/**
 * Keeps with an incident how the people were hurt whom its report names. What was said of others goes, and of those who
 * were not hurt after all.
 */
export function joinInjuries(
  store: Store,
  user: SignedIn,
  incident: number,
  report: SentReport,
  before: SentReport,
  theirs: readonly NamedEntry[],
): void {
  const temporaryId = String(report.incidentTempId ?? '')
  const written = 'FROM report_injuries WHERE user_id = ? AND temporary_id = ?'
  // Nobody says anything of people of whom they aren't told.
  store.run(`DELETE ${written} AND person_id IN (SELECT value FROM json_each(?))`, [
    user.id,
    temporaryId,
    JSON.stringify(personIdsOf(theirs)),
  ])
  const asked = store
    .all<{ person_id: number }>(`SELECT person_id ${written}`, [user.id, temporaryId])
    .map(({ person_id }) => person_id)
  store.run(`INSERT OR REPLACE INTO incident_injuries SELECT ?, person_id, answers ${written}`, [
    incident,
    user.id,
    temporaryId,
  ])
  store.run(`DELETE ${written}`, [user.id, temporaryId])

  const named = peopleOf(report)
  const isNamed = (id: number) => named.some(({ id_usr }) => Number(id_usr) === id)
  const one = 'WHERE incident_id = ? AND person_id = ?'
  const rows = store.all<{ person_id: number }>(
    'SELECT person_id FROM incident_injuries WHERE incident_id = ?',
    [incident],
  )
  for (const { person_id } of rows) {
    const record =
      person_id > 0
        ? person_id
        : (recordOf(store, user, idWithin(report, person_id)) ??
          // They may have become a record on another device.
          Number(named.find(({ key }) => same(key, person_id))?.id_usr ?? person_id))
    const wasNamed =
      record <= 0 ||
      asked.includes(person_id) ||
      peopleOf(before).some(({ id_usr }) => Number(id_usr) === record)
    const isGone = wasNamed && !isNamed(record)
    const isUnhurt = named.some(
      ({ id_usr, is_injury }) => Number(id_usr) === record && String(is_injury) === '0',
    )
    if (isGone || isUnhurt) store.run(`DELETE FROM incident_injuries ${one}`, [incident, person_id])
    else if (record !== person_id)
      store.run(`UPDATE OR REPLACE incident_injuries SET person_id = ? ${one}`, [record, incident, person_id])
  }
}

/** What became of somebody who was written down in the report. */
function recordOf(store: Store, user: SignedIn, person: string): number | undefined {
  const kinds = [modules.offender, modules.victimWitness]
  const records = kinds.map((module) => receivedAs(store, user, module, person)?.record_id)
  return records.find(Boolean)
}
