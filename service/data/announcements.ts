/*
 * Keeps announcements for an organisation and, in a second table, who has read which. An
 * announcement is stored once, however many people it is for; only the readers take a row each.
 * The first data goes to a single organisation, with both ways of showing represented.
 */
import type { Store } from '../store'
import { TARNBROOK } from './organisation'

export const after = ['accounts']

/**
 * The double key allows one row per person and announcement, so entering the same reader twice is
 * a conflict.
 */
export const schema = `
  -- What everybody of an organisation is shown once: as a toast, or in a dialog that has to be closed.
  CREATE TABLE IF NOT EXISTS announcements (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    shown_as TEXT NOT NULL CHECK (shown_as IN ('toast', 'dialog')),
    -- "error", "success", "information", "warning" or "alert".
    type TEXT NOT NULL DEFAULT 'information',
    title TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    date TEXT NOT NULL DEFAULT (datetime('now', 'localtime'))
  );
  CREATE TABLE IF NOT EXISTS announcement_readers (
    announcement_id INTEGER NOT NULL REFERENCES announcements (id) ON DELETE CASCADE,
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    PRIMARY KEY (announcement_id, user_id)
  ) WITHOUT ROWID;
`

/**
 * Read by position: `shown_as`, `type`, `title`, `description`. The first must be "toast" or
 * "dialog", or the table's check refuses the row.
 */
const announcements = [
  [
    'dialog',
    'information',
    'New closing time',
    'From Monday, the main gate closes at ten. Please check it before you leave.',
  ],
  [
    'dialog',
    'warning',
    'Lake path closed',
    'A tree has fallen across it. Please send guests along the road.',
  ],
  ['toast', 'success', 'Your devices are up to date', 'They all run the new version.'],
  ['toast', 'warning', 'Gate 2 is stuck', 'Please use the one at the farm until noon.'],
]

export function firstData(store: Store): void {
  for (const [shown_as, type, title, description] of announcements) {
    // Without a date, each row gets the local time of its insertion.
    store.insert('announcements', { org_id: TARNBROOK, shown_as, type, title, description })
  }
}
