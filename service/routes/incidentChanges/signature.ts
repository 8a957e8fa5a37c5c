import { modules } from '../../../src/core/modules'
import type { Store } from '../../store'
import { fullName } from '../../texts'

const changes = "FROM incident_trail WHERE incident_id = ? AND kind = 'report'"

/** The last change of what an incident says, by its number in the trail. */
export const lastChange = (store: Store, incident: number): number =>
  store.one<{ last: number }>(`SELECT ifnull(max(id), 0) AS last ${changes}`, [incident])!.last

/** Whether a colleague has changed what an incident says. */
export const isRewritten = (store: Store, incident: number, writer: number): boolean =>
  !!store.one(`SELECT 1 ${changes} AND user_id <> ?`, [incident, writer])

/** Whether somebody has changed what an incident says, or worked by it: a colleague endorsed it, or there is a PDF of it. */
export const isInUse = (store: Store, incident: number, writer: number): boolean =>
  !!store.one(
    `SELECT 1 FROM incident_trail WHERE incident_id = ? AND (kind = 'report' OR user_id <> ?)
     UNION SELECT 1 FROM documents WHERE record_id = ? AND module = ${modules.incidentReport}`,
    [incident, writer, incident],
  )

/**
 * Who has changed since its signature what an incident says, and when last. Whoever signs stands for what they had before
 * them: their report may arrive later than changes that they didn't know.
 */
export function changedSince(store: Store, incident: number) {
  const signed = store.one<{ id: number; user_id: number; seen: number }>(
    `SELECT id, user_id, value AS seen ${changes} AND value >= 0 ORDER BY id DESC LIMIT 1`,
    [incident],
  ) ?? { id: 0, user_id: 0, seen: 0 }
  return store.all<{ name: string; time: string }>(
    `SELECT ${fullName} AS name, max(added) AS time
     FROM (SELECT * ${changes} AND id > ? AND (id > ? OR user_id <> ?)) AS change JOIN users ON users.id = user_id
     GROUP BY user_id ORDER BY max(change.id)`,
    [incident, signed.seen, signed.id, signed.user_id],
  )
}
