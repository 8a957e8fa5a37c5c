import { shallowReactive } from 'vue'
import { same } from '@/core/compare'
import type { Alert } from '@/shared/feeds/feeds'

/** The alerts that stand above every screen, the newest first. */
export const alertsOverlay = shallowReactive<Alert[]>([])

const shown = new Set<string>()

/** Puts alerts in front of those that are there; one that was shown before doesn't come again. */
export function showAlerts(alerts: readonly Alert[]): void {
  const fresh = alerts.filter(({ unique_id }) => !shown.has(String(unique_id)))
  for (const { unique_id } of fresh) shown.add(String(unique_id))
  if (!alertsOverlay.length) alertsOverlay.push(...fresh)
  else for (const alert of fresh) alertsOverlay.unshift(alert)
}

export function closePopup({ unique_id }: Alert): void {
  const place = alertsOverlay.findIndex((alert) => same(alert.unique_id, unique_id))
  if (place >= 0) alertsOverlay.splice(place, 1)
}
