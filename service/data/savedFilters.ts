/**
 * Declares the table of saved searches, which go when their user is deleted; the index finds those
 * of one person in one module, and names may repeat.
 */
export const after = ['staff']

export const schema = `
  -- Searches that people keep for themselves, under the number of the module that they look through.
  CREATE TABLE IF NOT EXISTS saved_filters (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    module INTEGER NOT NULL,
    name TEXT NOT NULL,
    -- What the search engine is asked, as JSON.
    query TEXT NOT NULL,
    -- How the person put it together, as JSON.
    data TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS saved_filters_by_user ON saved_filters (user_id, module);
`
