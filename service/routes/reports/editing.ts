import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** Devices say once a minute that they still have an incident open. */
const SILENCE = 150_000

/** Who else is changing an incident just now. */
export function otherEditor(store: Store, user: SignedIn, incident: number): string | undefined {
  return store.one<{ name: string }>(
    `SELECT first_name || ' ' || last_name AS name FROM incident_edits JOIN users ON users.id = user_id
     WHERE incident_id = ? AND user_id <> ? AND last > ?`,
    [incident, user.id, Date.now() - SILENCE],
  )?.name
}

export function keepEditing(store: Store, user: SignedIn, incident: number): void {
  store.run('INSERT OR REPLACE INTO incident_edits (incident_id, user_id, last) VALUES (?, ?, ?)', [
    incident,
    user.id,
    Date.now(),
  ])
}

/** Whoever has sent their changes is through with the incident. */
export function endEditing(store: Store, user: SignedIn, incident: number): void {
  store.run('DELETE FROM incident_edits WHERE incident_id = ? AND user_id = ?', [incident, user.id])
}
