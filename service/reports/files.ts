/*
 * Stores the files that devices add to incidents: the bytes go into a folder under a random name,
 * and a row in incident_files ties that name to the incident. An upload is checked, written to
 * disk and only then recorded, so a row is not made for a file that was cut short. The random name
 * also serves as the key in the address under which a page asks for the file.
 */
import type { MultipartFile } from '@fastify/multipart'
import { randomUUID } from 'node:crypto'
import { createWriteStream, rmSync } from 'node:fs'
import { basename, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { extensionOf, fileExtensions } from '../../src/shared/media/items'
import { Refusal } from '../refusal'
import type { Store } from '../store'

export interface IncidentFile {
  id: number
  incident_id: number
  /**
   * Given by the device; within an incident it tells whether a file has come before.
   */
  temporary_id: string
  module: number
  question_id: number | null
  category_id: number | null
  name: string
  media_type: string
  /**
   * The name of the file in the folder, not its bytes.
   */
  content: string
}

const mediaTypes: Record<string, string | undefined> = {
  ...{ jpg: 'image/jpeg', jpeg: 'image/jpeg', png: 'image/png', gif: 'image/gif' },
  ...{ mp4: 'video/mp4', avi: 'video/x-msvideo', flv: 'video/x-flv', wmv: 'video/x-ms-wmv' },
  ...{ pdf: 'application/pdf', txt: 'text/plain', csv: 'text/csv', rtf: 'application/rtf' },
}

/** A file without an ending, as devices name some pictures, is known by what the device says of it. */
function mediaTypeOf({ filename, mimetype }: MultipartFile): string {
  const extension = extensionOf(filename)
  // A permitted ending that the table lacks is kept as plain bytes.
  if (fileExtensions.includes(extension)) return mediaTypes[extension] ?? 'application/octet-stream'
  // The word of the device counts just for names without a dot, and just for types in the table:
  // "photo" sent as image/png passes.
  if (!filename.includes('.') && Object.values(mediaTypes).includes(mimetype)) return mimetype
  throw new Refusal(422, `Files of the type "${extension}" can't be added.`)
}

/** Keeps a file that a device sent; one that comes again takes the place of the first. */
export async function keepFile(
  store: Store,
  folder: string,
  incident: number,
  file: MultipartFile,
): Promise<void> {
  const field = (name: string) => (file.fields[name] as { value?: unknown } | undefined)?.value
  // Missing, unreadable and 0 all become null, so a moduleId of 0 ends up as module 1 below.
  const number = (name: string) => Number(field(name)) || null
  // This is read before the file's stream, when the parser knows just the fields ahead of the
  // file; a form must therefore send tempId first.
  const temporary_id = String(field('tempId') ?? '')
  if (!temporary_id) throw new Refusal(422, 'The file has no id of its own.')
  // Asked before anything is written, so a refused type leaves nothing in the folder.
  const media_type = mediaTypeOf(file)
  const content = randomUUID()
  await pipeline(file.file, createWriteStream(join(folder, content)))
  // Whether the limit cut the file off is known only once the stream has ended, and by then the
  // part that came is on the disk.
  if (file.file.truncated) {
    rmSync(join(folder, content))
    throw new Refusal(413, 'The file is too large.')
  }
  // Looked up after the upload, not before: from here on nothing is awaited, so no other upload in
  // this process can come between the lookup and the exchange.
  const earlier = filesOf(store, incident).find((known) => known.temporary_id === temporary_id)
  store.transaction(() => {
    if (earlier) store.run('DELETE FROM incident_files WHERE id = ?', [earlier.id])
    store.insert('incident_files', {
      incident_id: incident,
      temporary_id,
      module: number('moduleId') ?? 1,
      question_id: number('question_id'),
      category_id: number('category_id'),
      name: basename(file.filename),
      media_type,
      content,
    })
  })
  // The old bytes go after the transaction. If that fails, the earlier row still has its file.
  if (earlier) dropContent(folder, earlier)
}

export const filesOf = (store: Store, incident: number) =>
  store.all<IncidentFile>('SELECT * FROM incident_files WHERE incident_id = ? ORDER BY id', [incident])

/**
 * With force, a file that is gone already is no error.
 */
export const dropContent = (folder: string, { content }: IncidentFile) =>
  rmSync(join(folder, content), { force: true })

export const isPicture = (file?: IncidentFile): file is IncidentFile =>
  !!file?.media_type.startsWith('image/')

/** Where a page can show the file: pictures and videos ask without a session, so the address itself proves the right. */
export const addressOf = ({ incident_id, id, content }: IncidentFile, base: string) =>
  `${base}v1/getIncidentMedia/${incident_id}/${id}?key=${content}`
