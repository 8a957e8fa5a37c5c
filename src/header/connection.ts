import { keys } from '@/core/keys'
import { log } from '@/core/log'
import { hostReachable } from '@/core/network'

/** What the last check said; nothing before the first. */
let online: boolean | undefined
let offlineSince: Date | undefined

/** Asks whether the server can be reached, and logs for how long it couldn't. Screens follow `network.online`. */
export async function checkNetAvailable(): Promise<void> {
  const reachable = await hostReachable()
  if (reachable === online) return
  online = reachable
  const now = new Date()
  if (!reachable) offlineSince = now
  else if (offlineSince) {
    log.message(`App was offline from ${offlineSince} to ${now}, user ${keys.get('userId')}`)
  }
}
