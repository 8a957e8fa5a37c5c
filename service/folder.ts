import Database from 'libsql'
import { existsSync, rmSync } from 'node:fs'
import { getSystemErrorMap } from 'node:util'

const codeOf = (failure: unknown) => String((failure as { code?: string }).code)

/** Nobody can read the database any more, so nothing is lost with it. */
export const isDamaged = (failure: unknown) => /^SQLITE_(CORRUPT|NOTADB)/.test(codeOf(failure))

/** Why a file or folder can't be used, as part of a sentence. */
export function reasonOf(failure: Error & { errno?: number }): string {
  const [, reason] = getSystemErrorMap().get(failure.errno ?? 0) ?? []
  // The database only has a number for what it can't open.
  return reason ?? (/^ConnectionFailed/.test(failure.message) ? 'it cannot be opened' : failure.message)
}

/** Deletes the database and the files of a folder, but never what another service is at work on. */
export function forget(database: string, files: string): void {
  if (existsSync(database)) refuseOpen(database)
  for (const path of [database, `${database}-wal`, `${database}-shm`, files]) {
    rmSync(path, { recursive: true, force: true })
  }
}

/** SQLite leaves this mode only for whoever has the database alone, and knows of a service that crashed. */
function refuseOpen(file: string): void {
  let database: InstanceType<typeof Database> | undefined
  try {
    database = new Database(file)
    database.exec('PRAGMA journal_mode = DELETE')
  } catch (failure) {
    if (codeOf(failure).startsWith('SQLITE_BUSY')) throw new Error('another service has it open')
    // A full disk has no room for tidying up, which comes after the answer.
    if (!isDamaged(failure) && codeOf(failure) !== 'SQLITE_FULL') throw failure
  } finally {
    database?.close()
  }
}
