import type { Id } from '@/core/ids'
import { venueList } from '@/shared/device/lists/lists'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { venueService } from '@/shared/directory/venues'

/** So many venues come quicker from the list on the device than one by one. */
const MANY = 200

export const everyVenue = async () => (await venueList.get()) as unknown as VenueRecord[]

/** The venues that a report names, however many they are. */
export async function venuesOf(ids: Id[]): Promise<VenueRecord[]> {
  if (ids.length <= MANY) return venueService.getVenuesById(ids)
  const named = new Set(ids.map(String))
  return (await everyVenue()).filter(({ id }) => named.has(String(id)))
}
