import type { Clause } from '../conditions'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'

/** What the pages know about the person who is signed in. */
export function userRecord(store: Store, user: SignedIn) {
  const { user_config } = store.one<{ user_config: string }>('SELECT user_config FROM users WHERE id = ?', [
    user.id,
  ])!
  return {
    id_usr: user.id,
    // Rights to parts of a module come with the menus.
    app_access_restrictions_user: Object.fromEntries(
      Object.entries(user.permissions).filter(([module]) => !module.includes('.')),
    ),
    user_config: {
      idle_time_out: 0,
      time_out: 0,
      idle_time_out_period: 6,
      id_ulv: user.accessLevel,
      view_other_recent_logins: Number(user.accessLevel <= 2),
      restrict_accessto_venues: 0,
      geo_location_tracking: 1,
      ...JSON.parse(user_config),
    },
    venues_assigned: assignedVenues(store, user),
    staffs_assigned: [],
    /** Work mobile, personal mobile, home and extension. */
    display_phone_numbers_staff: ['1', '2', '3', '4'],
    key_holders_phone_call_outcomes: {
      1: 'Answered',
      2: 'No answer',
      3: 'Left a message',
      4: 'Wrong number',
    },
    existing_record_match_staff: 2,
  }
}

export function assignedVenues(store: Store, user: SignedIn): number[] {
  return store
    .all<{ venue_id: number }>('SELECT venue_id FROM staff_venues WHERE user_id = ? ORDER BY venue_id', [
      user.id,
    ])
    .map(({ venue_id }) => venue_id)
}

/** Whether somebody may choose and see only the venues that they are assigned to. */
export function seesOnlyAssigned(store: Store, user: SignedIn): boolean {
  const config = store.one<{ restricted: number | null }>(
    "SELECT user_config ->> 'restrict_accessto_venues' AS restricted FROM users WHERE id = ?",
    [user.id],
  )
  return config?.restricted === 1
}

/** The venues that somebody may see, as a test of the rows of their table. */
export function visibleVenues(store: Store, user: SignedIn): Clause {
  return seesOnlyAssigned(store, user)
    ? { sql: 'venues.id IN (SELECT venue_id FROM staff_venues WHERE user_id = ?)', values: [user.id] }
    : { sql: 'venues.org_id = ?', values: [user.organisation] }
}
