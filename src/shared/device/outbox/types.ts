import type { Id } from '@/core/ids'
import type { Standing } from './standing'

/** What somebody did with a report: kept it as a draft, or filed it. */
export type InsertType = 'save' | 'submit'

/** What every report that is sent carries, whatever else it holds. */
export interface QueuedReport {
  /** The report's own id on this device. The server files repeated sends of one id as one incident. */
  incidentTempId: number
  /** The server's id once it is known here, else -1. */
  incidentId: Id
  insertType: InsertType
  /**
   * When it was written, "2027-01-31 09:05:00" by the device's clock. The server tells by it what it had already, so
   * the outbox sees to it that each writing of a report is at least a second later than the one before.
   */
  timeOfIncidentCreatae?: string
  /** Where the writer was in the form, for a draft. */
  left_at?: unknown
  /** What was changed here is laid over what the server had a moment ago. This device itself still has these members. */
  laid_over?: object
  /** Random, since two devices of one account may begin a report in the same millisecond. */
  form_key?: string
}

/** How the last sending of something ended that still waits. */
export interface Held {
  /** Why the server refused it, in the server's words. It stays until it is corrected or given up. */
  refusal?: string
  /** It was refused because this person may not do it. */
  forbidden?: boolean
  /** When it last didn't get through although the server could be reached, in milliseconds. It goes again by itself. */
  failed?: number
  /** How often in a row it didn't. */
  failures?: number
}

/** A row of the table "createIncidentRequest": one for each report, however often it is written. */
export interface ReportRow extends Held {
  json_data: QueuedReport
  temp_id: string
  /** As first written; what counts is the one inside the report. */
  insertType: InsertType
  /** Whose report it is. It goes out in this user's session only. */
  userId: string
  /** Names this writing of the report, so that a receipt for an earlier one doesn't remove it. */
  written: number
  /** The files that this writing of the report holds. */
  files: string[]
  /** Those that it set aside. Until 2.0 none were kept. */
  aside?: string[]
  /** It changes an incident that was opened for that. */
  changes?: boolean
  /** Under which name the device keeps the larger part of the report; see apart.ts. */
  rest?: string
  /**
   * What its form held, as JSON: to lay the changes over what the incident is by the time they go, to correct it, or to
   * go back to it. Until 2.0 it was missing where a new report was first written.
   */
  state?: string
  /** When the last earlier writing was written that the server is known to have. */
  arrived?: string
  /** A quick add, which no form opens again. */
  quickAdd?: boolean
  /** The server refused it because the incident no longer exists. */
  gone?: boolean
}

/** A row of the tables "createReportFiles" and "createQuickReportFiles"; the server's fields are texts. */
export interface FileRow extends Held {
  /** One of `FileUploadModuleId`. */
  moduleId: string
  tempId: string
  incidentTempId: string
  /** Under which name the device keeps the content. */
  filePath: string
  fileType: string
  status: string
  /** The file's id again: the server and the report know the file by it. */
  timeStamp: string
  userId: string
  /** The server's id of the report, "-1" until it is known. */
  orignalIncidentId: string
  /** "-1", or for the file of a question its id, a "|" and the report's category. */
  questionId: string
}

export interface NewFile {
  id: Id
  reportId: number
  moduleId: string
  content: Blob
  /** "image" unless said otherwise, for documents too. */
  fileType?: 'image' | 'video' | 'file'
  question?: { id: number; category: Id }
}

/** The server's answer for one report that it took. */
export interface Receipt {
  inc_id: number
  tmp_id: Id
  /** What people call the report. */
  reference_no?: string
  lat?: number | string | null
  long?: number | string | null
  priority_id?: Id | null
  severity_id?: Id | null
}

/** What the server answered lately, for the pages that have these reports open. */
export interface KeptReceipt extends Receipt {
  /** Whose report it is. */
  userId?: string
  /** Which writing of the report arrived, as its row named it. */
  written?: number
  timeOfIncidentCreatae?: string
  form_key?: string
  insertType?: InsertType
  /** Nobody has told its writer yet. */
  untold?: boolean
}

export interface Refusal {
  tempId: number
  message: string
}

/** Why the queue is sent: the names of the request, and what is shown afterwards, depend on it. */
export type SendReason = InsertType | 'resend'

export interface Sent {
  receipts: Receipt[]
  /** Reports that the server refused one by one; they stay in the queue. */
  refusals: Refusal[]
  /** What went wrong with the server or the way there, fit to be shown. What did not get through stays in the queue. */
  failure?: string
  /** Ends when the files of these reports have been tried, or newer ones are; a file that fails stays for the next time. */
  uploads: Promise<void>
  /** The server is slow to answer: how the sending ended, once it has. */
  later?: Promise<Sent>
}

/** Everything that waits to reach the server. It outlives the page, the session and a new build. */
export interface Outbox {
  /** Keeps a picked file with its content, until its report has been accepted and the file sent. */
  addFile(file: NewFile): Promise<void>
  removeFile(id: Id): Promise<void>
  /**
   * Writes a report, in place of an earlier writing of it, and answers the time by which the server will name it.
   * `files` are all that it holds, new ones with their contents: attachments, files of its questions, photos of those
   * whom it names. Others were taken out of the report and leave the queue, but for those that are set aside: these stay
   * on the device and aren't sent.
   */
  enqueue(
    report: QueuedReport,
    files: (Id | NewFile)[],
    kind?: Pick<ReportRow, 'changes' | 'state' | 'quickAdd'>,
    aside?: Id[],
  ): Promise<string>
  /**
   * Sends what waits, one sending at a time; a row that was written meanwhile stays. To resend means all of it, also
   * what was refused or is to rest a while. Never rejects, and holds nobody up for long.
   */
  flush(reason: SendReason): Promise<Sent>
  /** The row of a report that has not reached the server yet, as last written. */
  waiting(tempId: number): Promise<ReportRow | undefined>
  /** What the server last answered for a report, whichever sending carried it. */
  receipt(tempId: number): Receipt | undefined
  /** Reads anew what waits and what has arrived, also by other pages. */
  refresh(): Promise<void>
  /** How far a report has got, as this page knows it; `known` is as what the server had it when it was opened here. */
  standing(tempId: number, known?: InsertType): Standing
  /** Drops the files that were added to a report since it was last written, or ever if it never was. */
  discard(tempId: number): Promise<void>
  /** Drops a report that didn't get through and is not to go by itself, with its files. */
  withdraw(tempId: number): Promise<void>
}
