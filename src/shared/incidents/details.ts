/*
 * Asks the server for one incident with a single GET and hands on the `data` member of the answer.
 * `ratingsOf` builds its choices from the lists and edit flags typed here.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'

/** What the server tells about one incident, as far as several screens read it. */
export interface IncidentDetailRecord {
  incident_details: { inc_id: Id; reference_no?: string; status?: Id; [member: string]: unknown }
  status_edit?: boolean
  /**
   * Statuses name their id `id_it` and their text `name` or `name_it`, unlike priorities and
   * severities, so `ratingsOf` maps them to `id` and `name`.
   */
  status_list?: { id_it: Id; name?: string; name_it?: string }[]
  priority_edit?: boolean
  priority_list?: { id: Id; name: string }[]
  severity_edit?: boolean
  severity_list?: { id: Id; name: string }[]
  [member: string]: unknown
}

export async function incidentDetails(incident: Id, signal?: AbortSignal): Promise<IncidentDetailRecord> {
  const { data } = await webRequestObject.postRequest<{ data: IncidentDetailRecord }>(
    'GET',
    address(constanObject.INCIDENT_DETAIL, incident),
    null,
    WebRequestType.INCIDENT_DETAIL,
    { signal },
  )
  return data
}
