import { staffCategories } from '../../data/fixed/levels'
import { rotaCategories } from '../../data/rota'
import { declined } from '../../refusal'
import { visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

const planned = `org_id = ? AND active = 1 AND category_id IN (${rotaCategories.join()})`

/** Everybody who works by the rota, or those of one category. Where is told only of venues that the person may see. */
export function rotaStaff(store: Store, user: SignedIn, category?: number) {
  const { sql, values } = visibleVenues(store, user)
  return store.all<{ id_usr: number }>(
    `SELECT id AS id_usr, first_name AS firstname_usr, last_name AS lastname_usr, '' AS profile_icon,
       job AS job_profile, (SELECT group_concat(venues.name, ', ') FROM staff_venues
         JOIN venues ON venues.id = venue_id WHERE user_id = users.id AND ${sql}) AS venue_name
     FROM users WHERE ${planned} AND category_id = ifnull(?, category_id) ORDER BY first_name, last_name, id`,
    [...values, user.organisation, category],
  )
}

/** The groups in which the rota can be read, in their order. */
export const departments = rotaCategories.map(
  (category) => staffCategories[category as keyof typeof staffCategories],
)

/** The staff of each group that has any. */
export function staffByGroup(store: Store, user: SignedIn): Record<string, { id_usr: number }[]> {
  const groups = rotaCategories.map(
    (category, index) => [departments[index], rotaStaff(store, user, category)] as const,
  )
  return Object.fromEntries(groups.filter(([, staff]) => staff.length))
}

/** The id and name of somebody who works by the rota. */
export function memberOf(store: Store, user: SignedIn, id: unknown): { id: number; name: string } {
  const found = store.one<{ id: number; name: string }>(
    `SELECT id, first_name || ' ' || last_name AS name FROM users WHERE ${planned} AND id = ?`,
    [user.organisation, Number(id) || 0],
  )
  if (!found) throw declined('Choose somebody who works by the rota.')
  return found
}

/** The roles that somebody may have on a shift; those of everybody without a member. */
export const rolesOf = (store: Store, user: SignedIn, member?: string | number) =>
  store.all<{ id_rlp: number }>(
    `SELECT id AS id_rlp, title AS title_rlp FROM job_roles WHERE org_id = ?1 AND (?2 IS NULL OR category_id IS NULL
       OR category_id = (SELECT category_id FROM users WHERE id = ?2 AND org_id = ?1)) ORDER BY title`,
    [user.organisation, member === undefined ? null : Number(member) || 0],
  )
