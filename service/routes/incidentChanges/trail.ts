/*
 * Writes the changes of an incident to its trail and tells them in words. To read them, trailOf
 * fetches the rows, has referencesIn look up the linked incidents once for the whole trail, and
 * lets told turn kind and number into a text and a colour. Rights narrow the words, not the rows:
 * a change stays in the list when the name of an offender or the reference of an incident is
 * withheld.
 */
import { modules } from '../../../src/core/modules'
import {
  endorsements,
  incidentStatuses,
  priorities,
  recoveryStatuses,
  severities,
} from '../../data/fixed/choices'
import type { TrailKind } from '../../data/incidentTrail'
import { visibleIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { calm, trailEntry } from '../records/trail'

/** Writes down who changed what about an incident; when, the database knows. */
export function keepTrail(
  store: Store,
  user: SignedIn,
  incident_id: number,
  kind: TrailKind,
  value: number,
  offender_id?: number,
): void {
  store.insert('incident_trail', { incident_id, user_id: user.id, kind, value, offender_id })
}

interface Change {
  kind: TrailKind
  /**
   * Its meaning hangs on the kind: the id of a status, a level, the id of another incident or, for
   * a report, the last change that its signer had seen.
   */
  value: number
  added: string
  user: string
  /** Whose civil recovery it is. */
  offender: string | null
}

/**
 * Levels begin at 1, so level 3 takes index 2, '#b20000'.
 */
const levelColours = [calm, '#1d5fa8', '#b20000']

/**
 * Typed by TrailKind, so that a new kind doesn't compile until it has its words here.
 */
const told: Record<
  TrailKind,
  (value: number, references: Map<number, string>, offender: string | null) => [text: string, colour: string]
> = {
  status(value) {
    const status = incidentStatuses.find(({ id_it }) => id_it === value)
    return [status?.name_it ?? 'Status changed', status?.color_it ?? calm]
  },
  priority: (value) => [
    `Priority: ${(priorities as Record<number, string>)[value]}`,
    levelColours[value - 1],
  ],
  severity: (value) => [
    `Severity: ${(severities as Record<number, string>)[value]}`,
    levelColours[value - 1],
  ],
  endorsement(value) {
    const button = endorsements.find((one) => one.value === value)
    return [button?.selected_name ?? 'Endorsement changed', button?.colour ?? calm]
  },
  link: (value, references) => [`Linked with ${references.get(value) ?? 'another incident'}`, calm],
  unlink: (value, references) => [
    `No longer linked with ${references.get(value) ?? 'another incident'}`,
    calm,
  ],
  // A status that was taken away is written as 0; an id that isn't among the statuses reads 'no
  // status'.
  recovery(value, _references, offender) {
    const status = recoveryStatuses.find(({ id_it }) => id_it === value)
    const from = offender ? ` from ${offender}` : ''
    return [`Civil recovery${from}: ${status?.name_it ?? 'no status'}`, '#a8480a']
  },
  // changedSince counts values from 0 up as signatures, 0 being that of a signer who had seen no
  // change yet. A negative value is a change without a signature.
  report: (seen) => [seen < 0 ? 'Report changed' : 'Report changed and signed', calm],
}

/** The changes of an incident, the newest first, as far as whoever asks may know of them. */
export function trailOf(store: Store, user: SignedIn, incident: number) {
  const changes = store.all<Change>(
    `SELECT kind, value, added, first_name || ' ' || last_name AS user,
       (SELECT trim(first_name || ' ' || last_name) FROM offenders WHERE id = offender_id) AS offender
     FROM incident_trail JOIN users ON users.id = user_id WHERE incident_id = ? ORDER BY incident_trail.id DESC`,
    [incident],
  )
  const references = referencesIn(store, user, incident)
  const seesOffenders = user.may(modules.offender, 'view')
  return changes.map(({ kind, value, added, user, offender }) => {
    const [status, colour] = told[kind](value, references, seesOffenders ? offender : null)
    return trailEntry(status, colour, user, added)
  })
}

/** The other incidents that the changes of one name, by their ids, as far as whoever asks may see them. */
export function referencesIn(store: Store, user: SignedIn, incident: number): Map<number, string> {
  // Serves as a query and as a subquery. In the latter it stands before the condition of
  // visibleIncidents, so the id of the incident must precede the values of that condition.
  const named = "SELECT value FROM incident_trail WHERE incident_id = ? AND kind IN ('link', 'unlink')"
  if (!store.one(named, [incident])) return new Map()
  const { sql, values } = visibleIncidents(store, user)
  const rows = store.all<{ id: number; reference: string }>(
    `SELECT id, reference FROM incidents WHERE id IN (${named}) AND ${sql}`,
    [incident, ...values],
  )
  return new Map(rows.map(({ id, reference }) => [id, reference]))
}
