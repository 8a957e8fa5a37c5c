import { promisifyRequest } from 'idb-keyval'
import { device } from '@/core/device/store'
import { getUniqueId } from '@/core/ids'

const LAST = 'lastReportId'

/**
 * The id of a new report until the server has numbered it: the time in milliseconds. All pages of the device draw from
 * one row, each in a transaction of its own, so that no report gets the id of another, even if the clock was put back:
 * the server would take the new one for a change of the old.
 */
export function newReportId(): Promise<number> {
  return device('readwrite', async (store) => {
    const last: number = (await promisifyRequest(store.get(LAST))) ?? 0
    const id = Math.max(Date.now(), last + 1)
    await promisifyRequest(store.put(id, LAST))
    return id
    // A full device writes nothing, and people still have something to report.
  }).catch(getUniqueId)
}
