import { delMany } from 'idb-keyval'
import { same } from '@/core/compare'
import { atOnce } from '@/core/device/store'
import type { Id } from '@/core/ids'
import { isClaimed } from '@/shared/forms/entries/claims'
import { dropFiles } from './files'
import { keptForms } from './keptForms'
import { outbox } from './outbox'
import { change, readQueue } from './queue'
import type { QueuedReport } from './types'

/** Forgets what this device still has of a draft that its writer deleted: what waits, and what its form kept. */
export async function forgetDraft(incident: Id): Promise<void> {
  const { createIncidentRequest: waiting, reportReceipts: receipts } = await readQueue()
  const ids = new Set([
    ...waiting.flatMap(({ json_data, temp_id }) => (same(json_data.incidentId, incident) ? temp_id : [])),
    ...receipts.flatMap(({ inc_id, tmp_id }) => (same(inc_id, incident) ? String(tmp_id) : [])),
  ])
  const forms = (await keptForms()).flatMap(({ name, state }) => {
    const { incidentId, incidentTempId } = (JSON.parse(state) as { report: QueuedReport }).report
    const id = String(incidentTempId)
    return same(incidentId, incident) || ids.has(id) ? [{ name, id }] : []
  })
  // Nobody takes anything from under a form: that learns of it when its writer saves.
  if ((await Promise.all(forms.map(({ name }) => isClaimed(name)))).includes(true)) return
  for (const { id } of forms) ids.add(id)
  await change((queue) => dropFiles(queue, (file) => same(file.orignalIncidentId, incident)))
  for (const id of ids) await outbox.withdraw(Number(id))
  await delMany(
    forms.map(({ name }) => name),
    atOnce,
  )
}
