import { ref } from 'vue'
import { constanObject } from '@/core/addresses'
import { notifyOnDevice, parkMessage, type PushMessage } from '@/core/device/push'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { getNotificationCount } from '@/shared/application/feeds/counts'
import { alerts } from '@/shared/application/feeds/feeds'
import { canOpenRecord, openRecord } from '@/shared/application/navigation/openRecord'
import { announce, tellFailure } from '@/ui/notices'
import type { Tone } from '@/ui/tones'
import { showCustomNotification } from './customNotification'

export const OWN_NOTIFICATION = '0'

/** How many messages came since the page opened. A screen that lists them looks for new ones whenever it rises. */
export const arrivals = ref(0)

const tones: Record<string, Tone> = {
  success: 'success',
  error: 'danger',
  warning: 'warning',
  wait: 'warning',
}

/** A colleague calls for help. */
export const isCall = ({ type }: PushMessage) => type === 'error'

/** For how many milliseconds somebody at work waits to hear whether the message is for them. */
const SOON = 3000

/**
 * Takes a message from the server: shows it to somebody at work unless their session has ended, or opens what it is about
 * for somebody who tapped it. What that can't be checked for waits for the next time that the page opens.
 */
export async function onNotificationGCM(message: PushMessage): Promise<void> {
  const { foreground } = message
  if (foreground) {
    arrivals.value++
    void getNotificationCount()
    // One that moves isn't counted anew.
    if (isCall(message)) void alerts.refresh()
  }
  try {
    await webRequestObject.postRequest('GET', constanObject.validateToken, null, WebRequestType.VALIDTOKEN, {
      ...(foreground && { timeOut: SOON }),
    })
  } catch (failure) {
    if (!foreground || isRefused(failure)) {
      // A refused session has opened the sign-in page by now.
      parkMessage(message)
      if (!foreground) tellFailure(failure)
      return
    }
  }
  if (message.modid === OWN_NOTIFICATION) {
    if (message.custom_data !== '') showCustomNotification(message)
    return
  }
  const leads = canOpenRecord(message.modid, message.id ?? '')
  if (leads && !foreground) return openRecord(message.modid, message.id)
  // What can't be opened can still be read.
  if (message.title || message.message) show(message, leads)
  if (foreground) void notifyOnDevice(message)
}

const isRefused = (failure: unknown) =>
  failure instanceof FailedRequest && ([400, 401].includes(failure.status) || failure.statusText === 'ended')

function show(message: PushMessage, leads: boolean): void {
  const { title, message: text, type = '' } = message
  const open = () => void onNotificationGCM({ ...message, foreground: false })
  announce({ title, text, tone: tones[type] ?? 'info', open: leads ? open : undefined })
}
