import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** Devices say once a minute that they still have an incident open. */
const SILENCE = 150_000

/** Who else is changing an incident just now. */
export function otherEditor(store: Store, user: SignedIn, incident: number): string | undefined {
  const now = Date.now()
  // A clock that was put back would keep everybody out for as long.
  return store.one<{ name: string }>(
    `SELECT first_name || ' ' || last_name AS name FROM open_incidents JOIN users ON users.id = user_id
     WHERE incident_id = ? AND user_id <> ? AND last BETWEEN ? AND ?`,
    [incident, user.id, now - SILENCE, now],
  )?.name
}

/** Somebody may have the same incident open on several pages; builds until 2.0 don't name theirs. */
const nameOf = (page: unknown) => String(page ?? '')

export function keepEditing(store: Store, user: SignedIn, incident: number, page: unknown): void {
  const mark = [incident, user.id, nameOf(page), Date.now()]
  store.run(
    'INSERT OR REPLACE INTO open_incidents (incident_id, user_id, page, last) VALUES (?, ?, ?, ?)',
    mark,
  )
}

/** Whoever has sent their changes, or left them, is through with the incident. */
export function endEditing(store: Store, user: SignedIn, incident: number, page: unknown): void {
  store.run('DELETE FROM open_incidents WHERE incident_id = ? AND user_id = ? AND page = ?', [
    incident,
    user.id,
    nameOf(page),
  ])
}
