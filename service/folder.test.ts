/*
 * Checks on real files in temporary folders when a service's data may be deleted: not while
 * another connection has the database open, but certainly when it is unreadable. A full disk must
 * not pass for damage.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../tools/temporary'
import { forget, isDamaged } from './folder'
import { Store } from './store'

const newFolder = () => {
  const folder = temporaryFolder()
  const [database, files] = [join(folder, 'service.db'), join(folder, 'files')]
  mkdirSync(files)
  // Looks at the disk anew with each call, so it can be asked before and after deleting.
  return { database, files, isThere: () => [database, files].map(existsSync) }
}

test('what a service has open is not deleted, what nobody can read is', () => {
  const open = newFolder()
  const store = new Store(open.database)
  store.execute('CREATE TABLE texts (text TEXT)')
  expect(() => forget(open.database, open.files)).toThrow('another service has it open')
  expect(open.isThere()).toEqual([true, true])
  store.close()
  forget(open.database, open.files)
  expect(open.isThere()).toEqual([false, false])

  const damaged = newFolder()
  // Text without SQLite's file header, which it reports as not being a database.
  writeFileSync(damaged.database, 'no database '.repeat(100))
  forget(damaged.database, damaged.files)
  expect(damaged.isThere()).toEqual([false, false])
})

test('a full disk is told as such, and is no reason to delete anything', () => {
  const store = new Store(newFolder().database)
  // Three pages hold far less than the 100,000 characters written below, so the write fails as on
  // a full disk.
  store.execute('CREATE TABLE texts (text TEXT); PRAGMA max_page_count = 3')
  const write = () => store.transaction(() => store.insert('texts', { text: 'x'.repeat(100_000) }))
  expect(write).toThrow('database or disk is full')
  expect(isDamaged({ code: 'SQLITE_FULL' })).toBe(false)
})
