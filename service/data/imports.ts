/**
 * Keeps each CSV with its sender and progress while it is filed; AUTOINCREMENT never gives a
 * deleted row's id again.
 */
export const schema = `
  -- Files that have arrived and are being filed; those that are done are gone.
  CREATE TABLE IF NOT EXISTS imports (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    -- Who sent it, with their rights at the time.
    user TEXT NOT NULL,
    kind TEXT NOT NULL,
    csv TEXT NOT NULL,
    -- How many of its records are filed.
    filed INTEGER NOT NULL DEFAULT 0
  );
`
