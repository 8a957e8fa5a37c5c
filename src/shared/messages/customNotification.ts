import { shallowRef } from 'vue'
import type { PushMessage } from '@/core/device/push'
import { isOn } from '@/core/compare'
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
