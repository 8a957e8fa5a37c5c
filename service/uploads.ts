import type { MultipartFile } from '@fastify/multipart'
import type { FastifyReply } from 'fastify'
import { randomUUID } from 'node:crypto'
import { createReadStream, createWriteStream, rmSync } from 'node:fs'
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

/** What a page may show by itself; everything else is only handed out to be saved. */
const mediaTypes: Record<string, string | undefined> = {
  ...{ jpg: 'image/jpeg', jpeg: 'image/jpeg', png: 'image/png', gif: 'image/gif', webp: 'image/webp' },
  ...{ mp4: 'video/mp4', mov: 'video/quicktime', webm: 'video/webm' },
  ...{ pdf: 'application/pdf', txt: 'text/plain', csv: 'text/csv' },
}

/** Writes an uploaded file into the folder of files. */
export async function keepUpload(folder: string, file: MultipartFile): Promise<KeptFile> {
  const content = randomUUID()
  await pipeline(file.file, createWriteStream(join(folder, content)))
  if (file.file.truncated) {
    rmSync(join(folder, content))
    throw new Refusal(413, 'The file is too large.')
  }
  const name = basename(file.filename)
  return { name, media_type: mediaTypes[extensionOf(name)] ?? 'application/octet-stream', content }
}

export function handOut(reply: FastifyReply, folder: string, { name, media_type, content }: KeptFile) {
  const shown = /^(image|video)\//.test(media_type) ? 'inline' : 'attachment'
  return reply
    .type(media_type)
    .header('X-Content-Type-Options', 'nosniff')
    .header('Content-Disposition', `${shown}; filename*=UTF-8''${encodeURIComponent(name)}`)
    .send(createReadStream(join(folder, content)))
}
