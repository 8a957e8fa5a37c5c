/*
 * Gives files their contents in two passes: first from the queue rows on the device that match by
 * temporary id and file id, then, for what is still missing, from the downloaded incident. Items
 * are changed in place, so the form that holds them sees the result. Without an incident number
 * there is nothing to download, and each missing file is announced as lost.
 */
import { listOf, same } from '@/core/compare'
import { network } from '@/core/network'
import { mediaItem, type MediaItem } from '@/shared/media/items'
import { contentOf, readQueue } from '@/shared/device/outbox/queue'
import { tell } from '@/ui/notices'
import { filesIn } from './model/filesIn'
import type { FormState } from './model/reportForm'
import type { StoredReport } from './model/reportPart'
import { downloadReport } from './storedReport'

/** Gives the report's files their contents again: from the device, or from the server that has them already. */
export async function bringFiles({ report, answers, halfDone }: FormState): Promise<void> {
  const items = filesIn([report, answers, halfDone])
  if (!items.length) return
  const { incidentTempId, incidentId } = report
  const { createReportFiles, reportReceipts } = await readQueue()
  const rows = createReportFiles.filter((file) => same(file.incidentTempId, incidentTempId))
  const receipt = reportReceipts.find((one) => same(one.tmp_id, incidentTempId))
  const missing: MediaItem[] = []
  for (const item of items) {
    const row = rows.find((file) => same(file.timeStamp, item.id))
    const content = row && (await contentOf(row))
    if (!content) {
      if (!item.src && !item.dSrc) missing.push(item)
      continue
    }
    const { src, dSrc } = await mediaItem(new File([content], item.title, { type: content.type }))
    Object.assign(item, { src, dSrc })
  }
  // The receipt's number goes before the report's own. Number gives NaN for undefined, and the
  // negated comparison below catches that as well as 0.
  const incident = Number(receipt?.inc_id ?? incidentId)
  if (!(incident > 0)) {
    // The page was closed before the device had written it down.
    for (const { title } of missing) tell(`${title} was lost. Please remove it and add it again.`, 'failure')
    return
  }
  if (!missing.length || !network.online) return
  const { attachment = [], dynamicQues = [] } = await downloadReport(incident).catch(
    () => ({}) as StoredReport,
  )
  const answered = dynamicQues.flatMap(({ answer }) => listOf(answer)).flatMap(({ files }) => listOf(files))
  for (const item of missing) {
    const own = attachment.find((file) => same(file.tempId, item.id))
    const file = answered.find((one) => same(one.tempId, item.id))
    // Later arguments win: a file found in an answer replaces the attachment's sources, and the
    // form's title is put back last.
    Object.assign(item, own, file && { src: file.url, dSrc: file.icon }, { title: item.title })
  }
}
