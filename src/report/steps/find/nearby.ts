import type { Id } from '@/core/ids'
import type { SavedFilters } from '@/shared/search/filters/filters'
import type { Report } from '../../model/report'

const one = (id: unknown): Id[] | 0 => (Number(id) > 0 ? [id as Id] : 0)

/** Filters a list by the venue of the report; not before it has one. */
export function atVenueOf({ venue }: Report): SavedFilters | undefined {
  const { id, country_vns, region_vns, zone_vns } = venue
  if (!(Number(id) > 0)) return undefined
  const places = { country: one(country_vns), region: one(region_vns), zone: one(zone_vns), venue: one(id) }
  return { places }
}

/** Somebody or something new belongs to the venue of the report, unless their form says otherwise. */
export const venuesOfNew = ({ venue: { id } }: Report): Id[] => (Number(id) > 0 ? [id] : [])

/** What the report says of it: without a venue of their own they belong to the one that it has in the end. */
export const ownVenues = (chosen: Id[], report: Report): Id[] | undefined =>
  String(chosen) === String(venuesOfNew(report)) ? undefined : chosen
