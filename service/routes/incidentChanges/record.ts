import { incidentStatus, incidentStatuses } from '../../data/fixed/choices'
import { categoryIds } from '../../data/fixed/classification'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { endorsementOf } from './endorsement'
import { joinedIncidents } from './links'
import { recoveryOf } from './recovery'
import { resourcesOf } from './resources'

/** Compared with the category of the incident. */
const BY_CATEGORY = '2'

/** The statuses on offer. Nobody closes a security incident without saying why. */
const offeredStatuses = incidentStatuses
  .filter(({ id_it }) => id_it !== incidentStatus.draft)
  .map((status) =>
    status.id_it === incidentStatus.closed
      ? {
          ...status,
          validate_status_restriction: [
            { inc_status_validate_type: BY_CATEGORY, inc_status_validate_values: categoryIds.security },
          ],
        }
      : status,
  )

/** What people do with an incident on its page, as the record of the incident tells it. */
export const changeable = (store: Store, user: SignedIn, incident: StoredIncident, origin: string) => ({
  status_list: offeredStatuses,
  ...endorsementOf(store, user, incident),
  linked_incident: joinedIncidents(store, user, incident.id),
  Civil_recovery_offenders: recoveryOf(store, user, incident),
  ...resourcesOf(store, user, incident, origin),
})
