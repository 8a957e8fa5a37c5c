import { get, update } from 'idb-keyval'
import { effect, stop } from 'vue'
import { same } from '@/core/compare'
import { keys } from '@/core/keys'
import { mediaItem, type MediaItem } from '@/shared/media/items'
import { contentOf, readQueue } from '@/shared/outbox/queue'
import type { FormState, ReportForm } from './model/reportForm'

/** A report as it was last typed, for when its page is closed before it was saved or sent. */
interface Row {
  tempId: number
  userId: string
  /** In milliseconds. */
  changed: number
  /** A `FormState` as JSON, without the contents of files: these wait in the outbox. */
  state: string
}

const TABLE = 'unfinishedReports'
const PAUSE = 300

const change = (next: (rows: Row[]) => Row[]) => update<Row[]>(TABLE, (rows = []) => next(rows))

/** Keeps a report on the device with every change, until the returned function is called. */
export function keepOnDevice(form: ReportForm): () => void {
  const { tempId } = form.report
  const release = claim(tempId)
  let last: string | undefined
  let pause: ReturnType<typeof setTimeout> | undefined
  const keep = effect(
    () => {
      pause = undefined
      const state = JSON.stringify(form.state, (_name, value) => (value instanceof Blob ? undefined : value))
      // An empty form is nothing to come back to.
      if (last !== undefined && state !== last) {
        const row = { tempId, userId: keys.get('userId'), changed: Date.now(), state }
        void change((rows) => [...rows.filter((other) => other.tempId !== tempId), row])
      }
      last = state
    },
    { scheduler: () => (pause ??= setTimeout(keep, PAUSE)) },
  )
  const keepNow = () => {
    if (pause) keep()
  }
  addEventListener('pagehide', keepNow)
  return () => {
    keepNow()
    stop(keep)
    removeEventListener('pagehide', keepNow)
    release()
  }
}

export function forget(tempId: number): Promise<void> {
  return change((rows) => rows.filter((row) => row.tempId !== tempId))
}

/** What this person wrote last and neither saved, sent nor gave up, unless it is open in some page. */
export async function findUnfinished(): Promise<{ changed: number; state: FormState } | undefined> {
  const rows = (await get<Row[]>(TABLE)) ?? []
  const open = await claimed()
  const row = rows.findLast(({ tempId, userId }) => same(userId, keys.get('userId')) && !open.has(tempId))
  if (!row) return undefined
  const files = await filesOf(row.tempId)
  const withFile = (_name: string, value: unknown) => {
    const { id, title } = (value ?? {}) as Partial<MediaItem>
    return title === undefined ? value : { ...files.get(String(id)), ...(value as MediaItem) }
  }
  return { changed: row.changed, state: JSON.parse(row.state, withFile) }
}

async function filesOf(tempId: number): Promise<Map<string, MediaItem>> {
  const { createReportFiles } = await readQueue()
  const own = createReportFiles.filter((file) => same(file.incidentTempId, tempId))
  const items = own.map(async (row) => {
    const { src, dSrc } = await mediaItem((await contentOf(row)) as File)
    return [row.timeStamp, { src, dSrc } as MediaItem] as const
  })
  return new Map(await Promise.all(items))
}

const locks = globalThis.navigator?.locks as LockManager | undefined
const LOCK = 'report '

/** Marks a report as open in this page until the returned function is called. */
function claim(tempId: number): () => void {
  let release = () => {}
  const closed = new Promise<void>((resolve) => (release = resolve))
  void locks?.request(LOCK + tempId, () => closed)
  return release
}

/** The reports that are open in any page of this browser. */
async function claimed(): Promise<Set<number>> {
  const { held = [] } = (await locks?.query()) ?? {}
  return new Set(held.map(({ name = '' }) => Number(name.replace(LOCK, ''))))
}
