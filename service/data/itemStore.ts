/**
 * Keeps users' own and shared items in one table, where owner and key together name a row, so two
 * people can use the same key without a clash.
 */
export const schema = `
  -- What users keep for themselves and share with others, each under a key of its owner's.
  CREATE TABLE IF NOT EXISTS stored_items (
    owner INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    key TEXT NOT NULL,
    type TEXT NOT NULL,
    payload TEXT NOT NULL,
    -- Lists of ids as texts.
    users TEXT NOT NULL DEFAULT '[]',
    access_levels TEXT NOT NULL DEFAULT '[]',
    created TEXT NOT NULL,
    updated TEXT NOT NULL,
    PRIMARY KEY (owner, key)
  );
  CREATE INDEX IF NOT EXISTS stored_items_by_type ON stored_items (type);
`
