import { shallowReactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { toldTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType } from '@/core/requestTypes'
import { closeToast, showToast, type Toast } from '@/shared/messages/toasts'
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

/** What is new; without an answer nothing is. */
async function announced(url: string, requestType: number): Promise<Announcement[]> {
  return webRequestObject.postRequest<{ data: Announcement[] | null }>('GET', url, null, requestType).then(
    ({ data }) => listOf(data).map((row) => ({ ...row, time: toldTime(row.time) })),
    () => [],
  )
}

/** What has to be read before going on; the last one is on top. */
export const notificatioAlerts = shallowReactive<Announcement[]>([])

export async function getAppAlerts(): Promise<void> {
  const alerts = await announced(constanObject.getListAppAlerts, ListAppAlerts)
  // What nobody has read yet stays, whether or not the answer names it again.
  const known = new Set(notificatioAlerts.map(({ unique_id }) => String(unique_id)))
  notificatioAlerts.unshift(...alerts.filter(({ unique_id }) => !known.has(String(unique_id))))
}

export function closeNotificatioAlertsPopup(): void {
  notificatioAlerts.pop()
}

const PACE = 5000

let earlier: Toast[] = []
let pace: ReturnType<typeof setInterval> | undefined

/** Shows the latest announcements one after the other, in place of earlier ones. */
export async function getNotificationOverlay(): Promise<void> {
  const rows = await announced(constanObject.getListNotificationOverlay, ListNotificationOverlay)
  if (!rows.length) return
  clearInterval(pace)
  earlier.forEach(closeToast)
  earlier = []
  const next = () => {
    const row = rows.shift()
    if (!row) return clearInterval(pace)
    const { title, description: text, type } = row
    earlier.push(showToast({ title, text, tone: toneOf(type), stays: true }))
  }
  next()
  pace = setInterval(next, PACE)
}
