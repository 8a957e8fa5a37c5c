import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { FileUploadModuleId } from '@/core/requestTypes'
import type { Queue } from './queue'
import type { FileRow, NewFile } from './types'

export const fileTables = ['createReportFiles', 'createQuickReportFiles'] as const

export function rowOf(file: NewFile, userId: string): FileRow {
  const { id, reportId, moduleId, fileType = 'image', question } = file
  return {
    moduleId,
    tempId: String(id),
    incidentTempId: String(reportId),
    filePath: `report file ${reportId} ${id}`,
    fileType,
    status: '0',
    timeStamp: String(id),
    userId,
    orignalIncidentId: '-1',
    questionId: question ? `${question.id}|${question.category}` : '-1',
  }
}

/** Whether the server has the report that the file belongs to. */
export const hasReport = (file: FileRow) => file.orignalIncidentId !== '-1'

/** The kinds of files whose list comes with each writing of a report. */
const listed: string[] = [
  FileUploadModuleId.FILE_UPLOAD,
  FileUploadModuleId.DYNAMIC_QUESTION,
  FileUploadModuleId.OFFENDER,
  FileUploadModuleId.VICTIM,
  FileUploadModuleId.WITNESS,
  FileUploadModuleId.VECHILE,
]

/** Whether a report that is written with these files no longer holds one that it had. */
export function wasTakenOut({ moduleId, timeStamp }: FileRow, files: Id[]): boolean {
  return listed.includes(moduleId) && !files.some((id) => String(id) === timeStamp)
}

/** Takes files out of the queue, with their contents. */
export function dropFiles(queue: Queue, goes: (file: FileRow) => boolean): void {
  for (const table of fileTables) {
    const gone = queue[table].filter(goes)
    if (!gone.length) continue
    for (const file of gone) queue.drop(file.filePath)
    queue[table] = queue[table].filter((file) => !gone.includes(file))
  }
}

/** The files of the reports that wait, as they were last written, also those that are set aside in them. */
export const heldFiles = (queue: Queue) =>
  new Set(queue.createIncidentRequest.flatMap(({ files, aside = [] }) => [...files, ...aside]))

/** Drops the files of a report that neither the server nor what waits of it has. */
export function dropLoose(queue: Queue, report: Id): void {
  const held = heldFiles(queue)
  dropFiles(
    queue,
    (file) => same(file.incidentTempId, report) && !hasReport(file) && !held.has(file.timeStamp),
  )
}
