/*
 * Answers searches for incidents in the vocabulary of the search engine. A query is first turned
 * into a clause by means of the engine's names for the list's fields; that clause then narrows the
 * usual page of incidents, which also applies what the user may see. The rows found are renamed to
 * the engine's names and given their points. The way in and the way out use separate tables of
 * names, so a new field may need an entry in both.
 */
import { modules } from '../../../src/core/modules'
import type { SearchQuery } from '../../../src/shared/search/engine/query'
import type { Clause } from '../../clauses'
import type { ListField, ListFields } from '../../conditions'
import { foundPage, searchClause } from '../../search'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { incidentFields, incidentPage, type IncidentListRow } from './list'
import { pointsOf } from './points'

/** What people search for, by the search engine's names. */
const searched: ListFields = {
  incidentReference: incidentFields.reference,
  incidentDate: incidentFields.date,
  incidentCategoryId: incidentFields.category_id,
  incidentOutcomeId: incidentFields.outcome_id,
  incidentTypeId: incidentFields.type_id,
  incidentStatusId: incidentFields.status_id,
  incidentPriorityId: incidentFields.priority_id,
  incidentSeverityId: incidentFields.severity_id,
  incidentScore: incidentFields.score,
  incidentReporterId: incidentFields.reportedBy_id,
  siteId: incidentFields.venues_id,
  siteName: incidentFields.venues,
  organisationId: incidentFields.organisation_id,
  'products.location.id': incidentFields.productLocation_id,
  customQuestionIncluded: incidentFields.custom_questions,
}

/**
 * An empty date of birth becomes NULL, so it doesn't take part in comparisons as if it were an
 * early date.
 */
const offenderBirth: ListField = {
  column: "nullif(offenders.record ->> 'dob_usr', '')",
  type: 'date',
  // Goes from offenders over the links between records to incidents. The link is read in one
  // direction, with the offender as the record and the incident as the other.
  within: (test) => `incidents.id IN (
    SELECT other_id FROM offenders JOIN record_links ON module = ${modules.offender} AND record_id = offenders.id
    WHERE other_module = ${modules.incidentReport} AND ${test})`,
}

/** An incident by the names that the search engine has for its fields. */
const indexed = (row: IncidentListRow) => ({
  id: row.incId,
  incidentReference: row.reference,
  incidentTitle: row.title,
  incidentDate: row.date,
  incidentCategory: row.category,
  incidentOutcome: row.outcome,
  incidentType: row.type,
  incidentStatus: row.status,
  incidentPriority: row.priority,
  incidentSeverity: row.severity,
  incidentScore: row.score,
  incidentReporter: row.reportedBy,
  incidentLatitude: row.latitude,
  incidentLongitude: row.longitude,
  siteName: row.venues,
  organisationName: row.organisation,
  products: (row.productLocation as string[]).map((name) => ({ location: { name } })),
  totalProductStockValue: row.productTotalValue,
  productsDamagedValue: row.productDamagedValue,
  productsRecoveredValue: row.productRecoveredValue,
  customQuestionIncluded: row.custom_questions,
})

/** What a query finds, of all incidents there are. */
export function askedIncidents(store: Store, user: SignedIn, query?: SearchQuery): Clause {
  // Spreading false adds nothing, so the date of birth is a field only for those who may view
  // offenders.
  const fields = {
    ...searched,
    ...(user.may(modules.offender, 'view') && { 'offenderDob.date': offenderBirth }),
  }
  // True only for a known question whose options aren't the empty list. A record without options
  // gives NULL in the comparison and so doesn't count.
  const offersChoice = (question: unknown) =>
    !!store.one("SELECT id FROM questions WHERE id = ? AND record ->> 'questionoptions' <> '[]'", [question])
  return searchClause(query, fields, offersChoice)
}

/** Some of the incidents that fit and that somebody may see. */
export function incidentsThat(
  store: Store,
  user: SignedIn,
  fit: Clause,
  range: { start: number; limit: number },
) {
  const { data, totalRowCount } = incidentPage(store, user, range, fit)
  // Made once for the whole page, so the questions are read in one go and not for each incident.
  // Rows without points add no keys below.
  const points = pointsOf(store, data)
  return { data: data.map((row) => ({ ...indexed(row), ...points(row) })), totalRowCount }
}

export function searchIncidents(store: Store, user: SignedIn, input: Record<string, unknown>) {
  // The clause is built before any page is read and doesn't depend on the range, so it can serve
  // whatever range foundPage asks for.
  const clause = askedIncidents(store, user, input.data as SearchQuery | undefined)
  return foundPage(input, (range) => incidentsThat(store, user, clause, range))
}
