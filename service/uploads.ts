import type { MultipartFile } from '@fastify/multipart'
import type { FastifyReply } from 'fastify'
import { randomUUID } from 'node:crypto'
import { createReadStream, createWriteStream, rmSync, statSync } from 'node:fs'
import { basename, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { extensionOf } from '../src/shared/media/items'
import { Refusal } from './refusal'

/** A file as its table knows it. */
export interface KeptFile {
  name: string
  media_type: string
  /** Name of the content, which nobody can guess: whoever has an address with it may see the file. */
  content: string
}

const mediaTypes: Record<string, string | undefined> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  avi: 'video/x-msvideo',
  flv: 'video/x-flv',
  wmv: 'video/x-ms-wmv',
  pdf: 'application/pdf',
  txt: 'text/plain',
  csv: 'text/csv',
  rtf: 'application/rtf',
}

/** The type of a known file. One without an ending, as devices name some pictures, is what the device says. */
export function mediaTypeOf({ filename, mimetype }: MultipartFile): string | undefined {
  if (!filename.includes('.')) return Object.values(mediaTypes).find((known) => known === mimetype)
  const extension = extensionOf(filename)
  return Object.hasOwn(mediaTypes, extension) ? mediaTypes[extension] : undefined
}

/** Writes an uploaded file into the folder of files; one that breaks off leaves nothing behind. */
export async function keepUpload(folder: string, file: MultipartFile): Promise<KeptFile> {
  const content = randomUUID()
  const path = join(folder, content)
  try {
    await pipeline(file.file, createWriteStream(path))
    if (file.file.truncated) throw new Refusal(413, 'The file is too large.')
  } catch (failure) {
    rmSync(path, { force: true })
    throw failure
  }
  return {
    // Browsers send quotation marks in a name so.
    name: basename(file.filename).replaceAll('%22', '"'),
    media_type: mediaTypeOf(file) ?? 'application/octet-stream',
    content,
  }
}

/**
 * Hands out a file: pages show pictures and videos themselves, everything else is to be saved. Who watches a video asks
 * for a part of it; without that nobody could go to a place in it, and some phones would play none.
 */
export function handOut(reply: FastifyReply, folder: string, { name, media_type, content }: KeptFile) {
  const path = join(folder, content)
  const { size } = statSync(path)
  const asked = /^bytes=(\d+)-(\d*)$/.exec(reply.request.headers.range ?? '')
  const start = Number(asked?.[1] ?? 0)
  const end = Math.min(Number(asked?.[2] || size), size - 1)
  const isPart = !!asked && start <= end
  if (isPart) reply.status(206).header('Content-Range', `bytes ${start}-${end}/${size}`)
  const shown = /^(image|video)\//.test(media_type) ? 'inline' : 'attachment'
  return reply
    .type(media_type)
    .header('Accept-Ranges', 'bytes')
    .header('Content-Length', isPart ? end - start + 1 : size)
    .header('X-Content-Type-Options', 'nosniff')
    .header('Content-Disposition', `${shown}; filename*=UTF-8''${encodeURIComponent(name)}`)
    .send(createReadStream(path, isPart ? { start, end } : {}))
}
