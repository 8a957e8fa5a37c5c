import { computed, shallowRef } from 'vue'
import { constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { modules } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { closeNotice, notices } from '@/ui/notices'
import { getNotificationCount } from './counts'
import { alerts, isUrgent, type Alert } from './feeds'
import { viewAlertDetail2 } from './opening'

/** Alerts that somebody closed, each as it was then. They stay closed also while the service hasn't heard of that. */
const closed = shallowRef(keys.read<string[]>('closedAlerts') ?? [])

function keepClosed(versions: string[]): void {
  closed.value = versions
  keys.write('closedAlerts', versions)
}

/** Whoever calls for help may move: their alert says something new then, and is there again. */
const versionOf = ({ unique_id, sent }: Alert) => (sent ? `${unique_id} ${sent}` : String(unique_id))

/** Until 2.0 the id alone was kept. */
const isClosed = (alert: Alert) =>
  [versionOf(alert), String(alert.unique_id)].some((version) => closed.value.includes(version))

/** The alerts that stand above every screen, the newest first: until somebody closed them or opened what they are about. */
export const alertsOverlay = computed(() => listOf(alerts.value).filter((alert) => !isClosed(alert)))

export function closePopup(alert: Alert): void {
  keepClosed([...closed.value, versionOf(alert)])
  // The notice that told of a call for help waits behind its bar.
  notices.filter(({ title, barred }) => barred && title === alert.name).forEach(closeNotice)
  void tellClosed(alert)
}

/** So that it doesn't come back on another device. Without an answer it is told with the next list. */
async function tellClosed({ unique_id, sent }: Alert): Promise<void> {
  try {
    await webRequestObject.postRequest('POST', constanObject.clearNotificationAlert, { unique_id, sent })
    await getNotificationCount()
  } catch {
    // It stays closed here.
  }
}

/** When incidents had changed last, by the service's clock: as they came, and as somebody has read them. */
const [cameAsOf, readAsOf] = [new Map<string, string>(), new Map<string, string>()]

/** An incident has come, as it was after its last change. */
export function noteChange(incident: Id, lastChange?: string): void {
  if (lastChange) cameAsOf.set(String(incident), lastChange)
}

/** An alert may come later than the incident that it is about, and tells nothing new then. */
const isKnown = ({ alert_type, row_id, sent }: Alert) =>
  same(alert_type, modules.incidentReport) && !!sent && sent <= (readAsOf.get(String(row_id)) ?? '')

/** Whoever calls for help may move while their incident is on its way to somebody. */
const hasMoved = ({ type, row_id, sent = '' }: Alert) =>
  isUrgent({ type }) && sent > (readAsOf.get(String(row_id)) ?? sent)

/** Tells again of what the service still has for unread, and forgets the others. */
export function settleClosed(): void {
  const unheard = listOf(alerts.value).filter((alert) => isClosed(alert) || isKnown(alert))
  keepClosed(unheard.map(versionOf))
  for (const alert of unheard) void tellClosed(alert)
}

/** The alert whose record was asked for last. */
let pressed: Alert | undefined

export function openAlert(alert: Alert): Promise<void> {
  pressed = alert
  return viewAlertDetail2(alert)
}

/**
 * A record is there to be read, which ends the alert that led to it. Those of an incident end however somebody opened it.
 * Only the device knows of that: an answer of the service may have got lost.
 */
export function endAlertsOf(module: Id | undefined, record: Id): void {
  const lastChange = cameAsOf.get(String(record))
  if (lastChange && same(module, modules.incidentReport)) readAsOf.set(String(record), lastChange)
  for (const alert of alertsOverlay.value) {
    const isNamed = same(alert.alert_type, module) && same(alert.row_id, record)
    const isRead = same(module, modules.incidentReport)
      ? !hasMoved(alert)
      : same(alert.unique_id, pressed?.unique_id)
    if (isNamed && isRead) closePopup(alert)
  }
}
