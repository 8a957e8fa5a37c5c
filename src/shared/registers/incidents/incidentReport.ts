import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import type { HVLConditionList } from '@/shared/search/conditions/conditions'
import { noteChange } from '@/shared/application/feeds/alertsOverlay'
import { fetchRestBlock } from '@/shared/search/rows/requests'
import type { IncidentDetailRecord } from './details'

/** A status of incidents with the colours in which lists mark it. */
export interface ListedStatus {
  id_it: Id
  name_it: string
  color_it: string
  tint_it: string
  display_order_it: number | string
}

/** What a list has instead of all incidents: `{ myincident: 1 }`, `{ mydraft: 1 }`, `{ staff: 42 }` or `{ venue: 7 }`. */
export type ListQuery = Partial<Record<'myincident' | 'mydraft' | 'staff' | 'venue', Id>>

/** An incident as the list without a grid has it; times and names are texts to be shown. */
export interface ListedIncident {
  inc_id: Id
  title?: string | null
  reference: string
  date: string
  category?: string | null
  /** Its outcome. */
  name_otc?: string | null
  type?: string | null
  type_icon?: string
  /** Preferred to the picture. */
  font_type_icon?: string
  reported_by?: string | null
  venue?: string | null
  status: string
  priority?: string | null
  severity?: string | null
  score?: number | string | null
  bookmark?: Id
}

interface ListAnswer {
  data?: ListedIncident[] | null
  count?: number | string
  current_page?: number | string
  last_page?: number | string
  /** "draft" for one's own drafts. */
  list_type?: string
  /** Whether the organisation's reports score anything. */
  enable_score?: boolean | number | string
}

/** An incident that was found by its reference. */
export interface FoundIncident {
  incId: Id
  reference: string
  title?: string | null
  type?: string
  outcome?: string
  date?: string
}

/** What a text finds references by: letters and digits, and also as it was typed, since some have a hyphen. */
export function referenceConditions(typed: string): HVLConditionList {
  const plain = typed.replace(/[^0-9a-z]/gi, '')
  const words = [...new Set([plain, typed.trim()])]
  return words.map((value) => ({ key: 'reference', op: 'contains', value, join: 'or' }))
}

/** The incidents at the server. */
export const IncidentReport = {
  /** In the order in which they are shown. */
  async getIncidentReportStatus(type: ListQuery = {}, signal?: AbortSignal): Promise<ListedStatus[]> {
    const url = address(constanObject.INCIDENT_STATUS, type)
    const statuses = listOf(
      await webRequestObject.postRequest<ListedStatus[]>('GET', url, null, 1101, { signal }),
    )
    return statuses.sort((a, b) => Number(a.display_order_it) - Number(b.display_order_it))
  },

  /** A page of the incidents of a category, or of all for 0. */
  getIncidentReportList(
    category: Id,
    type: ListQuery,
    page: number,
    parameter: object,
    signal?: AbortSignal,
  ): Promise<ListAnswer> {
    const url = address(constanObject.INCIDENT_REPORT_LIST_BY_CATEGORY, category, { ...type, page })
    return webRequestObject.postRequestJSON<ListAnswer>('POST', url, parameter, 1102, { signal })
  },

  /** Everything about one. */
  async getIncidentReportDetail(incident: Id, signal?: AbortSignal): Promise<IncidentDetailRecord> {
    const { data } = await webRequestObject.postRequest<{ data: IncidentDetailRecord }>(
      'GET',
      address(constanObject.INCIDENT_DETAIL, incident),
      null,
      1103,
      { signal },
    )
    noteChange(incident, data.incident_details.last_updated)
    return data
  },

  /** The first fifty whose reference has what somebody typed. */
  async getIncidentRefList(typed: string, signal?: AbortSignal): Promise<FoundIncident[]> {
    const conditions = referenceConditions(typed)
    const block = { start: 0, limit: 50, conditions, signal }
    return (await fetchRestBlock<FoundIncident>(constanObject.GET_LIST_INCIDENTS, block)).data
  },
}
