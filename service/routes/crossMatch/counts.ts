import { modules } from '../../../src/core/modules'
import { joined, samePlate, type Clause } from '../../clauses'
import { REGISTRATION } from '../../data/questions/parking'
import { Refusal } from '../../refusal'
import { seesOnlyAssigned, visibleIncidents, visibleIncidentsOrRefuse } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** From when until when incidents happened, by the service's clock. */
export interface Period {
  from: string
  to: string
}

/** How many incidents of an organisation have an answer to each question. */
export interface CategoryCounts {
  category: string
  data: { question: number; count: number }[]
}

/** Stands for an organisation of which somebody may know no more than its counts. */
const RESTRICTED = 'Restricted'

const MOST = 1000

interface Count {
  company_id: number
  category: string
  question: number
  count: number
}

/**
 * The answers to some questions within a period, each with the organisation at whose venue it was given. Those that are
 * the same for an expression count once for each incident.
 */
function answers(incidents: Clause, questions: number[], { from, to }: Period, same = 'answer'): Clause {
  return {
    // The period leaves the fewest rows, so the database begins with it.
    sql: `WITH happened AS (SELECT id, venue_id FROM incidents WHERE ${incidents.sql} AND date BETWEEN ? AND ?),
    given AS (
      SELECT question_id, ${same} AS same, answer, incident_id, company_id FROM happened
      CROSS JOIN incident_answers ON incident_id = happened.id LEFT JOIN venues ON venues.id = venue_id
      WHERE question_id IN (SELECT value FROM json_each(?)) GROUP BY question_id, same, incident_id
    )`,
    values: [...incidents.values, from, to, JSON.stringify(questions)],
  }
}

function count(store: Store, given: Clause, companies: Clause): Count[] {
  return store.all<Count>(
    `${given.sql} SELECT company_id, name AS category, question_id AS question, count(DISTINCT incident_id) AS count
     FROM given JOIN companies ON companies.id = company_id WHERE ${companies.sql}
     GROUP BY company_id, question_id ORDER BY name, company_id, question_id`,
    [...given.values, ...companies.values],
  )
}

const ofAssignedVenues = (user: SignedIn): Clause => ({
  sql: 'company_id IN (SELECT company_id FROM venues JOIN staff_venues ON venue_id = venues.id WHERE user_id = ?)',
  values: [user.id],
})

/** The organisations that have answers to some questions, with how many of their incidents have one. */
export function countsByOrganisation(
  store: Store,
  user: SignedIn,
  questions: number[],
  period: Period,
): CategoryCounts[] {
  user.must(modules.incidentReport, 'view')
  const seen = answers(visibleIncidentsOrRefuse(store, user), questions, period)
  const known = count(store, seen, { sql: '1', values: [] })
  return byCompany([...known, ...restricted(store, user, questions, period, known)]).slice(0, MOST)
}

/** What happened at organisations whose venues somebody may not see. */
function restricted(store: Store, user: SignedIn, questions: number[], period: Period, known: Count[]) {
  if (!seesOnlyAssigned(store, user)) return []
  const others = joined(
    [
      { sql: `NOT ${ofAssignedVenues(user).sql}`, values: [user.id] },
      {
        sql: 'company_id NOT IN (SELECT value FROM json_each(?))',
        values: [JSON.stringify(known.map(({ company_id }) => company_id))],
      },
    ],
    ' AND ',
  )
  const everywhere = answers(visibleIncidents(store, user, { anywhere: true }), questions, period)
  return count(store, everywhere, others).map((row) => ({ ...row, category: RESTRICTED }))
}

function byCompany(counts: Count[]): CategoryCounts[] {
  const rows = new Map<number, CategoryCounts>()
  for (const { company_id, category, question, count } of counts) {
    const row = rows.get(company_id) ?? { category, data: [] }
    row.data.push({ question, count })
    rows.set(company_id, row)
  }
  return [...rows.values()]
}

/**
 * What the incidents of an organisation say to a question, each answer with all incidents that somebody may see and
 * that have the same one, wherever they happened. It is shown as most of them have it, or else the first.
 */
export function answersOf(
  store: Store,
  user: SignedIn,
  organisation: string,
  question: number,
  period: Period,
) {
  user.must(modules.incidentReport, 'view')
  if (organisation === RESTRICTED) {
    throw new Refusal(403, 'You do not have access to view cross-match data for a restricted organisation.')
  }
  const same = question === REGISTRATION ? samePlate('answer') : 'answer'
  const given = answers(visibleIncidentsOrRefuse(store, user), [question], period, same)
  return store.all(
    `${given.sql}, spelled AS (
       SELECT same, answer, row_number() OVER (PARTITION BY same ORDER BY count(*) DESC, min(incident_id)) AS place
       FROM given GROUP BY same, answer COLLATE BINARY
     )
     SELECT spelled.answer, count(DISTINCT company_id) AS organisationCount, count(*) AS incidentCount,
       ifnull(sum((SELECT sum(value * quantity) FROM incident_products WHERE incident_id = given.incident_id)), 0) / 100.0
         AS totalProductStockValue
     FROM given JOIN spelled ON spelled.same = given.same AND place = 1 WHERE given.same IN (
       SELECT same FROM given JOIN companies ON companies.id = company_id WHERE name = ? AND org_id = ?
     ) GROUP BY given.same ORDER BY incidentCount DESC, spelled.answer LIMIT ${MOST}`,
    [...given.values, organisation, user.organisation],
  )
}
