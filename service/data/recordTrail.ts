/*
 * Keeps one row for each change to a record, found by module and record id together, so different
 * modules can share the table. keepChange passes the change on as it is, so its fields must be
 * named like the columns.
 */
import type { Store } from '../store'

export const schema = `
  -- What people changed about tasks and conferences.
  CREATE TABLE IF NOT EXISTS record_trail (
    id INTEGER PRIMARY KEY,
    module INTEGER NOT NULL,
    record_id INTEGER NOT NULL,
    user_id INTEGER NOT NULL REFERENCES users (id),
    added TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    kind TEXT NOT NULL CHECK (kind IN ('status', 'answers', 'changed')),
    -- Of a status its id; otherwise what was changed, in words.
    value TEXT NOT NULL DEFAULT ''
  );
  CREATE INDEX IF NOT EXISTS record_trail_by_record ON record_trail (module, record_id, id);
  CREATE INDEX IF NOT EXISTS record_trail_by_user ON record_trail (user_id);
`

export interface RecordChange {
  module: number
  record_id: number
  user_id: number
  /** Now, unless said otherwise. */
  added?: string
  /**
   * The CHECK in the table allows the same three words; a new one has to be added to both.
   */
  kind: 'status' | 'answers' | 'changed'
  value?: string | number
}

/** Writes down who changed what about a record. */
export const keepChange = (store: Store, change: RecordChange) => store.insert('record_trail', { ...change })
