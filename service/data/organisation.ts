import type { Store } from '../store'

/** The two organisations that the service knows. */
export const PELLMOOR = 655
export const TARNBROOK = 731

export const schema = `
  CREATE TABLE IF NOT EXISTS organisations (
    id INTEGER PRIMARY KEY,
    name TEXT NOT NULL,
    -- Counts the changes that devices must download.
    incident_version INTEGER NOT NULL DEFAULT 1,
    -- When the last of them happened, in milliseconds.
    changed INTEGER NOT NULL DEFAULT 0
  );
`

export const always = true

export function firstData(store: Store): void {
  store.insert('organisations', { id: PELLMOOR, name: 'Pellmoor Group' })
  store.insert('organisations', { id: TARNBROOK, name: 'Tarnbrook Estates' })
}

/**
 * Triggers that tell devices of every change to a table, to be put behind it in the schema. Its rows name their
 * organisation in `org_id`, or `organisation` finds it from the row.
 */
export function downloaded(
  table: string,
  organisation = (row: string) => `${row}.org_id`,
  columns = '',
): string {
  return ['INSERT', 'UPDATE', 'DELETE']
    .map(
      (event) => `
  CREATE TRIGGER IF NOT EXISTS ${table}_${event.toLowerCase()} AFTER ${event}
  ${event === 'UPDATE' && columns ? `OF ${columns}` : ''} ON ${table} BEGIN
    UPDATE organisations SET incident_version = incident_version + 1, changed = CAST(unixepoch('subsec') * 1000 AS INTEGER)
    WHERE id = ${organisation(event === 'DELETE' ? 'OLD' : 'NEW')};
  END;`,
    )
    .join('')
}
