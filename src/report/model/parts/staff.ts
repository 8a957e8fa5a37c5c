import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { fields } from '../../rules/fields'
import { definePart } from '../reportPart'

export interface StaffChoice {
  caption: string
  /** The person's id. */
  value: Id
}

export interface LinkedStaff {
  isSet: boolean
  /** Without any an empty record. */
  linkedStaff: StaffChoice[] | Record<string, never>
}

declare module '../reportPart' {
  interface ReportState {
    linkedStaff?: LinkedStaff
  }
  interface StoredReport {
    linkedStaff?: LinkedStaff
  }
}

export default definePart({
  lists: [
    {
      of: ({ linkedStaff }) => listOf(linkedStaff?.linkedStaff),
      put: (report, linkedStaff) => void (report.linkedStaff = { isSet: true, linkedStaff }),
      namesOf: ({ value }) => [value],
    },
  ],
  askedBy: [fields.linkedStaff],
  start: () => ({ linkedStaff: undefined }),
  none: () => ({ linkedStaff: { isSet: false, linkedStaff: {} } }),
  send: ({ linkedStaff }) => ({ linkedStaff }),
  restore: { linkedStaff: (part, report) => void (report.linkedStaff = part) },
})
