import { listOf } from '@/core/compare'
import { Loaded } from '@/core/loaded'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'

/** The reports that somebody saved and has yet to submit. */
export const drafts = new Loaded(async (signal) => {
  const own = { mydraft: 1 }
  return listOf((await IncidentReport.getIncidentReportList(0, own, 1, own, signal)).data)
})
