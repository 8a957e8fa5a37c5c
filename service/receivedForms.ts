import { createHash } from 'node:crypto'
import type { MultipartFile } from '@fastify/multipart'
import { joinedList, listChange } from '../src/core/listChanges'
import type { Filed } from './data/received'
import { cutKey, keyFor } from './formKeys'
import { isReplaced } from './replaced'
import type { Asked, Service } from './server'
import type { SignedIn } from './sessions'
import type { Store } from './store'
import { Refusal } from './refusal'
import { dropUpload, keepUpload, type KeptFile } from './uploads'

/** What a form made, and what its device was told. */
interface Receipt {
  fingerprint: string
  /** In milliseconds of the device. */
  sent: number
  /** Nothing where a request made no record of its own. */
  table_name: Filed | null
  record_id: number | null
  /** What the form said last, shortened, by column. */
  columns: string
  /** Nothing where the receipt was given until 2.0. */
  answer: string | null
}

const receiptOf = (store: Store, user: SignedIn, key: unknown) =>
  store.one<Receipt>('SELECT * FROM receipts WHERE user_id = ? AND form_key = ?', [user.id, String(key)])

/** When the latest version of a form went out that is here, what it made, and which files of it came with it. */
export function receivedForm(
  store: Store,
  user: SignedIn,
  key: string,
): { sent: number; id: number | null; parts: string[] } | undefined {
  const form = receiptOf(store, user, key)
  const parts = partsOf(store, user, key).map(({ form_key }) => cutKey(form_key).part)
  return form && { sent: form.sent, id: form.record_id, parts }
}

/** What came with a form, or the copies of one file. */
const partsOf = (store: Store, user: SignedIn, key: string) =>
  store.all<{ form_key: string; table_name: Filed | null; id: number }>(
    `SELECT form_key, table_name, record_id AS id FROM receipts
     WHERE user_id = ? AND form_key > ? AND form_key < ?`,
    [user.id, `${key} `, `${key}!`],
  )

/** The files that a form sent, or one of them by its own key. */
export const uploadsOf = (store: Store, user: SignedIn, table: Filed, key: string) =>
  partsOf(store, user, key).filter(({ table_name }) => table_name === table)

/** Lets a copy of a file be known by the key of another record, too. */
export function copyReceipt(
  store: Store,
  user: SignedIn,
  [table, id]: [Filed, number],
  key: string,
  copy: number,
): void {
  store.run(
    `INSERT OR REPLACE INTO receipts (user_id, form_key, fingerprint, sent, table_name, record_id, columns, answer)
     SELECT user_id, ?, fingerprint, sent, table_name, ?, columns, answer FROM receipts
     WHERE user_id = ? AND table_name = ? AND record_id = ? LIMIT 1`,
    [key, copy, user.id, table, id],
  )
}

/** What a form says of its files; nothing where it doesn't. */
const fileLists = ['held_files', 'taken_out'] as const

/**
 * The files that a form names: all that it holds, or own ones that it took out again. Stored ones go by their ids, own
 * ones by the keys of their uploads, which may still be on their way.
 */
export function filesIn(input: Columns, list: (typeof fileLists)[number]): string[] | undefined {
  if (input[list] === undefined) return undefined
  try {
    return [JSON.parse(String(input[list]))].flat().map(String)
  } catch {
    throw new Refusal(422, 'The files could not be read.')
  }
}

/** What the form said last that sends a file under this key. */
export function saidByFormOf(store: Store, user: SignedIn, file: unknown): Making['said'] {
  const form = receiptOf(store, user, cutKey(String(file)).form)
  return JSON.parse(form?.columns ?? '{}') as Making['said']
}

/** Whether the form that sent a file has taken it out since: it may come late. */
function isTakenOut(store: Store, user: SignedIn, key: string): boolean {
  const said = saidByFormOf(store, user, key)
  const held = filesIn(said, 'held_files')
  return (!!held && !held.includes(key)) || !!filesIn(said, 'taken_out')?.includes(key)
}

