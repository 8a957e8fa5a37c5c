/*
 * Lists, counts and shows the patients in the directory. Every query includes the condition from
 * `visiblePatients`, which checks the right to see patients and keeps to the organisation and,
 * where needed, to the user's own venues. Lists come back as JSON text, whereas the details are
 * put together from the patient's columns and a stored profile.
 */
import { modules } from '../../../src/core/modules'
import type { Searched } from '../../../src/shared/directory/searched'
import { jsonOf } from '../../cached'
import { everything, type Clause } from '../../clauses'
import { patientCategories } from '../../data/patients'
import { Refusal } from '../../refusal'
import { all, among, type Search } from '../../registers'
import { ofOrganisation, seesOnlyAssigned, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { placesOf } from './places'
import { found } from './words'

/** The patients that somebody may see: whoever works at certain venues only sees those of their first-aid rooms. */
function visiblePatients(store: Store, user: SignedIn): Clause {
  user.must(modules.patients_, 'view')
  const own = seesOnlyAssigned(store, user) ? atVenues(visibleVenues(store, user)) : everything
  return all(ofOrganisation(user), own)
}

/**
 * Turns a condition on venues into one on patients. A patient without a venue never meets it,
 * whatever the condition is.
 */
const atVenues = ({ sql, values }: Clause): Clause => ({
  sql: `venue_id IN (SELECT id FROM venues WHERE ${sql})`,
  values,
})

/**
 * A subquery rather than a join, because the fields use bare names such as `id` that would be
 * ambiguous with venues joined in.
 */
const venueName = '(SELECT name FROM venues WHERE id = venue_id)'
/**
 * Makes one WHEN for each category, such as `WHEN 1 THEN 'A'`; an id that is not among them gives
 * null. The names stand in quotes in the SQL, so none may contain an apostrophe.
 */
const categoryName = `CASE category_id ${Object.entries(patientCategories)
  .map(([id, name]) => `WHEN ${id} THEN '${name}'`)
  .join(' ')} END`
const fields = `'id_usr', id, 'firstname_usr', first_name, 'lastname_usr', last_name, 'level_ulv', ${categoryName},
  'venue_usr', ${venueName}, 'mobile_usr', mobile, 'telephone_usr', telephone, 'email_usr', email`

/**
 * Category and venue are searched by the names that the list shows, not by their ids.
 */
const columns: Record<Searched<'patients'>, string> = {
  firstname_usr: 'first_name',
  lastname_usr: 'last_name',
  level_ulv: categoryName,
  venue_usr: venueName,
  email_usr: 'email',
  mobile_usr: 'mobile',
  telephone_usr: 'telephone',
}

export function findPatients(store: Store, user: SignedIn, search: Search = {}): string {
  const places = placesOf(search)
  // When no places are asked for, the condition is left out altogether. Wrapping `everything` in
  // `atVenues` would look harmless but drop the patients who have no venue.
  const { sql, values } = all(
    visiblePatients(store, user),
    found(search.name, columns),
    among('category_id', search.category),
    places === everything ? everything : atVenues(places),
  )
  const { text } = store.one<{ text: string }>(
    `SELECT json_group_array(json_object(${fields}) ORDER BY first_name, last_name) AS text
     FROM patients WHERE ${sql}`,
    values,
  )!
  return jsonOf({ data: text })
}

export function patientCategoryList(store: Store, user: SignedIn) {
  const { sql, values } = visiblePatients(store, user)
  // Runs one count for each category and keeps those with 0, unlike the categories of keyholders.
  return Object.entries(patientCategories).map(([id, title_uct]) => ({
    id_uct: Number(id),
    title_uct,
    staffcount: store.count(`patients WHERE category_id = ? AND ${sql}`, [Number(id), ...values]),
  }))
}

/** All that is known of a patient, as the record of a member of staff has it. */
export function patientDetail(store: Store, user: SignedIn, id: unknown) {
  const { sql, values } = visiblePatients(store, user)
  // The visibility condition is part of the lookup, so a patient the user may not see gets the
  // same 404 as a number that does not exist.
  const patient = store.one<{ record: string; profile: string; country_name: string | null }>(
    `SELECT json_object(${fields}) AS record, profile,
       (SELECT name FROM countries WHERE id = profile ->> 'country_usr') AS country_name
     FROM patients WHERE id = ? AND ${sql}`,
    [Number(id) || 0, ...values],
  )
  if (!patient) throw new Refusal(404, 'There is nobody with this number.')
  // The category name is taken out here so that it is not spread into the details with the other
  // columns.
  const { level_ulv, ...record } = JSON.parse(patient.record)
  // The order matters: the columns come after the profile and win where both have a key, and the
  // fixed fields come last and win over both.
  return {
    ...JSON.parse(patient.profile),
    ...record,
    country_name: patient.country_name ?? '',
    view_profile: 1,
    linked_venue: [],
    linked_images: [],
  }
}
