import { reactive } from 'vue'
import { isPage } from './answers'
import { inTime } from './patience'
import { hasSession, isHeld, sessionHeaders } from './session'
import { hearAnswer } from './upToDate'

/** Whether the server can be reached: what the device says, corrected by every check of ours. */
export const network = reactive({ online: true })

let cutOff = globalThis.navigator?.onLine === false
/** The device itself says that it has no network. A check that got no answer is no reason not to try something. */
export const isCutOff = () => cutOff

/** How often the device told that its network came or went, and when it last did. */
let turns = 0
let turned = -Infinity
function turn(): void {
  turns++
  turned = performance.now()
}
globalThis.addEventListener?.('online', () => {
  cutOff = false
  turn()
  check = undefined
  void hostReachable()
})
globalThis.addEventListener?.('offline', () => {
  cutOff = true
  turn()
  network.online = false
})

/** When the server was asked what it answered last. */
let answered = -Infinity

/** Whatever the server answers shows that it can be reached. */
export function noteAnswer(asked: number): void {
  answered = Math.max(answered, asked)
  // What was so before the network came or went says nothing of now.
  if (asked >= turned) network.online = true
}

/** In milliseconds: a slow server is there all the same, and nobody may wait for long to hear that the network is back. */
const [PATIENCE, LONGEST_PAUSE] = [30_000, 10_000]
/** After so many another check goes out beside the last: what was asked too early is never answered on some networks. */
const SOON = 5000
/** The turn in which the server is asked again and again. */
let persistent: number | undefined

/**
 * Devices tell of a network before it carries anything, and never tell when it does. So one check doesn't do: where
 * somebody is at work, it is repeated until the server answers.
 */
async function persist(): Promise<void> {
  if (cutOff || persistent === turns) return
  const own = (persistent = turns)
  const isDue = () => own === turns && !network.online && hasSession()
  for (let pause = 250; isDue(); pause = Math.min(2 * pause, LONGEST_PAUSE)) {
    await new Promise((done) => setTimeout(done, pause))
    if (isDue()) await inTime(begin(PATIENCE), Math.max(pause, SOON))
  }
  if (persistent === own) persistent = undefined
}

let check: Promise<boolean> | undefined

/** Asks the server itself. Checks asked for at the same time share one request. */
export const hostReachable = (patience = PATIENCE): Promise<boolean> => check ?? begin(patience)

function begin(patience: number): Promise<boolean> {
  const own = probe(patience).finally(() => {
    if (check === own) check = undefined
  })
  return (check = own)
}

/**
 * Whether the server answers at all. Where a network carries nothing, nobody at work waits longer than this for what they
 * can go on without.
 */
export const answersSoon = async () => !!(await inTime(hostReachable(SOON), SOON))

async function probe(patience: number): Promise<boolean> {
  if (!isHeld()) return false
  const asked = performance.now()
  let reached = false
  try {
    const answer = await fetch(`${APP_CONFIG.apiURL}status?_=${Date.now()}`, {
      cache: 'no-store',
      headers: sessionHeaders(),
      signal: AbortSignal.timeout(patience),
    })
    // A server that refuses us is a server that we reach. A page is what a network shows to whoever must sign in to it.
    reached = answer.status < 500 && !(answer.ok && isPage(await answer.text()))
  } catch {
    // Nobody answered.
  }
  if (reached) {
    hearAnswer(asked)
    noteAnswer(asked)
  } else if (asked >= Math.max(turned, answered)) {
    network.online = false
    void persist()
  }
  return network.online
}
