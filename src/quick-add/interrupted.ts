import { same } from '@/core/compare'
import { takeInterrupted } from '@/shared/forms/interrupted/interrupted'
import { readQueue } from '@/shared/device/outbox/queue'
import type { BegunReport } from './quickAddReport'

export const QUICK_ADD = 'quick add'

/** The quick add that this person was interrupted in, unless the outbox had got it by then. */
export async function findQuickAdd(): Promise<BegunReport | undefined> {
  const begun = await takeInterrupted<BegunReport>(QUICK_ADD)
  if (!begun) return undefined
  const { createIncidentRequest: waiting, reportReceipts: sent } = await readQueue()
  const ids = [...waiting.map(({ temp_id }) => temp_id), ...sent.map(({ tmp_id }) => tmp_id)]
  return ids.some((id) => same(id, begun.incidentTempId)) ? undefined : begun
}
