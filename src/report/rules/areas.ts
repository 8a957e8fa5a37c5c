import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { VenueArea } from '@/shared/device/lists/venueAreas'
import type { ProductLine } from '../model/parts/goods'
import type { ChosenVenue } from '../model/parts/place'
import type { Report } from '../model/report'

/** The areas of a venue, in the venue's own order. */
export function areasOf({ swasareas }: ChosenVenue, areas: VenueArea[]): VenueArea[] {
  const ids = new Set(String(swasareas ?? '').split(','))
  return [...ids].flatMap((id) => areas.find((area) => isOffered(area) && same(area.id_vna, id.trim())) ?? [])
}

/** What a chosen area consists of. */
export const partsOf = (area: Id, areas: VenueArea[]): VenueArea[] =>
  Number(area) > 0 ? areas.filter((part) => isOffered(part) && same(part.parent, area)) : []

/** What its parts are called; nothing while that isn't known. */
export function placesOf(venue: ChosenVenue, areas: VenueArea[]): string[] | undefined {
  if (!(Number(venue.id) > 0)) return []
  const { swasareas } = venue
  const isKnown = swasareas != null && (!swasareas || areas.length > 0)
  return isKnown ? [...new Set(areasOf(venue, areas).map(({ title_vna }) => title_vna))] : undefined
}

/**
 * Tells of goods where in the venue they were: the place that somebody chose, if the venue has it, or else the usual one.
 * An incident that was submitted keeps places that its venue has lost since.
 */
export function placing(report: Report, original: Report, areas: VenueArea[]) {
  const isSame = report.wasSubmitted && same(report.venue.id, original.venue.id)
  const places = isSame ? undefined : placesOf(report.venue, areas)
  const usual = usualPlace(report, areas)
  return (line: ProductLine): ProductLine => {
    const { incident_where: chosen, ...others } = line
    const isGone = chosen && places && !places.includes(String(chosen))
    if (chosen !== undefined && !isGone) return line
    return usual === undefined ? others : { incident_where: usual, ...others }
  }
}

/** Where in the venue goods were as long as nobody says otherwise: in the part that the report names, or the only one. */
function usualPlace({ venue, swasAreaID }: Report, areas: VenueArea[]): string | undefined {
  const own = areasOf(venue, areas)
  const named = own.find(({ id_vna }) => same(id_vna, swasAreaID))
  return (named ?? (own.length === 1 ? own[0] : undefined))?.title_vna
}

const isOffered = ({ exclude_wru_vna }: VenueArea) => !isOn(exclude_wru_vna)
