import { address, constanObject } from '@/core/addresses'
import { isOn, listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { FailedRequest, webRequestObject, type RequestOptions } from '@/core/requests'
import { employmentWebRequestType, WebRequestType } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'
import { forgetPicturesOf, pictureKinds } from '@/shared/media/recordPictures/kinds'
import type { LinkedImage } from '@/shared/media/recordPictures/recordPictures'

/** A venue that somebody works at, as their record lists it. */
export interface StaffVenue {
  id: Id
  name: string
  postcode?: string
  venue_category?: string
  regions?: string
  gLat?: Id
  gLng?: Id
}

/** Times are texts: "31-01-2027 09:05". A session that is still open ends "Currently Online". */
export interface RecentLogin {
  logged_in_at?: string
  logged_out_at?: string
  device_type?: string
  IP?: string
  address?: string
  text_color_logged_out_at?: string
}

export interface ProfileBookmark {
  module_id: Id
  message_id: Id
  message_type: string
  display_message_type?: string
  ref?: string
  message_subject?: string
  message_date?: string
}

type Text = string | null

/** Everything about a member of staff that whoever asks may know; fields that are not for them are missing. */
export interface StaffDetail {
  id_usr: Id
  title_usr?: Id | null
  title_ttl?: Text
  firstname_usr?: Text
  middlename_usr?: Text
  lastname_usr?: Text
  /** The reference that the organisation files them under. */
  niss_usr?: Text
  dob_usr?: Text
  sex_usr?: Id | null
  nationality_usr?: Text
  job_usr?: Text
  level_usr_title?: Text

  email_usr?: Text
  secondary_email?: Text
  /** Work mobile. */
  mobile_usr?: Text
  /** Personal mobile. */
  p_mob_usr?: Text
  /** At home. */
  telephone_usr?: Text
  work_ext_usr?: Text
  p_tph_usr?: Text
  work_ddi_usr?: Text

  address_usr?: Text
  address_2_usr?: Text
  address_3_usr?: Text
  town_usr?: Text
  postcode_usr?: Text
  country_usr?: Id | null
  country_name?: Text

  emergency_contact_name_usr?: Text
  emergency_contact_tel_usr?: Text
  emergency_contact_rel_usr?: Text
  emergency_contact_addr_usr?: Text
  emergency_contact_addr_2_usr?: Text
  emergency_contact_addr_3_usr?: Text
  emergency_contact_postcode_usr?: Text
  emergency_contact_country_usr?: Id | null
  emergency_contact_country_usr_name?: Text

  is_online?: Id
  /** 0 for somebody who has left the organisation. */
  active_usr?: Id
  /** Whether their whole profile may be opened. */
  view_profile?: Id
  /** Their venue in words. */
  venue_usr?: Text

  linked_venue?: StaffVenue[]
  linked_images?: LinkedImage[]
  User_Regions?: { name_rgs?: Text }[]
  Recent_logins?: RecentLogin[]
  profile_bookmarks?: ProfileBookmark[]
  linked_incidents?: object[]
  /** How and about what they are notified. */
  [setting: string]: unknown
}

/** Everything about somebody; nothing where the server has no record of them. */
export async function loadStaffDetail(id: Id, options?: RequestOptions): Promise<StaffDetail | undefined> {
  const url = address(constanObject.GET_STAFF_PROFILE, id)
  const type = employmentWebRequestType.STAFF_DETAIL
  const answer = await webRequestObject.postRequest<StaffDetail[]>('GET', url, null, type, options)
  forgetPicturesOf(pictureKinds.staff, id)
  return listOf(answer)[0]
}

/** Who has a reference or an e-mail address already, or what the server says of somebody who had it and left. */
export async function lookUpStaff(
  type: 'userReference' | 'email',
  value: string,
  sent?: Sent,
): Promise<{ id?: Id; left?: string }> {
  const url = address(constanObject.STAFF_LOOKUP, { type, value })
  try {
    const { id_usr: id } = await webRequestObject.postRequest<{ id_usr: Id }>(
      'GET',
      url,
      sent,
      'STAFF_LOOKUP',
    )
    return { id }
  } catch (failure) {
    if (!(failure instanceof FailedRequest) || failure.status !== 404) throw failure
    return isOn(failure.responseJSON.has_left) ? { left: failure.message } : {}
  }
}

/** A change of how somebody belongs to a venue: whether they hold its keys, and who is called before them. */
type VenueLink = { venue_id: Id } & ({ keyholder_on_off: 0 | 1 } | { keyholder_priority: number })

export function changeVenueLinks(staff: Id, ...linked_venues: VenueLink[]): Promise<unknown> {
  const url = address(constanObject.GET_LIST_STAFF, staff)
  return webRequestObject.postRequest('PATCH', url, { linked_venues })
}

/** Takes somebody off a venue; people may do so for themselves. */
export function unlinkFromVenue(staff: Id, venue_id: Id): Promise<{ success?: string }> {
  const url = address(constanObject.UnLinkUserFromVenue, staff)
  return webRequestObject.postRequest('POST', url, { venue_id }, WebRequestType.UNLINKED_USER_VENUE)
}
