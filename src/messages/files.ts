import { nameToSave } from '@/shared/media/servedFile'
import type { Attachment } from './message'

/** The endings of files whose type doesn't end in one. */
const endings: Record<string, string[] | undefined> = {
  'image/jpeg': ['jpg', 'jpeg'],
  'image/svg+xml': ['svg'],
  'text/plain': ['txt'],
  'video/quicktime': ['mov'],
  'video/x-msvideo': ['avi'],
  'video/x-flv': ['flv'],
  'video/x-ms-wmv': ['wmv'],
  'application/msword': ['doc'],
  'application/vnd.ms-excel': ['xls'],
  'application/vnd.ms-powerpoint': ['ppt'],
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': ['docx'],
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': ['xlsx'],
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': ['pptx'],
}

/** The name of an attachment with its real ending, which the server may leave out. */
export function fileName({ attachment_name, fileType = '' }: Attachment): string {
  const name = nameToSave(attachment_name)
  const type = fileType.toLowerCase().split(';')[0].trim()
  const known = endings[type] ?? [type.split('/')[1]]
  const isNamed = known.some((ending) => name.toLowerCase().endsWith(`.${ending}`))
  // Types that say nothing of a file: its own name is all there is.
  if (isNamed || !known[0] || type === 'application/octet-stream') return name
  return `${name}.${known[0]}`
}
