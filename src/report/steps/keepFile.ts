import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Sent } from '@/shared/forms/entries/sent'
import { isHeldHere, type MediaItem } from '@/shared/media/items'
import { outbox } from '@/shared/device/outbox/outbox'
import { contentOf, readQueue } from '@/shared/device/outbox/queue'
import type { NewFile } from '@/shared/device/outbox/types'
import type { RecordPictures } from '@/shared/media/recordPictures/recordPictures'
import { tell } from '@/ui/notices'
import type { Report } from '../model/report'

type Purpose = Pick<NewFile, 'moduleId' | 'fileType' | 'question'>

/** Keeps a file that was added to a report until it is sent. A device without room for it says so; then it has to go. */
export async function keepFile(
  { incidentTempId }: Report,
  file: MediaItem,
  purpose: Purpose,
): Promise<boolean> {
  if (!isHeldHere(file)) return true
  try {
    await outbox.addFile({ id: file.id, reportId: incidentTempId, content: file.src, ...purpose })
    return true
  } catch {
    tell(`This device has no room for ${file.title}, so it was not added.`, 'failure')
    return false
  }
}

/**
 * Keeps the pictures of somebody or something that is added to a report without a network. The report's copy of the
 * record lists the ids as `fileid`.
 */
export async function keepPictures(report: Report, { kind, waiting }: RecordPictures): Promise<Id[]> {
  const kept: Id[] = []
  for (const picture of waiting) {
    if (await keepFile(report, picture, { moduleId: kind.moduleId })) kept.push(picture.id)
  }
  return kept
}

/**
 * Under which key a form sends the photo that stands for somebody or something: the report notes it for when another
 * takes its place. Nothing where it is a photo that the register had.
 */
export function photoKeysOf(pictures: RecordPictures | undefined, form: string): { photo_keys?: string[] } {
  const face = pictures?.face
  return face ? { photo_keys: [new Sent(form, 0).part(face.id).form_key] } : {}
}

/** A photo that the device still has to send, to be shown; nothing once the server has it. */
export async function heldFile(id: Id, title: string): Promise<MediaItem | undefined> {
  const row = (await readQueue()).createReportFiles.find(({ timeStamp }) => same(timeStamp, id))
  const content = row && (await contentOf(row))
  if (!content) return undefined
  const src = new File([content], title, { type: content.type })
  return { id, title, src, dSrc: src, kind: 'picture' }
}
