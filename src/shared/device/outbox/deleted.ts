import { delMany } from 'idb-keyval'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { dropFiles } from './files'
import { keptForms, type KeptForm } from './keptForms'
import { outbox } from './outbox'
import { change, readQueue } from './queue'

/** Forgets what this device still has of a draft that its writer deleted: what waits, and what its form kept. */
export async function forgetDraft(incident: Id): Promise<void> {
  const { createIncidentRequest: waiting, reportReceipts: receipts } = await readQueue()
  const ids = new Set([
    ...waiting.flatMap(({ json_data, temp_id }) => (same(json_data.incidentId, incident) ? temp_id : [])),
    ...receipts.flatMap(({ inc_id, tmp_id }) => (same(inc_id, incident) ? String(tmp_id) : [])),
  ])
  await change((queue) => dropFiles(queue, (file) => same(file.orignalIncidentId, incident)))
  for (const id of ids) await outbox.withdraw(Number(id))
  const isOfDraft = ({ state }: KeptForm) => {
    const { report } = JSON.parse(state) as { report: { incidentId: Id; incidentTempId: Id } }
    return same(report.incidentId, incident) || ids.has(String(report.incidentTempId))
  }
  const forms = (await keptForms()).filter(isOfDraft)
  await delMany(forms.map(({ name }) => name))
}
