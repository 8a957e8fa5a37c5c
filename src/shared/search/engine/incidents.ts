import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { narrowed, readQuery, type SearchQuery } from './query'

export const CATEGORY = 'incidentCategoryId'

/** The same query within the category of a list: saved searches know nothing of that, or come from another. */
export function withinCategory(query: SearchQuery, category: Id | undefined): SearchQuery {
  if (!category) return query
  const known = readQuery(query).lists.must.some(({ term }) =>
    same((term as Record<string, unknown>)?.[CATEGORY], category),
  )
  return known ? query : narrowed(query, { must: [{ term: { [CATEGORY]: String(category) } }] })
}

/** An incident by the names that the search engine has for its fields. */
export interface FoundIncident {
  id: Id
  incidentReference: string
  incidentTitle?: string | null
  incidentDate: string
  incidentCategory?: string | null
  incidentOutcome?: string | null
  incidentType?: string | null
  incidentReporter?: string | null
  siteName?: string | string[] | null
  incidentStatus: string
  incidentPriority?: string | null
  incidentSeverity?: string | null
  incidentScore?: Id | null
  incidentScoreOutOff?: Id | null
  incidentScorePercentage?: Id | null
  incidentLatitude?: Id | null
  incidentLongitude?: Id | null
  venueLatitude?: Id | null
  venueLongitude?: Id | null
  products?: { location?: { name: string } }[] | null
}

/** What grids and maps call the fields, as the list of incidents does. */
const fields = {
  date: 'incidentDate',
  reference: 'incidentReference',
  title: 'incidentTitle',
  category: 'incidentCategory',
  outcome: 'incidentOutcome',
  type: 'incidentType',
  reportedBy: 'incidentReporter',
  status: 'incidentStatus',
  priority: 'incidentPriority',
  score: 'incidentScore',
  incId: 'id',
  venues: 'siteName',
  severity: 'incidentSeverity',
  organisation: 'organisationName',
  productTotalValue: 'totalProductStockValue',
  productDamagedValue: 'productsDamagedValue',
  productRecoveredValue: 'productsRecoveredValue',
  custom_questions: 'customQuestionIncluded',
} as const

type IncidentGridRow = Record<keyof typeof fields | 'latitude' | 'longitude', unknown> & {
  productLocation: string[]
}

/** What was found as a row of the list of incidents. */
export function gridRow(found: FoundIncident): IncidentGridRow {
  const named = Object.entries(fields).map(([field, name]) => [field, (found as never)[name]])
  return {
    ...Object.fromEntries(named),
    latitude: found.incidentLatitude || found.venueLatitude,
    longitude: found.incidentLongitude || found.venueLongitude,
    productLocation: listOf(found.products).flatMap(({ location }) => (location ? [location.name] : [])),
  }
}
