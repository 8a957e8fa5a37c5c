import { takeAttached } from '@/shared/records/attached'
import { parts } from './model/allParts'
import { entryOf, nameIn } from './model/namedRecords'
import type { Report } from './model/report'

/** Puts the records that somebody chose in their registers into a report, each once. Whether there were any. */
export function bringAttached(report: Report): boolean {
  const brought = parts.map(({ named }) => {
    const chosen = named ? takeAttached(named.module).filter(({ id }) => !entryOf(named, report, id)) : []
    if (chosen.length) nameIn(named!, report, ...chosen.map(({ record }) => record))
    return chosen.length
  })
  return brought.some(Boolean)
}
