import type { MultipartFile } from '@fastify/multipart'
import type { FastifyReply } from 'fastify'
import { randomUUID } from 'node:crypto'
import { createReadStream, createWriteStream, rmSync, statSync } from 'node:fs'
import { open, readFile } from 'node:fs/promises'
import { basename, extname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { extensionOf } from '../src/shared/media/items'
import { drawnScene } from './data/pictures/scenes'
import { withoutPosition } from './photoPosition'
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
    if (!file.file.bytesRead) throw new Refusal(422, 'The file is empty.')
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

/** How the pictures begin that pages show, whatever they are called. */
const beginnings: [type: string, beginning: RegExp][] = [
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/png', /^\x89PNG\r\n\x1a\n/],
  ['image/gif', /^GIF8[79]a/],
  ['image/webp', /^RIFF[^]{4}WEBP/],
]

/** Writes an uploaded file into the folder of files if its content is a picture. */
export async function keepPicture(folder: string, file: MultipartFile): Promise<KeptFile> {
  const kept = await keepUpload(folder, file)
  const content = await open(join(folder, kept.content))
  const { buffer, bytesRead } = await content.read(Buffer.alloc(12), 0, 12).finally(() => content.close())
  const beginning = buffer.toString('latin1', 0, bytesRead)
  const media_type = beginnings.find(([, known]) => known.test(beginning))?.[0]
  if (media_type) return { ...kept, media_type }
  dropUpload(folder, kept)
  throw new Refusal(422, `"${kept.name}" is no picture of a known kind.`)
}

export const dropUpload = (folder: string, { content }: KeptFile) =>
  rmSync(join(folder, content), { force: true })

/** A name that none of the others has: phones call every picture the same. */
export function unusedName(name: string, others: string[]): string {
  const ending = extname(name)
  let unused = name
  for (let number = 2; others.includes(unused); number++) {
    unused = `${name.slice(0, name.length - ending.length)} (${number})${ending}`
  }
  return unused
}

/**
 * Hands out a file: pages show pictures and videos themselves, everything else is to be saved. Who watches a video asks
 * for a part of it; without that nobody could go to a place in it, and some phones would play none.
 */
export function handOut(reply: FastifyReply, folder: string, file: KeptFile) {
  const drawn = drawnScene(file.content)
  if (drawn) return reply.type(file.media_type).send(drawn)
  const path = join(folder, file.content)
  const { size } = statSync(path)
  const asked = /^bytes=(\d+)-(\d*)$/.exec(reply.request.headers.range ?? '')
  const start = Number(asked?.[1] ?? 0)
  const end = Math.min(Number(asked?.[2] || size), size - 1)
  const isPart = !!asked && start <= end
  if (isPart) reply.status(206).header('Content-Range', `bytes ${start}-${end}/${size}`)
  return announced(reply, file)
    .header('Accept-Ranges', 'bytes')
    .header('Content-Length', isPart ? end - start + 1 : size)
    .send(createReadStream(path, isPart ? { start, end } : {}))
}

/** Hands out a picture to people who needn't know where it was taken. */
export async function handOutPicture(reply: FastifyReply, folder: string, file: KeptFile) {
  if (drawnScene(file.content)) return handOut(reply, folder, file)
  const picture = await readFile(join(folder, file.content))
  return announced(reply, file).send(withoutPosition(picture))
}

function announced(reply: FastifyReply, { name, media_type }: KeptFile) {
  const shown = /^(image|video)\//.test(media_type) ? 'inline' : 'attachment'
  return reply
    .type(media_type)
    .header('X-Content-Type-Options', 'nosniff')
    .header('Content-Disposition', `${shown}; filename*=UTF-8''${encodeURIComponent(name)}`)
}

/** Hands out a file to a page, which asks for pictures without a session: the key in its address proves the right. */
export function handOutByKey(reply: FastifyReply, folder: string, file: KeptFile | undefined) {
  if (!file || (reply.request.query as { key?: string }).key !== file.content) {
    throw new Refusal(404, 'This file no longer exists.')
  }
  return handOut(reply, folder, file)
}
