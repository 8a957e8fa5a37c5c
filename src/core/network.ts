import { reactive } from 'vue'
import { sessionHeaders } from './session'

/** Whether the server can be reached: what the device says, corrected by every check of ours. */
export const network = reactive({ online: true })

globalThis.addEventListener?.('online', () => void hostReachable())
globalThis.addEventListener?.('offline', () => (network.online = false))

let check: Promise<boolean> | undefined

/** Asks the server itself. Checks asked for at the same time share one request. */
export function hostReachable(): Promise<boolean> {
  check ??= probe().finally(() => (check = undefined))
  return check
}

async function probe(): Promise<boolean> {
  try {
    const answer = await fetch(`${APP_CONFIG.apiURL}status?_=${Date.now()}`, {
      cache: 'no-store',
      headers: sessionHeaders(),
      signal: AbortSignal.timeout(30_000),
    })
    // A server that refuses us is a server that we reach.
    network.online = answer.status < 500
  } catch {
    network.online = false
  }
  return network.online
}
