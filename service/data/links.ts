import type { Store } from '../store'

export const schema = `
  -- Records that belong together, whatever their modules. Each pair is kept both ways.
  CREATE TABLE IF NOT EXISTS record_links (
    module INTEGER NOT NULL,
    record_id INTEGER NOT NULL,
    other_module INTEGER NOT NULL,
    other_id INTEGER NOT NULL,
    PRIMARY KEY (module, record_id, other_module, other_id)
  ) WITHOUT ROWID;
`

/** A record by its module's number and its own. */
export type Named = readonly [module: number, id: number]

export function linkRecords(store: Store, one: Named, other: Named): void {
  for (const pair of [
    [...one, ...other],
    [...other, ...one],
  ]) {
    store.run('INSERT OR IGNORE INTO record_links VALUES (?, ?, ?, ?)', pair)
  }
}

/** The ids of the records of a module that belong to a record. */
export function linkedRecords(store: Store, [module, id]: Named, other: number): number[] {
  return store
    .all<{ other_id: number }>(
      'SELECT other_id FROM record_links WHERE module = ? AND record_id = ? AND other_module = ?',
      [module, id, other],
    )
    .map(({ other_id }) => other_id)
}
