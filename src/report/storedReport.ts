import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { pageKey, type Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { venueService } from '@/shared/directory/venues'
import type { StoredReport } from './model/reportPart'

interface Answer {
  data?: StoredReport
}

/** Its request type. `WebRequestType` has the same number under the name of another request. */
const EDIT_DETAIL = 201

const lists = [
  'dynamicQues',
  'multiple_location',
  'linked_organisation',
  'attachment',
  'subTypes',
  'linked_equipment_incident',
  'linkedEvents',
  'received',
] as const

/** A stored report whose lists are lists, also the empty ones. What it lacks stays absent. */
function withLists(stored: StoredReport): StoredReport {
  const known = lists.filter((name) => stored[name] != null)
  return { ...stored, ...Object.fromEntries(known.map((name) => [name, listOf<unknown>(stored[name])])) }
}

/** Fetches a stored incident to change it; from then on others see that it is being changed. */
export async function downloadReport(incident: Id, progress = true): Promise<StoredReport> {
  const url = address(constanObject.GET_EDIT_DETAIL, incident)
  const { data: stored } = await webRequestObject.postRequest<Answer>(
    'GET',
    url,
    { page: pageKey },
    EDIT_DETAIL,
    {
      progress,
      // Nobody can call for help while it runs.
      timeOut: 30_000,
    },
  )
  // Where there is none the server may send an empty list.
  if (!stored?.incidentId) throw new Error('This incident could not be opened.')
  const data = withLists(stored)
  const venueId = data.locations?.venueId
  if (!(Number(venueId) > 0)) return data
  // Whoever has been moved since finds it in no list.
  const [venue = data.venue] = await venueService.getVenuesById([venueId!]).catch(() => [])
  return { ...data, venue }
}

/** How often the server wants to hear that an incident is still being changed. */
export const HEARTBEAT = 60_000

async function tellEditing(incident: Id, left?: 1): Promise<void> {
  const url = address(constanObject.incidentInEditing, incident)
  // The next one may get through, and for lack of any the server takes it for left.
  const options = { keepalive: !!left }
  await webRequestObject.postRequest('GET', url, { page: pageKey, left }, undefined, options).catch(() => {})
}

export const keepEditing = (incident: Id) => tellEditing(incident)

/** Others may change it from now on. */
export const endEditing = (incident: Id) => tellEditing(incident, 1)
