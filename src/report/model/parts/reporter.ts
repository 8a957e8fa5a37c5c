import type { Id } from '@/core/ids'
import { definePart } from '../reportPart'

declare module '../reportPart' {
  interface ReportState {
    userID: Id
    /** Who reported a stored incident. */
    reportedBy: string
    report_title?: string
  }
  interface StoredReport {
    userID?: Id
    reported_by?: string
    report_title?: string
  }
}

export default definePart({
  start: () => ({ userID: 0, reportedBy: '', report_title: undefined }),
  send: ({ userID, report_title }) => ({ userID, report_title }),
  restore: {
    userID: (id, report) => void (report.userID = id),
    reported_by: (name, report) => void (report.reportedBy = name),
    report_title: (title, report) => void (report.report_title = String(title)),
  },
  sentAs: { reported_by: [] },
})
