import { del, get, promisifyRequest } from 'idb-keyval'
import { platform } from '@/core/device/platform'
import { keys } from '@/core/keys'
import { device } from '@/shared/device/outbox/queue'

const nameOf = (what: string) => `interrupted ${what} of ${keys.get('userId')}`

/**
 * Keeps what somebody is writing, files included, for when the page closes under them: for a lock, or because the
 * server no longer knows their session. Ends when the returned function is called.
 */
export function keepInterrupted(what: string, read: () => object | undefined): () => void {
  const name = nameOf(what)
  const keep = () => {
    const written = read()
    if (written) void writeAtOnce(name, plain(written)).catch(() => {})
  }
  // A phone ends an application that is out of sight without telling it, often while somebody takes a photo for it.
  const isHidden = () => platform.name !== 'browser' && document.hidden
  const turn = () => (isHidden() ? keep() : void del(name))
  addEventListener('pagehide', keep)
  if (platform.name !== 'browser') addEventListener('visibilitychange', turn)
  return () => {
    if (isHidden()) void del(name)
    removeEventListener('pagehide', keep)
    removeEventListener('visibilitychange', turn)
  }
}

/** Keeps what somebody wrote that could not be sent when they had gone on already. */
export const keepForLater = (what: string, written: object) =>
  writeAtOnce(nameOf(what), plain(written)).catch(() => {})

/** What this person was interrupted in. It is handed out once. */
export async function takeInterrupted<Written>(what: string): Promise<Written | undefined> {
  const name = nameOf(what)
  const written = await get<Written>(name)
  if (written) await del(name)
  return written
}

/** Without a reading before and an answer after, it still gets through while the page closes. */
export function writeAtOnce(name: string, value: unknown): Promise<void> {
  return device('readwrite', (store) => {
    store.put(value, name)
    store.transaction.commit()
    return promisifyRequest(store.transaction)
  })
}

/** The device can't keep what the screen still watches. */
function plain(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(plain)
  if (!value || typeof value !== 'object' || value instanceof Blob) return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, plain(part)]))
}
