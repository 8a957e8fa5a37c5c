import { get, getMany, set } from 'idb-keyval'
import { same } from './compare'
import { atOnce } from './device/store'
import { keys, personalKeys, sessionKeys } from './keys'
import { log } from './log'
import { inTime } from './patience'

/**
 * Who signed in or out last on this device, and when. Browsers write localStorage late: after a crash it may still name
 * whoever was here before, and what the next person reports would be filed under that name.
 */
interface LastSession {
  user: string
  isIn: boolean
  at: number
}

const NAME = 'lastSession'
/** Names the session that the server refused, by when it began. */
const REFUSED = 'refusedSession'

/** What a page waits for the device to say or keep who that was, in milliseconds. */
const MOST = 3000

let keeping: Promise<unknown> = Promise.resolve()
/** Whoever leaves the page right after a sign-in waits for this, or the device doesn't know of it. */
export const lastSessionKept = () => keeping

/** After each sign-in and sign-out. Whoever leaves the page at once waits for it. */
export function keepLastSession(): Promise<unknown> {
  // The clock may have been put back since the one before.
  const at = Math.max(Date.now(), Number(keys.get('loginTimeStamp')) + 1)
  keys.set('loginTimeStamp', at)
  const last: LastSession = { user: keys.get('userId'), isIn: keys.get('token') !== '', at }
  const kept = set(NAME, last, atOnce).catch((failure) =>
    log.error(`Who signed in could not be kept: ${failure}`),
  )
  return (keeping = inTime(kept, MOST))
}

/** Says who is signed in here, all of it; where the device has no room for that, nobody is. */
export function beginSession(entries: Record<string, unknown>): void {
  try {
    for (const [name, value] of Object.entries(entries)) if (value !== undefined) keys.set(name, value)
    void keepLastSession()
  } catch (failure) {
    forgetSession()
    throw failure
  }
}

/** Nobody goes on here without a PIN or password; where the device has no room to say so, the session is over. */
export function lockSession(touched: number): void {
  try {
    keys.set('lastTouchTimeStamp', touched)
    keys.set('locked', 1)
  } catch {
    forgetSession()
    keys.set('isErrorLoginPrompt', 'true')
  }
}

/** The server no longer accepts the session. That holds until somebody signs in, which begins another. */
export function noteRefusal(): void {
  const at = Number(keys.get('loginTimeStamp'))
  // The page goes at once, maybe too soon for what no crash would undo.
  set(REFUSED, at, atOnce).catch(() => {})
  try {
    keys.set(REFUSED, at)
  } catch {
    // A device that is full can still forget something.
    keys.remove('token')
  }
}

/** Whether the session is the last one that the server opened here, and was not refused since. */
export async function isLastAccepted(): Promise<boolean> {
  const read = getMany<LastSession | number | undefined>([NAME, REFUSED]) as Promise<[LastSession?, number?]>
  const [last, refused] = (await inTime(read, MOST).catch(() => undefined)) ?? []
  const isRefused = (at: number) => [refused, Number(keys.get(REFUSED))].includes(at)
  return !!last?.isIn && last.at === Number(keys.get('loginTimeStamp')) && !isRefused(last.at)
}

const lastSession = () => inTime(get<LastSession>(NAME), MOST).catch(() => undefined)

/** Who signed in or out last, also where everything else was forgotten since. */
export const lastUser = async () => (await lastSession())?.user ?? ''

/** Before a page reads anything: forgets a session that was over, or followed by another, before a crash. */
export async function forgetEarlierSession(): Promise<void> {
  const last = await lastSession()
  if (!last || last.at <= Number(keys.get('loginTimeStamp'))) return
  const isOver = keys.get('token') !== '' && !last.isIn
  if (same(last.user, keys.get('userId')) && !isOver) return
  forgetSession()
  // Once is enough: what somebody opens from now on is theirs.
  keys.set('loginTimeStamp', last.at)
  // What was downloaded is the last person's.
  keys.remove(...personalKeys, 'previousLocation', 'previousLocationOf', 'configurationOf')
}

/** Forgets who is signed in, but not when: the next sign-in counts as later by any clock. */
export const forgetSession = () => keys.remove(...sessionKeys.filter((name) => name !== 'loginTimeStamp'))
