import { modules } from '../../../src/core/modules'
import { jsonOf } from '../../cached'
import { everything, withWords, type Clause } from '../../clauses'
import { all, among, idsOf, type Search } from '../../registers'
import { visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { isOnline, presence, staffList, staffRows } from '../configuration/staff'
import { placesOf } from './places'

/** An answer of the staff directory; the rows are JSON text. */
const answer = (data: string, count: object) =>
  jsonOf({ data, count: JSON.stringify(count), show_location_filter: '1' })

export function staffInCategory(store: Store, user: SignedIn, id: number): string {
  user.must(modules.staff, 'view')
  const inCategory = { sql: 'category_id = ?', values: [id] }
  return answer(staffList(store, user, 'category_id', id), presence(store, user, inCategory))
}

const columns = [
  'first_name',
  'last_name',
  'job',
  'level_name',
  'reference',
  'email',
  'work_mobile',
  'home_number',
  'work_extension',
]

export function findStaff(store: Store, user: SignedIn, search: Search): string {
  user.must(modules.staff, 'view')
  const fits = all(
    withWords(search.name, columns),
    among('category_id', search.category),
    among('access_level', search.access_level),
    worksAt(store, user, search),
  )
  const [online] = idsOf(search.network_type)
  const present = { sql: online === 1 ? isOnline : `NOT ${isOnline}`, values: [] }
  const rows = staffRows(store, user, online ? all(fits, present) : fits)
  return answer(rows, presence(store, user, fits))
}

/** Where somebody works is told only of venues that the person may see. */
function worksAt(store: Store, user: SignedIn, search: Search): Clause {
  const places = placesOf(search)
  if (places === everything) return everything
  const { sql, values } = all(places, visibleVenues(store, user))
  return {
    sql: `users.id IN (SELECT user_id FROM staff_venues WHERE venue_id IN (SELECT id FROM venues WHERE ${sql}))`,
    values,
  }
}
