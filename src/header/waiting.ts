import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { friendlyTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { dataBaseObj } from '@/core/tables'
import { fileTables } from '@/shared/outbox/files'
import { contentOf, readQueue } from '@/shared/outbox/queue'
import type { QueuedReport, ReportRow } from '@/shared/outbox/types'

/** What kinds of incident are called. */
interface Classes {
  category?: { pk_incident_category: Id; name: string }[]
  type?: { id_it: Id; name_it: string }[]
}

/** What a report says of itself. */
interface Described extends QueuedReport {
  report_title?: string
  categoryID?: Id
  typeId?: Id
}

/** A report that the server doesn't have yet, as its writer knows it. */
export interface WaitingReport {
  id: string
  title: string
  /** When it was last written. */
  time: string
  /** Why the server didn't take it. */
  refusal?: string
  /** Where it can be corrected. */
  form: string
}

/** The reports of the person who is signed in that wait on this device. */
export async function waitingReports(): Promise<WaitingReport[]> {
  const rows = await dataBaseObj.getDatafromDataBase<ReportRow>('createIncidentRequest')
  const { category = [], type = [] } = configuration.get<Classes>('reportCategories') ?? {}
  return rows
    .filter(({ userId }) => same(userId, keys.get('userId')))
    .map(({ json_data, temp_id, written, refusal, changes }) => {
      const { report_title, typeId, categoryID, incidentId } = json_data as Described
      const title =
        report_title ||
        type.find(({ id_it }) => same(id_it, typeId))?.name_it ||
        category.find((entry) => same(entry.pk_incident_category, categoryID))?.name ||
        'Report'
      const form = changes
        ? `/incident/${encodeURIComponent(incidentId)}/edit`
        : `/createIncident?correct=${temp_id}`
      return { id: temp_id, title, time: friendlyTime(written), refusal, form }
    })
}

/** A file that the server doesn't take, although it has the report. */
export interface RefusedFile {
  path: string
  title: string
  reason: string
  content: Blob
}

export async function refusedFiles(): Promise<RefusedFile[]> {
  const queue = await readQueue()
  const rows = fileTables
    .flatMap((table) => queue[table])
    .filter(({ userId, refusal }) => refusal !== undefined && same(userId, keys.get('userId')))
  const files = rows.map(async (row) => {
    const content = await contentOf(row)
    const title = content instanceof File ? content.name : 'File'
    return content ? [{ path: row.filePath, title, reason: row.refusal!, content }] : []
  })
  return (await Promise.all(files)).flat()
}
