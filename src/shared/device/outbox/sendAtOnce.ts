import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { log } from '@/core/log'
import { dropFiles, fileTables, rowOf } from './files'
import { change, contentOf, readQueue } from './queue'
import { upload } from './sendFiles'
import { accept, post, UNCONFIRMED } from './sendReports'
import type { FileRow, NewFile, QueuedReport, Receipt, ReportRow } from './types'

/**
 * Sends a report for which the device has no room, with all its files: only this page has it, so it has arrived when
 * all of it has. Whoever tries again sends the same, which the server knows by then.
 */
export async function sendAtOnce(
  row: ReportRow,
  json_data: QueuedReport,
  files: (Id | NewFile)[],
): Promise<Receipt> {
  const { temp_id, userId } = row
  const [receipt] = await post([json_data], json_data.insertType)
  if (!same(receipt?.tmp_id, temp_id)) throw new Error(UNCONFIRMED)
  const queue = await readQueue()
  const kept = fileTables.flatMap((table) => queue[table]).filter((file) => file.incidentTempId === temp_id)
  const send = async (file: FileRow, content?: Blob) =>
    content && upload({ ...file, orignalIncidentId: String(receipt.inc_id) }, content)
  for (const file of files) {
    if (typeof file === 'object') {
      await send(rowOf(file, userId), file.content)
      continue
    }
    // What an earlier writing brought may still wait here.
    const own = kept.find(({ timeStamp }) => same(timeStamp, file))
    if (own) await send(own, await contentOf(own))
  }
  await change((queue) => {
    queue.createIncidentRequest = queue.createIncidentRequest.filter((one) => one.temp_id !== temp_id)
    dropFiles(queue, (file) => file.incidentTempId === temp_id)
    accept(queue, [row], [receipt], userId)
  }).catch((failure) => log.error(`What was sent could not be removed: ${failure}`))
  return receipt
}
