import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

let all: string | undefined

/** A new folder that goes away when the program ends. */
export function temporaryFolder(): string {
  if (!all) {
    const folder = (all = mkdtempSync(join(tmpdir(), 'field-reports-')))
    process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
  }
  return mkdtempSync(join(all, 'folder-'))
}
