import { get, set, update } from 'idb-keyval'
import { shallowReactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { toldTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType } from '@/core/requestTypes'
import { announce, closeNotice, type Notice } from '@/ui/notices'
import { toneOf } from './bars'

/** Something that everybody is told. */
interface Announcement {
  unique_id?: Id
  type?: string
  title?: string
  time?: string
  description?: string
}

const { ListAppAlerts, ListNotificationOverlay } = CommsAndTaskWebRequestType

/**
 * Shows what is new; without an answer nothing is. An answer can get lost, so the service tells the same until it hears
 * with the next request that the device had it.
 */
async function announced(
  url: string,
  requestType: number,
  show: (news: Announcement[]) => unknown,
): Promise<void> {
  const name = `announcements ${requestType} told to ${keys.get('userId')}`
  const told = async () => (await get<Announcement[]>(name)) ?? []
  const had = (await told()).map(({ unique_id }) => unique_id).join()
  const answer = await webRequestObject
    .postRequest<{ data: Announcement[] | null }>('GET', url, had ? { had } : null, requestType)
    .catch(() => undefined)
  if (!answer) return
  const rows = listOf(answer.data)
  const news = without(await told(), rows)
  if (news.length) await show(news.map((row) => ({ ...row, time: toldTime(row.time) })))
  if (rows.length || had) await set(name, rows)
}

/** What has to be read before going on; the last one is on top. */
export const notificatioAlerts = shallowReactive<Announcement[]>([])

/** The device keeps them until they were read, for each person apart. */
const unread = () => `announcements of ${keys.get('userId')}`

export async function showUnread(): Promise<void> {
  notificatioAlerts.splice(0, Infinity, ...((await get<Announcement[]>(unread())) ?? []))
}

export function getAppAlerts(): Promise<void> {
  return announced(constanObject.getListAppAlerts, ListAppAlerts, async (news) => {
    await update<Announcement[]>(unread(), (kept = []) => [...without(kept, news), ...kept])
    await showUnread()
  })
}

export function closeNotificatioAlertsPopup(): void {
  const read = notificatioAlerts.pop()
  if (read) void update<Announcement[]>(unread(), (kept = []) => without([read], kept))
}

/** The rows of the second list that the first doesn't have. */
function without(known: Announcement[], rows: Announcement[]): Announcement[] {
  return rows.filter((row) => !known.some(({ unique_id }) => same(unique_id, row.unique_id)))
}

const PACE = 5000

let earlier: Notice[] = []
let pace: ReturnType<typeof setInterval> | undefined

/** Shows the latest announcements one after the other, in place of earlier ones. */
export function getNotificationOverlay(): Promise<void> {
  return announced(constanObject.getListNotificationOverlay, ListNotificationOverlay, showInTurn)
}

function showInTurn(rows: Announcement[]): void {
  clearInterval(pace)
  earlier.forEach(closeNotice)
  earlier = []
  const next = () => {
    const row = rows.shift()
    if (!row) return clearInterval(pace)
    const { title, description: text, type } = row
    earlier.push(announce({ title, text, tone: toneOf(type), stays: true }))
  }
  next()
  pace = setInterval(next, PACE)
}
