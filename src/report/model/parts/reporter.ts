/*
 * Holds the user's id and the name of whoever reported a stored incident; the id is restored and
 * sent, while the name is only read in and has no counterpart in what this part sends.
 */
import type { Id } from '@/core/ids'
import { definePart } from '../reportPart'

declare module '../reportPart' {
  interface ReportState {
    userID: Id
    /** Who reported a stored incident. */
    reportedBy: string
  }
  interface StoredReport {
    userID?: Id
    reported_by?: string
  }
}

export default definePart({
  start: () => ({ userID: 0, reportedBy: '' }),
  send: ({ userID }) => ({ userID }),
  restore: {
    userID: (id, report) => void (report.userID = id),
    reported_by: (name, report) => void (report.reportedBy = name),
  },
  sentAs: { reported_by: [] },
})
