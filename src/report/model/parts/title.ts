/*
 * Carries the report's title from the stored report into the state and out again; a restored title
 * becomes text, so 12 turns into "12".
 */
import { fields } from '@/shared/questions/formFields'
import { definePart } from '../reportPart'

declare module '../reportPart' {
  interface ReportState {
    report_title?: string
  }
  interface StoredReport {
    report_title?: string
  }
}

export default definePart({
  askedBy: [fields.title],
  start: () => ({ report_title: undefined }),
  send: ({ report_title }) => ({ report_title }),
  restore: { report_title: (title, report) => void (report.report_title = String(title)) },
})