/** The record that a form made whose device may not have heard of it. */
export function madeByForm(
  store: Store,
  user: SignedIn,
  table: string,
  { form_key: key }: Record<string, unknown>,
): number | undefined {
  const receipt = key ? receiptOf(store, user, key) : undefined
  return receipt?.table_name === table ? (receipt.record_id ?? undefined) : undefined
}

/** These differ each time that the same is sent. */
const PASSING = ['form_key', 'form_sent', 'current_latitude', 'current_longitude', '_']

/** Tells in a few letters whether something is as it was. */
export const shortened = (value: unknown) =>
  createHash('sha256')
    .update(JSON.stringify(value ?? null))
    .digest('base64')
    .slice(0, 16)

/** Some routes take their fields in the address. */
function fingerprintOf({ url, input }: Request): string {
  const fields = Object.entries(input).filter(([name]) => !PASSING.includes(name))
  return shortened([url.split('?')[0], fields.sort(([one], [other]) => (one < other ? -1 : 1))])
}

/** A file that came for a record with some form, by the id that its device gave it. */
export function fileFor(
  store: Store,
  user: SignedIn,
  table: Filed,
  record: number,
  file: string,
): number | undefined {
  const end = keyFor(` ${file}`, record)
  return store.one<{ record_id: number }>(
    'SELECT record_id FROM receipts WHERE user_id = ? AND table_name = ? AND substr(form_key, ?) = ?',
    [user.id, table, -end.length, end],
  )?.record_id
}

type Columns = Record<string, unknown>
const isRecord = (value: unknown): value is Columns =>
  typeof value === 'object' && !!value && !Array.isArray(value)

/** What a form is on its way to become. */
export class Making {
  /** The record that an earlier version of the form made or changed. */
  known?: number
  /** The record that it is now. */
  record?: number
  /** What it says, shortened. */
  readonly said: Record<string, string> = {}
  readonly saidBefore: Record<string, string | undefined>

  constructor(
    private readonly store: Store,
    private readonly table: Filed | undefined,
    earlier?: Receipt,
  ) {
    if (earlier && table && earlier.table_name === table) this.known = earlier.record_id ?? undefined
    this.record = this.known
    this.saidBefore = this.known && earlier ? (JSON.parse(earlier.columns) as Record<string, string>) : {}
  }

  /**
   * Writes the columns that the form fills, and for a new record those that it begins with. Of a known one only what
   * the form says otherwise than before: others may have worked on the rest. Answers the record's id.
   */
  put(columns: Columns, begins: Columns = {}): number {
    const changed: Columns = {}
    for (const [name, value] of Object.entries(columns)) {
      if (value === undefined) continue
      if (!isRecord(value)) {
        if (this.differs(name, value)) changed[name] = value
        continue
      }
      const parts = Object.entries(value).filter(([part, one]) => this.differs(`${name} ${part}`, one))
      if (parts.length) changed[name] = { ...this.stored(name), ...Object.fromEntries(parts) }
    }
    if (!this.known) return (this.record = this.store.insert(this.table!, { ...begins, ...columns }))
    if (Object.keys(changed).length) this.store.update(this.table!, this.known, changed)
    return this.known
  }

  /**
   * Changes a record that was there before the form: `put`, of the columns as they are now with what its writer changed.
   */
  change(id: number, columns: Columns): number {
    this.known = this.record = id
    return this.put(columns)
  }

  /**
   * Refuses whoever may not change a record. People who may only add some still correct one in the form that made it, such as
   * when a picture is missing.
   */
  mustChange(user: SignedIn, module: number, id: number): void {
    user.must(module, this.known === id && !user.may(module, 'edit') ? 'add' : 'edit')
  }

  /** What a new record is linked with now. Colleagues may have made links too: it takes back only those of its form. */
  linked(name: string, own: number[], now: number[]): number[] {
    const before = JSON.parse(this.saidBefore[name] ?? '[]') as number[]
    this.said[name] = JSON.stringify(own)
    return joinedList(now, own, listChange(own, before))
  }

  private differs(name: string, value: unknown): boolean {
    this.said[name] = shortened(value)
    return this.said[name] !== this.saidBefore[name]
  }

