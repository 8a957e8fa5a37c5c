import { outbox } from '@/shared/device/outbox/outbox'
import type { QueuedReport, ReportRow } from '@/shared/device/outbox/types'
import { loadFormConfiguration } from './model/load'
import { submissionRecord } from './model/record'
import { ReportForm } from './model/reportForm'
import { downloadReport } from './storedReport'

/**
 * Lays what somebody changed over the incident as the server has it now, so that two people who change one incident each
 * keep what the other did.
 */
export async function layOver({ json_data, state }: ReportRow): Promise<QueuedReport> {
  const { incidentId, insertType, timeOfIncidentCreatae } = json_data
  const [configuration, stored] = await Promise.all([
    loadFormConfiguration(),
    downloadReport(incidentId, false),
  ])
  const form = new ReportForm(configuration, { steps: [], outbox }, { stored, left: JSON.parse(state!) })
  form.leave()
  return {
    ...submissionRecord(form.recordToSend(insertType), form.report, insertType),
    timeOfIncidentCreatae,
  }
}
