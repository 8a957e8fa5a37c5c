import { isOn, listOf } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { placeStaff } from '../../data/staff'
import { Refusal } from '../../refusal'
import { seesOnlyAssigned, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

interface Link {
  user_id: number
  venue_id: number
  keyholder: number
  /** Who is called first has 1. It stays when the keys go, and 0 never had them. */
  keyholder_priority: number
}

function mustSeeVenue(store: Store, user: SignedIn, id: unknown): number {
  const { sql, values } = visibleVenues(store, user)
  const venue = store.one<{ id: number }>(`SELECT id FROM venues WHERE id = ? AND ${sql}`, [
    Number(id) || 0,
    ...values,
  ])
  if (!venue) throw new Refusal(404, 'This venue no longer exists.')
  return venue.id
}

const linkOf = (store: Store, staff: number, venue: number) =>
  store.one<Link>('SELECT * FROM staff_venues WHERE user_id = ? AND venue_id = ?', [staff, venue])

/** People choose venues for themselves unless they are kept to those that they have; staff managers do it for all. */
export function mustAssign(store: Store, user: SignedIn, staff: number): void {
  if (user.may(modules.staff, 'edit')) return
  if (staff !== user.id || !user.may(modules.venuesManager, 'view') || seesOnlyAssigned(store, user)) {
    throw new Refusal(403, 'You are not allowed to change who works at a venue.')
  }
}

interface Assignment {
  to?: unknown[]
  from?: unknown[]
}

/** Lets somebody work at venues, or no longer, of those that whoever asks may see. Links that stay keep keys and place. */
export function assign(
  store: Store,
  user: SignedIn,
  staff: number,
  { to = [], from = [] }: Assignment,
): void {
  for (const venue of from) {
    const venue_id = mustSeeVenue(store, user, venue)
    store.run('DELETE FROM staff_venues WHERE user_id = ? AND venue_id = ?', [staff, venue_id])
    arrange(store, venue_id)
  }
  for (const venue of to) {
    const venue_id = mustSeeVenue(store, user, venue)
    if (!linkOf(store, staff, venue_id)) store.insert('staff_venues', { user_id: staff, venue_id })
  }
  placeStaff(store, staff, Number(to[0]))
}

/** Where somebody works, as far as whoever asks may see these venues. */
export function venuesOf(store: Store, user: SignedIn, staff: number): number[] {
  const { sql, values } = visibleVenues(store, user)
  return store
    .all<Link>(
      `SELECT staff_venues.* FROM staff_venues JOIN venues ON venues.id = venue_id WHERE user_id = ? AND ${sql}`,
      [staff, ...values],
    )
    .map(({ venue_id }) => venue_id)
}

/** Makes somebody work at these venues and at no others. */
export function assignOnly(store: Store, user: SignedIn, staff: number, venues: number[]): void {
  const from = venuesOf(store, user, staff).filter((venue) => !venues.includes(venue))
  assign(store, user, staff, { to: venues, from })
}

/** Changes who holds the keys of venues, and in which order they are called. */
export function changeLinks(store: Store, user: SignedIn, staff: number, sent: unknown): void {
  for (const change of listOf(sent as Record<string, unknown>[])) {
    const venue = mustSeeVenue(store, user, change.venue_id)
    const known = linkOf(store, staff, venue)
    if (!known) throw new Refusal(409, 'They no longer work at this venue.')
    if (change.keyholder_on_off !== undefined) {
      user.must(modules.staff, 'edit')
      const keyholder = Number(isOn(change.keyholder_on_off))
      if (keyholder !== known.keyholder) {
        const change = 'UPDATE staff_venues SET keyholder = ? WHERE user_id = ? AND venue_id = ?'
        store.run(change, [keyholder, staff, venue])
        // Who had the keys before is called where they were called then, and who never had them comes last.
        if (keyholder) arrange(store, venue, staff, known.keyholder_priority || Infinity)
        else arrange(store, venue)
      }
    }
    if (change.keyholder_priority !== undefined) {
      user.must(modules.venuesManager, 'edit')
      if (!known.keyholder) throw new Refusal(409, 'They no longer hold the keys of this venue.')
      arrange(store, venue, staff, Number(change.keyholder_priority) || 1)
    }
  }
}

/** Numbers the keyholders of a venue from 1 in their order, one of them at a new place. */
function arrange(store: Store, venue: number, moved?: number, place = 1): void {
  const holders = store
    .all<{ user_id: number }>(
      `SELECT user_id FROM staff_venues JOIN users ON users.id = user_id WHERE venue_id = ? AND keyholder = 1
         AND active = 1 ORDER BY keyholder_priority, first_name, last_name`,
      [venue],
    )
    .map(({ user_id }) => user_id)
  const order = holders.filter((id) => id !== moved)
  if (moved) order.splice(place - 1, 0, moved)
  for (const [index, id] of order.entries()) {
    store.run('UPDATE staff_venues SET keyholder_priority = ? WHERE user_id = ? AND venue_id = ?', [
      index + 1,
      id,
      venue,
    ])
  }
}
