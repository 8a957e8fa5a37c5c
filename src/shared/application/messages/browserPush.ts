import { listOf } from '@/core/compare'
import { platform } from '@/core/device/platform'
import type { PushMessage } from '@/core/device/push'
import { network } from '@/core/network'
import { webRequestObject } from '@/core/requests'
import { isUrgent } from '@/shared/application/feeds/feeds'
import { onNotificationGCM, OWN_NOTIFICATION } from './receive'
import { MOST_NEWS } from '@/ui/notices'

const OFTEN = 15_000

/** Asks for new push messages for as long as the page is open, until the returned function is called. */
export function receivePushMessages(): () => void {
  const { pushURL } = APP_CONFIG
  if (!pushURL || platform.name !== 'browser') return () => {}
  let since: string | undefined
  let asking = false
  const ask = async () => {
    // A second question before the first answer would bring the same messages again.
    if (!network.online || asking) return
    asking = true
    const answer = await webRequestObject
      .postRequest<{ data: PushMessage[]; since: string }>(
        'GET',
        pushURL,
        since ? { since } : null,
        undefined,
        { timeOut: OFTEN },
      )
      .catch(() => undefined)
    asking = false
    since = answer?.since ?? since
    const messages = listOf(answer?.data)
    // A device that slept gets hundreds at once. Showing those that give way to later ones would hold up the page.
    const latest = [...messages].sort((a, b) => Number(isUrgent(a)) - Number(isUrgent(b))).slice(-MOST_NEWS)
    for (const message of messages) {
      const isShown = message.modid === OWN_NOTIFICATION || latest.includes(message)
      if (isShown) void onNotificationGCM({ ...message, foreground: true })
    }
  }
  // Whatever comes from now on is told.
  void ask()
  const timer = setInterval(ask, OFTEN)
  return () => clearInterval(timer)
}
