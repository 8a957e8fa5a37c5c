import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { friendlyTime } from '@/core/dates'
import { keys } from '@/core/keys'
import { dataBaseObj } from '@/core/tables'
import type { ReportRow } from '@/shared/outbox/types'

type Named = Record<string, unknown>

interface Classes {
  category?: Named[]
  outcome?: Named[]
  type?: Named[]
}

/** A report that the server doesn't have yet, as its writer knows it. */
export interface WaitingReport {
  id: string
  title: string
  /** When it was last written. */
  time: string
  /** Why the server didn't take it. */
  refusal?: string
  /** Where it can be corrected. */
  form: string
}

/** The reports of the person who is signed in that wait on this device. */
export async function waitingReports(): Promise<WaitingReport[]> {
  const rows = await dataBaseObj.getDatafromDataBase<ReportRow>('createIncidentRequest')
  const classes = configuration.get<Classes>('reportCategories') ?? {}
  const named = (list: Named[] = [], id: string, name: string, wanted: unknown) =>
    list.find((entry) => same(entry[id], wanted))?.[name]
  return rows
    .filter(({ userId }) => same(userId, keys.get('userId')))
    .map(({ json_data, temp_id, written, refusal }) => {
      const { report_title, typeId, categoryID, incidentId } = json_data as unknown as Named
      const title =
        report_title ||
        named(classes.type, 'id_it', 'name_it', typeId) ||
        named(classes.category, 'pk_incident_category', 'name', categoryID) ||
        'Report'
      const form = Number(incidentId) > 0 ? `/incident/${incidentId}/edit` : '/createIncident'
      return { id: temp_id, title: String(title), time: friendlyTime(written), refusal, form }
    })
}
