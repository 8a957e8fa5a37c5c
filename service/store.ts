import Database from 'libsql'
import { partsOf } from './parts'
import { sentTime } from './times'

/** Times are kept and handed out by the clocks of the organisation's venues, wherever the service runs. */
process.env.TZ = 'Europe/London'

type Values = Record<string, unknown> | unknown[]

/** How many statements are kept ready. */
const MOST = 2000

/**
 * The service's database: statements with bound values, rows as plain records.
 *
 * Their `'localtime'` is that of this process: the database would ask the system, which may lack the files of time zones.
 */
export class Store {
  private readonly database: InstanceType<typeof Database>
  /** How many transactions are open, each within the one before. */
  private depth = 0
  private readonly statements = new Map<string, ReturnType<InstanceType<typeof Database>['prepare']>>()
  /** The columns of each table that hold the present unless a record says otherwise. */
  private readonly stamps = new Map<string, string[]>()

  /** What was counted since the last change. */
  private counted = { changes: '', rows: new Map<string, number>() }

  constructor(file: string) {
    this.database = new Database(file)
    this.database.exec(
      'PRAGMA journal_mode = WAL; PRAGMA busy_timeout = 5000; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON',
    )
  }

  all<Row = Record<string, unknown>>(sql: string, values: Values = []): Row[] {
    return this.prepared(sql).all(bindable(values)) as Row[]
  }

  one<Row = Record<string, unknown>>(sql: string, values: Values = []): Row | undefined {
    return this.all<Row>(sql, values)[0]
  }

  /** How many rows a query would have, from its table on. */
  count(from: string, values: Values = []): number {
    return this.one<{ rows: number }>(`SELECT count(*) AS rows FROM ${from}`, values)!.rows
  }

  /**
   * The same for a long list that is read page by page: counting takes longer than finding a page, and is done again only
   * after something changed.
   */
  countOnce(from: string, values: unknown[]): number {
    // Its own changes, and those of others who have the file open.
    const { changes } = this.one<{ changes: string }>(
      "SELECT total_changes() || ' ' || data_version AS changes FROM pragma_data_version",
    )!
    if (changes !== this.counted.changes || this.counted.rows.size >= MOST) {
      this.counted = { changes, rows: new Map() }
    }
    const { rows } = this.counted
    const key = JSON.stringify([from, values])
    // What depends on the time changes by itself.
    const count = (from.includes("'now'") ? undefined : rows.get(key)) ?? this.count(from, values)
    rows.set(key, count)
    return count
  }

  /** Changes rows; answers the id of the row inserted last and how many changed. */
  run(sql: string, values: Values = []): { id: number; changes: number } {
    const { lastInsertRowid, changes } = this.prepared(sql).run(bindable(values))
    return { id: Number(lastInsertRowid), changes }
  }

  /** Inserts a record whose fields are columns, and answers its id; records within are kept as JSON. */
  insert(table: string, record: Record<string, unknown>): number {
    const now = sentTime(new Date())
    const stamps = Object.fromEntries(this.stampsOf(table).map((column) => [column, record[column] ?? now]))
    const { names, values } = columnsOf({ ...record, ...stamps })
    const places = names.map(() => '?')
    return this.run(`INSERT INTO ${table} (${names.join()}) VALUES (${places.join()})`, values).id
  }

  /** Changes the fields of a record that are given. */
  update(table: string, id: number, record: Record<string, unknown>): void {
    const { names, values } = columnsOf(record)
    const changes = names.map((name) => `${name} = ?`)
    this.run(`UPDATE ${table} SET ${changes.join()} WHERE id = ?`, [...values, id])
  }

  /** All of the work or nothing of it, also within a larger one. */
  transaction<T>(work: () => T): T {
    const [begin, keep, undo] = this.depth
      ? ['SAVEPOINT part', 'RELEASE part', 'ROLLBACK TO part; RELEASE part']
      : // One that began by reading could never write once another service has.
        ['BEGIN IMMEDIATE', 'COMMIT', 'ROLLBACK']
    this.execute(begin)
    this.depth++
    try {
      const result = work()
      this.execute(keep)
      return result
    } catch (failure) {
      try {
        this.execute(undo)
      } catch {
        // A full disk, for one, has ended the transaction already.
      }
      throw failure
    } finally {
      this.depth--
    }
  }

