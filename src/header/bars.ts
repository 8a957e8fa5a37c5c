import { shallowReactive } from 'vue'
import { same } from '@/core/compare'
import { keys } from '@/core/keys'
import type { Counts } from '@/shared/application/feeds/counts'
import type { Alert } from '@/shared/application/feeds/feeds'
import type { Tone } from '@/ui/tones'

/** The alerts that stand above every screen, the newest first. */
export const alertsOverlay = shallowReactive<Alert[]>([])

const shown = new Set<string>()

/** Remembered on the device, so that they don't come back with the next page. */
const closedAlerts = () => keys.read<string[]>('closedAlerts') ?? []

/** Puts alerts in front of those that are there; one that was shown before doesn't come again. */
export function showAlerts(alerts: readonly Alert[]): void {
  const ids = alerts.map(({ unique_id }) => String(unique_id))
  const closed = closedAlerts().filter((id) => ids.includes(id))
  keys.write('closedAlerts', closed)
  const fresh = alerts.filter((_alert, place) => !shown.has(ids[place]) && !closed.includes(ids[place]))
  for (const id of ids) shown.add(id)
  if (!alertsOverlay.length) alertsOverlay.push(...fresh)
  else for (const alert of fresh) alertsOverlay.unshift(alert)
}

/** Such as a colleague who calls for help. */
export const isUrgent = ({ type }: Alert) => type === 'error'

/** The shown alerts with the latest in front, as the feed names them; the first is the one to see where there is room for one. */
export function latestFirst(feed: readonly Alert[] = []): Alert[] {
  const place = ({ unique_id }: Alert) => {
    const found = feed.findIndex((alert) => same(alert.unique_id, unique_id))
    return found < 0 ? feed.length : found
  }
  return [...alertsOverlay].sort((a, b) => place(a) - place(b))
}

export function closePopup({ unique_id }: Alert): void {
  const place = alertsOverlay.findIndex((alert) => same(alert.unique_id, unique_id))
  if (place >= 0) alertsOverlay.splice(place, 1)
  keys.write('closedAlerts', [...closedAlerts(), String(unique_id)])
}

const tones: Record<string, Tone> = {
  error: 'danger',
  success: 'success',
  information: 'info',
  warning: 'warning',
  alert: 'danger',
}

/** The look of an alert or announcement of some type. */
export const toneOf = (type = ''): Tone => tones[type] ?? 'neutral'

/** What the bar says of messages that still have to be confirmed; nothing when there are none. */
export function mandatoryText({ mandatory }: Counts): string {
  const { count = 0, data = [] } = mandatory ?? {}
  if (count > 1) return `You have ${count} Mandatory Confirmations Outstanding `
  return count ? `Mandatory Confirmation Outstanding:${data[0]?.message_subject ?? ''}` : ''
}
