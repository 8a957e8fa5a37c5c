import { failureText } from '@/core/failure'
import { keys } from '@/core/keys'
import { hostReachable, isCutOff } from '@/core/network'
import { FailedRequest, isForbidden } from '@/core/requests'
import type { Held } from './types'

/** In whose name requests go out now; empty while nobody is signed in. */
export const sender = () => (keys.get('token') ? keys.get('userId') : '')

/** Asked right before each request: somebody else may have signed in meanwhile, in this page or another. */
export const mayGo = (user: string) => !isCutOff() && user !== '' && sender() === user

/** Nothing goes out any more: the network is gone, or whose session it was. */
export class Ended extends Error {}

/** Of those that fail one after another; then the server itself is at fault, and the rest waits for another time. */
export const FAULTS = 3

/**
 * What a failed sending means: the server doesn't take this as it is; this didn't get through, though others may; or
 * nothing gets through now.
 */
export async function verdictOn(failure: unknown): Promise<'refused' | 'failed' | 'ended'> {
  if (failure instanceof Ended) return 'ended'
  if (!(failure instanceof FailedRequest)) return 'failed'
  if (failure.status === 401) return 'ended'
  // Also lets the application notice when the server is back.
  if (!failure.status) return (await hostReachable()) ? 'failed' : 'ended'
  return failure.isFinal ? 'refused' : 'failed'
}

/** How a row is marked after a failure that concerns itself. */
export const heldBy = (verdict: 'refused' | 'failed', failure: unknown, { failures = 0 }: Held): Held =>
  verdict === 'refused'
    ? {
        refusal: failureText(failure),
        forbidden: isForbidden(failure),
        failed: undefined,
        failures: undefined,
      }
    : { refusal: undefined, failed: Date.now(), failures: failures + 1 }

export const isFresh = ({ refusal, failed }: Held) => refusal === undefined && !failed

const FIRST_REST = 30_000
const LONGEST_REST = 30 * 60_000

/** Whether something goes by itself now. What keeps failing rests longer each time: a long video costs its sender. */
export function isDue({ refusal, failed = 0, failures = 1 }: Held): boolean {
  const rest = Math.min(FIRST_REST * 2 ** (failures - 1), LONGEST_REST)
  const rested = Date.now() - failed
  // Before the failure it can only be because the clock was put back.
  return refusal === undefined && (rested < 0 || rested >= rest)
}

/** What is new goes first, then what rested longest, and last what was refused: it may never be taken. */
export function inTurn<Row extends Held>(rows: Row[]): Row[] {
  const place = ({ refusal, failed = 0 }: Row) => (refusal === undefined ? failed : Number.MAX_SAFE_INTEGER)
  return [...rows].sort((a, b) => place(a) - place(b))
}
