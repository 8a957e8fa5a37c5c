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
type Named = readonly [module: number, id: number]

/** The ids of the records that belong to one: asks for the module and id of that one, then for the module of the others. */
export const linkedIds =
  'SELECT other_id FROM record_links WHERE module = ? AND record_id = ? AND other_module = ?'

export function linkRecords(store: Store, one: Named, other: Named): void {
  const sql = 'INSERT OR IGNORE INTO record_links VALUES (?, ?, ?, ?)'
  store.run(sql, [...one, ...other])
  store.run(sql, [...other, ...one])
}

export function unlinkRecords(store: Store, one: Named, other: Named): void {
  const sql =
    'DELETE FROM record_links WHERE module = ? AND record_id = ? AND other_module = ? AND other_id = ?'
  store.run(sql, [...one, ...other])
  store.run(sql, [...other, ...one])
}
