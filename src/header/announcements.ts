import { get, update } from 'idb-keyval'
import { shallowReactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType } from '@/core/requestTypes'
import { announce, closeNotice, type Notice } from '@/ui/notices'
import { toneOf } from './bars'
import { sos } from './sos'

/** Something that everybody is told. */
interface Announcement {
  unique_id: Id
  type?: string
  title?: string
  time?: string
  description?: string
  /** The service names it until it was read; what devices kept until 2.0 it took for read. */
  isNamed?: true
}

const { ListAppAlerts, ListNotificationOverlay } = CommsAndTaskWebRequestType

const ask = (url: string, parameters: object, requestType: number) =>
  webRequestObject
    .postRequest<{ data: Announcement[] | null }>('GET', url, parameters, requestType)
    .then(({ data }) => listOf(data))
    .catch(() => undefined)

/** What has to be read before going on; the last one is on top. */
export const notificatioAlerts = shallowReactive<Announcement[]>([])

/** What a full device can't keep is known as long as the page is open. */
const unkept = new Map<string, unknown[]>()

const kept = async <Entry>(name: string) => ((unkept.get(name) ?? (await get(name))) as Entry[]) ?? []

async function keep<Entry>(name: string, next: (before: Entry[]) => Entry[]): Promise<void> {
  let entries: Entry[] = []
  const change = (before: Entry[] = []) => (entries = next((unkept.get(name) as Entry[]) ?? before))
  await update(name, change).then(
    () => unkept.delete(name),
    () => unkept.set(name, entries),
  )
}

/** The device keeps them for each person apart, and the ids of those that were read until the service has heard of it. */
const listName = () => `announcements of ${keys.get('userId')}`
const readName = () => `announcements read by ${keys.get('userId')}`
const readHere = () => kept<Id>(readName())

export async function showUnread(): Promise<void> {
  const rows = await kept<Announcement>(listName())
  notificatioAlerts.splice(0, Infinity, ...except(await readHere(), rows))
}

/** The service names them until it hears that somebody has read them, on whatever device. */
export async function getAppAlerts(): Promise<void> {
  const told = await readHere()
  const rows = await ask(constanObject.getListAppAlerts, { read: told.join() }, ListAppAlerts)
  if (!rows) return
  await keep<Announcement>(listName(), (before) => {
    const known = except(told, before).filter(
      (row) => !row.isNamed || rows.some(({ unique_id }) => same(unique_id, row.unique_id)),
    )
    const news = except(
      known.map(({ unique_id }) => unique_id),
      rows,
    )
    return [...news.map((row) => ({ ...row, isNamed: true as const })), ...known]
  })
  await keep<Id>(readName(), (ids) => ids.filter((id) => !told.includes(id)))
  await showUnread()
}

/** Takes the one that was shown: another may have come on top of it. */
export async function closeNotificatioAlertsPopup(shown: Id): Promise<void> {
  notificatioAlerts.splice(0, Infinity, ...except([shown], notificatioAlerts))
  await keep<Id>(readName(), (ids) => [...ids, shown])
  await getAppAlerts()
}

const except = (ids: Id[], rows: Announcement[]) =>
  rows.filter(({ unique_id }) => !ids.some((id) => same(id, unique_id)))

const PACE = 5000

let earlier: Notice[] = []
let pace: ReturnType<typeof setInterval> | undefined

/**
 * Shows the latest announcements one after the other, in place of earlier ones. An answer can get lost, so the service
 * tells the same until it hears with the next request that the device had it.
 */
export async function getNotificationOverlay(): Promise<void> {
  const name = `announcements ${ListNotificationOverlay} told to ${keys.get('userId')}`
  const told = async () => (await kept<Announcement>(name)).map(({ unique_id }) => unique_id)
  const had = (await told()).join()
  const rows = await ask(constanObject.getListNotificationOverlay, { had }, ListNotificationOverlay)
  if (!rows) return
  const news = except(await told(), rows)
  if (news.length) showInTurn(news)
  await keep(name, () => rows)
}

function showInTurn(rows: Announcement[]): void {
  clearInterval(pace)
  earlier.forEach(closeNotice)
  earlier = []
  const next = () => {
    const row = rows.shift()
    if (!row) return clearInterval(pace)
    const { title, description: text, type } = row
    earlier.push(announce({ title, text, tone: toneOf(type), stays: true, waits: () => sos.open }))
  }
  next()
  pace = setInterval(next, PACE)
}
