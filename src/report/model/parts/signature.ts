import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import { definePart } from '../reportPart'

export interface Signature {
  /** The drawing as a data address. */
  image?: string
  date?: string
  /** Whose it is, of one that is stored. */
  name?: string
  /** The last change of the stored incident that whoever signs has before them. */
  seen?: Id
}

declare module '../reportPart' {
  interface ReportState {
    signature: Signature
  }
  interface StoredReport {
    signature?: Signature
  }
}

export default definePart({
  askedBy: [fields.signature],
  start: () => ({ signature: {} }),
  send: ({ signature }) => ({ signature }),
  restore: { signature: (signature, report) => void (report.signature = signature) },
  // It is large, and stays as it is until somebody signs anew.
  sentAs: { signature: [] },
})
