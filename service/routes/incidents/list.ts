/*
 * Defines how incidents are filtered, sorted, searched and listed, and reads a page of them. The
 * table of fields pairs each key with an SQL column and, where the value lives in another table,
 * with a way to turn a condition into a test on incidents. A page takes the user's conditions,
 * moves them to id fields where it can, joins the visibility rule with an optional search, and
 * leaves paging to listPage. Rows then pass through one last step that parses the JSON lists.
 * Clauses carry their values beside the SQL, so whoever repeats or combines SQL must keep the
 * values in step.
 */
import { comparison, operands, type HVLConditionList } from '../../../src/shared/search/conditions/conditions'
import { contains, everything, indexed, joined, type Clause, type Column } from '../../clauses'
import {
  columns,
  conditionsOf,
  listPage,
  number,
  type List,
  type ListField,
  type ListFields,
} from '../../conditions'
import { incidentStatuses, priorities, productKinds, severities } from '../../data/fixed/choices'
import { sectorsOfVenues } from '../../data/venues'
import { idlePlaces } from '../../registers'
import { visibleIncidentsOrRefuse } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { answered } from './answered'

/**
 * The texts are put in quotes as they are, so they must hold no apostrophe. { 1: 'Low' } on
 * priority gives "CASE priority WHEN 1 THEN 'Low' END"; an id without a text gives NULL, as there
 * is no ELSE.
 */
const inWords = (column: string, texts: Record<string, string>) =>
  `CASE ${column} ${Object.entries(texts)
    .map(([id, text]) => `WHEN ${id} THEN '${text}'`)
    .join(' ')} END`

export const statuses = Object.fromEntries(incidentStatuses.map(({ id_it, name_it }) => [id_it, name_it]))

/**
 * The test runs against venues, so it names their columns. The venues that fit are gathered once
 * and used by both halves: incidents with one venue and those with a list. An incident found by
 * both does no harm, since IN ignores duplicates.
 */
const atVenue = (test: string) => `incidents.id IN (
  WITH wanted AS MATERIALIZED (SELECT id FROM venues WHERE ${test})
  SELECT id FROM incidents WHERE venue_id IN wanted
  UNION ALL SELECT id FROM incidents WHERE venue_ids IS NOT NULL AND EXISTS (
    SELECT 1 FROM json_each(venue_ids) WHERE value IN wanted
  ))`
/**
 * Here the test names columns of users, such as access_level.
 */
const reportedBy = (test: string) => `incidents.reporter_id IN (SELECT id FROM users WHERE ${test})`
/**
 * A name that another table has for the id in a column. The plus keeps the list on its way by date: far quicker where
 * many incidents fit, and quick enough for a few.
 */
const nameOf = (id: string, table: string, name = 'name'): ListField => ({
  column: `(SELECT ${name} FROM ${table} WHERE id = ${id})`,
  // The condition is put to the other table's own column instead of to the subselect above, so the
  // ids that fit are found first and incidents are compared by id.
  named(fits) {
    const { sql, values } = fits(name)
    return { sql: `+${id} IN (SELECT id FROM ${table} WHERE ${sql})`, values }
  },
})
/** The same for incidents at one or several of the venues that fit. */
export function atVenues({ sql, values }: Clause): Clause {
  // This text stands twice in the SQL below, so its values are needed twice as well and in the
  // same order: [a, b] becomes [a, b, a, b].
  const wanted = `IN (SELECT id FROM venues WHERE ${sql})`
  return {
    sql: `(+venue_id ${wanted} OR incidents.id IN (
      SELECT incidents.id FROM incidents, json_each(venue_ids) WHERE venue_ids IS NOT NULL AND value ${wanted}
    ))`,
    values: [...values, ...values],
  }
}
/** Incidents elsewhere name the place themselves. */
const venueName: ListField = {
  column: 'ifnull((SELECT name FROM venues WHERE id = venue_id), place)',
  // The word is tried on the names of venues and, only for incidents without a venue, on the place
  // they name. The values are joined in the order of the two clauses.
  named(fits) {
    const { sql, values } = fits('place')
    const elsewhere = `incidents.id IN (SELECT id FROM incidents WHERE venue_id IS NULL AND ${sql})`
    return joined([atVenues(fits('name')), { sql: elsewhere, values }], ' OR ')
  },
}
/** What many venues have in common. */
const inArea = (column: string): ListField => ({
  ...number(column),
  within: atVenue,
  // The column belongs to venues, not to incidents, so the condition has to go by way of the
  // venues that fit.
  named: (fits) => atVenues(fits(column)),
})
/**
 * An incident fits as soon as one of its products passes the test.
 */
