import { createHash } from 'node:crypto'
import type { MultipartFile } from '@fastify/multipart'
import { sentTime } from '../src/core/dates'
import type { Asked } from './server'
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
  /** When its writer sent it, in milliseconds of the device: an older one may come later. */
  form_sent?: unknown
  [field: string]: unknown
}

/** Forms of all modules share one place for their receipts: a victim may be sent again as a witness. */
const FORMS = 0
const receiptOf = (store: Store, user: SignedIn, key: unknown) =>
  receivedAs(store, user, FORMS, `form ${String(key)}`)

/** The record that a form made whose device may not have heard of it. */
export const madeByForm = (store: Store, user: SignedIn, { form_key: key }: FormSent) =>
  key ? receiptOf(store, user, key)?.record_id : undefined

/** These differ each time that the same is sent. */
const PASSING = ['form_key', 'form_sent', 'current_latitude', 'current_longitude', '_']

/** Some routes take their fields in the address. */
function fingerprintOf({ url, input }: Asked): string {
  const fields = Object.entries(input).filter(([name]) => !PASSING.includes(name))
  return createHash('sha256')
    .update(JSON.stringify([url.split('?')[0], fields]))
    .digest('hex')
}

/** What a form's receipt remembers beside the record. */
interface Receipt {
  fingerprint: string
  sent: number
  table: string
  /** Of the columns that the form filled, each shortened. */
  columns: Record<string, string>
}

const shortened = (value: unknown) =>
  createHash('sha256')
    .update(JSON.stringify(value ?? null))
    .digest('base64')
    .slice(0, 12)

/** Writes the columns that a form fills, with those that only a new record gets. Answers the record's id. */
export type Put = (columns: Record<string, unknown>, begins?: Record<string, unknown>) => number

/**
 * Files what a form holds, and answers the id of its record. The same, or what was written before it, gets the same
 * answer and changes nothing; a later version changes the record that the form made, but only in what its writer
 * changed since: others may have worked on the rest. All checks belong within: a refusal leaves no receipt.
 */
export function receiveForm(
  store: Store,
  asked: Asked,
  table: string,
  file: (put: Put, known?: number) => number,
): number {
  const { user, input } = asked
  const { form_key: key, form_sent } = input as FormSent
  const receipt: Receipt = {
    fingerprint: fingerprintOf(asked),
    sent: Number(form_sent) || 0,
    table,
    columns: {},
  }
  return store.transaction(() => {
    const earlier = key ? receiptOf(store, user, key) : undefined
    const was = earlier && (JSON.parse(earlier.written) as Receipt)
    if (earlier && (was!.fingerprint === receipt.fingerprint || receipt.sent < was!.sent))
      return earlier.record_id
    const isThere = was?.table === table && store.count(`${table} WHERE id = ?`, [earlier!.record_id])
    const known = isThere ? earlier!.record_id : undefined
    const put: Put = (columns, begins) => {
      receipt.columns = Object.fromEntries(
        Object.entries(columns).map(([name, value]) => [name, shortened(value)]),
      )
      if (!known) return store.insert(table, { ...begins, ...columns })
      const changed = Object.entries(columns).filter(([name]) => was!.columns[name] !== receipt.columns[name])
      if (changed.length) store.update(table, known, Object.fromEntries(changed))
      return known
    }
    const id = file(put, known)
    if (key) {
      store.run(
        `INSERT OR REPLACE INTO received (user_id, module, temporary_id, record_id, written, filed)
         VALUES (?, ?, ?, ?, ?, ?)`,
        [user.id, FORMS, `form ${String(key)}`, id, JSON.stringify(receipt), sentTime(new Date())],
      )
    }
    return id
  })
}

/** Keeps a file that a form sends after its record. One whose first answer got lost is there already. */
export async function receiveFormFile(
  store: Store,
  asked: Asked,
  { table, record, folder }: { table: string; record: number; folder: string },
  sent: MultipartFile,
  insert: (kept: KeptFile) => number,
): Promise<void> {
  const kept = await keepUpload(folder, sent)
  const { value: key } = (sent.fields.form_key ?? {}) as { value?: unknown }
  const input = { form_key: key && `${String(key)} for ${record}` }
  if (madeByForm(store, asked.user, input)) dropUpload(folder, kept)
  else
    receiveForm(store, { user: asked.user, url: asked.url, input } as unknown as Asked, table, () =>
      insert(kept),
    )
}
