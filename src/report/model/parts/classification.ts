/*
 * Holds the category, outcome, type and further types of a report, which are sent and restored
 * under the same names.
 */
import type { Id } from '@/core/ids'
import { definePart } from '../reportPart'

declare module '../reportPart' {
  interface ReportState {
    categoryID: Id
    outcomeID: Id
    typeId: Id
    subTypes: Id[]
  }
  interface StoredReport {
    categoryID: Id
    outcomeID: Id
    typeId: Id
    subTypes?: Id[]
  }
}

export default definePart({
  together: true,
  // An id of -1 stands for no choice yet, and is sent like that if nobody chooses; further types
  // start as an empty list.
  start: () => ({ categoryID: -1, outcomeID: -1, typeId: -1, subTypes: [] }),
  send: ({ categoryID, outcomeID, typeId, subTypes }) => ({ categoryID, outcomeID, typeId, subTypes }),
  restore: {
    categoryID: (id, report) => void (report.categoryID = id),
    outcomeID: (id, report) => void (report.outcomeID = id),
    typeId: (id, report) => void (report.typeId = id),
    subTypes: (types, report) => void (report.subTypes = types),
  },
})
