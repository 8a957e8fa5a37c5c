import { takeAttached } from '@/shared/records/attached'
import { tell } from '@/ui/notices'
import { parts } from './model/allParts'
import { entryOf, nameIn } from './model/namedRecords'
import type { Report } from './model/report'

/**
 * Puts the records that somebody chose in their registers into a report, each once. They may have done that long ago, so
 * they are told. Whether there were any.
 */
export function bringAttached(report: Report): boolean {
  const titles = parts.flatMap(({ named }) => {
    if (!named) return []
    const chosen = takeAttached(named.module).filter(({ id }) => !entryOf(named, report, id))
    if (chosen.length) nameIn(named, report, ...chosen.map(({ record }) => record))
    return chosen.map(({ record }) => named.titleOf(record))
  })
  if (!titles.length) return false
  tell(`${titles.join(', ')} ${titles.length === 1 ? 'is' : 'are'} part of this report.`)
  return true
}
