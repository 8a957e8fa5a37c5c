import { promisifyRequest } from 'idb-keyval'
import { same } from '@/core/compare'
import { device } from '@/core/device/store'
import type { Id } from '@/core/ids'
import { queueTables } from '@/core/tables'
import { setApart } from './apart'
import type { FileRow, KeptReceipt, ReportRow } from './types'

export interface Tables {
  createIncidentRequest: ReportRow[]
  createReportFiles: FileRow[]
  createQuickReportFiles: FileRow[]
  reportReceipts: KeptReceipt[]
}

const names = [...queueTables, 'reportReceipts'] as const

/** The tables of a transaction. Replacing a list changes its table; the rows themselves are left as they are. */
export interface Queue extends Tables {
  /** Keeps or drops the content of a file, or whatever else belongs to a row, together with the change of that. */
  keep(path: string, content: unknown): void
  drop(path: string): void
}

/** Changes what waits: all of it or, when the page closes or the device is full, nothing. */
export function change<T>(work: (queue: Queue) => T): Promise<T> {
  return device('readwrite', async (store) => {
    const before = await readTables(store)
    const queue: Queue = {
      ...before,
      keep: (path, content) => void store.put(content, path),
      drop: (path) => void store.delete(path),
    }
    try {
      const result = work(queue)
      if (queue.createIncidentRequest !== before.createIncidentRequest) setApart(queue, before)
      for (const name of names) if (queue[name] !== before[name]) store.put({ items: queue[name] }, name)
      const written = promisifyRequest(store.transaction)
      store.transaction.commit()
      return written.then(() => result)
    } catch (failure) {
      store.transaction.abort()
      throw failure
    }
  })
}

export function dropRow(queue: Queue, report: Id): void {
  queue.createIncidentRequest = queue.createIncidentRequest.filter(({ temp_id }) => !same(temp_id, report))
}

/**
 * Lets a report go out as a new one next time: the draft that it was is gone. The server may have had its last writing,
 * and takes only later ones.
 */
export function beginAnew(queue: Queue, report: Id): void {
  const isOwn = ({ tmp_id }: KeptReceipt) => same(tmp_id, report)
  const waiting = queue.createIncidentRequest.find(({ temp_id }) => same(temp_id, report))
  const last = waiting?.json_data ?? queue.reportReceipts.find(isOwn)
  dropRow(queue, report)
  if (!last) return
  const { timeOfIncidentCreatae, form_key } = last
  const gone = { inc_id: -1, tmp_id: report, timeOfIncidentCreatae, form_key }
  queue.reportReceipts = [gone, ...queue.reportReceipts.filter((receipt) => !isOwn(receipt))]
}

export function readQueue(): Promise<Tables> {
  return device('readonly', readTables)
}

/** Nothing when the file has been sent or taken out meanwhile. */
export function contentOf(file: FileRow): Promise<Blob | undefined> {
  return device('readonly', (store) => promisifyRequest(store.get(file.filePath)))
}

async function readTables(store: IDBObjectStore): Promise<Tables> {
  const tables = await Promise.all(
    names.map((name) => promisifyRequest(store.get(name) as IDBRequest<{ items: unknown[] } | undefined>)),
  )
  return Object.fromEntries(
    names.map((name, index) => [name, tables[index]?.items ?? []]),
  ) as unknown as Tables
}