  execute(sql: string): void {
    this.database.exec(sql)
  }

  /** Leaves everything in the one file, so that a copy of it is whole. */
  close(): void {
    try {
      this.execute('PRAGMA wal_checkpoint(TRUNCATE)')
    } catch (failure) {
      console.error(`The last changes stay in the log beside the database: ${(failure as Error).message}.`)
    } finally {
      this.database.close()
    }
  }

  private stampsOf(table: string): string[] {
    let stamps = this.stamps.get(table)
    if (!stamps) {
      const columns = this.all<{ name: string }>(
        `SELECT name FROM pragma_table_info(?) WHERE dflt_value LIKE '%localtime%'`,
        [table],
      )
      this.stamps.set(table, (stamps = columns.map(({ name }) => name)))
    }
    return stamps
  }

  private prepared(query: string) {
    const sql = query.replaceAll("'localtime'", `'${-new Date().getTimezoneOffset()} minutes'`)
    let statement = this.statements.get(sql)
    if (!statement) {
      // Some name a person or what somebody searches for, so there is no end of them.
      if (this.statements.size >= MOST) this.statements.clear()
      this.statements.set(sql, (statement = this.database.prepare(sql)))
    }
    return statement
  }
}

/** Flags as numbers: the driver ends the whole process where it meets one. */
function bindable(values: Values): Values {
  const number = (value: unknown) => (typeof value === 'boolean' ? Number(value) : value)
  if (Array.isArray(values)) return values.map(number)
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [name, number(value)]))
}

/** The given fields of a record, with records within as JSON. */
function columnsOf(record: Record<string, unknown>) {
  const given = Object.entries(record).filter(([, value]) => value !== undefined)
  return {
    names: given.map(([name]) => name),
    values: given.map(([, value]) => (typeof value === 'object' && value ? JSON.stringify(value) : value)),
  }
}

/** What a feature keeps: its tables, the rows it starts with, and how these grow for measurements. */
interface FeatureData {
  schema?: string
  /** Columns that tables made by earlier versions lack, with their types. */
  added?: Record<string, Record<string, string>>
  /** Features whose first data must be there before. */
  after?: string[]
  /** Set where an otherwise empty service still needs the first data: people could not sign in without. */
  always?: boolean
  /** Set where the first data adds to records of other features: in a service that people use these may be real. */
  onlyNew?: boolean
  /** Whether the first data was put in; asked where it stays for ever. */
  isInvented?(store: Store): boolean
  firstData?(store: Store): void
  /** Brings what earlier versions kept up to date, once for each data folder like first data. */
  upgrade?(store: Store): void
  grow?(store: Store, sizes: Sizes): void
}

export interface Sizes {
  venues: number
  staff: number
  incidents: number
  vehicles: number
  offenders: number
  people: number
  tasks: number
}

/** The largest organisation that the system is made for. */
export const largest: Sizes = {
  venues: 50_000,
  staff: 20_000,
  incidents: 1_000_000,
  vehicles: 1_000_000,
  offenders: 100_000,
  people: 100_000,
  tasks: 1_000_000,
}

/** Opens the database of a folder; a new one gets every feature's tables and, unless it is to be empty, first data. */
export async function openStore(file: string, { empty = false } = {}): Promise<Store> {
  const store = new Store(file)
  const features = await featureData()
  for (const { added = {} } of features)
    for (const table of Object.keys(added)) complete(store, table, added[table])
  const schemas = features.flatMap(({ schema }) => schema ?? [])
  store.transaction(() => {
    dropDefinitions(store, schemas.join('\n'))
    for (const schema of schemas) store.execute(schema)
    endReuse(store, schemas.join('\n'))
  })
  store.execute('CREATE TABLE IF NOT EXISTS first_data (feature TEXT PRIMARY KEY)')
  const isNew = !store.count('first_data')
  const isKnown = (feature: string) => !!store.one('SELECT 1 FROM first_data WHERE feature = ?', [feature])
  // A folder that began without invented records gets none later either.
  const staysEmpty = isNew
    ? empty
    : features.some(({ name, isInvented }) => isInvented && isKnown(name) && !isInvented(store))
  for (const { name, always, onlyNew, firstData, upgrade } of features) {
    const fill = firstData ?? upgrade
    if (!fill || isKnown(name)) continue
    store.transaction(() => {
      if (always || (!staysEmpty && (isNew || !onlyNew))) fill(store)
      store.insert('first_data', { feature: name })
    })
  }
  return store
}

