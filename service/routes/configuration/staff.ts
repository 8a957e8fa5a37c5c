import { modules } from '../../../src/core/modules'
import { cached } from '../../cached'
import { everything, type Clause } from '../../clauses'
import { isOnline, type SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** What is called a PIN here is the reference that the organisation files the person under. */
export const names = `'id_usr', id, 'firstname_usr', first_name, 'lastname_usr', last_name,
  'name', first_name || ' ' || last_name, 'E_pin_usr', reference, 'level_ulv', level_name, 'job_usr', job`

const contacts = `'email_usr', email, 'mobile_usr', work_mobile, 'telephone_usr', home_number,
  'work_ext_usr', work_extension, 'latitude', ifnull(CAST(latitude AS TEXT), ''),
  'longitude', ifnull(CAST(longitude AS TEXT), '')`

/** Everybody may name a colleague in a report; how to reach them is for those who may see the staff directory. */
const fieldsFor = (user: SignedIn) => (user.may(modules.staff, 'view') ? `${names}, ${contacts}` : names)

/** The active staff who fit, as the JSON text of a list. */
export const staffRows = (store: Store, user: SignedIn, { sql, values }: Clause, fields = fieldsFor(user)) =>
  store.one<{ text: string }>(
    `SELECT json_group_array(json_object(${fields}) ORDER BY first_name, last_name) AS text
     FROM users WHERE org_id = ? AND active = 1 AND ${sql}`,
    [user.organisation, ...values],
  )!.text

/** All active staff, or those on an access level or in a category, as the JSON text of a list. */
export function staffList(
  store: Store,
  user: SignedIn,
  column?: 'access_level' | 'category_id',
  id?: number,
): string {
  const where = column ? { sql: `${column} = ?`, values: [id] } : everything
  return cached(store, user.organisation, `staff ${column} ${id}: ${fieldsFor(user)}`, () =>
    staffRows(store, user, where),
  )
}

/** How many of those who fit are signed in and how many are not: the tabs above a list of staff. */
export function presence(store: Store, user: SignedIn, { sql, values } = everything) {
  const { all, online } = store.one<{ all: number; online: number }>(
    `SELECT count(*) AS "all", count(CASE WHEN ${isOnline} THEN 1 END) AS online
     FROM users WHERE org_id = ? AND active = 1 AND ${sql}`,
    [user.organisation, ...values],
  )!
  const tab = (id_it: number, name_it: string, count: number) => ({
    id_it,
    name_it,
    display_order_it: id_it + 1,
    count,
  })
  return [tab(0, 'All', all), tab(1, 'Online', online), tab(2, 'Offline', all - online)]
}

/** Who holds the keys of which venues, as the JSON text of a list; venues by their ids as texts. */
export function keyholderList(store: Store, user: SignedIn): string {
  return cached(store, user.organisation, 'keyholders', () => {
    const { text } = store.one<{ text: string }>(
      `SELECT json_group_array(json_object('id_usr', id, 'firstname_usr', first_name, 'lastname_usr', last_name,
         'venue_id', json(held))) AS text
       FROM (SELECT users.id, first_name, last_name, json_group_array(CAST(venue_id AS TEXT)) AS held
         FROM staff_venues JOIN users ON users.id = user_id
         WHERE keyholder = 1 AND active = 1 AND org_id = ? GROUP BY users.id)`,
      [user.organisation],
    )!
    return text
  })
}
