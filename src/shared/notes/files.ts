import { kindOf, type MediaItem } from '@/shared/media/items'
import type { NoteFile } from './note'

/** The files that the service has of a note, as photos and documents are shown everywhere. */
export function mediaOf(files: unknown): MediaItem[] {
  return (Array.isArray(files) ? (files as NoteFile[]) : []).map(({ id, file_name, fileLocation }) => {
    const item = { id: id ?? fileLocation, title: file_name, src: fileLocation }
    return kindOf(item) === 'picture' ? { ...item, dSrc: fileLocation } : item
  })
}
