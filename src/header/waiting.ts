import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { friendlyTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { dataBaseObj } from '@/core/tables'
import { incidentFormAddress } from '@/shared/application/navigation/modules'
import { canOpen } from '@/shared/application/navigation/router'
import { menuAdditions, type QuickAdd } from '@/shared/application/navigation/additions'
import { wholeRows } from '@/shared/device/outbox/apart'
import { outbox } from '@/shared/device/outbox/outbox'
import { contentOf } from '@/shared/device/outbox/queue'
import type { QueuedReport, ReportRow } from '@/shared/device/outbox/types'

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

/** A report or a file that the server doesn't have, as its owner knows it. */
export interface WaitingItem {
  id: string
  title: string
  /** When a report was last written, or a file added. */
  time?: string
  /** Why the server didn't take it. */
  refusal?: string
  /** Where a refused report can be corrected, and a draft gone on with. */
  form?: string
  /** Opens a refused quick add, which has no address. */
  correct?: () => void
  /** What a file holds. */
  content?: Blob
  /** Gives it up. */
  drop: () => Promise<void>
}

/** Opens a quick add that was refused as its writer left it. Earlier builds kept nothing to open. */
async function correctionOf(row: ReportRow): Promise<(() => void) | undefined> {
  const open = menuAdditions.quickAdd
  if (!open || !row.quickAdd || row.refusal === undefined) return undefined
  const [whole] = await wholeRows([row])
  if (!whole?.state) return undefined
  const { chosen } = JSON.parse(whole.state) as { chosen: QuickAdd }
  return () => open({ ...chosen, refused: Number(row.temp_id) })
}

/** The reports of the person who is signed in that wait on this device. */
export async function waitingReports(): Promise<WaitingItem[]> {
  const rows = await dataBaseObj.getDatafromDataBase<ReportRow>('createIncidentRequest')
  const { category = [], type = [] } = configuration.get<Classes>('reportCategories') ?? {}
  const own = rows
    .filter(({ userId }) => same(userId, keys.get('userId')))
    .map(async (row) => {
      const { json_data, temp_id, written, refusal, changes, quickAdd } = row
      const { report_title, typeId, categoryID, incidentId, insertType } = json_data as Described
      const title =
        report_title ||
        type.find(({ id_it }) => same(id_it, typeId))?.name_it ||
        category.find((entry) => same(entry.pk_incident_category, categoryID))?.name ||
        'Report'
      const path = changes ? incidentFormAddress(incidentId) : `/createIncident?correct=${temp_id}`
      const isOpen = !quickAdd && (refusal !== undefined || (insertType === 'save' && !changes))
      // Whoever may no longer write reports can't correct them either.
      const form = isOpen && canOpen(path) ? path : undefined
      const drop = () => outbox.withdraw(Number(temp_id))
      const correct = await correctionOf(row)
      return { id: temp_id, title, time: friendlyTime(written), refusal, form, correct, drop }
    })
  return Promise.all(own)
}

/** The files that the server doesn't have yet, although it has their reports. */
export async function waitingFiles(): Promise<WaitingItem[]> {
  const files = outbox.state.waitingFiles.map(async (file) => {
    const content = await contentOf(file)
    const title = content instanceof File ? content.name : 'File'
    const drop = () => outbox.deleteFile(file.filePath)
    const time = friendlyTime(Number(file.timeStamp))
    return content ? [{ id: file.filePath, title, time, refusal: file.refusal, content, drop }] : []
  })
  return (await Promise.all(files)).flat()
}
