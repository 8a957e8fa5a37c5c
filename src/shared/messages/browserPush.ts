import { platform } from '@/core/device/platform'
import type { PushMessage } from '@/core/device/push'
import { network } from '@/core/network'
import { webRequestObject } from '@/core/requests'
import { onNotificationGCM } from './receive'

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
      .postRequest<{ data: PushMessage[]; since: string }>('GET', pushURL, since ? { since } : null)
      .catch(() => undefined)
    asking = false
    since = answer?.since ?? since
    for (const message of answer?.data ?? []) void onNotificationGCM({ ...message, foreground: true })
  }
  // Whatever comes from now on is told.
  void ask()
  const timer = setInterval(ask, OFTEN)
  return () => clearInterval(timer)
}
