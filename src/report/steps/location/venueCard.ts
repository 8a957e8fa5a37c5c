import type { VenueRecord } from '@/shared/directory/venueRecord'
import type { Card } from '../classificationStep'

/** A venue to be tapped; its address shows once it is chosen. */
export function cardOf({ id, venue_name, address, postcode }: VenueRecord, note?: string): Card {
  return {
    id,
    title: venue_name || 'As reported',
    text: [address, postcode].filter(Boolean).join(', '),
    note,
  }
}
