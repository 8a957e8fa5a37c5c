import { del, keys as storedNames } from 'idb-keyval'
import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { friendlyTime } from '@/core/dates'
import { atOnce } from '@/core/device/store'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { dataBaseObj } from '@/core/tables'
import { incidentFormAddress } from '@/shared/application/navigation/modules'
import { canOpen } from '@/shared/application/navigation/router'
import { menuAdditions, type QuickAdd } from '@/shared/application/navigation/additions'
import { wholeRows } from '@/shared/device/outbox/apart'
import { formOf } from '@/shared/device/outbox/keptForms'
import { outbox } from '@/shared/device/outbox/outbox'
import { contentOf } from '@/shared/device/outbox/queue'
import { Standing } from '@/shared/device/outbox/standing'
import type { QueuedReport, ReportRow } from '@/shared/device/outbox/types'
import { claim, isClaimed, release } from '@/shared/forms/entries/claims'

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
  /** Where a refused report can be corrected, and any other gone on with. */
  form?: string
  /** What that is called. */
  way?: string
  /** Opens a refused quick add, which has no address. */
  correct?: () => void
  /** Its form is open, in this window or another: nobody may take anything away from under it. */
  isOpen?: boolean
  /** What a file holds. */
  content?: Blob
  /** What goes with it, and what stays. */
  warning: string
  /** Gives it up. */
  drop: () => Promise<void>
}

const willGo = (title: string) => `“${title}” will be deleted without being sent.`

/** Opens a quick add that was refused as its writer left it. Until 2.0 there is nothing to open. */
async function correctionOf(row: ReportRow): Promise<(() => void) | undefined> {
  const open = menuAdditions.quickAdd
  if (!open || !row.quickAdd || row.refusal === undefined) return undefined
  const [whole] = await wholeRows([row])
  if (!whole?.state) return undefined
  const { chosen } = JSON.parse(whole.state) as { chosen: QuickAdd }
  return () => open({ ...chosen, refused: Number(row.temp_id) })
}

/** Deletes what the server refused, also from the form, unless that is open or the report is on its way again. */
async function giveUp(row: ReportRow): Promise<void> {
  const id = Number(row.temp_id)
  const form = formOf(row)
  if (!(await claim(form))) return
  try {
    if ((await outbox.waiting(id))?.refusal === undefined) return
    await outbox.withdraw(id)
    await del(form, atOnce)
  } finally {
    release(form)
  }
}

/** The reports of the person who is signed in that wait on this device. */
export async function waitingReports(): Promise<WaitingItem[]> {
  const rows = await dataBaseObj.getDatafromDataBase<ReportRow>('createIncidentRequest')
  const names = new Set((await storedNames()).map(String))
  // Until 2.0 the form of a report was forgotten when somebody gave up only what they had written last.
  const hasForm = async (row: ReportRow) => names.has(formOf(row)) || !!(await wholeRows([row]))[0]?.state
  const { category = [], type = [] } = configuration.get<Classes>('reportCategories') ?? {}
  const own = rows
    .filter(({ userId }) => same(userId, keys.get('userId')))
    .map(async (row) => {
      const { json_data, temp_id, written, changes, quickAdd, gone } = row
      const { report_title, typeId, categoryID, incidentId } = json_data as Described
      const title =
        report_title ||
        type.find(({ id_it }) => same(id_it, typeId))?.name_it ||
        category.find((entry) => same(entry.pk_incident_category, categoryID))?.name ||
        'Report'
      const isThere = Number(incidentId) > 0 && !gone
      // Its writer may have gone on with a new report before they heard that it had arrived.
      const isChange = changes || (isThere && outbox.receipt(Number(temp_id))?.insertType === 'submit')
      const stays = isThere ? ` The ${isChange ? 'incident' : 'draft'} itself stays.` : ''
      const { refusal, isFiled } = new Standing(row, undefined, outbox.state.underway.includes(temp_id))
      const path = changes ? incidentFormAddress(incidentId) : `/createIncident?correct=${temp_id}`
      const way = refusal !== undefined ? 'Correct' : isFiled ? 'Change' : 'Continue'
      const opens = !quickAdd && (refusal !== undefined || !changes)
      return {
        id: temp_id,
        title,
        time: friendlyTime(written),
        refusal,
        isOpen: await isClaimed(formOf(row)),
        form: opens && (await hasForm(row)) ? path : undefined,
        // Whoever may no longer write reports can still read what they wrote.
        way: canOpen(changes ? path : '/createIncident') ? way : 'Read',
        correct: await correctionOf(row),
        warning: `${isChange ? 'Your changes to ' : ''}${willGo(title)}${stays}`,
        drop: () => giveUp(row),
      }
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
    const warning = willGo(title)
    return content ? [{ id: file.filePath, title, time, refusal: file.refusal, content, warning, drop }] : []
  })
  return (await Promise.all(files)).flat()
}
