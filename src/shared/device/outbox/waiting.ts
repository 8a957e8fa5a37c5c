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
  /** All of them, and those that belong to no report. */
  waitingFiles: FileRow[]
  /** Why the last sending did not get through; empty when it did. */
  failure: string
  sending: boolean
  /** The own ids of the reports that are being sent right now. */
  underway: string[]
  /** How many reports have arrived without their writer knowing it; none while a photo of theirs is still to come. */
  delivered: number
}

export const nothingWaits = (): Waiting => ({
  reports: 0,
  files: 0,
  refusals: [],
  refusedFiles: [],
  waitingFiles: [],
  failure: '',
  sending: false,
  underway: [],
  delivered: 0,
})

/** `followed` are the ids of reports whose writers see themselves what becomes of them. */
export function waitingOf(queue: Tables, user: string, followed: Set<string>): Partial<Waiting> {
  const reports = queue.createIncidentRequest.filter((row) => same(row.userId, user))
  const all = fileTables.flatMap((table) => queue[table]).filter((file) => same(file.userId, user))
  const files = all.filter(hasReport)
  const arrived = queue.reportReceipts.filter(
    ({ untold, userId, tmp_id }) => untold && same(userId, user) && !followed.has(String(tmp_id)),
  )
  const isWhole = !files.some(
    ({ refusal, incidentTempId }) =>
      refusal === undefined && arrived.some(({ tmp_id }) => same(tmp_id, incidentTempId)),
  )
  return {
    reports: reports.length,
    files: files.length,
    refusals: reports.flatMap(({ temp_id, refusal }) =>
      refusal === undefined ? [] : [{ tempId: Number(temp_id), message: refusal }],
    ),
    refusedFiles: files.filter(({ refusal }) => refusal !== undefined),
    waitingFiles: all.filter((file) => hasReport(file) || file.refusal !== undefined),
    delivered: isWhole ? arrived.length : 0,
  }
}
