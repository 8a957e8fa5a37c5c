import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** Gives an incident the events that its writer has linked or taken off since the report was last received. */
export function joinEvents(store: Store, user: SignedIn, temporaryId: unknown, incident: number): void {
  const own = 'FROM report_events WHERE user_id = ? AND temporary_id = ?'
  const report = [user.id, String(temporaryId)]
  store.run(`INSERT OR IGNORE INTO incident_events SELECT ?, event_id ${own} AND linked = 1`, [
    incident,
    ...report,
  ])
  store.run(
    `DELETE FROM incident_events WHERE incident_id = ? AND event_id IN (SELECT event_id ${own} AND linked = 0)`,
    [incident, ...report],
  )
  store.run(`DELETE ${own}`, report)
}

export const eventsOf = (store: Store, incident: number) =>
  store
    .all<{ event_id: number }>('SELECT event_id FROM incident_events WHERE incident_id = ?', [incident])
    .map(({ event_id }) => event_id)
