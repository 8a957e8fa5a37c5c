import { shallowRef } from 'vue'
import { isOn } from '@/core/compare'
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

/** The buttons of a notification, which come as a record or as its JSON text. Without any it can only be closed. */
export function answersOf(message?: PushMessage): Answer[] {
  const { options } = read(message?.custom_data) ?? {}
  return options?.length ? options : [{ button_title: 'Close' }]
}

function read(data: unknown): { options?: Answer[] } | undefined {
  if (typeof data !== 'string') return data as { options?: Answer[] }
  try {
    return JSON.parse(data)
  } catch {
    return undefined
  }
}
