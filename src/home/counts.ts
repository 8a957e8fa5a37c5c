import { reactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { Latest } from '@/core/latest'
import type { ModuleRole } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { WebRequestType, type RequestType } from '@/core/requestTypes'
import { can } from '@/core/rights'

const { MY_INCIDENTS_COUNT, MyDraftIncidentsCount, OFFENDER_SEARCH, VEHICLE_COUNT } = WebRequestType

/** Where the service says how many records there are, with the module that they belong to. */
const sources = {
  my_incidents_count: ['incidentReport', constanObject.MyIncidentsCount, MY_INCIDENTS_COUNT],
  draftCount: ['incidentReport', constanObject.MyDraftIncidentsCount, MyDraftIncidentsCount],
  offenders: ['offender', constanObject.OFFENDERS_LIST_URL, OFFENDER_SEARCH],
  vehicles: ['vehicle', constanObject.VehicleCount, VEHICLE_COUNT],
} satisfies Record<string, [ModuleRole, string, RequestType]>

/** What is known of them. One that never came is absent, not 0. */
export const counts = reactive<Partial<Record<keyof typeof sources, number>>>({})

/** A list tells the total beside its first page; other answers are the count, or hold it. */
type Answer = number | string | { count?: number | string; total?: number | string }

const loads: Record<string, Latest> = {}

/** Brings the counts of some modules up to date, as far as there is an answer. */
export async function loadCounts(roles: readonly ModuleRole[]): Promise<void> {
  const wanted = Object.entries(sources).filter(([, [role]]) => roles.includes(role) && can(role, 'view'))
  const load = async ([name, [, url, requestType]]: (typeof wanted)[number]) => {
    const answer = await (loads[url] ??= new Latest()).run((signal) =>
      webRequestObject.postRequest<Answer>('GET', url, null, requestType, { signal }),
    )
    const count = Number(typeof answer === 'object' ? (answer.total ?? answer.count) : answer)
    counts[name as keyof typeof sources] = count > 0 ? count : 0
  }
  await Promise.allSettled(wanted.map(load))
}
