import { shallowRef } from 'vue'
import { isOn, listOf } from '@/core/compare'
import type { PushMessage } from '@/core/device/push'
import { keys } from '@/core/keys'

/** A notification with answer buttons that waits for somebody; it outlives the page. */
export const customNotification = shallowRef<PushMessage | undefined>(
  isOn(keys.get('Custom_notification')) ? keys.read('Custom_notification_data') : undefined,
)

export function showCustomNotification(message: PushMessage): void {
  keys.set('Custom_notification', true)
  keys.write('Custom_notification_data', message)
  customNotification.value = message
}

export function updateCustomNotification(): void {
  keys.set('Custom_notification', false)
  keys.remove('Custom_notification_data')
  customNotification.value = undefined
}

/** A button under a notification; one with an address opens it. */
export interface Answer {
  button_title: string
  url?: string
}

/** The buttons of a notification. Without any it can only be closed. */
export function answersOf(message?: PushMessage): Answer[] {
  const options = answersIn(message?.custom_data)
  return options.length ? options : [{ button_title: 'Close' }]
}

/** The buttons that come with a notification or message, as a record or as its JSON text. */
export function answersIn(data: unknown): Answer[] {
  const record = (typeof data === 'string' ? parsed(data) : data) as { options?: Answer[] } | null | undefined
  return listOf(record?.options)
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
