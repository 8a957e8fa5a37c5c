import { same } from '@/core/compare'
import { network } from '@/core/network'
import { mediaItem, type MediaItem } from '@/shared/media/items'
import { contentOf, readQueue } from '@/shared/outbox/queue'
import type { StoredReport } from './model/edit'
import type { FormState } from './model/reportForm'
import { downloadReport } from './storedReport'

/** Gives the report's files their contents again: from the device, or from the server that has them already. */
export async function bringFiles(state: FormState): Promise<void> {
  const items = [...mediaItems(state)]
  if (!items.length) return
  const { createReportFiles } = await readQueue()
  const rows = createReportFiles.filter((file) => same(file.incidentTempId, state.report.tempId))
  const sent: MediaItem[] = []
  for (const item of items) {
    const row = rows.find((file) => same(file.timeStamp, item.id))
    if (!row) {
      if (!item.src && !item.dSrc) sent.push(item)
      continue
    }
    const content = await contentOf(row)
    const { src, dSrc } = await mediaItem(new File([content], item.title, { type: content.type }))
    Object.assign(item, { src, dSrc })
  }
  const incident = Number(state.report.incidentId)
  if (!sent.length || !(incident > 0) || !network.online) return
  const { attachment = [], dynamicQues = [] } = await downloadReport(incident).catch(
    () => ({}) as StoredReport,
  )
  const answered = dynamicQues.flatMap((group) => group.answer).flatMap(({ files = [] }) => files)
  for (const item of sent) {
    const own = attachment.find((file) => same(file.tempId, item.id))
    const file = answered.find((one) => same(one.tempId, item.id))
    Object.assign(item, own, file && { src: file.url, dSrc: file.icon }, { title: item.title })
  }
}

function* mediaItems(value: unknown): Generator<MediaItem> {
  if (!value || typeof value !== 'object') return
  if ('title' in value && 'id' in value) yield value as MediaItem
  else for (const part of Object.values(value)) yield* mediaItems(part)
}
