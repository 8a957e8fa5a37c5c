import { reactive } from 'vue'
import { address, constanObject } from '@/core/addresses'
import { isOn, listOf, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { isCutOff } from '@/core/network'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType, WebRequestType, type RequestType } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'
import { inform } from '@/ui/dialogs'
import { tell, tellFailure } from '@/ui/notices'
import type { IncidentDetailRecord, IncidentStatus } from './details'

/** One thing that may be changed about a submitted incident at any time. */
export interface Rating {
  name: string
  incident: Id
  options: { id: Id; name: string }[]
  value?: Id
  /** The value that the server has. */
  known?: Id
  /** A new value is on its way; tells whether it was accepted. */
  sending?: Promise<boolean>
  /** How a new value travels. */
  url: string
  parameters: (value: Id) => object
  requestType: RequestType
  /** Whether a value needs a reason, which becomes a note. */
  asksReason?: (value: Id) => boolean
}

/** Status, priority and severity of an incident, those of them that this person may change. */
export function ratingsOf(
  details: IncidentDetailRecord,
  now: { priority?: Id | null; severity?: Id | null } = {},
): Rating[] {
  const { inc_id, status, statusName, incident_priority, severityName } = details.incident_details
  if (statusName === 'Draft') return []
  const statuses = listOf(details.status_list)
  const statusOf = (value: Id) => statuses.find(({ id_it }) => same(id_it, value))
  const [priorities, severities] = [listOf(details.priority_list), listOf(details.severity_list)]
  const named = (list: { id: Id; name: string }[], wanted: unknown) =>
    list.findLast(({ name }) => name === wanted)?.id
  const all: (Omit<Rating, 'incident'> & { offered?: boolean })[] = [
    {
      offered: details.status_edit,
      name: label('incident', 29, 'Status'),
      options: statuses.map(({ id_it: id, name_it: name = '' }) => ({ id, name })),
      value: status,
      url: address(constanObject.updateIncidentStatus, inc_id),
      parameters: (value) => ({ ...statusOf(value) }),
      requestType: CommsAndTaskWebRequestType.statusUpdate,
      asksReason: (value) => isRestricted(statusOf(value), details),
    },
    {
      offered: details.priority_edit,
      name: label('incident', 28, 'Priority'),
      options: priorities,
      value: now.priority ?? named(priorities, incident_priority),
      url: constanObject.updateConfirmedIncidentPriority,
      parameters: (value) => ({ inc_id, priority_id: value }),
      requestType: WebRequestType.UPDATE_INCIDENT_PRIORITY,
    },
    {
      offered: details.severity_edit,
      name: label('incident', 27, 'Severity'),
      options: severities,
      value: now.severity ?? named(severities, severityName),
      url: constanObject.updateConfirmedIncidentSeverity,
      parameters: (value) => ({ inc_id, severity_id: value }),
      requestType: WebRequestType.UPDATE_INCIDENT_SEVERITY,
    },
  ]
  return reactive(
    all
      .filter(({ offered }) => isOn(offered))
      .map(({ offered, ...rating }) => ({ ...rating, incident: inc_id, known: rating.value })),
  )
}

/** Whether a rule of the status names this person's access level, or the incident's category, outcome or type. */
function isRestricted(status: IncidentStatus | undefined, details: IncidentDetailRecord): boolean {
  const { category_id, outcome_id, type_id } = details.incident_details
  const compared: Record<string, unknown> = {
    1: configuration.get('userInfo')?.user_config?.id_ulv,
    2: category_id,
    3: outcome_id,
    4: type_id,
  }
  return listOf(status?.validate_status_restriction).some(
    ({ inc_status_validate_type: type, inc_status_validate_values: value }) =>
      type in compared && value === compared[type],
  )
}

/**
 * Changes a value at the server; one that it refuses goes back to what it was. Whoever changes their mind meanwhile has
 * the newer value sent after the other, so that none overtakes it. Resolves with whether the last was accepted. `form`
 * is what it belongs to.
 */
export async function rate(rating: Rating, value: Id, form?: Sent): Promise<boolean> {
  if (!isConnected()) return false
  rating.value = value
  return (rating.sending ??= sendNewest(rating, form).finally(() => (rating.sending = undefined)))
}

/** Tells people without a network that they can't change anything now. */
export function isConnected(): boolean {
  if (!isCutOff()) return true
  void inform({
    title: label('incident', 2783, 'No connection'),
    text: label('incident', 2759, 'This needs a connection. Please try again when you are online.'),
    yes: label('incident', 2076, 'Close'),
  })
  return false
}

async function sendNewest(rating: Rating, form?: Sent): Promise<boolean> {
  while (!same(rating.value, rating.known)) {
    const sent = rating.value!
    try {
      const { Success } = await webRequestObject.postRequest<{ Success: string }>(
        'POST',
        rating.url,
        { ...rating.parameters(sent), ...form },
        rating.requestType,
      )
      rating.known = sent
      if (same(rating.value, sent)) tell(Success, 'success')
    } catch (failure) {
      tellFailure(failure)
      if (!same(rating.value, sent)) continue
      rating.value = rating.known
      return false
    }
  }
  return true
}
