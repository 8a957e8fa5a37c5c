import { bringUpToDate } from '@/core/upToDate'
import { endOfflineNews, tellFailure } from './notices'

/**
 * Does something at the server, or says why it could not be done. Resolves with whether it was. What lies behind is
 * brought up to date either way: the answer may be all that got lost. `renew` resolves with false where it got none.
 */
export async function carryOut(work: () => Promise<unknown>, renew?: () => unknown): Promise<boolean> {
  let isDone = true
  await work().then(endOfflineNews, (failure: unknown) => {
    tellFailure(failure)
    isDone = false
  })
  if (renew) await bringUpToDate(renew)
  return isDone
}
