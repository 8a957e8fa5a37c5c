/*
 * Asks the device for its position and the venue service for what lies within a radius of it, then
 * measures each venue found from that same position.
 */
import { locate, type Place } from '@/core/device/location'
import { metresBetween, pointOf } from '@/core/geometry'
import type { HVLConditionList } from '@/shared/search/conditions/conditions'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { venueService } from '@/shared/directory/venues'

export interface Nearby {
  here: Place
  /** The nearest first. */
  venues: { venue: VenueRecord; metres: number }[]
}

/** The venues within some miles of the device. */
export async function venuesNear(miles: number, conditions?: HVLConditionList): Promise<Nearby> {
  const here = await locate({ maximumAge: 3000, timeout: 5000 })
  // Without a position there is nothing to search around or measure from, so the caller gets an
  // error and not an empty list.
  if (!here) throw new Error('Your device did not say where it is.')
  const { latitude: lat, longitude: lng } = here
  const area = { location: { lat, long: lng }, radius: miles }
  const found = await venueService.getVenuesByLocation(area, { conditions })
  const venues = found.map((venue) => ({
    venue,
    metres: metresBetween({ lat, lng }, pointOf(venue.gLat, venue.gLng)!),
  }))
  // The sort works in place, but on the array that map has just made, so the service's own answer
  // keeps its order.
  return { here, venues: venues.sort((a, b) => a.metres - b.metres) }
}
