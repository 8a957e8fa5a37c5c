/*
 * Holds the additional comment of a report, which is null from the start until there is one, and
 * is sent and restored as it is.
 */
import { fields } from '@/shared/questions/formFields'
import { definePart } from '../reportPart'

declare module '../reportPart' {
  interface ReportState {
    comment: { additionalComment: string } | null
  }
  interface StoredReport {
    comment?: { additionalComment: string } | null
  }
}

export default definePart({
  askedBy: [fields.comment],
  start: () => ({ comment: null }),
  send: ({ comment }) => ({ comment }),
  restore: { comment: (comment, report) => void (report.comment = comment) },
})
