/*
 * Finds the people who hold keys and counts them by staff category. Both functions start from
 * `holders`, which checks the right to see keyholders and gives a table with one row for each
 * person, limited to the venues the user may see. The search for names and categories is added on
 * top of it.
 */
import { modules } from '../../../src/core/modules'
import type { Searched } from '../../../src/shared/directory/searched'
import { jsonOf } from '../../cached'
import type { Clause } from '../../clauses'
import { staffCategories } from '../../data/fixed/levels'
import { all, among, type Search } from '../../registers'
import { visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { names } from '../configuration/staff'
import { placesOf } from './places'
import { found } from './words'

/** Who holds keys of the venues that fit and that the person may see, with the place at which they are called first. */
function holders(store: Store, user: SignedIn, search: Search = {}): Clause {
  user.must(modules.keyholder, 'view')
  const { sql, values } = all(visibleVenues(store, user), placesOf(search))
  // This clause is something to select from, not a condition. Venues are filtered before grouping,
  // so `held` and `priority` speak only of those that fit: somebody with priority 3 at one and 1
  // at another gets 1, or 3 if only the first fits.
  return {
    sql: `(SELECT user_id, min(keyholder_priority) AS priority, group_concat(venues.name, ', ') AS held
      FROM staff_venues JOIN venues ON venues.id = venue_id WHERE keyholder = 1 AND ${sql} GROUP BY user_id)
      JOIN users ON users.id = user_id AND users.active = 1`,
    values,
  }
}

/**
 * Names the SQL column for each field that can be searched; the type demands an entry for every
 * one. A venue is looked for in the joined text of all names held.
 */
const columns: Record<Searched<'keyholders'>, string> = {
  firstname_usr: 'first_name',
  lastname_usr: 'last_name',
  job_usr: 'job',
  venue_usr: 'held',
  work_ext_usr: 'work_extension',
  mobile_usr: 'work_mobile',
  telephone_usr: 'home_number',
}

/** Keyholders as a list answer, those who are called first coming first. */
export function findKeyholders(store: Store, user: SignedIn, search: Search = {}): string {
  const from = holders(store, user, search)
  const where = all(found(search.name, columns), among('category_id', search.category))
  // The values of `from` must be bound first, because its placeholders stand before those of WHERE
  // in the text.
  const { text } = store.one<{ text: string }>(
    `SELECT json_group_array(json_object(${names}, 'venue_usr', held, 'work_ext_usr', work_extension,
       'mobile_usr', work_mobile, 'telephone_usr', home_number) ORDER BY priority, first_name, last_name) AS text
     FROM ${from.sql} WHERE ${where.sql}`,
    [...from.values, ...where.values],
  )!
  return jsonOf({ data: text })
}

export function keyholderCategories(store: Store, user: SignedIn) {
  const { sql, values } = holders(store, user)
  // Somebody with keys of five venues counts once, since `holders` has already grouped by person.
  const counts = store.all<{ category_id: number; count: number }>(
    `SELECT category_id, count(*) AS count FROM ${sql} GROUP BY category_id`,
    values,
  )
  // An empty list vanishes in `flatMap`, so categories without keyholders are left out. The keys
  // of the object are texts and have to become numbers before they are compared.
  return Object.entries(staffCategories).flatMap(([id, title_uct]) => {
    const staffcount = counts.find(({ category_id }) => category_id === Number(id))?.count
    return staffcount ? { id_uct: Number(id), title_uct, staffcount } : []
  })
}
