import { readSheet } from '../../../src/shared/records/csvImport/sheet'
import type { Service } from '../../server'
import { SignedIn } from '../../sessions'
import type { Importer } from './column'
import { Reader } from './importCsv'
import { kinds } from './kinds'
import { portionsOf } from './portions'

interface StoredImport {
  id: number
  user: string
  kind: string
  csv: string
  filed: number
}

/** Files the records of files that have arrived, a portion at a time, and goes on with them after a restart. */
export class Filing {
  private ended = false

  constructor(private readonly app: Service) {
    app.addHook('onClose', async () => {
      this.ended = true
    })
    const waiting = app.store.all<StoredImport>('SELECT * FROM imports ORDER BY id')
    for (const one of waiting) this.begin(one)
  }

  /** Takes a file whose records can all be filed. Those of a short one are there at once. */
  take(user: SignedIn, kind: string, csv: string): void {
    const row = { user: JSON.stringify(user), kind, csv }
    const id = this.app.store.insert('imports', row)
    this.begin({ ...row, id, filed: 0 })
  }

  private begin(one: StoredImport): void {
    this.file(one).catch((failure) => console.error(`Import ${one.id} waits for the next start:`, failure))
  }

  private async file({ id, user, kind: name, csv, filed }: StoredImport): Promise<void> {
    const { store } = this.app
    const kind = kinds[name]!
    const { id: person, organisation, name: called, accessLevel, permissions } = JSON.parse(user) as SignedIn
    const importer: Importer = {
      store,
      user: new SignedIn(person, organisation, called, accessLevel, permissions),
      isTaken: true,
      changed: new Set(),
    }
    const reader = new Reader(importer, kind)
    for await (const portion of portionsOf(readSheet(csv).records.slice(filed))) {
      if (this.ended) return
      store.transaction(() => {
        for (const { row, cells } of portion) {
          try {
            kind.save(importer, reader.read(cells).record)
          } catch (failure) {
            // All could be filed when the file came; somebody has changed something since.
            console.error(`Row ${row} of import ${id} could not be filed:`, failure)
          }
        }
        store.run('UPDATE imports SET filed = filed + ? WHERE id = ?', [portion.length, id])
      })
    }
    if (!this.ended) store.run('DELETE FROM imports WHERE id = ?', [id])
  }
}
