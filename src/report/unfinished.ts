import { get, update } from 'idb-keyval'
import { effect, stop } from 'vue'
import { same } from '@/core/compare'
import { keys } from '@/core/keys'
import { log } from '@/core/log'
import { network } from '@/core/network'
import { mediaItem, type MediaItem } from '@/shared/media/items'
import { contentOf, readQueue } from '@/shared/outbox/queue'
import type { StoredReport } from './model/edit'
import type { FormState, ReportForm } from './model/reportForm'
import { downloadReport } from './storedReport'

/** A report as it was last typed, for when its page is closed before it was saved or sent. */
interface Row {
  tempId: number
  userId: string
  /** In milliseconds. */
  changed: number
  /** What the form packed. */
  state: string
}

const TABLE = 'unfinishedReports'
/** In milliseconds; who types fast causes one writing for a few keys. */
const PAUSE = 50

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
      const state = form.packed
      // An empty form is nothing to come back to.
      if (last !== undefined && state !== last) {
        const row = { tempId, userId: keys.get('userId'), changed: Date.now(), state }
        change((rows) => [...rows.filter((other) => other.tempId !== tempId), row]).catch((failure) =>
          log.error(`An unfinished report is not kept: ${failure}`),
        )
      }
      last = state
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
  const state = JSON.parse(row.state) as FormState
  await bringFiles(state, row.tempId)
  return { changed: row.changed, state }
}

/** Gives the report's files their contents again: from the device, or from the server that has them already. */
async function bringFiles(state: FormState, tempId: number): Promise<void> {
  const items = [...mediaItems(state)]
  if (!items.length) return
  const { createReportFiles } = await readQueue()
  const rows = createReportFiles.filter((file) => same(file.incidentTempId, tempId))
  const sent: MediaItem[] = []
  for (const item of items) {
    const row = rows.find((file) => same(file.timeStamp, item.id))
    if (!row) {
      sent.push(item)
      continue
    }
    const content = await contentOf(row)
    const { src, dSrc } = await mediaItem(new File([content], item.title, { type: content.type }))
    Object.assign(item, { src, dSrc })
  }
  const incident = Number(state.report.incidentId)
  if (!sent.length || !(incident > 0) || !network.online) return
  const { attachment = [], dynamicQues = [] } = await downloadReport(incident).catch(
    () => ({}) as StoredReport,
  )
  const answered = dynamicQues.flatMap((group) => group.answer).flatMap(({ files = [] }) => files)
  for (const item of sent) {
    const own = attachment.find((file) => same(file.tempId, item.id))
    const file = answered.find((one) => same(one.tempId, item.id))
    Object.assign(item, own, file && { src: file.url, dSrc: file.icon }, { title: item.title })
  }
}

function* mediaItems(value: unknown): Generator<MediaItem> {
  if (!value || typeof value !== 'object') return
  if ('title' in value && 'id' in value) yield value as MediaItem
  else for (const part of Object.values(value)) yield* mediaItems(part)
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
