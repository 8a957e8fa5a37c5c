import { modules } from '../../../src/core/modules'
import { jsonOf } from '../../cached'
import { withWords } from '../../clauses'
import { staffCategories } from '../../data/fixed/levels'
import { all, among, type Search } from '../../registers'
import { ofOrganisation, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { names } from '../configuration/staff'
import { worksAt } from './staff'

/** Those who hold the keys of a venue that the person may see, with the place at which they are called first. */
function holders(store: Store, user: SignedIn) {
  user.must(modules.keyholder, 'view')
  const { sql, values } = visibleVenues(store, user)
  return {
    sql: `(SELECT user_id, min(keyholder_priority) AS priority FROM staff_venues JOIN venues ON venues.id = venue_id
      WHERE keyholder = 1 AND ${sql} GROUP BY user_id) JOIN users ON users.id = user_id`,
    values,
  }
}

/** Keyholders as a list answer, those who are called first coming first. */
export function findKeyholders(store: Store, user: SignedIn, search: Search = {}): string {
  const from = holders(store, user)
  const where = all(
    ofOrganisation(user),
    withWords(search.name, [
      'first_name',
      'last_name',
      'job',
      'work_extension',
      'work_mobile',
      'home_number',
    ]),
    among('category_id', search.category),
    worksAt(store, user, search, 'keyholder = 1'),
  )
  const { text } = store.one<{ text: string }>(
    `SELECT json_group_array(json_object(${names}, 'work_ext_usr', work_extension, 'mobile_usr', work_mobile,
       'telephone_usr', home_number) ORDER BY priority, first_name, last_name) AS text
     FROM ${from.sql} WHERE active = 1 AND ${where.sql}`,
    [...from.values, ...where.values],
  )!
  return jsonOf({ data: text })
}

export function keyholderCategories(store: Store, user: SignedIn) {
  const { sql, values } = holders(store, user)
  const counts = store.all<{ category_id: number; count: number }>(
    `SELECT category_id, count(*) AS count FROM ${sql} WHERE active = 1 GROUP BY category_id`,
    values,
  )
  return Object.entries(staffCategories).flatMap(([id, title_uct]) => {
    const staffcount = counts.find(({ category_id }) => category_id === Number(id))?.count
    return staffcount ? { id_uct: Number(id), title_uct, staffcount } : []
  })
}
