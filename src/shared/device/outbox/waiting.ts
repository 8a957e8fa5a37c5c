import { same } from '@/core/compare'
import { fileTables, hasReport } from './files'
import type { Tables } from './queue'
import type { FileRow, Refusal } from './types'

/** What waits on this device of the person who is signed in, to be shown wherever they are. */
export interface Waiting {
  /** Reports that the server doesn't have as they were last written, refused ones among them. */
  reports: number
  /** Files of reports that the server has. */
  files: number
  refusals: Refusal[]
  /** Those of them that it doesn't take. */
  refusedFiles: FileRow[]
  /** These too, what has not got through again and again, and what belongs to no report. */
  heldFiles: FileRow[]
  /** Why the last sending did not get through; empty when it did. */
  failure: string
  sending: boolean
  /** How many reports have arrived without their writer knowing it. */
  delivered: number
}

export const nothingWaits = (): Waiting => ({
  reports: 0,
  files: 0,
  refusals: [],
  refusedFiles: [],
  heldFiles: [],
  failure: '',
  sending: false,
  delivered: 0,
})

/** `followed` are the ids of reports whose writers see themselves what becomes of them. */
export function waitingOf(queue: Tables, user: string, followed: Set<string>): Partial<Waiting> {
  const reports = queue.createIncidentRequest.filter((row) => same(row.userId, user))
  const all = fileTables.flatMap((table) => queue[table]).filter((file) => same(file.userId, user))
  const files = all.filter(hasReport)
  return {
    reports: reports.length,
    files: files.length,
    refusals: reports.flatMap(({ temp_id, refusal }) =>
      refusal === undefined ? [] : [{ tempId: Number(temp_id), message: refusal }],
    ),
    refusedFiles: files.filter(({ refusal }) => refusal !== undefined),
    heldFiles: all.filter(({ refusal, failures = 0 }) => refusal !== undefined || failures > 1),
    delivered: queue.reportReceipts.filter(
      ({ untold, userId, tmp_id }) => untold && same(userId, user) && !followed.has(String(tmp_id)),
    ).length,
  }
}
