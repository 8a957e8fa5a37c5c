import { ref } from 'vue'
import { constanObject } from '@/core/addresses'
import { notifyOnDevice, parkMessage, type PushMessage } from '@/core/device/push'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { getNotificationCount } from '@/shared/application/feeds/counts'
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

/**
 * Takes a message from the server: shows it to somebody at work, or opens what it is about for somebody who tapped it.
 * What can't be checked with the server waits for the next time that the page opens.
 */
export async function onNotificationGCM(message: PushMessage): Promise<void> {
  try {
    await webRequestObject.postRequest('GET', constanObject.validateToken, null, WebRequestType.VALIDTOKEN)
  } catch (failure) {
    // A refused session has opened the sign-in page by now.
    parkMessage(message)
    if (!message.foreground) tellFailure(failure)
    return
  }
  if (message.foreground) {
    arrivals.value++
    void getNotificationCount()
  }
  if (message.modid === OWN_NOTIFICATION) {
    if (message.custom_data !== '') showCustomNotification(message)
    return
  }
  const leads = canOpenRecord(message.modid, message.id ?? '')
  if (leads && !message.foreground) return openRecord(message.modid, message.id)
  // What can't be opened can still be read.
  if (message.title || message.message) show(message, leads)
  if (message.foreground) void notifyOnDevice(message)
}

function show(message: PushMessage, leads: boolean): void {
  const { title, message: text, type = '' } = message
  const open = () => void onNotificationGCM({ ...message, foreground: false })
  announce({ title, text, tone: tones[type] ?? 'info', open: leads ? open : undefined })
}
