import { reactive } from 'vue'
import { isPage } from './answers'
import { hasSession, isHeld, sessionHeaders } from './session'
import { hearAnswer } from './upToDate'

/** Whether the server can be reached: what the device says, corrected by every check of ours. */
export const network = reactive({ online: true })

let cutOff = globalThis.navigator?.onLine === false
/** The device itself says that it has no network. A check that got no answer is no reason not to try something. */
export const isCutOff = () => cutOff

/** How often the device told that its network came or went. */
let turns = 0
globalThis.addEventListener?.('online', () => {
  cutOff = false
  turns++
  check = undefined
  void hostReachable()
})
globalThis.addEventListener?.('offline', () => {
  cutOff = true
  turns++
  network.online = false
})

const LONGEST_PAUSE = 30_000
/** The turn in which the server is asked again and again. */
let persistent: number | undefined

/**
 * Devices tell of a network before it carries anything, and never tell when it does. So one check doesn't do: where
 * somebody is at work, it is repeated until the server answers.
 */
async function persist(): Promise<void> {
  if (cutOff || persistent === turns) return
  const turn = (persistent = turns)
  for (let pause = 250; turn === turns && !network.online && hasSession(); pause *= 2) {
    await new Promise((done) => setTimeout(done, Math.min(pause, LONGEST_PAUSE)))
    if (turn === turns && !network.online && hasSession()) await hostReachable()
  }
  if (persistent === turn) persistent = undefined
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
  const asked = performance.now()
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
  if (reached) hearAnswer(asked)
  // What was so before the network came or went says nothing of now.
  if (turn === turns) {
    network.online = reached
    if (!reached) void persist()
  }
  return network.online
}
