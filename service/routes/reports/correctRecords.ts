import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { entriesOf, kinds, mayChange, placed, recordOf, seenRecords } from './named'
import type { SentReport } from './record'

const text = (value: unknown) => JSON.stringify(value)

/**
 * Whoever hasn't heard that their report arrived corrects there whom they wrote down in it. These are in the registers by
 * now, where everybody reads of them.
 */
export function correctRecords(store: Store, user: SignedIn, report: SentReport, before: SentReport): void {
  for (const kind of kinds) {
    const made = entriesOf(kind, before).filter((entry) => entry.key != null)
    for (const id of seenRecords(store, user, kind, made).keys()) {
      const [was, now] = [made, entriesOf(kind, report)].map((all) =>
        all.find((entry) => recordOf(kind, entry) === id),
      )
      const changed = Object.entries(now ?? {}).filter(([name, value]) => text(value) !== text(was![name]))
      if (!changed.length || !mayChange(store, user, kind, id)) continue
      const changes = Object.fromEntries(changed)
      const isMoved = (changes.venues_usr ?? changes.venues_usr2) !== undefined
      kind.correct(store, user, id, isMoved ? placed(store, user, changes, report) : changes)
    }
  }
}
