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
    changed INTEGER NOT NULL DEFAULT 0,
    -- Counts all changes to what large answers are made of.
    version INTEGER NOT NULL DEFAULT 1
  );
`

export const added = { organisations: { version: 'INTEGER NOT NULL DEFAULT 1' } }

export const always = true

export function firstData(store: Store): void {
  store.insert('organisations', { id: PELLMOOR, name: 'Pellmoor Group' })
  store.insert('organisations', { id: TARNBROOK, name: 'Tarnbrook Estates' })
}

/** The present in milliseconds. */
export const PRESENT = "CAST(unixepoch('subsec') * 1000 AS INTEGER)"

interface Told {
  /** Finds the organisation of a row that doesn't name it in `org_id`. */
  organisation?: (row: string) => string
  /** Changes of other columns are told to nobody. */
  columns?: readonly string[]
  /** Which changes are worth a download for every device; all of them without it. */
  matters?: (event: 'INSERT' | 'UPDATE' | 'DELETE', row: string) => string
}

/** Triggers that tell of every change to a table, to be put behind it in the schema. */
export function downloaded(
  table: string,
  { organisation = (row) => `${row}.org_id`, columns, matters = () => '1' }: Told = {},
): string {
  return (['INSERT', 'UPDATE', 'DELETE'] as const)
    .map((event) => {
      const row = event === 'DELETE' ? 'OLD' : 'NEW'
      return `
  CREATE TRIGGER IF NOT EXISTS ${table}_${event.toLowerCase()} AFTER ${event}
  ${event === 'UPDATE' && columns ? `OF ${columns.join()}` : ''} ON ${table} BEGIN
    UPDATE organisations SET version = version + 1 WHERE id = ${organisation(row)};
    UPDATE organisations
    SET incident_version = incident_version + 1, changed = ${PRESENT}
    WHERE id = ${organisation(row)} AND ${matters(event, row)};
  END;`
    })
    .join('')
}

/** For `matters`: rows that come and go, and those in which one of these columns changes. */
export const changeOf =
  (...columns: string[]): Told['matters'] =>
  (event) =>
    event === 'UPDATE' ? `(${columns.map((name) => `OLD.${name} IS NOT NEW.${name}`).join(' OR ')})` : '1'
