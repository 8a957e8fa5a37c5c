import { modules } from '../../../src/core/modules'
import { incidentStatus } from '../fixed/choices'
import type { Store } from '../../store'

/**
 * Tells of incidents on the activity wall. Whoever may see an incident reads this; nobody has a copy until they mark or
 * delete it.
 */
function tell(store: Store, which: string, values: unknown[] = []): void {
  store.run(
    `INSERT INTO messages (org_id, type, sender_id, date, subject, content, module, record_id)
     SELECT org_id, 'report', reporter_id, created,
       concat_ws(', ', nullif(ifnull((SELECT name FROM types WHERE id = type_id), title), ''),
         ifnull((SELECT name FROM venues WHERE id = venue_id), nullif(place, ''))),
       concat_ws(' ', reference, nullif(title, '')), ${modules.incidentReport}, id
     FROM incidents WHERE ${which} ORDER BY created`,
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
