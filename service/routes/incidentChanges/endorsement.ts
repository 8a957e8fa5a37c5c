import { shownTime } from '../../../src/core/dates'
import { endorsements, incidentStatus } from '../../data/fixed/choices'
import { levels } from '../../data/fixed/levels'
import { mayEdit, type StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** Managers endorse what others reported. */
export const mayEndorse = (store: Store, user: SignedIn, incident: StoredIncident) =>
  incident.status !== incidentStatus.draft &&
  user.accessLevel <= levels.manager.id &&
  mayEdit(store, user, incident)

/** What was said last. */
export const lastEndorsement = (store: Store, incident: number) =>
  store.one<{ value: number; added: string; user_id: number; user: string }>(
    `SELECT value, added, user_id, first_name || ' ' || last_name AS user FROM incident_trail
     JOIN users ON users.id = user_id
     WHERE incident_id = ? AND kind = 'endorsement' ORDER BY incident_trail.id DESC LIMIT 1`,
    [incident],
  )

function inWords(last: ReturnType<typeof lastEndorsement>): string {
  const said = endorsements.find(({ value }) => value === last?.value)
  return last && said ? `${said.selected_name} by ${last.user}, ${shownTime(last.added)}` : ''
}

/** What the page of an incident needs to know of endorsements. */
export const endorsementOf = (store: Store, user: SignedIn, incident: StoredIncident) => ({
  endrose_feature: mayEndorse(store, user, incident),
  endrose_status: endorsements.map(({ colour, ...button }) => button),
  endrose_current_status_message: inWords(lastEndorsement(store, incident.id)),
})
