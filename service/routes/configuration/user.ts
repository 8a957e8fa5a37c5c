import { assignedVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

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
