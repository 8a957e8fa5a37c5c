import { modules } from '../../../src/core/modules'
import type { HVLCondition, Operand } from '../../../src/shared/search/conditions/conditions'
import type { SearchQuery } from '../../../src/shared/search/rows/requests'
import { everything, joined, type Clause } from '../../clauses'
import { type ListField, type ListFields, MOST, pageOf, where } from '../../conditions'
import { Refusal } from '../../refusal'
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

const offenderBirth: ListField = {
  column: "nullif(offenders.record ->> 'dob_usr', '')",
  type: 'date',
  within: (test) => `incidents.id IN (
    SELECT other_id FROM offenders JOIN record_links ON module = ${modules.offender} AND record_id = offenders.id
    WHERE other_module = ${modules.incidentReport} AND ${test})`,
}

const bounds: Record<string, string | undefined> = {
  gte: 'greaterThanOrEquals',
  gt: 'greaterThan',
  lte: 'lessThanOrEquals',
  lt: 'lessThan',
}

/** A part of a query, of one of these forms; an empty one asks nothing. */
interface Part {
  match?: Record<string, Operand>
  term?: Record<string, Operand>
  range?: Record<string, Record<string, Operand>>
  simple_query_string?: { fields: string[]; query: string }
  nested?: { path: string; query: { bool: { must: Part[] } } }
}

/** Whether people chose the answer to a question, rather than wrote it. */
type OffersChoice = (question: Operand) => boolean

/** What a part asks, all of which must hold. */
function conditionsOf(part: Part, offersChoice: OffersChoice): HVLCondition[] {
  const { match, term, range = {}, simple_query_string: text, nested } = part
  const asked = [
    ...Object.entries({ ...match, ...term }).map(([key, value]) => ({ key, op: 'equals', value })),
    ...Object.entries(range).flatMap(([key, limits]) =>
      Object.entries(limits).map(([bound, value]) => ({ key, op: bounds[bound] ?? bound, value })),
    ),
    ...(text?.fields ?? []).map((key) => ({ key, op: 'contains', value: text!.query })),
  ]
  if (!nested) return asked
  const within = nested.query.bool.must.flatMap((one) => conditionsOf(one, offersChoice))
  const valueOf = (name: string) =>
    within.find(({ key }) => key === `${nested.path}.${name}`)?.value as Operand | undefined
  const question = valueOf('question_id')
  if (question === undefined) return within
  const answer = valueOf('answer')
  const tests = answer !== undefined && offersChoice(question) ? chosen(answer) : { contains: answer ?? '' }
  const value = Object.entries(tests).map(([op, text]) => ({
    key: String(question),
    op,
    value: text,
    join: 'or' as const,
  }))
  return [{ key: nested.path, value }]
}

/** Several chosen answers are one text, "Shouted, Begged". */
const chosen = (answer: Operand) => ({
  equals: answer,
  startsWith: `${answer}, `,
  endsWith: `, ${answer}`,
  contains: `, ${answer}, `,
})

/** A query of the search screens. Of its alternatives at least one must hold. */
function clauseOf({ query }: SearchQuery, fields: ListFields, offersChoice: OffersChoice): Clause {
  const lists = query?.constant_score?.filter?.bool?.must?.bool
  const clauses = (kind: 'must' | 'should' | 'must_not') =>
    ((lists?.[kind] ?? []) as Part[])
      .map((part) => conditionsOf(part, offersChoice))
      .filter((conditions) => conditions.length)
      .map((conditions) => where(conditions, fields))
  const alternatives = clauses('should')
  const all = [
    ...clauses('must'),
    ...(alternatives.length ? [joined(alternatives, ' OR ')] : []),
    ...clauses('must_not').map(({ sql, values }) => ({ sql: `NOT ifnull(${sql}, 0)`, values })),
  ]
  return all.length ? joined(all, ' AND ') : everything
}

function readClause(store: Store, user: SignedIn, query: SearchQuery): Clause {
  const fields = {
    ...searched,
    ...(user.may(modules.offender, 'view') && { 'offenderDob.date': offenderBirth }),
  }
  const offersChoice = (question: Operand) =>
    !!store.one("SELECT id FROM questions WHERE id = ? AND record ->> 'questionoptions' <> '[]'", [question])
  try {
    return clauseOf(query, fields, offersChoice)
  } catch (failure) {
    if (failure instanceof Refusal) throw failure
    throw new Refusal(422, 'The search could not be read.')
  }
}

/** An incident by the names that the search engine has for its fields. */
const indexed = (row: IncidentListRow) => ({
  id: row.incId,
  incidentReference: row.reference,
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

/** A page of what a query finds, with the ids of the pages around it. */
export function searchIncidents(store: Store, user: SignedIn, input: Record<string, unknown>) {
  const limit = Math.min(Number(input.count) || 50, MOST)
  const current = pageOf(input)
  const range = { start: (current - 1) * limit, limit }
  const { data, totalRowCount } = incidentPage(store, user, range, readClause(store, user, input.data ?? {}))
  const points = pointsOf(store, data)
  const last = Math.max(1, Math.ceil(totalRowCount / limit))
  return {
    hits: {
      total: totalRowCount,
      hits: data.map((row) => ({ _source: { ...indexed(row), ...points(row) } })),
      current_page: current,
      last_page: last,
      prev_page_id: current > 1 ? current - 1 : null,
      next_page_id: current < last ? current + 1 : null,
    },
  }
}
