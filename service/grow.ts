import { PELLMOOR } from './data/organisation'
import type { Store } from './store'

/**
 * Repeats the organisation's records of a table at all venues and by all staff, one changed every minute until now, until
 * there are as many as wanted. Columns that `changed` names get an expression in place of their value; `n` counts in it.
 */
export function repeatRecords(
  store: Store,
  table: string,
  wanted: number,
  changed: Record<string, string>,
): void {
  const count = (of: string) => store.count(`${of} WHERE org_id = ?`, [PELLMOOR])
  const known = count(table)
  if (known >= wanted) return
  const indexes = store.all<{ name: string; sql: string }>(
    "SELECT name, sql FROM sqlite_schema WHERE type = 'index' AND tbl_name = ? AND sql IS NOT NULL",
    [table],
  )
  // An index is made far quicker than it is kept up to date row by row.
  for (const { name } of indexes) store.execute(`DROP INDEX ${name}`)

  const moment = "datetime('now', 'localtime', '-' || n || ' minutes')"
  const values: Record<string, string> = {
    venue_id: 'places.id',
    created_by: 'staff.id',
    created: moment,
    updated: moment,
    ...changed,
  }
  const columns = store
    .all<{ name: string }>("SELECT name FROM pragma_table_info(?) WHERE name <> 'id'", [table])
    .map(({ name }) => name)
  const numbered = (of: string) =>
    `SELECT id, row_number() OVER () AS position FROM ${of} WHERE org_id = :organisation`
  store.run(
    `WITH RECURSIVE
       numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < :missing),
       patterns AS MATERIALIZED (SELECT *, row_number() OVER (ORDER BY id) AS position FROM ${table} WHERE org_id = :organisation),
       places AS MATERIALIZED (${numbered('venues')}), staff AS MATERIALIZED (${numbered('users')})
     INSERT INTO ${table} (${columns.join()})
     SELECT ${columns.map((name) => values[name] ?? `patterns.${name}`).join()} FROM numbers
     CROSS JOIN patterns ON patterns.position = 1 + n % :known
     CROSS JOIN places ON places.position = 1 + n * 7919 % :venues
     CROSS JOIN staff ON staff.position = 1 + n * 31 % :people`,
    {
      missing: wanted - known,
      organisation: PELLMOOR,
      known,
      venues: count('venues'),
      people: count('users'),
    },
  )
  for (const { sql } of indexes) store.execute(sql)
  // Finds the quickest way through a large table, which the database can't guess.
  store.execute(`PRAGMA analysis_limit = 0; ANALYZE ${table}`)
}
