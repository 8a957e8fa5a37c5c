import { constanObject } from '@/core/addresses'
import { isOn, listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { IncidentReport, type ListQuery } from '@/shared/registers/incidents/incidentReport'
import type { ListPart } from '@/shared/application/navigation/modules'
import type { ListPage, PageQuery } from '@/shared/records/pages'
import type { Asked } from '@/shared/records/register'
import { findPage } from '@/shared/search/engine/find'
import type { FoundIncident } from '@/shared/search/engine/incidents'
import { narrowed, type SearchQuery } from '@/shared/search/engine/query'
import { listedIncident, type ScoredIncident } from './rows'

/** A full page may have others behind it. */
const PAGE = 20

export interface IncidentPage extends ListPage<ScoredIncident> {
  /** Whether the organisation's reports score anything. */
  scores: boolean
  /** These are somebody's drafts. */
  drafts: boolean
}

/** The lists of one's own, by the types that addresses name them by. */
const ownLists = ['myincident', 'mydraft'] as const

/** How the address of a request names a part of all incidents. */
export function partQuery({ type, staff, venue }: ListPart): ListQuery {
  if (staff) return { staff }
  if (venue) return { venue }
  const own = ownLists.find((one) => one === type)
  return own ? { [own]: 1 } : {}
}

/** A page of the incidents of a category, or of all, that fit what somebody asked for. */
export async function listIncidents(
  category: Id | undefined,
  { part, search }: Asked,
  { page = 1 }: PageQuery,
  signal: AbortSignal,
): Promise<IncidentPage> {
  const type = partQuery(part)
  const { myincident, mydraft } = type
  const wanted = {
    search: { ...search, ...(category && { by_category: [category] }) },
    myincident,
    mydraft,
  }
  const answer = await IncidentReport.getIncidentReportList(category ?? 0, type, Number(page), wanted, signal)
  const { data, count, last_page: last, list_type, enable_score } = answer
  const rows = listOf(data)
  const current = Number(answer.current_page ?? page)
  return {
    rows,
    next: rows.length >= PAGE && current !== Number(last) ? { page: current + 1 } : undefined,
    previous: current > 1 ? { page: current - 1 } : undefined,
    page: current,
    pages: last === undefined ? undefined : Number(last),
    total: count === undefined ? undefined : Number(count),
    scores: isOn(enable_score),
    drafts: list_type === 'draft',
  }
}

/** A query that finds no more than the part of all incidents that a list shows; `draft` is the status of drafts. */
export function withinPart(query: SearchQuery, part: ListPart, draft?: Id): SearchQuery {
  const { myincident, mydraft, staff, venue } = partQuery(part)
  const reporter = staff ?? ((myincident || mydraft) && keys.get('userId'))
  const place = venue ? { siteId: venue } : { incidentReporterId: reporter }
  const drafts = draft === undefined || venue ? [] : [{ term: { incidentStatusId: draft } }]
  return narrowed(query, {
    must: [{ term: place }, ...(mydraft ? drafts : [])],
    must_not: mydraft ? [] : drafts,
  })
}

/** A page of what the search engine finds. */
export async function findIncidents(
  data: SearchQuery,
  at: PageQuery,
  signal: AbortSignal,
): Promise<IncidentPage> {
  const found = await findPage<FoundIncident>(constanObject.advancedSearch, data, at, { signal })
  const rows = found.rows.map(listedIncident)
  return { ...found, rows, scores: rows.some(({ score }) => score), drafts: false }
}
