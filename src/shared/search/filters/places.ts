import type { Id } from '@/core/ids'
import { choose, preselected, type LocationFilter } from '@/shared/search/location/cascade'
import {
  idOf,
  levels,
  nameOf,
  type Entries,
  type Level,
  type LocationRecord,
} from '@/shared/search/location/locations'

export type Place = Entries[Level]
/** Ids by level as a list request sends them; 0 stands for all. */
export type SavedPlaces = Partial<Record<Level, readonly Id[] | 0>>

/** What the entries of each level are called. */
export const plurals: Record<Level, string> = {
  sector: 'Sectors',
  organisation: 'Organisations',
  country: 'Countries',
  region: 'Regions',
  zone: 'Zones',
  venue: 'Venues',
}

// The table of each level is typed for its own entries; these speak of any.
export const placeId = (level: Level) => idOf[level] as (place: Place) => Id
export const placeName =
  (level: Level) =>
  (place: Place): string =>
    (place as Entries['venue']).venue_name ?? (nameOf[level] as (place: Place) => string)(place)
export const placesAt = (filter: LocationFilter, level: Level) => filter.chosen[level] as Place[]

export function withPlaces(record: LocationRecord, filter: LocationFilter, level: Level, places: Place[]) {
  return choose(record, filter, level, places as never)
}

/** A filter that offers everything, with the saved places chosen. */
export function restored(record: LocationRecord, saved: SavedPlaces = {}): LocationFilter {
  const everything = preselected({ ...record, location_selection: [] })
  return levels.reduce((filter, level) => {
    const ids = new Set((saved[level] || []).map(String))
    const offered = everything.offered[level] as Place[]
    const places = ids.size ? offered.filter((place) => ids.has(String(placeId(level)(place)))) : []
    return places.length ? withPlaces(record, filter, level, places) : filter
  }, everything)
}
