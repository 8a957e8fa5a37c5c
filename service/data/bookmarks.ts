/*
 * Keeps what people have bookmarked and a running total in their user row. `countBookmarks` works
 * the total out afresh instead of adding to it, so it has to run after the bookmarks have changed,
 * as `firstData` does for each manager.
 */
import type { Store } from '../store'

export const after = ['incidents', 'messages', 'offenders', 'resources']

/**
 * The kind is part of the key because ids repeat between tables: incident 5 and document 5 are
 * different bookmarks.
 */
export const schema = `
  -- Records that people want to find again. Messages have a star on each person's own copy instead.
  CREATE TABLE IF NOT EXISTS bookmarks (
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    kind TEXT NOT NULL CHECK (kind IN ('incident', 'offender', 'document', 'faq', 'news', 'video', 'link')),
    record_id INTEGER NOT NULL,
    PRIMARY KEY (user_id, kind, record_id)
  ) WITHOUT ROWID;
`

/** How many things somebody has bookmarked; people hear of it when they sign in. */
export function countBookmarks(store: Store, user: number): number {
  // Stars on messages count too: two bookmarks and three starred copies make 5.
  const count =
    store.count('bookmarks WHERE user_id = ?', [user]) +
    store.count('message_copies WHERE user_id = ? AND starred = 1', [user])
  store.update('users', user, { bookmark: String(count) })
  return count
}

/**
 * The keys are stored as `kind`, so the table's check must allow them. Each query takes the
 * organisation as its only value.
 */
const newest = {
  incident: 'SELECT id FROM incidents WHERE org_id = ? ORDER BY date DESC LIMIT 2',
  offender: 'SELECT id FROM offenders WHERE org_id = ? ORDER BY updated DESC LIMIT 1',
  document: `SELECT id FROM resources WHERE org_id = ? AND kind = 'document' ORDER BY added DESC LIMIT 1`,
}

/** Those who manage an organisation keep an eye on a few things. */
export function firstData(store: Store): void {
  const managers = store.all<{ id: number; org_id: number }>(
    'SELECT id, org_id FROM users WHERE password IS NOT NULL AND is_manage = 1',
  )
  for (const { id, org_id } of managers) {
    for (const [kind, records] of Object.entries(newest)) {
      // Values are bound from left to right, so the organisation comes last, for the inner query.
      // A manager gets four bookmarks at most.
      store.run(`INSERT INTO bookmarks SELECT ?, ?, id FROM (${records})`, [id, kind, org_id])
    }
    countBookmarks(store, id)
  }
}
