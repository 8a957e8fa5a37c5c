import { reactive } from 'vue'
import { isPage } from './answers'
import { isHeld, sessionHeaders } from './session'

/** Whether the server can be reached: what the device says, corrected by every check of ours. */
export const network = reactive({ online: true })

let cutOff = globalThis.navigator?.onLine === false
/** The device itself says that it has no network. A check that got no answer is no reason not to try something. */
export const isCutOff = () => cutOff

/** How often the device told that its network came or went. */
let turns = 0
globalThis.addEventListener?.('online', () => {
  cutOff = false
  void comeBack()
})
globalThis.addEventListener?.('offline', () => {
  cutOff = true
  turns++
  network.online = false
})

/** Devices tell of a network before it carries anything, so one check doesn't do. */
async function comeBack(): Promise<void> {
  const turn = ++turns
  check = undefined
  for (let pause = 250; !(await hostReachable()) && pause < 60_000; pause *= 2) {
    await new Promise((done) => setTimeout(done, pause))
    if (turn !== turns) return
  }
}

let check: Promise<boolean> | undefined

/** Asks the server itself. Checks asked for at the same time share one request. */
export function hostReachable(): Promise<boolean> {
  check ??= probe().finally(() => (check = undefined))
  return check
}

async function probe(): Promise<boolean> {
  if (!isHeld()) return false
  const turn = turns
  let reached = false
  try {
    const answer = await fetch(`${APP_CONFIG.apiURL}status?_=${Date.now()}`, {
      cache: 'no-store',
      headers: sessionHeaders(),
      signal: AbortSignal.timeout(30_000),
    })
    // A server that refuses us is a server that we reach. A page is what a network shows to whoever must sign in to it.
    reached = answer.status < 500 && !(answer.ok && isPage(await answer.text()))
  } catch {
    // Nobody answered.
  }
  // What was so before the network came or went says nothing of now.
  if (turn === turns) network.online = reached
  return network.online
}
