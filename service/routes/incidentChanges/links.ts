/*
 * Fetches the incidents linked to a given one, newest first, in the shape that the page shows. The
 * filter on what the user may see is part of the query, so hidden incidents never reach the
 * caller.
 */
import { modules } from '../../../src/core/modules'
import { columns } from '../../conditions'
import { linkedIds } from '../../data/links'
import { visibleIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { incidentFields } from '../incidents/list'

const shown = {
  linked_inc: 'incidents.id',
  reference_no: 'reference',
  title: 'title',
  category: incidentFields.category,
  outcome: incidentFields.outcome,
  type: incidentFields.type,
  status: incidentFields.status,
  date: 'date',
  name: incidentFields.venues,
  latitude: 'latitude',
  longitude: 'longitude',
}

/** The incidents that somebody linked to one, the newest first, without those that whoever asks may not see. */
export function joinedIncidents(store: Store, user: SignedIn, incident: number) {
  const { sql, values } = visibleIncidents(store, user)
  // Values are bound by position: those of the visibility condition come first because it stands
  // first in the SQL, then the three for linkedIds.
  return store.all<{ linked_inc: number }>(
    `SELECT ${columns(shown)} FROM incidents WHERE ${sql} AND incidents.id IN (${linkedIds})
     ORDER BY date DESC, incidents.id`,
    [...values, modules.incidentReport, incident, modules.incidentReport],
  )
}
