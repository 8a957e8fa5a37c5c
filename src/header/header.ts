import { watch } from 'vue'
import { keys } from '@/core/keys'
import { hasNotificationPermission } from '@/core/menus'
import { network } from '@/core/network'
import { Screen } from '@/core/screen'
import { getNotificationCount, inComimgMsg } from '@/shared/counts/counts'
import { receivePushMessages } from '@/shared/messages/browserPush'
import { outbox } from '@/shared/outbox/outbox'
import { loadProfileImage } from '@/shared/pictures/pictures'
import { tell } from '@/ui/notices'
import { getAppAlerts, getNotificationOverlay } from './announcements'
import { showAlerts } from './bars'
import { checkNetAvailable } from './connection'
import { alerts } from './feeds'
import { venueAreas } from './venueAreas'

const MINUTE = 60_000

/** Organisations whose people hear of every kind of news within minutes, not only when they open the application. */
const closelyInformed = ['324', '597']

/** What goes on behind every screen for as long as the page is open. */
export class Header extends Screen {
  start(): void {
    const news = () => Promise.all([getNotificationCount(), getNews()])
    void news()
    this.every(5 * MINUTE, closelyInformed.includes(keys.get('SITE_ID')) ? news : getNotificationCount)

    void checkNetAvailable()
    this.every(MINUTE, checkNetAvailable)
    this.until(
      watch(
        () => network.online,
        (online) => online && void loadProfileImage(),
        { immediate: true },
      ),
    )
    void outbox.start()
    this.until(watch(() => outbox.state.delivered, tellDelivered))

    // A new alert is to be seen, not only counted.
    this.until(
      watch(
        () => alerts.value,
        (rows = []) => showAlerts(rows),
      ),
    )
    this.until(
      watch(
        () => inComimgMsg.value.unread_alert_count,
        (now = 0, before = Infinity) => now > before && void alerts.refresh(),
      ),
    )
    this.until(receivePushMessages())
    // The filters must have them without a network too.
    venueAreas.get().catch(() => {})
  }
}

async function getNews(): Promise<void> {
  void getAppAlerts()
  if (!hasNotificationPermission('alertNotification')) return
  void getNotificationOverlay()
  await alerts.refresh()
}

/** Tells that reports which waited on the device have arrived. */
function tellDelivered(reports: number): void {
  if (!reports) return
  outbox.state.delivered = 0
  tell(
    reports === 1 ? 'Your stored report has been sent.' : `Your ${reports} stored reports have been sent.`,
    'success',
  )
}
