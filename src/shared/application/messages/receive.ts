import { ref } from 'vue'
import { constanObject } from '@/core/addresses'
import { forgetParked, notifyOnDevice, parkMessage, type PushMessage } from '@/core/device/push'
import { inTime } from '@/core/patience'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { alertsOverlay } from '@/shared/application/feeds/alertsOverlay'
import { alerts, isUrgent } from '@/shared/application/feeds/feeds'
import { askForNews } from '@/shared/application/feeds/news'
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

/** For how many milliseconds somebody at work waits to hear whether the message is for them. */
const SOON = 3000

/**
 * Takes a message from the server: shows it to somebody at work unless their session has ended, or opens what it is about
 * for somebody who tapped it. What a session had ended for opens after the next sign-in. What the server gave no answer
 * to is offered again if it came from the device, where it is gone; anything else can be pressed again.
 */
export async function onNotificationGCM(message: PushMessage): Promise<void> {
  const { foreground, tap } = message
  if (foreground) {
    arrivals.value++
    askForNews()
  }
  // One that moves isn't counted anew.
  const listed = foreground && isUrgent(message) ? inTime(alerts.refreshed(), SOON) : undefined
  try {
    await webRequestObject.postRequest('GET', constanObject.validateToken, null, WebRequestType.VALIDTOKEN, {
      ...(foreground && { timeOut: SOON }),
    })
  } catch (failure) {
    // A refused session has opened the sign-in page by now.
    const hasEnded = isRefused(failure)
    if (hasEnded || tap) parkMessage({ ...message, offered: !hasEnded })
    if (!foreground) tellFailure(failure)
    if (tap && !hasEnded) offer(message)
    if (!foreground || hasEnded) return
  }
  if (tap) forgetParked()
  if (message.modid === OWN_NOTIFICATION) {
    if (message.custom_data !== '') showCustomNotification(message)
    return
  }
  const leads = canOpenRecord(message.modid, message.id ?? '')
  if (leads && message.offered) return offer(message)
  if (leads && !foreground) return openRecord(message.modid, message.id)
  if (foreground) void notifyOnDevice(message)
  await listed
  // What can't be opened can still be read.
  if (message.title || message.message) show(message, { leads, barred: listed && (() => isBarred(message)) })
}

const isRefused = (failure: unknown) =>
  failure instanceof FailedRequest && ([400, 401].includes(failure.status) || failure.statusText === 'ended')

/** Whether the header shows a call for help in a bar, as it is now; of several it shows the first. */
const isBarred = ({ title }: PushMessage) =>
  alerts.state === 'there' && alertsOverlay.value.find(isUrgent)?.name === title

interface Showing {
  leads: boolean
  barred?: () => boolean
  stays?: boolean
}

function show(message: PushMessage, { leads, ...showing }: Showing): void {
  const { title, message: text, type = '' } = message
  const open = () => void onNotificationGCM({ ...message, foreground: false, offered: false })
  announce({ title, text, tone: tones[type] ?? 'info', open: leads ? open : undefined, ...showing })
}

const offer = (message: PushMessage) =>
  show(message, { leads: canOpenRecord(message.modid, message.id ?? ''), stays: true })
