import type { Id } from '@/core/ids'
import type { Attachment } from './parts/files'

const members: (keyof Attachment)[] = ['id', 'title', 'src', 'dSrc', 'tempId', 'uploded']

/** All files within a value, however deep. Other records have an id and a title too, and more beside them. */
export function filesIn(value: unknown): Attachment[] {
  if (!value || typeof value !== 'object' || value instanceof Blob) return []
  const isFile =
    'id' in value &&
    'title' in value &&
    Object.keys(value).every((name) => members.some((one) => one === name))
  return isFile ? [value as Attachment] : Object.values(value).flatMap(filesIn)
}

/** The temporary ids of the photos of all whom a value names, however deep. */
export function photoIdsIn(value: unknown): Id[] {
  if (!value || typeof value !== 'object' || value instanceof Blob) return []
  return Object.entries(value).flatMap(([name, part]) =>
    name === 'fileid' ? ((part as Id[] | undefined) ?? []) : photoIdsIn(part),
  )
}
