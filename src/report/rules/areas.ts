import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { VenueArea } from '@/shared/device/lists/venueAreas'
import type { ReportState } from '../model/reportPart'
import type { ChosenVenue } from '../model/parts/place'

/** The areas of a venue, in the venue's own order. */
export function areasOf({ swasareas }: ChosenVenue, areas: VenueArea[]): VenueArea[] {
  const ids = new Set(String(swasareas ?? '').split(','))
  return [...ids].flatMap((id) => areas.find((area) => isOffered(area) && same(area.id_vna, id.trim())) ?? [])
}

/** What a chosen area consists of. */
export const partsOf = (area: Id, areas: VenueArea[]): VenueArea[] =>
  Number(area) > 0 ? areas.filter((part) => isOffered(part) && same(part.parent, area)) : []

/** Where in the venue goods were as long as nobody says otherwise: in the part that the report names, or the only one. */
export function usualPlace({ venue, swasAreaID }: ReportState, areas: VenueArea[]): string | undefined {
  const own = areasOf(venue, areas)
  const named = own.find(({ id_vna }) => same(id_vna, swasAreaID))
  return (named ?? (own.length === 1 ? own[0] : undefined))?.title_vna
}

const isOffered = ({ exclude_wru_vna }: VenueArea) => !isOn(exclude_wru_vna)
