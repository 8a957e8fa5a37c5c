/*
 * Answers two questions of the staff directory as JSON text: who belongs to a category, and who
 * fits a search. Both first insist on the right to view staff, then build SQL clauses and let the
 * staff configuration's functions read the rows and count presence. A search joins its clauses
 * with all, so that somebody must fit name, category, access level and workplace together.
 */
import { modules } from '../../../src/core/modules'
import type { Searched } from '../../../src/shared/directory/searched'
import { jsonOf } from '../../cached'
import { everything, type Clause } from '../../clauses'
import { all, among, idsOf, type Search } from '../../registers'
import { visibleVenues } from '../../rights'
import { isOnline, type SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { presence, staffList, staffRows } from '../configuration/staff'
import { placesOf } from './places'
import { found } from './words'

/** An answer of the staff directory; the rows are JSON text. */
const answer = (data: string, count: object) =>
  jsonOf({ data, count: JSON.stringify(count), show_location_filter: '1' })

export function staffInCategory(store: Store, user: SignedIn, id: number): string {
  user.must(modules.staff, 'view')
  const inCategory = { sql: 'category_id = ?', values: [id] }
  return answer(staffList(store, user, 'category_id', id), presence(store, user, inCategory))
}

const columns: Record<Searched<'staff'>, string> = {
  firstname_usr: 'first_name',
  lastname_usr: 'last_name',
  job_usr: 'job',
  level_ulv: 'level_name',
  email_usr: 'email',
  E_pin_usr: 'reference',
  work_ext_usr: 'work_extension',
  mobile_usr: 'work_mobile',
  telephone_usr: 'home_number',
}

export function findStaff(store: Store, user: SignedIn, search: Search): string {
  user.must(modules.staff, 'view')
  const fits = all(
    found(search.name, columns),
    among('category_id', search.category),
    among('access_level', search.access_level),
    worksAt(store, user, search),
  )
  // Just the first id counts: 1 asks for those online, another number for those offline, and 0 or
  // nothing leaves presence out of the search.
  const [online] = idsOf(search.network_type)
  const present = { sql: online === 1 ? isOnline : `NOT ${isOnline}`, values: [] }
  const rows = staffRows(store, user, online ? all(fits, present) : fits)
  // The counts get fits without the presence test, so choosing those online doesn't narrow what is
  // counted.
  return answer(rows, presence(store, user, fits))
}

/** Where somebody works is told only of venues that the person may see. */
function worksAt(store: Store, user: SignedIn, search: Search): Clause {
  const places = placesOf(search)
  // Compares by identity, so placesOf must hand back the shared everything object when no place is
  // asked for. Going on regardless would drop people without any venue.
  if (places === everything) return everything
  const { sql, values } = all(places, visibleVenues(store, user))
  return {
    sql: `users.id IN (SELECT user_id FROM staff_venues WHERE venue_id IN (SELECT id FROM venues WHERE ${sql}))`,
    values,
  }
}
