import type { Id } from '@/core/ids'
import type { NamesOf } from '@/core/laidOver'
import type { FieldId } from './configuration'
import type { NamedRecords } from './namedRecords'

/**
 * All that a report holds, as plain data. Each subject has a file in parts/, which adds its members here and says how
 * they are sent and how a stored incident brings them back.
 */
export interface ReportState {
  /** The server's id; -1 until it has the report. */
  incidentId: Id
  /** An incident of the server is being changed. */
  editing: boolean
  isDraft: Id
}

/** A stored incident as the server hands it out for editing; not everywhere the shape in which it takes it. */
export interface StoredReport {
  incidentId: Id
  isDraft?: Id
  /** What this person's devices have sent of it: under which ids of theirs, and when they last wrote what arrived. */
  received?: { tmp_id: Id; written: string }[]
}

/** The report in which the answer to a field counts: another one where the field's page is no part of this report. */
export type AnswersTo = (field: FieldId) => ReportState

/** Something of which a report holds several: others may have added some, or taken some out, since it was opened here. */
export interface ReportList<Entry> {
  of: (report: ReportState) => readonly Entry[]
  put: (report: ReportState, entries: Entry[]) => void
  namesOf: NamesOf<Entry>
  /** What the list belongs to, such as a venue; that of another one is another list. */
  within?: (report: ReportState) => unknown
  /** Each device numbers the entries for itself. */
  numbered?: boolean
}

export interface ReportPart {
  /** The part's members as a new report has them; also those without a value. */
  start: () => Partial<ReportState>
  /**
   * The fields that ask for the part. While all their pages are left out, it is no part of the report, whatever was
   * entered there before.
   */
  askedBy?: FieldId[]
  /** How a part that was taken back tells the server so, where its start says nothing. */
  none?: () => Partial<ReportState>
  /** What the server takes, by its names. A member without a value is not sent. */
  send: (report: ReportState, answersTo: AnswersTo) => Record<string, unknown>
  /**
   * Puts into a fresh report what a stored incident says, by the incident's names and in this order. Members that it
   * lacks are not asked. False means that the value says nothing after all.
   */
  restore?: {
    [Name in keyof StoredReport]?: (
      value: NonNullable<StoredReport[Name]>,
      report: ReportState,
      stored: StoredReport,
    ) => false | void
  }
  /**
   * What a stored incident brought goes back with every change, under the same name unless this says others. With none
   * it goes only when somebody changed it.
   */
  sentAs?: { [Name in keyof StoredReport]?: string[] }
  /** The members say something only together, as a venue and its area: an edit takes over all or none of them. */
  together?: boolean
  /** The records of a register that the part names. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each part has entries of its own
  named?: NamedRecords<any>
  /** The part's lists, whose entries are taken over one by one. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each list has entries of its own
  lists?: ReportList<any>[]
}

export const definePart = (part: ReportPart): ReportPart => part