/**
 * Schemas leave alone what is there already. So triggers go before, and with them each word index that is made or kept
 * otherwise by now: its schema fills an empty one.
 */
function dropDefinitions(store: Store, schemas: string): void {
  const known = store.all<{ type: string; name: string; sql: string }>(
    "SELECT type, name, sql FROM sqlite_schema WHERE type = 'trigger' OR sql LIKE 'CREATE VIRTUAL TABLE%'",
  )
  const changed = known.filter(
    ({ sql }) => !schemas.includes(sql.replace(/^CREATE (VIRTUAL TABLE|TRIGGER) /, '')),
  )
  for (const { type, name } of known) {
    if (type === 'trigger') store.execute(`DROP TRIGGER ${name}`)
    else if (changed.some(({ sql }) => sql.includes(name))) store.execute(`DROP TABLE ${name}`)
  }
}

/** Gives a table that is there already the columns that it lacks. */
function complete(store: Store, table: string, columns: Record<string, string>): void {
  const known = store.all<{ name: string }>('SELECT name FROM pragma_table_info(?)', [table])
  if (!known.length) return
  for (const [column, type] of Object.entries(columns)) {
    if (!known.some(({ name }) => name === column))
      store.execute(`ALTER TABLE ${table} ADD COLUMN ${column} ${type}`)
  }
}

/**
 * Tables made until 2.0 gave the number of a deleted record to the next one. Their rows stay where they are:
 * only the definition changes, and no table that others refer to is dropped.
 */
function endReuse(store: Store, schemas: string): void {
  const definition = /CREATE TABLE IF NOT EXISTS (\w+) \((?:\s|--.*)*id INTEGER PRIMARY KEY AUTOINCREMENT/g
  const numbered = [...schemas.matchAll(definition)].map(([, table]) => table)
  const earlier = store.all<{ name: string }>(
    `SELECT name FROM sqlite_schema WHERE name IN (SELECT value FROM json_each(?)) AND sql NOT LIKE '%AUTOINCREMENT%'`,
    [JSON.stringify(numbered)],
  )
  if (!earlier.length) return
  store.execute(`PRAGMA writable_schema = ON;
    UPDATE sqlite_schema SET sql = replace(sql, 'id INTEGER PRIMARY KEY', 'id INTEGER PRIMARY KEY AUTOINCREMENT')
      WHERE name IN (${earlier.map(({ name }) => `'${name}'`).join()});
    PRAGMA writable_schema = RESET`)
  // Nobody knows which numbers above the last one were given: these records are deleted already.
  for (const { name } of earlier)
    store.run(`INSERT INTO sqlite_sequence SELECT ?, ifnull(max(id), 0) + 10000 FROM ${name}`, [name])
}

/** Makes the organisation as large as the largest, to measure with. */
export async function growStore(store: Store, sizes: Sizes): Promise<void> {
  for (const { grow } of await featureData()) if (grow) store.transaction(() => grow(store, sizes))
}

/** The data files of all features and the upgrades, each behind those it builds on. */
async function featureData(): Promise<(FeatureData & { name: string })[]> {
  const [data, upgrades] = ['./data/', './upgrades/'].map((folder) =>
    partsOf<FeatureData>(new URL(folder, import.meta.url)),
  )
  const files = new Map([...(await data), ...(await upgrades)])
  const ordered: (FeatureData & { name: string })[] = []
  const place = (name: string): void => {
    const data = files.get(name)
    if (!data || ordered.some((feature) => feature.name === name)) return
    for (const earlier of data.after ?? []) place(earlier)
    ordered.push({ ...data, name })
  }
  for (const name of files.keys()) place(name)
  return ordered
}
