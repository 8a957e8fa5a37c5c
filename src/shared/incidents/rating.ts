import { reactive } from 'vue'
import { address, constanObject } from '@/core/addresses'
import { isOn, listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { webRequestObject } from '@/core/requests'
import { WebRequestType, type RequestType } from '@/core/requestTypes'
import { tellFailure } from '@/ui/notices'
import type { IncidentDetailRecord } from './details'

/** One thing that may be changed about a submitted incident at any time. */
export interface Rating {
  name: string
  options: { id: Id; name: string }[]
  value?: Id
  /** A new value is on its way. */
  sending?: boolean
  /** How a new value travels. */
  url: string
  parameters: (value: Id) => Record<string, Id>
  requestType: RequestType
}

/** Status, priority and severity of an incident, those of them that this person may change. */
export function ratingsOf(
  details: IncidentDetailRecord,
  now: { priority?: Id | null; severity?: Id | null },
): Rating[] {
  const { inc_id, status } = details.incident_details
  const all: (Rating & { offered?: boolean })[] = [
    {
      offered: details.status_edit,
      name: label('incident', 29, 'Status'),
      options: listOf(details.status_list).map(({ id_it: id, name, name_it }) => ({
        id,
        name: name ?? name_it ?? '',
      })),
      value: status,
      url: address(constanObject.updateConfirmedIncidentStatus, inc_id),
      parameters: (value) => ({ status: value }),
      requestType: WebRequestType.UPDATE_INCIDENT_STATUS,
    },
    {
      offered: details.priority_edit,
      name: label('incident', 28, 'Priority'),
      options: listOf(details.priority_list),
      value: now.priority ?? undefined,
      url: constanObject.updateConfirmedIncidentPriority,
      parameters: (value) => ({ inc_id, priority_id: value }),
      requestType: WebRequestType.UPDATE_INCIDENT_PRIORITY,
    },
    {
      offered: details.severity_edit,
      name: label('incident', 27, 'Severity'),
      options: listOf(details.severity_list),
      value: now.severity ?? undefined,
      url: constanObject.updateConfirmedIncidentSeverity,
      parameters: (value) => ({ inc_id, severity_id: value }),
      requestType: WebRequestType.UPDATE_INCIDENT_SEVERITY,
    },
  ]
  return reactive(all.filter(({ offered }) => isOn(offered)))
}

/**
 * Changes a value at the server; one that it refuses goes back to what it was. Whoever changes their mind meanwhile has
 * the newer value sent after the other, so that none overtakes it.
 */
export async function rate(rating: Rating, value: Id): Promise<void> {
  let known = rating.value
  if (same(value, known)) return
  rating.value = value
  if (rating.sending) return
  rating.sending = true
  while (rating.value !== known) {
    const sent = rating.value!
    try {
      await webRequestObject.postRequest('POST', rating.url, rating.parameters(sent), rating.requestType)
      known = sent
    } catch (failure) {
      if (rating.value === sent) rating.value = known
      tellFailure(failure)
    }
  }
  rating.sending = false
}
