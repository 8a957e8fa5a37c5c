import { modules } from '../../src/core/modules'
import type { Store } from '../store'

export const after = ['incidents']
export const always = true

export const schema = `
  -- What devices sent under ids of their own, and which record each became. A row outlives its record: a late
  -- repetition must not bring back what was deleted.
  CREATE TABLE IF NOT EXISTS received (
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    module INTEGER NOT NULL,
    temporary_id TEXT NOT NULL,
    record_id INTEGER NOT NULL,
    -- When the device wrote what it sent last, by its own clock.
    written TEXT NOT NULL,
    -- When that was filed, by the service's clock.
    filed TEXT NOT NULL,
    PRIMARY KEY (user_id, module, temporary_id)
  ) WITHOUT ROWID;
`

/** Reports that a service without this table had received. */
export function firstData(store: Store): void {
  store.run(
    `INSERT OR IGNORE INTO received (user_id, module, temporary_id, record_id, written, filed)
     SELECT reporter_id, ?, temporary_id, id, coalesce(sent ->> 'timeOfIncidentCreatae', ''), updated
     FROM incidents WHERE temporary_id IS NOT NULL`,
    [modules.incidentReport],
  )
}
