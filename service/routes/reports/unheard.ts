import { listOf } from '../../../src/core/compare'
import type { Received } from '../../receivedReports'
import { Refusal } from '../../refusal'
import type { Store } from '../../store'
import type { SentReport } from './record'

/** The ids of all files in a report, also of its answers and people. */
const fileIdsIn = (part: unknown): string[] =>
  part && typeof part === 'object'
    ? Object.entries(part).flatMap(([name, value]) =>
        name === 'fileid' ? listOf(value).map(String) : fileIdsIn(value),
      )
    : []

/**
 * Files a report. A device that is refused hears with that of an earlier writing that arrived, if it hasn't yet: it still has
 * the photos that belong there.
 */
export function tellingOfEarlier<Filed>(
  store: Store,
  { incidentId }: SentReport,
  earlier: Received | undefined,
  file: () => Filed,
): Filed {
  try {
    return file()
  } catch (failure) {
    const isHeard = Number(incidentId) > 0
    const isThere = earlier?.sent && store.count('incidents WHERE id = ?', [earlier.record_id])
    if (!(failure instanceof Refusal) || isHeard || !isThere) throw failure
    const report = JSON.parse(earlier.sent!) as SentReport
    const { timeOfIncidentCreatae, insertType } = report
    const arrived = { inc_id: earlier.record_id, timeOfIncidentCreatae, insertType, files: fileIdsIn(report) }
    throw new Refusal(failure.status, failure.error, failure.msg, { ...failure.more, arrived })
  }
}
