import { shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { isPatient } from '../../../src/shared/directory/patients'
import { dateRanges, offenderChoices, severities } from '../../data/fixed/choices'
import { FULL } from '../../data/fixed/levels'
import { notificationMethods, usualNotifications } from '../../data/fixed/notifications'
import { linkedImages } from '../../data/recordPictures'
import { Refusal } from '../../refusal'
import { visibleIncidents, visibleVenues } from '../../rights'
import { isOnline, type SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { userRecord } from '../configuration/user'
import { patientDetail } from '../directories/patients'
import { ownBookmarks } from './bookmarks'

/** Somebody as their table has them. */
export interface StoredStaff {
  id: number
  first_name: string
  last_name: string
  email: string
  /** Whoever entered them; nobody for those who were there from the start. */
  added_by: number | null
  level_name: string
  job: string
  region_id: number | null
  reference: string
  active: number
  work_mobile: string
  personal_mobile: string
  home_number: string
  work_extension: string
  /** Everything else by the names of the record's fields. */
  profile: string
}

/** Somebody of the person's own organisation; those who have left it too, where others may still look at them. */
export function staffOf(store: Store, user: SignedIn, id: unknown, hasLeft = false): StoredStaff {
  const known = store.one<StoredStaff>(
    `SELECT * FROM users WHERE id = ? AND org_id = ? AND ${hasLeft ? '1' : 'active = 1'}`,
    [Number(id) || 0, user.organisation],
  )
  if (!known) throw new Refusal(404, 'There is nobody with this number.')
  return known
}

/** Parts of a profile that only the person themselves and those who edit staff get. */
const personal = ['title_usr', 'sex_usr', 'dob_usr', 'nationality_usr', 'middlename_usr', 'secondary_email']

/** All that whoever asks may know of somebody. */
export function staffDetail(store: Store, user: SignedIn, id: unknown, origin: string) {
  if (isPatient(Number(id))) return patientDetail(store, user, id)
  const staff = staffOf(store, user, id, user.may(modules.staff, 'view'))
  const isOwn = staff.id === user.id
  if (!isOwn && !user.may(modules.staff, 'view')) return keyholderCard(store, user, staff)

  const { profile, ...others } = profileOf(store, staff)
  if (!isOwn && !user.may(modules.staff, 'edit')) for (const name of personal) delete profile[name]
  return {
    ...notificationMethods,
    ...usualNotifications,
    severity_list: Object.entries(severities).map(([key, name]) => ({ id: Number(key), name })),
    date_time_range: dateRanges,
    ...profile,
    ...others,
    ...cardOf(store, user, staff),
    view_profile: 1,
    active_usr: staff.active,
    niss_usr: staff.reference,
    // Not what people sign in with; see the list of staff.
    E_pin_usr: staff.reference,
    level_usr_title: staff.level_name,
    p_mob_usr: staff.personal_mobile,
    linked_venue: linkedVenues(store, user, staff.id),
    User_Regions: regionsOf(store, user, staff),
    linked_images: linkedImages(store, 'Staff', staff.id, origin),
    linked_incidents: reportedBy(store, user, staff.id),
    ...(isOwn && { profile_bookmarks: ownBookmarks(store, user) }),
    ...((isOwn || seesLogins(store, user)) && { Recent_logins: recentLogins(store, staff.id) }),
  }
}

/** Where others signed in is told to those with full access to staff, and to whom their organisation lets know. */
const seesLogins = (store: Store, user: SignedIn) =>
  user.permissions[modules.staff] === FULL ||
  userRecord(store, user).user_config.view_other_recent_logins === 1

const recentLogins = (store: Store, id: number) =>
  store
    .all<{ started: string; ended: string | null; device: string; ip: string; place: string }>(
      'SELECT * FROM sign_ins WHERE user_id = ? ORDER BY started DESC, id DESC LIMIT 20',
      [id],
    )
    .map(({ started, ended, device, ip, place }) => ({
      logged_in_at: shownTime(started),
      logged_out_at: ended ? shownTime(ended) : 'Currently Online',
      device_type: device,
      IP: ip,
      address: place,
      text_color_logged_out_at: ended ? '' : 'text-success',
    }))

/** What a profile says by keys, also in words. */
function profileOf(store: Store, staff: StoredStaff) {
  const profile = JSON.parse(staff.profile) as Record<string, unknown>
  const country = (id: unknown) =>
    store.one<{ name: string }>('SELECT name FROM countries WHERE id = ?', [Number(id) || 0])?.name ?? ''
  const titles: Record<string, string | undefined> = offenderChoices.titles
  return {
    profile,
    title_ttl: titles[String(profile.title_usr)] ?? '',
    country_name: country(profile.country_usr),
    emergency_contact_country_usr_name: country(profile.emergency_contact_country_usr),
  }
}

/** Who somebody is and how to reach them. */
function cardOf(store: Store, user: SignedIn, staff: StoredStaff) {
  return {
    id_usr: staff.id,
    firstname_usr: staff.first_name,
    lastname_usr: staff.last_name,
    job_usr: staff.job,
    email_usr: staff.email,
    mobile_usr: staff.work_mobile,
    telephone_usr: staff.home_number,
    work_ext_usr: staff.work_extension,
    is_online: store.count(`users WHERE id = ? AND ${isOnline}`, [staff.id]),
    venue_usr: linkedVenues(store, user, staff.id)
      .map(({ name }) => name)
      .join(', '),
  }
}

/** Those who look after keys must be able to reach others who hold them, and need to know nothing else. */
function keyholderCard(store: Store, user: SignedIn, staff: StoredStaff) {
  user.must(modules.keyholder, 'view')
  const { sql, values } = visibleVenues(store, user)
  const held = store.count(
    `staff_venues JOIN venues ON venues.id = venue_id WHERE keyholder = 1 AND user_id = ? AND ${sql}`,
    [staff.id, ...values],
  )
  if (!held) throw new Refusal(403, 'You are not allowed to see this profile.')
  return { ...cardOf(store, user, staff), view_profile: 0 }
}

/** The venues that somebody works at, as far as whoever asks may see them. */
function linkedVenues(store: Store, user: SignedIn, id: number) {
  const { sql, values } = visibleVenues(store, user)
  return store.all<{ id: number; name: string }>(
    `SELECT venues.id, venues.name, postcode, venue_categories.name AS venue_category, regions.name AS regions,
       latitude AS gLat, longitude AS gLng
     FROM staff_venues JOIN venues ON venues.id = venue_id
     LEFT JOIN venue_categories ON venue_categories.id = category_id LEFT JOIN regions ON regions.id = region_id
     WHERE user_id = ? AND ${sql} ORDER BY venues.name`,
    [id, ...values],
  )
}

const regionsOf = (store: Store, user: SignedIn, { id, region_id }: StoredStaff) => {
  const { sql, values } = visibleVenues(store, user)
  return store.all(
    `SELECT name AS name_rgs FROM regions WHERE id = ? OR id IN (
       SELECT region_id FROM staff_venues JOIN venues ON venues.id = venue_id WHERE user_id = ? AND ${sql}
     ) ORDER BY name`,
    [region_id, id, ...values],
  )
}

/** The latest incidents that somebody reported: profiles tell whether there are any. */
function reportedBy(store: Store, user: SignedIn, id: number) {
  const { sql, values } = visibleIncidents(store, user)
  return store.all(
    `SELECT id, reference FROM incidents WHERE reporter_id = ? AND ${sql} ORDER BY date DESC LIMIT 5`,
    [id, ...values],
  )
}
