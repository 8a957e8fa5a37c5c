/*
 * Remembers what devices have sent under ids of their own, so that a repetition can be told from
 * something new. Rows in `received` outlive their records, while rows in `receipts` are deleted
 * with them by triggers. Running the schema also moves form entries from the first table to the
 * second, and firstData fills the first from incidents that carry a device's id.
 */
import { modules } from '../../src/core/modules'
import type { Store } from '../store'

/**
 * A trigger can only be created on a table that exists, so whatever creates the tables in `filed`
 * has to come before this.
 */
export const after = [
  ...['incidents', 'offenders', 'vehicles', 'people', 'tasks', 'workingHours', 'timeOff', 'rota'],
  ...['savedFilters', 'recordPictures', 'comms', 'messages', 'bridges', 'webMonitoring', 'widgets'],
]
export const always = true
/**
 * CREATE TABLE IF NOT EXISTS leaves an existing table as it is, so the column `sent` is named here
 * as well as in the schema.
 */
export const added = { received: { sent: 'TEXT' } }

/** Tables with records that forms make. A new one is added here, and its feature to those above. */
const filed = [
  ...(['offenders', 'vehicles', 'people', 'record_pictures', 'tasks', 'incidents', 'saved_filters'] as const),
  ...(['working_hours', 'default_hours', 'time_off', 'shifts', 'default_shifts'] as const),
  ...([
    'comms_notes',
    'comms_files',
    'messages',
    'message_files',
    'bridges',
    'users',
    'monitored_titles',
    'widgets',
  ] as const),
]
/**
 * The `as const` on each list keeps the names as literals; without it this type would be any
 * string.
 */
export type Filed = (typeof filed)[number]

/** Until 2.0 receipts named a module in place of a table, or kept both in one text. */
const { offender, vehicle, victimWitness, taskCheckLists, comms, inMail } = modules
/**
 * "form " has five characters, so the key starts at the sixth: "form abc" becomes "abc". An empty
 * `written` is turned into NULL, and the table then follows from the module. The newest rows go
 * first, so where two share a user and key, OR IGNORE keeps the later one. The final DELETE leaves
 * nothing to move on the next run.
 */
const earlier = `
  INSERT OR IGNORE INTO receipts (user_id, form_key, fingerprint, sent, table_name, record_id, columns)
  SELECT user_id, substr(temporary_id, 6), '', coalesce(receipt ->> 'sent', 0),
    coalesce(receipt ->> 'table', CASE module
      WHEN ${offender} THEN 'offenders' WHEN ${vehicle} THEN 'vehicles' WHEN ${victimWitness} THEN 'people'
      WHEN ${taskCheckLists} THEN 'tasks'
      WHEN ${comms} THEN iif(temporary_id LIKE '% for %', 'comms_files', 'comms_notes')
      WHEN ${inMail} THEN iif(temporary_id LIKE '% for %', 'message_files', 'messages')
    END),
    record_id, coalesce(receipt ->> 'columns', '{}')
  FROM (SELECT *, nullif(written, '') AS receipt FROM received WHERE temporary_id LIKE 'form %') ORDER BY filed DESC;
  DELETE FROM received WHERE temporary_id LIKE 'form %';`

/**
 * The order counts: the move of earlier rows reads one table and fills the other, so it follows
 * both. The index by record serves the triggers, which look receipts up by table and id.
 */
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
    -- What the device sent, where it may go on writing about it.
    sent TEXT,
    PRIMARY KEY (user_id, module, temporary_id)
  ) WITHOUT ROWID;

  -- What forms made, and what their devices were told. Each of these ends with its record: what is written after that
  -- becomes another.
  CREATE TABLE IF NOT EXISTS receipts (
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    form_key TEXT NOT NULL,
    fingerprint TEXT NOT NULL,
    sent INTEGER NOT NULL,
    table_name TEXT,
    record_id INTEGER,
    columns TEXT NOT NULL,
    answer TEXT,
    PRIMARY KEY (user_id, form_key)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS receipts_by_record ON receipts (table_name, record_id);
  ${earlier}
  ${filed
    .map(
      (table) => `CREATE TRIGGER IF NOT EXISTS ${table}_forgotten AFTER DELETE ON ${table} BEGIN
    DELETE FROM receipts WHERE table_name = '${table}' AND record_id = old.id;
  END;`,
    )
    .join('\n')}
`

/** Reports that a service without this table had received. */
export function firstData(store: Store): void {
  // The JSON key must match the stored reports letter for letter. A report without it yields NULL,
  // which becomes '' because `written` may not be NULL.
  store.run(
    `INSERT OR IGNORE INTO received (user_id, module, temporary_id, record_id, written, filed)
     SELECT reporter_id, ?, temporary_id, id, coalesce(sent ->> 'timeOfIncidentCreatae', ''), updated
     FROM incidents WHERE temporary_id IS NOT NULL`,
    [modules.incidentReport],
  )
}
