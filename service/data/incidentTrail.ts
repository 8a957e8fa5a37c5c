/*
 * Keeps a row for each change of an incident and invents the first of them from the status that
 * incidents already have. `firstData` runs the same insert twice, first for the start of the
 * review and then for the closing, so a closed report gets two rows and one in review gets one.
 */
import type { Store } from '../store'
import { incidentStatus } from './fixed/choices'
import { levels } from './fixed/levels'

export const after = ['incidents', 'staff']
export const onlyNew = true

/**
 * The replaced text includes the closing bracket, so a table that already allows 'report' stays as
 * it is. RESET makes the connection read the changed schema again.
 */
export const schema = `
  -- What people changed about incidents on their own pages.
  CREATE TABLE IF NOT EXISTS incident_trail (
    id INTEGER PRIMARY KEY,
    incident_id INTEGER NOT NULL REFERENCES incidents (id) ON DELETE CASCADE,
    user_id INTEGER NOT NULL REFERENCES users (id),
    added TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    kind TEXT NOT NULL CHECK (kind IN ('status', 'priority', 'severity', 'endorsement', 'link', 'unlink', 'recovery', 'report')),
    -- What was chosen; of a link the other incident. Of a report that was signed anew the last of these changes that
    -- whoever signed knew, 0 for none, and else -1.
    value INTEGER NOT NULL,
    -- The offender whose civil recovery it is.
    offender_id INTEGER
  );
  -- Until 2.0 there were no changes of reports.
  PRAGMA writable_schema = ON;
  UPDATE sqlite_schema SET sql = replace(sql, '''unlink'', ''recovery'')', '''unlink'', ''recovery'', ''report'')')
    WHERE name = 'incident_trail';
  PRAGMA writable_schema = RESET;
  CREATE INDEX IF NOT EXISTS trail_by_incident ON incident_trail (incident_id, id);
  CREATE INDEX IF NOT EXISTS trail_by_user ON incident_trail (user_id);
`

/**
 * Must name the same kinds as the CHECK of the table.
 */
export type TrailKind =
  'status' | 'priority' | 'severity' | 'endorsement' | 'link' | 'unlink' | 'recovery' | 'report'

/** Managers look through the reports and close them. */
export function firstData(store: Store): void {
  const { inReview, closed } = incidentStatus
  // Takes the user with the highest `access_level` up to the manager's, the lowest id among
  // equals; an organisation without one gets no rows. `when` and `among` become part of the SQL,
  // so they must come from this code.
  const reviewed = (status: number, when: string, among: number[]) =>
    store.run(
      `INSERT INTO incident_trail (incident_id, user_id, added, kind, value)
       SELECT incidents.id, users.id, ${when}, 'status', ?
       FROM incidents JOIN users ON users.id = (
         SELECT id FROM users WHERE org_id = incidents.org_id AND access_level <= ? ORDER BY access_level DESC, id LIMIT 1
       ) WHERE status IN (${among.join()}) ORDER BY incidents.date`,
      [status, levels.manager.id],
    )
  // Created at 10:00 and updated at 14:00 gives 12:00.
  const halfway = "datetime((unixepoch(incidents.created) + unixepoch(incidents.updated)) / 2, 'unixepoch')"
  // Reviews go in first, so that a report's closing has the higher id.
  reviewed(inReview, halfway, [inReview, closed])
  reviewed(closed, 'incidents.updated', [closed])
}
