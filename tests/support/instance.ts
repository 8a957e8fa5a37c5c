import { copyFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { servePages } from '../../service/pages'
import { createServer } from '../../service/server'
import { growStore, largest, openStore, Store } from '../../service/store'
import { temporaryFolder } from '../../tools/temporary'

/** A running service. */
export interface Instance {
  url: string
  /** File of its database. */
  database: string
  close(): void
}

/** Makes a database for instances to start with, on request one of the largest organisation; returns its file. */
export async function makeFirstData(large = false): Promise<string> {
  const file = join(temporaryFolder(), 'service.db')
  const store = await openStore(file)
  if (large) await growStore(store, largest)
  // One file that can be copied, without a log beside it.
  store.execute('PRAGMA journal_mode = DELETE')
  store.close()
  return file
}

/** Starts the service on a free port with a copy of the data; with a folder of built pages it serves these too. */
export async function openInstance(firstData: string, pages?: string): Promise<Instance> {
  const folder = temporaryFolder()
  const database = join(folder, 'service.db')
  copyFileSync(firstData, database)
  const store = new Store(database)
  const app = await createServer(store, folder)
  if (pages) servePages(app, pages)
  return {
    url: await app.listen({ port: 0, host: '127.0.0.1' }),
    database,
    async close() {
      await app.close()
      store.close()
      rmSync(folder, { recursive: true, force: true })
    },
  }
}
