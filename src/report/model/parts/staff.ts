import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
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
  /** Somebody said that there were none. Until 2.0 the same was sent where nobody had answered. */
  isDenied?: true
}

/** Goes by for a no where nobody was asked, or nobody answered. */
export const nobodySaid = (): LinkedStaff => ({ isSet: false, linkedStaff: {} })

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
  none: () => ({ linkedStaff: nobodySaid() }),
  send: ({ linkedStaff }) => ({ linkedStaff }),
  restore: { linkedStaff: (part, report) => void (report.linkedStaff = part) },
})
