import { del, delMany, get, setMany, update } from 'idb-keyval'
import { same } from './compare'
import { atOnce } from './device/store'
import { log } from './log'

interface Table<Row> {
  items: Row[]
}

/** What waits to be sent, evidence included. Nothing but the server's receipt may remove rows from these. */
export const queueTables = ['createIncidentRequest', 'createReportFiles', 'createQuickReportFiles'] as const

/** Tables that only copy what the server has. */
export const cacheTables = [
  'AllFieldLabels',
  'ListIncidentReportFieldLabels',
  'ListPoliceandAuthority',
  'advanceFilter',
  'appMenuConfig',
  'dynamicQuestion',
  'keyholders',
  'countryStateVenuZoneCity',
  'incidentConfig',
  'linkedStaffList',
  'listSwasArea',
  'listVenues',
  'ownVenues',
  'reportCategories',
  'civilRecoveryConfig',
  'userInfo',
  'victimWitnessCatagory',
  'DropdownLists',
  'sosSettings',
  'incidentColumnInfo',
  'elasticSearchConfig',
  'elasticSearchTaskConfig',
  'locationComments',
  'quickADD',
  'agGridConfig',
  'QuickAddSet',
  'FeatureFlag',
  'markers',
  'INCIDENT_FILTERS',
  'documentCategories',
  'faqCategories',
  'linkCategories',
  'newsCategories',
  'videoCategories',
  'staffCategorys',
  'staffAccessLevel',
  'venueSectors',
  'venueCategories',
] as const

export type CacheTable = (typeof cacheTables)[number]
export type TableName = CacheTable | (typeof queueTables)[number]

/**
 * Named tables on the device, shared by all pages. A configuration table holds one row, the server's document; the
 * question table holds the questions; a queue holds a row for each thing that waits. Each change reads and writes
 * its table in one transaction, so changes made at the same moment never lose each other's rows.
 */
export class LocalDataBase {
  async getDatafromDataBase<Row>(table: TableName): Promise<Row[]> {
    return (await get<Table<Row>>(table))?.items ?? []
  }

  async firstRow<Row>(table: TableName): Promise<Row | undefined> {
    return (await this.getDatafromDataBase<Row>(table))[0]
  }

  async countNoOfRow(table: TableName): Promise<number> {
    return (await this.getDatafromDataBase(table)).length
  }

  /** Whether a row's key has the value; without a key, whether there is any row. */
  async checkRecordIsExist(table: TableName, key?: string, value?: unknown): Promise<boolean> {
    return (await this.getDatafromDataBase(table)).some(key ? matches(key, value) : () => true)
  }

  insertData<Row>(table: TableName, row: Row): Promise<void> {
    return this.change<Row>(table, (rows) => [...rows, row])
  }

  /** Sets fields in every row whose key has the value; tells whether there was one. */
  async update(table: TableName, fields: object, key: string, value: unknown): Promise<boolean> {
    let found = false
    await this.change<object>(table, (rows) =>
      rows.map((row) => {
        if (!matches(key, value)(row)) return row
        found = true
        return { ...row, ...fields }
      }),
    )
    return found
  }

  async deleteRows(table: TableName, key: string, value: unknown): Promise<boolean> {
    let found = false
    await this.change(table, (rows) => {
      const kept = rows.filter((row) => !matches(key, value)(row))
      found = kept.length < rows.length
      return kept
    })
    return found
  }

  /** Replaces the server's documents: a table holds its document as the one row, questions are rows of their own. */
  replaceDocuments(documents: Partial<Record<CacheTable, unknown>>): Promise<void> {
    const rows = Object.entries(documents).map(([table, document]) => [
      table,
      table === 'dynamicQuestion' ? document : [document],
    ])
    return this.replaceTables(Object.fromEntries(rows))
  }

  /** Replaces whole tables at once: after a crash or a closed page either all or none of them are new. */
  replaceTables(rows: Partial<Record<TableName, unknown[]>>): Promise<void> {
    return setMany(
      Object.entries(rows).map(([table, items]) => [table, { items }]),
      atOnce,
    )
  }

  deleteTableData(table: TableName): Promise<void> {
    return del(table, atOnce)
  }

  /** Empties every copy of server data. What waits to be sent stays. */
  clearAllTableData(): Promise<void> {
    return delMany([...cacheTables], atOnce)
  }

  private async change<Row>(table: TableName, next: (rows: Row[]) => Row[]): Promise<void> {
    try {
      await update<Table<Row>>(table, (old) => ({ items: next(old?.items ?? []) }))
    } catch (failure) {
      log.error(`Table ${table} could not be written: ${failure}`)
      throw failure
    }
  }
}

function matches(key: string, value: unknown) {
  return (row: unknown) => same((row as Record<string, unknown>)[key], value)
}

export const dataBaseObj = new LocalDataBase()
