import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { withoutFillers } from './parts/people'
import type { Report } from './report'
import type { ReportState } from './reportPart'

/**
 * Records of a register that a report names. The report alone holds them: whoever shows, adds or takes out one does it
 * there, by its id.
 */
export interface NamedRecords<Entry extends object = object> {
  /** The number of their module. */
  module: Id
  /** The member with the server's id. */
  idName: string
  /** What names an entry: that id, or its own while the server has no record of it. */
  idOf: (entry: Entry) => Id | undefined
  /** Written down in the report; it becomes a record when that is submitted. */
  isNew: (entry: Entry) => boolean
  withNewId: (entry: Entry, report: Report) => Entry
  /** What people call it. */
  titleOf: (entry: Entry) => string
  of: (report: ReportState) => readonly Entry[]
  /** Puts these into the report, which then says that somebody or something was involved. */
  put: (report: ReportState, entries: Entry[]) => void
}

export const entryOf = <Entry extends object>(
  { of, idOf }: NamedRecords<Entry>,
  report: ReportState,
  id: Id | undefined,
) => of(report).find((entry) => same(idOf(entry), id))

/** Adds records. Of one that is there already what is known is renewed; what the report says about it stays. */
export function nameIn<Entry extends object>(
  named: NamedRecords<Entry>,
  report: ReportState,
  ...records: Entry[]
): void {
  const entries = [...named.of(report)]
  for (const record of records.map(withoutFillers)) {
    const place = entries.findIndex((entry) => same(named.idOf(entry), named.idOf(record)))
    if (place < 0) entries.push(record)
    else entries[place] = { ...entries[place], ...record }
  }
  named.put(report, entries)
}

export function takeOut<Entry extends object>(
  named: NamedRecords<Entry>,
  report: ReportState,
  id: Id | undefined,
): void {
  const entries = named.of(report).filter((entry) => !same(named.idOf(entry), id))
  named.put(report, entries)
}
