import type { MultipartFile } from '@fastify/multipart'
import { sentTime } from '../src/core/dates'
import type { SignedIn } from './sessions'
import type { Store } from './store'
import { dropUpload, keepUpload, type KeptFile } from './uploads'

/** One writing of something that a device created or changed under an id of its own. */
interface Writing {
  /** The module of the record that it becomes. */
  module: number
  temporaryId: number | string
  /** "2027-01-31 09:05:00" by the device's clock, and later with each writing of the same thing. */
  written?: string
}

/** What the service has of a thing that it received before. */
export interface Received {
  record_id: number
  written: string
  /** When that was filed, by the service's clock. */
  filed: string
}

/** What became of something that somebody's device sent under an id of its own; it may not have heard of that. */
export function receivedAs(
  store: Store,
  user: SignedIn,
  module: number,
  temporaryId: number | string,
): Received | undefined {
  return store.one<Received>(
    'SELECT record_id, written, filed FROM received WHERE user_id = ? AND module = ? AND temporary_id = ?',
    [user.id, module, String(temporaryId)],
  )
}

/**
 * Files what a device sent, and answers the id of its record. Devices send again until they hear an answer, so a
 * writing that is here already, or an older one that comes late, changes nothing: others may have worked on the record
 * since.
 */
export function receiveOnce(
  store: Store,
  user: SignedIn,
  writing: Writing,
  file: (earlier?: Received) => { id: number; filed: string },
): number {
  const { module, temporaryId, written = '' } = writing
  const earlier = receivedAs(store, user, module, temporaryId)
  if (earlier && written && written <= earlier.written) return earlier.record_id
  const { id, filed } = file(earlier)
  store.run(
    `INSERT OR REPLACE INTO received (user_id, module, temporary_id, record_id, written, filed)
     VALUES (?, ?, ?, ?, ?, ?)`,
    [user.id, module, String(temporaryId), id, written, filed],
  )
  return id
}

/** What a form says of itself, so that it makes one record however often it is sent. */
interface FormSent {
  form_key?: unknown
  [field: string]: unknown
}

const formName = (key: unknown) => `form ${String(key)}`

/** The record that a form made whose device may not have heard of it. */
export const madeByForm = (store: Store, user: SignedIn, module: number, { form_key: key }: FormSent) =>
  key ? receivedAs(store, user, module, formName(key))?.record_id : undefined

/** Files what a form holds: as a new record, or as changes of the one that it made when no answer came through. */
export function receiveForm(
  store: Store,
  user: SignedIn,
  module: number,
  { form_key: key }: FormSent,
  file: (known?: number) => number,
): number {
  return store.transaction(() => {
    if (!key) return file()
    return receiveOnce(store, user, { module, temporaryId: formName(key) }, (earlier) => ({
      id: file(earlier?.record_id),
      filed: sentTime(new Date()),
    }))
  })
}

/** Keeps a file that a form sends after its record. One whose first answer got lost is there already. */
export async function receiveFormFile(
  store: Store,
  user: SignedIn,
  { module, record, folder }: { module: number; record: number; folder: string },
  sent: MultipartFile,
  insert: (kept: KeptFile) => number,
): Promise<void> {
  const kept = await keepUpload(folder, sent)
  const { value: key } = (sent.fields.form_key ?? {}) as { value?: unknown }
  const form = { form_key: key && `${String(key)} for ${record}` }
  if (madeByForm(store, user, module, form)) dropUpload(folder, kept)
  else receiveForm(store, user, module, form, () => insert(kept))
}
