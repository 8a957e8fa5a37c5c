import { shownTime } from '../../../src/core/dates'
import { escaped } from '../../../src/core/escaped'
import { modules } from '../../../src/core/modules'
import { endorsements, incidentStatus } from '../../data/fixed/choices'
import { levels } from '../../data/fixed/levels'
import { noticeFor, sendMessage } from '../../data/messages/send'
import { mayEdit, type StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { sentTime } from '../../times'

/** Managers endorse what others reported. */
export const mayEndorse = (store: Store, user: SignedIn, incident: StoredIncident) =>
  incident.status !== incidentStatus.draft &&
  user.accessLevel <= levels.manager.id &&
  mayEdit(store, user, incident)

/** For so many minutes the same comes from somebody who heard no answer. */
const AGAIN = 5

const lastEndorsement = (store: Store, incident: number) =>
  store.one<{ value: number; added: string; user_id: number; user: string; is_new: number }>(
    `SELECT value, added, user_id, first_name || ' ' || last_name AS user,
       added > datetime('now', 'localtime', '-${AGAIN} minutes') AND NOT EXISTS (
         SELECT 1 FROM incident_trail AS later
         WHERE later.incident_id = incident_trail.incident_id AND later.id > incident_trail.id AND later.kind = 'report') AS is_new
     FROM incident_trail JOIN users ON users.id = user_id
     WHERE incident_id = ? AND kind = 'endorsement' ORDER BY incident_trail.id DESC LIMIT 1`,
    [incident],
  )

/** Whether somebody said the same just now of the same report, and nobody anything since. */
export function saidJustNow(store: Store, user: SignedIn, { id }: StoredIncident, said: number): boolean {
  const last = lastEndorsement(store, id)
  return !!last?.is_new && last.value === said && last.user_id === user.id
}

/** Whoever wrote a report that a colleague sends back hears of it, by in-mail if alerts are closed to them. */
export function tellReporter(store: Store, user: SignedIn, incident: StoredIncident): void {
  const reporter = store.one<{ id: number; permissions: string }>(
    'SELECT id, permissions FROM users WHERE id = ? AND id <> ? AND org_id = ? AND active = 1',
    [incident.reporter_id, user.id, incident.org_id],
  )
  if (!reporter) return
  const report = [incident.reference, escaped(incident.title)].filter(Boolean).join(': ')
  const message = {
    org_id: incident.org_id,
    type: noticeFor(reporter.permissions),
    sender_id: user.id,
    date: sentTime(new Date()),
    subject: `${incident.reference} was sent back`,
    content: `<b>${escaped(user.name)}</b> has sent back your report ${report}`,
    module: modules.incidentReport,
    record_id: incident.id,
    details: { type: 'warning', icon: 'edit', color: '#b20000' },
  }
  sendMessage(store, message, [reporter.id])
}

/** What was said last, in words. */
function messageOf(store: Store, incident: number): string {
  const last = lastEndorsement(store, incident)
  const said = endorsements.find(({ value }) => value === last?.value)
  return last && said ? `${said.selected_name} by ${last.user}, ${shownTime(last.added)}` : ''
}

/** What the page of an incident needs to know of endorsements. */
export const endorsementOf = (store: Store, user: SignedIn, incident: StoredIncident) => ({
  endrose_feature: mayEndorse(store, user, incident),
  endrose_status: endorsements.map(({ colour, ...button }) => button),
  endrose_current_status_message: messageOf(store, incident.id),
})
