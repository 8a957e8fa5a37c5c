import { definePart } from '../reportPart'

declare module '../reportPart' {
  interface ReportState {
    /** What the server doesn't tell this person about a submitted incident, by the names of its parts. */
    withheld: string[]
  }
  interface StoredReport {
    withheld?: string[]
  }
}

export default definePart({
  start: () => ({ withheld: [] }),
  send: () => ({}),
  restore: { withheld: (names, report) => void (report.withheld = names) },
  sentAs: { withheld: [] },
})
