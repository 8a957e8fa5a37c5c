/*
 * Builds lists of venues as finished JSON text, either for one category or for a search. Both turn
 * their filter into a clause and leave the reading of the rows to venueList.
 */
import type { Searched } from '../../../src/shared/directory/searched'
import { cached, jsonOf } from '../../cached'
import { Refusal } from '../../refusal'
import { all, among, type Search } from '../../registers'
import { seesOnlyAssigned } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { venueList } from '../configuration/places'
import { placesOf } from '../directories/places'
import { found } from '../directories/words'

/** The venues of a category as JSON text. There may be very many, and all ask for the same ones. */
export function venuesOfCategory(store: Store, user: SignedIn, id: unknown): string {
  const category = Number(id) || 0
  if (!store.count('venue_categories WHERE id = ? AND org_id = ?', [category, user.organisation])) {
    throw new Refusal(404, 'This category no longer exists.')
  }
  const list = () => jsonOf({ data: venueList(store, user, among('category_id', category)) })
  // The cache key holds only the organisation and the category. A list cut down to somebody's
  // assigned venues must stay out of it, or colleagues would be given that person's selection.
  return seesOnlyAssigned(store, user)
    ? list()
    : cached(store, user.organisation, `venues of ${category}`, list)
}

const columns: Record<Searched<'venues'>, string> = {
  venue_name: 'venues.name',
  venue_code: 'code',
  venue_site_number: 'site_number',
  city: 'city',
  postcode: 'postcode',
}

/** The venues that fit a filter, as JSON text. */
export function venuesFound(store: Store, user: SignedIn, search: Search): string {
  const { sql, values } = placesOf(search)
  // The condition on places runs in a subquery, so its column names are resolved against venues
  // alone.
  const fitting = all(found(search.name, columns), among('category_id', search.category), {
    sql: `venues.id IN (SELECT id FROM venues WHERE ${sql})`,
    values,
  })
  return jsonOf({ data: venueList(store, user, fitting) })
}
