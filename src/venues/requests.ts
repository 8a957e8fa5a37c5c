import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { employmentWebRequestType as types, WebRequestType } from '@/core/requestTypes'
import type { StaffRow } from '@/shared/directory/staff'
import { forgetPicturesOf, pictureKinds } from '@/shared/media/recordPictures/kinds'
import type { LinkedImage } from '@/shared/media/recordPictures/recordPictures'
import type { LinkedIncident, LinkedPerson, LinkedVehicle } from '@/shared/records/links'
import { hvlParameter, type HVLConditionList } from '@/shared/search/conditions/conditions'

type Text = string | null

/** A venue with all that its profile shows. */
export interface Venue {
  id: Id
  title_vna?: Text
  venue_name?: Text
  venue_code?: Text
  venue_site_number?: Text
  category_venuectg?: Text
  sector_title?: Text
  sector_array?: Id[]
  telephone?: Text
  email_venue?: Text
  address?: Text
  address2?: Text
  address3?: Text
  postcode?: Text
  county?: Text
  city?: Text
  name_rgs?: Text
  /** The zone's name here; changes and lists name it by its id. */
  zone_vns?: Text
  name_cnt?: Text
  country_vns?: Id | null
  gLat?: Id | null
  gLng?: Id | null
  /** 1 where the signed-in user may choose the venue as their own, or give it up. */
  assign_venue?: Id
  unassign_venue?: Id
}

/** What belongs to a venue, as far as the user may see it. */
interface Belongings {
  organisation?: { id: Id; name: string }[]
  misc?: { title: string; value: string }[]
  linked_images?: LinkedImage[]
  linked_incident?: LinkedIncident[]
  linked_offender?: LinkedPerson[]
  linked_vehicles?: LinkedVehicle[]
  linked_witness?: LinkedPerson[]
  linked_victim?: LinkedPerson[]
}

export interface VenueDetail extends Belongings {
  venue: Venue
}

export async function loadVenue(id: Id, signal?: AbortSignal): Promise<VenueDetail> {
  const url = address(constanObject.GET_VENUE_DETAIL, id)
  const { data } = await webRequestObject.postRequest<{ data: Belongings & Record<string, unknown> }>(
    'GET',
    url,
    null,
    types.GET_VENUE_DETAIL,
    { signal },
  )
  forgetPicturesOf(pictureKinds.venue, id)
  const [venue] = listOf(data[id] as Venue[])
  if (!venue) throw new Error('This venue no longer exists.')
  return { ...data, venue }
}

/** Makes a venue one of the signed-in user's own. */
export function linkToVenue(venue_id: Id): Promise<{ success?: string }> {
  const url = address(constanObject.LinkUserToVenue, keys.get('userId'))
  return webRequestObject.postRequest('POST', url, { venue_id }, WebRequestType.LINKED_USER_VENUE)
}

/** Everybody who works at a venue. */
export const staffOfVenue = (venue: Id, signal?: AbortSignal) =>
  staffWith([{ key: 'venue_id', op: '=', value: Number(venue) }], types.STAFF_DETAIL, signal)

/** Who holds the keys of a venue; whoever is to be called first comes first. */
export const keyholdersOfVenue = (venue: Id, signal?: AbortSignal) =>
  staffWith(
    [
      { key: 'keyholder', op: '=', value: '1', join: 'and' },
      { key: 'linked_venues', op: '=', value: Number(venue) },
    ],
    types.KEYHOLDERS,
    signal,
  )

async function staffWith(conditions: HVLConditionList, type: number, signal?: AbortSignal) {
  const url = address(constanObject.GET_VENUE_STAFF_DETAIL, { hvl: hvlParameter(conditions) })
  const answer = await webRequestObject.postRequest<{ data: StaffRow[] }>('GET', url, null, type, { signal })
  return listOf(answer.data)
}
