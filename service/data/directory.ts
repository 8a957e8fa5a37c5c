export const after = ['venues', 'staff']

/** Searching while somebody types reads these indexes alone, not the wide rows behind them. */
export const schema = `
  CREATE INDEX IF NOT EXISTS venues_by_words ON venues (org_id, name, site_number, code);
  CREATE INDEX IF NOT EXISTS users_by_words ON users (org_id, first_name, last_name, active);
`
