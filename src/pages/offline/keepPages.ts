import { platform } from '@/core/device/platform'
import { log } from '@/core/log'

/** Lets a browser open the pages without a network from now on; a phone app has them anyway. */
export function keepPages(): void {
  if (!import.meta.env.PROD || platform.name !== 'browser' || !('serviceWorker' in navigator)) return
  navigator.serviceWorker.register('offline.js').catch((failure) => log.error(`Pages not kept: ${failure}`))
}
