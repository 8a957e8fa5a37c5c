/**
 * Creates the table of dashboard widgets and the list of people who were given some to begin with.
 */
export const after = ['staff']

/** Smaller ids name questions where both are exported. */
export const FIRST_WIDGET = 10_000_001

/**
 * AUTOINCREMENT continues after the number in sqlite_sequence, so storing 10000000 makes the first
 * widget 10000001. The condition keeps later runs from turning the count back. SQLite creates
 * sqlite_sequence along with the first AUTOINCREMENT table, so the insert has to follow it.
 */
export const schema = `
  -- What people's dashboards are made of.
  CREATE TABLE IF NOT EXISTS widgets (
    -- Never given again: dashboards of others may still name one that was deleted.
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    -- Their order.
    place INTEGER NOT NULL,
    type_id INTEGER NOT NULL,
    -- Whose records it counts or lists; nothing for cross-match.
    module INTEGER,
    title TEXT NOT NULL,
    -- What it counts and how, as JSON.
    definition TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS widgets_by_user ON widgets (user_id, place);
  INSERT INTO sqlite_sequence (name, seq) SELECT 'widgets', ${FIRST_WIDGET - 1}
    WHERE NOT EXISTS (SELECT 1 FROM sqlite_sequence WHERE name = 'widgets');
  -- Who was given widgets to begin with, and may have deleted them since.
  CREATE TABLE IF NOT EXISTS widget_owners (user_id INTEGER PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE);
`
