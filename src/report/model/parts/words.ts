import { definePart } from '../reportPart'

export interface Signature {
  /** The drawing as a data address. */
  image?: string
  date?: string
}

declare module '../reportPart' {
  interface ReportState {
    comment: { additionalComment: string } | null
    signature: Signature
  }
  interface StoredReport {
    comment?: { additionalComment: string } | null
    signature?: Signature
  }
}

export default definePart({
  start: () => ({ comment: null, signature: {} }),
  send: ({ comment, signature }, withheld) => ({
    comment,
    signature: withheld.signature ? {} : signature,
  }),
  restore: {
    comment: (comment, report) => void (report.comment = comment),
    signature: (signature, report) => void (report.signature = signature),
  },
  // Another type may no longer ask for one, which takes nobody's signature away.
  sentAs: { signature: [] },
})