const withProduct = (test: string) =>
  `incidents.id IN (SELECT incident_id FROM incident_products WHERE ${test})`
const product = (column: string): ListField => ({ ...number(column), within: withProduct })

/**
 * What reports are filtered and sorted by. The columns of lists are filtered by the ids of what they show, which are
 * the fields that end in "_id", and searched by its words.
 */
export const incidentFields = {
  inc_id: number('incidents.id'),
  incId: number('incidents.id'),
  reference: 'reference',
  date: { column: 'date', type: 'date' },
  score: number('score'),
  category: nameOf('category_id', 'categories'),
  category_id: number('category_id'),
  outcome: nameOf('outcome_id', 'outcomes'),
  outcome_id: number('outcome_id'),
  type: nameOf('type_id', 'types'),
  type_id: number('type_id'),
  status: inWords('status', statuses),
  status_id: number('status'),
  priority: inWords('priority', priorities),
  priority_id: number('priority'),
  severity: inWords('severity', severities),
  severity_id: number('severity'),
  reportedBy: { ...nameOf('reporter_id', 'users', "first_name || ' ' || last_name"), type: 'name' },
  reportedBy_id: number('reporter_id'),
  venues: venueName,
  venues_id: { ...number('venues.id'), within: atVenue },
  by_severity_id: number('severity'),
  access_level_id: { ...number('access_level'), within: reportedBy },
  venue_id: { ...number('venues.id'), within: atVenue },
  zone_id: inArea('zone_id'),
  region_id: inArea('region_id'),
  country_id: inArea('country_id'),
  sector_id: {
    ...inArea('sector_id'),
    // This replaces the version spread in above and must stay after it: sectors are looked up in a
    // source of their own that pairs them with venues.
    named(fits) {
      const { sql, values } = fits('sector_id')
      return atVenues({ sql: `id IN (SELECT venue_id FROM ${sectorsOfVenues} WHERE ${sql})`, values })
    },
  },
  organisation: {
    column: `(SELECT companies.name FROM venues JOIN companies ON companies.id = company_id WHERE venues.id = venue_id)`,
    // Goes by venue_id alone, as the column above does, so the filter and the name shown agree.
    named(fits) {
      const { sql, values } = fits('name')
      return {
        sql: `+venue_id IN (SELECT id FROM venues WHERE company_id IN (SELECT id FROM companies WHERE ${sql}))`,
        values,
      }
    },
  },
  organisation_id: inArea('company_id'),
  item_id: product('kind_id'),
  productLocation_id: product('area_id'),
  custom_questions: answered,
} satisfies ListFields

/** The conditions that count, with their keys as the fields know them. */
function byIds(conditions: HVLConditionList): HVLConditionList {
  // idlePlaces asks for each place whether a condition uses it, and answers with the keys that are
  // to be left out.
  const idle = idlePlaces((place) => conditions.some(({ key }) => key === place))
  const counting = conditions.filter(({ key }) => !idle.includes(key))
  return counting.map((condition) => {
    const key = `${condition.key}_id`
    // Only exact comparisons can move to ids, and only if every operand is a number. "status
    // equals 3" becomes status_id, "status equals Open" stays with the words, and "score equals 3"
    // stays too, because there is no score_id. The empty string is ruled out by hand, since
    // Number('') is 0.
    const exact = ['in', 'equals', 'notEquals'].includes(comparison(condition) ?? '')
    const ids =
      exact && operands(condition.value).every((value) => value !== '' && !Number.isNaN(Number(value)))
    return ids && Object.hasOwn(incidentFields, key) ? { ...condition, key } : condition
  })
}

