import { getUniqueId } from '@/core/ids'
import { keys } from '@/core/keys'

const LAST = 'lastReportId'

/**
 * The id of a new report until the server has numbered it. No earlier report of this device had it, even if the clock
 * was put back: the server would take the new one for a change of the old.
 */
export function newReportId(): number {
  const id = Math.max(getUniqueId(), Number(keys.get(LAST)) + 1)
  keys.set(LAST, id)
  return id
}