  private stored(column: string): Columns {
    if (!this.known) return {}
    const sql = `SELECT ${column} AS value FROM ${this.table} WHERE id = ?`
    return JSON.parse(this.store.one<{ value: string }>(sql, [this.known])!.value) as Columns
  }
}

type Request = Pick<Asked, 'user' | 'url' | 'input'>

/** Whether the very same was received before. */
export const isReceived = (store: Store, asked: Request): boolean =>
  receiptOf(store, asked.user, asked.input.form_key)?.fingerprint === fingerprintOf(asked)

/**
 * Does once what a form asks for, however often it is sent, and answers what its route does. The same, or what was
 * written before it, gets the same answer and touches nothing. A later version finds the record that the form made; what
 * makes none says with `form_opened` that somebody wants it anew.
 * All checks belong within: who was heard once isn't refused then, and a refusal leaves no receipt.
 */
export function receiveForm<Answer>(
  store: Store,
  asked: Request,
  table: Filed | undefined,
  make: (making: Making) => Answer,
): Answer {
  const { user, input } = asked
  const { form_key: key, form_sent } = input as { form_key?: unknown; form_sent?: unknown }
  return store.transaction(() => {
    if (!key) return make(new Making(store, table))
    const earlier = receiptOf(store, user, key)
    const fingerprint = fingerprintOf(asked)
    const sent = Number(form_sent) || 0
    const isSame = earlier?.fingerprint === fingerprint
    if (earlier?.answer && (isSame || sent < earlier.sent)) {
      // What was written in between and comes late is older than this.
      if (sent > earlier.sent) {
        store.run('UPDATE receipts SET sent = ? WHERE user_id = ? AND form_key = ?', [
          sent,
          user.id,
          String(key),
        ])
      }
      return JSON.parse(earlier.answer) as Answer
    }
    const making = new Making(store, table, earlier)
    const answer = make(making)
    for (const list of fileLists) if (input[list] !== undefined) making.said[list] = String(input[list])
    store.run(
      `INSERT OR REPLACE INTO receipts (user_id, form_key, fingerprint, sent, table_name, record_id, columns, answer)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      [
        ...[user.id, String(key), fingerprint, sent, table ?? null, making.record ?? null],
        ...[JSON.stringify(making.said), JSON.stringify(answer ?? null)],
      ],
    )
    return answer
  })
}

/** Makes the record of a form that came within a report: if the form is sent again, by itself, it corrects the record. */
export function fileWithin(
  store: Store,
  user: SignedIn,
  table: Filed,
  { form_key: key }: Record<string, unknown>,
  make: (making: Making) => number,
): number {
  const making = new Making(store, table)
  const id = make(making)
  if (key) {
    store.run(
      `INSERT OR IGNORE INTO receipts (user_id, form_key, fingerprint, sent, table_name, record_id, columns)
       VALUES (?, ?, '', 0, ?, ?, ?)`,
      [user.id, String(key), table, id, JSON.stringify(making.said)],
    )
  }
  return id
}

/** Keeps a file that belongs to a record. One whose first answer got lost is there already. */
export async function receiveFile(
  { store, files: folder }: Service,
  { user, url }: Asked,
  table: Filed,
  file: MultipartFile,
  insert: (kept: KeptFile) => number,
  keep = keepUpload,
): Promise<{ data: true }> {
  const kept = await keep(folder, file)
  // Its fields may have come after it.
  const { value: form_key } = (file.fields.form_key ?? {}) as { value?: unknown }
  const record = url.split('?')[0].split('/').at(-1)!
  const input = { form_key: form_key && keyFor(String(form_key), record) }
  let isNew = false
  try {
    const key = form_key ? String(form_key) : undefined
    if (key && (isTakenOut(store, user, key) || isReplaced(store, user, key, record))) return { data: true }
    // It is the same wherever it goes: a victim's picture may come again for a witness.
    return receiveForm(store, { user, url: table, input }, table, (making) => {
      // Receipts given until 2.0 name the file, but not what was answered.
      if (!making.known) {
        making.record = insert(kept)
        isNew = true
      }
      return { data: true as const }
    })
  } finally {
    if (!isNew) dropUpload(folder, kept)
  }
}
