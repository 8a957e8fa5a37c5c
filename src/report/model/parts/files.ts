import type { Id } from '@/core/ids'
import type { MediaItem } from '@/shared/media/items'
import { fields } from '@/shared/questions/formFields'
import { definePart } from '../reportPart'

/** A file of the report itself. */
export interface Attachment extends MediaItem {
  /** Under this id the server has the file already. */
  tempId?: Id
  uploded?: boolean
}

declare module '../reportPart' {
  interface ReportState {
    attachments: Attachment[]
  }
  interface StoredReport {
    attachment?: Attachment[]
  }
}

/** By the ids under which the server knows them. */
export const idsOf = (files: Attachment[]): Id[] => files.map((file) => file.tempId ?? file.id)

export default definePart({
  askedBy: [fields.attachments],
  start: () => ({ attachments: [] }),
  send({ attachments }) {
    const fileid = idsOf(attachments)
    // The server expects the same list twice.
    return { fileid, delete_images: fileid }
  },
  restore: {
    attachment(files, report) {
      if (!files.length) return false
      report.attachments = files
    },
  },
  sentAs: { attachment: ['fileid', 'delete_images'] },
})
