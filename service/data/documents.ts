/**
 * Keeps a row for each document made of a record, found by module and record; `tells` has no
 * default, so an insert that leaves out what the document tells of fails.
 */
export const schema = `
  -- PDF files that people had made of records; the content lies in the folder of files.
  CREATE TABLE IF NOT EXISTS documents (
    id INTEGER PRIMARY KEY,
    module INTEGER NOT NULL,
    record_id INTEGER NOT NULL,
    template_id INTEGER NOT NULL,
    made_by INTEGER NOT NULL REFERENCES users (id),
    made TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    name TEXT NOT NULL,
    media_type TEXT NOT NULL DEFAULT 'application/pdf',
    content TEXT NOT NULL,
    -- JSON: the modules and incidents that it tells of. Only those who may see all of them may read it.
    tells TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS documents_by_record ON documents (module, record_id, id);
`
