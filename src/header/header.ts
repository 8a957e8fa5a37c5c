import { watch } from 'vue'
import { keys } from '@/core/keys'
import type { Loaded } from '@/core/loaded'
import { hasNotificationPermission } from '@/core/menus'
import { network } from '@/core/network'
import { Screen } from '@/core/screen'
import { alertsOverlay, settleClosed } from '@/shared/application/feeds/alertsOverlay'
import { getNotificationCount, inComimgMsg, type Counts } from '@/shared/application/feeds/counts'
import { alerts, isUrgent, tasks } from '@/shared/application/feeds/feeds'
import { askForNews } from '@/shared/application/feeds/news'
import { receivePushMessages } from '@/shared/application/messages/browserPush'
import { venueAreas } from '@/shared/device/lists/venueAreas'
import { outbox } from '@/shared/device/outbox/outbox'
import { sendAllRests } from '@/shared/forms/entries/files'
import { loadProfileImage } from '@/shared/media/pictures/pictures'
import { tell } from '@/ui/notices'
import { getAppAlerts, getNotificationOverlay, showUnread } from './announcements'
import { checkNetAvailable } from './connection'
import { sos } from './sos'

const MINUTE = 60_000

/** Organisations whose people hear of every kind of news within minutes, not only when they open the application. */
const closelyInformed = ['324', '597']

/** What goes on behind every screen for as long as the page is open. */
export class Header extends Screen {
  start(): void {
    this.every(5 * MINUTE, closelyInformed.includes(keys.get('SITE_ID')) ? getNews : askForNews)
    void checkNetAvailable()
    this.every(MINUTE, checkNetAvailable)
    // Until the first counts come, nobody knows whether anything is new.
    const isUncounted = () => !inComimgMsg.value.module_count
    this.every(MINUTE, () => network.online && isUncounted() && void getNotificationCount())
    // A call for help may be among those that didn't come; or its maker moves, or its reader closes it on another device.
    const isCalled = () => alertsOverlay.value.some(isUrgent)
    this.every(MINUTE, () => network.online && (lacks(alerts) || isCalled()) && void alerts.renew())
    // Phones tell a page nothing while it is out of sight.
    if (globalThis.document) this.listen(document, 'visibilitychange', () => document.hidden || askForNews())
    void showUnread()
    // Whoever comes back into the network hears at once what they missed.
    this.until(watch(() => network.online, connected, { immediate: true }))
    void outbox.start()
    this.every(MINUTE, sendAllRests)
    this.until(watch(() => outbox.state.delivered, tellDelivered))

    this.until(watch(() => alerts.value, settleClosed))
    this.follow(alerts, 'unread_alert_count')
    this.follow(tasks, 'task_count')
    this.until(receivePushMessages())
    this.until(sos.start())
    // The filters must have them without a network too.
    venueAreas.get().catch(() => {})
  }

  /** Keeps a list that somebody may be looking at up to date: a new alert is to be seen, not only counted. */
  private follow(list: Loaded<unknown>, count: keyof Counts): void {
    this.until(
      watch(inComimgMsg, (now, before) => {
        // The first count comes together with the first list.
        const isFirst = before[count] === undefined && list.state === 'loading'
        const isOld = now[count] !== before[count] && !isFirst && list.state !== 'idle'
        if (isOld || lacks(list)) void list.refresh()
      }),
    )
  }
}

/** It didn't come, and may come another time. */
const lacks = ({ state, closed }: Loaded<unknown>) => state === 'failed' && !closed

function connected(online: boolean): void {
  if (!online) return
  void sendAllRests()
  void loadProfileImage()
  getNews()
}

function getNews(): void {
  void getNotificationCount()
  void getAppAlerts()
  // Calls for help are for everybody.
  void alerts.refresh()
  if (hasNotificationPermission('alertNotification')) void getNotificationOverlay()
  if (tasks.state !== 'idle') void tasks.refresh()
}

/** Tells that reports which waited on the device have arrived. */
function tellDelivered(reports: number): void {
  if (!reports) return
  void outbox.told()
  tell(
    reports === 1 ? 'Your stored report has been sent.' : `Your ${reports} stored reports have been sent.`,
    'success',
  )
}
