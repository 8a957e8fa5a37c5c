import { same } from '@/core/compare'
import { FailedRequest } from '@/core/requests'
import { outbox } from '@/shared/device/outbox/outbox'
import type { QueuedReport, ReportRow } from '@/shared/device/outbox/types'
import { civilRecoveryRules, loadFormConfiguration } from './model/load'
import { submissionRecord } from './model/record'
import { ReportForm, type FormState } from './model/reportForm'
import { arrivedBy } from './model/writings'
import { downloadReport } from './storedReport'

/** The members of a record that another has otherwise. */
const whereOther = (record: object, other: object) =>
  Object.fromEntries(
    Object.entries(record).filter(
      ([name, value]) => JSON.stringify(value) !== JSON.stringify(other[name as keyof typeof other]),
    ),
  )

const FORBIDDEN = 403
/** Somebody has the incident open. */
const BUSY = 409

/**
 * Lays what somebody changed over the incident as the server has it now, so that two people who change one incident each
 * keep what the other did. Whoever may not open it sends what they wrote as it is.
 */
export async function layOver({ json_data, state, arrived = '' }: ReportRow): Promise<QueuedReport> {
  const { incidentId, incidentTempId, insertType, timeOfIncidentCreatae, form_key, left_at } = json_data
  try {
    const [configuration, stored] = await Promise.all([
      loadFormConfiguration(),
      downloadReport(incidentId, false),
    ])
    const received = stored.received?.find(({ tmp_id }) => same(tmp_id, incidentTempId))
    // Nobody may have heard that it has a writing before this one.
    const last = received && received.written > arrived ? received.written : arrived
    const left = arrivedBy(JSON.parse(state!) as FormState, last)
    const form = new ReportForm(configuration, { steps: [], outbox }, { stored, left })
    form.leave()
    // The claims of others would stay as they were for good.
    if (form.waitsForRules) form.configure({ civilRecovery: await civilRecoveryRules.get() })
    const record = submissionRecord(form.recordToSend(insertType), form.report, insertType)
    return { ...record, timeOfIncidentCreatae, form_key, left_at, laid_over: whereOther(json_data, record) }
  } catch (failure) {
    if (!(failure instanceof FailedRequest)) throw failure
    if (failure.status === FORBIDDEN) return json_data
    // It goes by itself when they are through.
    throw failure.status === BUSY ? new Error(failure.message) : failure
  }
}
