import { modules } from '../../../src/core/modules'
import { incidentStatus } from '../fixed/choices'
import type { Store } from '../../store'

/**
 * Tells of incidents on the activity wall. Whoever may see an incident reads this; nobody has a copy until they mark or
 * delete it, and what it says is what the incident says by then.
 */
function tell(store: Store, which: string, values: unknown[] = []): void {
  store.run(
    `INSERT INTO messages (org_id, type, sender_id, date, module, record_id)
     SELECT org_id, 'report', reporter_id, created, ${modules.incidentReport}, id FROM incidents WHERE ${which} ORDER BY created`,
    values,
  )
}

export const tellOfReport = (store: Store, incident: number): void => tell(store, 'id = ?', [incident])

/** Tells of all that were reported since a moment, as the database reckons from now, and of which nobody has heard. */
export const tellOfReportsSince = (store: Store, moment: string): void =>
  tell(
    store,
    `status <> ${incidentStatus.draft} AND created > datetime('now', 'localtime', ?)
     AND NOT EXISTS (SELECT 1 FROM messages WHERE type = 'report' AND record_id = incidents.id)`,
    [moment],
  )
