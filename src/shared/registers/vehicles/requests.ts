import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { venueService } from '@/shared/directory/venues'
import { forgetPicturesOf, pictureKinds } from '@/shared/media/recordPictures/kinds'
import { loadPage, noneFound, ownedList, type ListPage, type PageQuery } from '@/shared/records/pages'
import type { Asked } from '@/shared/records/register'

/** Where the list has only whole plates, or parts of plates. */
const tabs: Record<string, string> = { full: 'fullplate', partial: 'partialplate' }

/** A page of what the server keeps as vehicles, which equipment is too: the search says what is wanted. */
export function listVehicles<Row>(
  { tab, part, search, searching }: Asked,
  at: PageQuery,
  signal: AbortSignal,
): Promise<ListPage<Row>> {
  const all = constanObject.vechileSearch
  const list = ownedList(all, part) ?? all
  const { type = '' } = part
  return loadPage<Row>(tabs[tab] ? address(list, tabs[tab]) : list, at, {
    // Searches say what is wanted only if that isn't everything.
    parameters: searching && !type ? { search } : { search, type },
    asDocument: searching,
    requestType: WebRequestType.VechileSearch,
    signal,
  }).catch(noneFound)
}

/** All that the server knows of a vehicle, or of a piece of equipment. */
export async function vehicleDetails<Details>(id: Id, signal?: AbortSignal): Promise<Details> {
  const url = address(constanObject.GetVehicleDetailsById, id)
  const type = WebRequestType.VechileDetailsById
  const { data } = await webRequestObject.postRequest<{ data: Details }>('GET', url, null, type, { signal })
  forgetPicturesOf(pictureKinds.vehicle, id)
  return data
}

export interface LinkedVenue {
  id_vns: Id
}

/** The venue that a vehicle belongs to; its details name it by its id only. */
export async function venueOf(linked?: LinkedVenue[]): Promise<VenueRecord | undefined> {
  const [venue] = listOf(linked)
  return venue && (await venueService.getVenuesById([venue.id_vns]))[0]
}
