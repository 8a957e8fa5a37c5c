import { getUniqueId, type Id } from '@/core/ids'
import type { Tone } from '@/ui/tones'
import { videoThumbnail } from './thumbnail'

/** A photo, video or document that belongs to something. Its bytes live in it, so it can be stored and sent later. */
export interface MediaItem {
  /** Names the file until the server has an id for it, and after that too. */
  id: Id
  title: string
  /** The file itself, or the address of one that the server holds; without either it is fetched when opened. */
  src?: File | string
  /** A picture that shows what it is; documents have none. */
  dSrc?: Blob | string
  /** Where its name doesn't have to tell. */
  kind?: FileKind
}

type FileKind = 'picture' | 'video' | 'document'

/** What becomes of an item, said on its tile: "on device", "sending". */
export interface MediaState {
  text: string
  tone: Tone
  /** It can't be taken away now. */
  fixed?: boolean
}

/** Whether the device holds the file's bytes, which then still have to be sent. */
export function isHeldHere<Item extends MediaItem>(item: Item): item is Item & { src: File } {
  return item.src instanceof Blob
}

export const pictureExtensions = ['jpg', 'jpeg', 'png', 'gif']
const videoExtensions = ['avi', 'mp4', 'flv', 'wmv']
const documentExtensions = ['xls', 'xlsx', 'rtf', 'txt', 'ppt', 'pptx', 'doc', 'docx', 'csv', 'pdf']
/** What a report may carry. */
export const fileExtensions = [...pictureExtensions, ...videoExtensions, ...documentExtensions]

export type MediaKind = 'photo' | 'video' | 'file'
export const extensionsOf = { photo: pictureExtensions, video: videoExtensions, file: fileExtensions }

/** What a file name ends in, in lower case; a name without a dot is its own ending. */
export const extensionOf = (name: string) => name.slice(name.lastIndexOf('.') + 1).toLowerCase()

export function kindOf({ title, src, kind }: MediaItem): FileKind {
  if (kind) return kind
  const type = src instanceof Blob ? src.type : ''
  const extension = extensionOf(title)
  if (type.startsWith('image/') || [...pictureExtensions, 'svg', 'webp'].includes(extension)) return 'picture'
  if (type.startsWith('video/') || [...videoExtensions, 'mov', 'webm'].includes(extension)) return 'video'
  return 'document'
}

export async function mediaItem(file: File): Promise<MediaItem> {
  const item: MediaItem = { id: getUniqueId(), title: file.name, src: file }
  const kind = kindOf(item)
  return {
    ...item,
    dSrc: kind === 'picture' ? file : kind === 'video' ? await videoThumbnail(file) : undefined,
  }
}

/** Turns what an image editor gives back into a file. */
export async function pictureFile(dataAddress: string, name: string): Promise<File> {
  const picture = await (await fetch(dataAddress)).blob()
  return new File([picture], name, { type: picture.type })
}
