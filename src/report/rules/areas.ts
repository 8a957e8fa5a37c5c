import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { VenueArea } from '@/shared/device/lists/venueAreas'
import type { ChosenVenue } from '../model/parts/place'

/** The areas of a venue, in the venue's own order. */
export function areasOf({ swasareas }: ChosenVenue, areas: VenueArea[]): VenueArea[] {
  const ids = new Set(String(swasareas ?? '').split(','))
  return [...ids].flatMap((id) => areas.find((area) => isOffered(area) && same(area.id_vna, id.trim())) ?? [])
}

/** What a chosen area consists of. */
export const partsOf = (area: Id, areas: VenueArea[]): VenueArea[] =>
  Number(area) > 0 ? areas.filter((part) => isOffered(part) && same(part.parent, area)) : []

const isOffered = ({ exclude_wru_vna }: VenueArea) => !isOn(exclude_wru_vna)
