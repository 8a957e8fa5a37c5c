import { platform } from '@/core/device/platform'
import { removeNotifications } from '@/core/device/push'
import { secureStorage } from '@/core/device/secureStorage'
import { clearStorage } from '@/core/device/start'
import { keys, personalKeys } from '@/core/keys'
import { keepLastSession } from '@/core/lastSession'
import { logOut } from '@/core/logOut'
import { pages } from '@/core/pages'
import { FailedRequest } from '@/core/requests'
import { forgetCopies } from '@/shared/device/outbox/keptForms'

/** What goes with the session; the rest lets the same person come back with their PIN. */
const ending = [
  ...personalKeys,
  'onNoticationData',
  'token',
  'is_fingerprint_allowed',
  'x-api-key',
  'x-access-token',
  'accessToken_aws',
  'idToken_aws',
  'apikey_aws',
  'jwt-token',
  'previousLocation',
]

/**
 * Ends the session at the server, then here. When the server can't be asked, the person stays signed in. Clearing the
 * cache forgets also what was downloaded and who was signed in, but no report that waits to be sent.
 */
export async function signOut({ clearCache = false } = {}): Promise<void> {
  await logOut().catch((failure) => {
    const ended = failure instanceof FailedRequest && failure.status === 401
    if (!ended) throw failure
  })
  await forgetPush()
  await forgetCopies()
  // Filled in for the next person on this device, it would let them in as this one.
  await secureStorage.remove('password')
  if (clearCache) await clearStorage()
  else keys.remove(...ending)
  await keepLastSession()
  pages.open('signIn')
}

async function forgetPush(): Promise<void> {
  if (platform.name === 'browser') return
  const { PushNotifications } = await import('@capacitor/push-notifications')
  await Promise.allSettled([PushNotifications.unregister(), removeNotifications()])
}
