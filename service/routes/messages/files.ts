import { cutKey, keyFor } from '../../formKeys'
import { copyReceipt, filesIn, uploadsOf } from '../../receivedForms'
import { Refusal } from '../../refusal'
import { idsOf } from '../../registers'
import type { Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { KeptFile } from '../../uploads'

interface MessageFile extends KeptFile {
  id: number
  message_id: number
}

const FILES = 'message_files'

/** Those that a message has now. Others were taken out, but another device may still show them, and send them. */
export const filesOf = (store: Store, message: number): MessageFile[] =>
  store.all(`SELECT * FROM ${FILES} WHERE message_id = ? AND NOT taken_out ORDER BY id`, [message])

/** What somebody's form holds: a file that is still on its way has nothing but the key of its upload. */
interface Held {
  file?: MessageFile
  upload?: string
}

const isUpload = (name: string) => !!cutKey(name).part

/** A form that names no files leaves those that are there. */
export function wantedFiles(store: Store, user: SignedIn, input: Asked['input'], message?: number): Held[] {
  const held = filesIn(input, 'held_files')
  if (!held) {
    // Until 2.0 what was taken out was named.
    const removed = idsOf(input.removed_files)
    const files = message ? filesOf(store, message) : []
    return files.filter(({ id }) => !removed.includes(id)).map((file) => ({ file }))
  }
  return held.map((name) => {
    const upload = isUpload(name) ? name : undefined
    const id = upload ? uploadsOf(store, user, FILES, upload)[0]?.id : Number(name)
    const file = store.one<MessageFile>(
      `SELECT ${FILES}.* FROM ${FILES} JOIN messages ON messages.id = message_id
       WHERE ${FILES}.id = ? AND sender_id = ?`,
      [id || 0, user.id],
    )
    if (!file && !upload) {
      throw new Refusal(
        422,
        'A file of this message no longer exists. Please take out what doesn’t open any more.',
      )
    }
    return { file, upload }
  })
}

/** The files that somebody's form sent, whatever it says of them now. */
export function ownFiles(
  store: Store,
  user: SignedIn,
  { form_key, ...input }: Asked['input'],
): MessageFile[] {
  const uploads = [String(form_key), ...(filesIn(input, 'held_files') ?? []).filter(isUpload)]
  const ids = uploads.flatMap((key) => uploadsOf(store, user, FILES, key).map(({ id }) => id))
  return store.all(`SELECT * FROM ${FILES} WHERE id IN (SELECT value FROM json_each(?))`, [
    JSON.stringify(ids),
  ])
}

export function hasFiles(store: Store, message: number, wanted: Held[]): boolean {
  const there = filesOf(store, message)
  const isThere = ({ file }: Held) => there.some(({ content }) => content === file?.content)
  return there.length === wanted.length && wanted.every(isThere)
}

/** Gives a message exactly these files, as far as they have arrived. */
export function giveFiles(store: Store, user: SignedIn, message: number, wanted: Held[]): void {
  store.run(`UPDATE ${FILES} SET taken_out = 1 WHERE message_id = ?`, [message])
  for (const { file, upload } of wanted) {
    if (!file) continue
    const { name, media_type, content } = file
    const there = store.one<MessageFile>(`SELECT * FROM ${FILES} WHERE message_id = ? AND content = ?`, [
      message,
      content,
    ])
    if (there) {
      store.update(FILES, there.id, { taken_out: 0 })
      continue
    }
    const copy = store.insert(FILES, { message_id: message, name, media_type, content })
    // Its device may not know yet that it has arrived.
    if (upload) copyReceipt(store, user, [FILES, file.id], keyFor(upload, message), copy)
  }
}
