import { del, get, keys as storedNames, promisifyRequest } from 'idb-keyval'
import { effect, stop } from 'vue'
import { keys } from '@/core/keys'
import { device } from '@/shared/device/outbox/queue'
import { claim, release } from './claims'

export interface Row {
  key: string
  /** When it was last sent, in milliseconds. */
  sent: number
  /** What differs from what the server had. */
  change: Record<string, unknown>
}

/** In milliseconds; who types fast causes one writing for a few keys. */
const PAUSE = 50

const begins = (about: string) => `entry of ${keys.get('userId')} ${about} `
export const nameOf = (about: string, key: string) => begins(about) + key

/** What forms of this page hold. Another form of the same page mustn't take it up either. */
const held = new Set<string>()

export async function hold(name: string): Promise<boolean> {
  if (held.has(name)) return false
  held.add(name)
  if (await claim(name)) return true
  held.delete(name)
  return false
}

/** A page that is opened anew looks for this first. */
export const remember = (about: string, name: string) => sessionStorage.setItem(begins(about), name)

export function letGo(name: string): void {
  held.delete(name)
  release(name)
}

/** What this person left about something, if no living form has it. */
export async function takeUp(about: string): Promise<Row | undefined> {
  const names = (await storedNames(device)).map(String)
  const own = sessionStorage.getItem(begins(about))
  const left = names.filter((one) => one.startsWith(begins(about)) && !one.includes(FILE))
  // A page that was opened anew goes on with what it had, and not with what another one left.
  for (const name of left.sort((a, b) => Number(b === own) - Number(a === own) || (a < b ? 1 : -1))) {
    if (!(await hold(name))) continue
    const row = await get<Row>(name, device)
    if (row) return { ...row, change: (await withFiles(name, row.change)) as Row['change'] }
    letGo(name)
  }
  return undefined
}

const FILE = ' file '
interface Filed {
  isFile: string
}
/** Written once each, not with every key that is pressed. */
const files = new WeakMap<Blob, string>()
let count = 0

function without(value: unknown, take: (id: string, file: Blob) => void): unknown {
  if (value instanceof Blob) {
    if (!files.has(value)) files.set(value, `${Date.now()} ${count++}`)
    const isFile = files.get(value)!
    take(isFile, value)
    return { isFile } satisfies Filed
  }
  if (Array.isArray(value)) return value.map((part) => without(part, take))
  if (!value || typeof value !== 'object') return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, without(part, take)]))
}

async function withFiles(name: string, value: unknown): Promise<unknown> {
  if (Array.isArray(value)) return Promise.all(value.map((part) => withFiles(name, part)))
  if (!value || typeof value !== 'object') return value
  const { isFile } = value as Partial<Filed>
  if (isFile) {
    const file = await get<Blob>(name + FILE + isFile, device)
    if (file) files.set(file, isFile)
    return file
  }
  const parts = Object.entries(value).map(async ([part, inner]) => [part, await withFiles(name, inner)])
  return Object.fromEntries((await Promise.all(parts)) as [string, unknown][])
}

/** Keeps with each change what `read` answers, and nothing while it answers nothing. */
export function keepWhileWritten(name: string, read: () => Row | undefined, full: () => void) {
  let pause: ReturnType<typeof setTimeout> | undefined
  const there = new Set<string>()
  let last = ''
  const keep = effect(
    () => {
      pause = undefined
      const fresh = new Map<string, Blob>()
      const row = without(read(), (id, file) => there.has(id) || fresh.set(id, file))
      const text = JSON.stringify(row) ?? ''
      if (text === last) return
      last = text
      if (!row) return void forget(name).then(() => there.clear())
      for (const id of fresh.keys()) there.add(id)
      device('readwrite', (store) => {
        for (const [id, file] of fresh) store.put(file, name + FILE + id)
        store.put(row, name)
        store.transaction.commit()
        return promisifyRequest(store.transaction)
      }).catch(full)
    },
    { scheduler: () => (pause ??= setTimeout(keep, PAUSE)) },
  )
  const keepNow = () => {
    if (!pause) return
    clearTimeout(pause)
    keep()
  }
  addEventListener('pagehide', keepNow)
  return () => {
    keepNow()
    stop(keep)
    removeEventListener('pagehide', keepNow)
  }
}

export async function forget(name: string): Promise<void> {
  await del(name, device)
  await device('readwrite', (store) => {
    store.delete(IDBKeyRange.bound(name + FILE, `${name}${FILE}\uffff`))
    return promisifyRequest(store.transaction)
  })
}