/**
 * Dividing by 100.0 keeps the fraction that whole numbers would lose: a value of 250 with 3 pieces
 * gives 750 / 100.0 = 7.5. An incident without products gives 0, not NULL.
 */
const worth = (pieces: string) =>
  `ifnull((SELECT sum(value * ${pieces}) / 100.0 FROM incident_products WHERE incident_id = incidents.id), 0)`
/**
 * Each text comes once and missing ones are left out. Without products the result is still '[]',
 * so it can be read as a list.
 */
const products = (text: string) =>
  `(SELECT json_group_array(DISTINCT ${text}) FILTER (WHERE ${text} IS NOT NULL) FROM incident_products
    WHERE incident_id = incidents.id)`

/** Where it was: a venue, one of several, or elsewhere. */
export const incidentVenue: Column = (word) => venueName.named!((name) => contains(name, word))
/**
 * The two cases differ in kind: without a list the result is the plain name of the venue or place,
 * otherwise whatever the given aggregate makes of the names. Ids that no venue has drop out in the
 * join.
 */
const venuesAs = (list: string) => `iif(venue_ids IS NULL, ${venueName.column},
  (SELECT ${list} FROM json_each(venue_ids) JOIN venues ON venues.id = value))`
/** The names of all its venues. */
export const venueNames = venuesAs("group_concat(name, ', ')")
/** What references and titles say. */
export const incidentWords = indexed('incidents.id', 'incident_words', ['reference', 'title'])

export const typeIcon = "(SELECT record ->> 'app_icon_it' FROM types WHERE id = type_id)"

/**
 * The keys become those of each row, and the row type is derived from them. A column added here as
 * a JSON array must also be named in readLists, or it reaches callers as text.
 */
const shown = {
  incId: 'incidents.id',
  title: 'title',
  date: 'date',
  reference: 'reference',
  category: incidentFields.category,
  outcome: incidentFields.outcome,
  type: incidentFields.type,
  type_icon: typeIcon,
  status: incidentFields.status,
  priority: incidentFields.priority,
  severity: incidentFields.severity,
  score: 'score',
  reportedBy: incidentFields.reportedBy,
  venues: venuesAs('json_group_array(name)'),
  organisation: incidentFields.organisation,
  latitude: 'latitude',
  longitude: 'longitude',
  item: products(inWords('kind_id', productKinds)),
  productLocation: products('(SELECT name FROM areas WHERE id = area_id)'),
  productTotalValue: worth('quantity'),
  productDamagedValue: worth('damaged'),
  productRecoveredValue: worth('recovered'),
  custom_questions: `(SELECT json_group_array(json_object('question_id', question_id, 'answer', answer))
    FROM incident_answers WHERE incident_id = incidents.id)`,
}

export type IncidentListRow = Record<keyof typeof shown, unknown>

/** A page of the reports that somebody may see, the newest first; on request only those that a search finds. */
export function incidentPage(
  store: Store,
  user: SignedIn,
  input: Record<string, unknown>,
  search = everything,
) {
  const list: List = {
    from: 'incidents',
    id: 'incidents.id',
    select: columns(shown),
    fields: incidentFields,
    order: 'date DESC',
    always: joined([visibleIncidentsOrRefuse(store, user), search], ' AND '),
  }
  // The conditions that were rewritten come after the spread, so they replace those that were
  // sent.
  const page = listPage<IncidentListRow>(store, list, { ...input, hvl: { hvl: byIds(conditionsOf(input)) } })
  return { ...page, data: page.data.map(readLists) }
}

/** Lists come from the database as JSON texts. */
function readLists(row: IncidentListRow): IncidentListRow {
  const lists = ['item', 'productLocation', 'custom_questions', 'venues'] as const
  const read = lists.map((name) => {
    const value = row[name]
    // Venues may be a plain name or null, so only text that opens like an array is parsed;
    // anything else is passed on as it is.
    return [name, typeof value === 'string' && value.startsWith('[') ? JSON.parse(value) : value]
  })
  return { ...row, ...Object.fromEntries(read) }
}
