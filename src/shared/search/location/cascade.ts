import { isOn } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { HVLConditionList } from '@/shared/search/conditions/conditions'
import {
  idOf,
  levels,
  venuesOf,
  type Entries,
  type Level,
  type LocationRecord,
  type VenuePlace,
} from './locations'

type Lists = { [L in Level]: Entries[L][] }

/** What venues must have to be offered: for each of these fields one of the values. */
type Bounds = Partial<
  Record<'sector_id' | 'organisation' | 'country_vns' | 'region_vns' | 'zone_vns', Set<string>>
>

/** A location filter at one moment. It is never changed; each choice makes a new one. */
export interface LocationFilter {
  /** What can be chosen at each level; a level that offers nothing is disabled. */
  readonly offered: Readonly<Lists>
  readonly chosen: Readonly<Lists>
  readonly bounds: Bounds
}

function all(record: LocationRecord): Lists {
  return {
    sector: record.sectors ?? [],
    organisation: record.organisations ?? [],
    country: record.country ?? [],
    region: record.regions ?? [],
    zone: record.zones ?? [],
    venue: venuesOf(record),
  }
}

/** The filter that a screen starts with: everything offered, the user's preselected venues chosen. */
export function preselected(record: LocationRecord = {}): LocationFilter {
  const offered = all(record)
  const places = record.location_selection ?? []
  const venue = matching(offered.venue, idOf.venue, ids(places, idOf.venue))
  return filter(offered, { sector: [], organisation: [], ...above(offered, places), venue }, {})
}

/** The levels that the organisation wants to filter by; one that the record doesn't name stays hidden. */
export function shownLevels({ filters_to_display = [] }: LocationRecord): Level[] {
  return levels.filter((level) =>
    filters_to_display.some(({ name, active }) => name === level && isOn(active)),
  )
}

/**
 * The filter after somebody chose at one level: the levels above follow the choice, those below offer what lies
 * within it and lose what doesn't.
 */
export function choose<L extends Level>(
  record: LocationRecord,
  before: LocationFilter,
  level: L,
  entries: Entries[L][],
): LocationFilter {
  const full = all(record)
  const offered = { ...before.offered }
  const chosen: Lists = { ...before.chosen, [level]: entries }
  if (level === 'venue') return filter(offered, { ...chosen, ...above(full, chosen.venue) }, before.bounds)

  if (level === 'country') {
    const countries = ids(chosen.country, idOf.country)
    offered.region = full.region.filter(({ country }) =>
      country.some(({ id_cnt }) => countries.has(String(id_cnt))),
    )
    offered.zone = zonesIn(full, offered.region)
    chosen.region = kept(chosen.region, offered.region, idOf.region)
    chosen.zone = kept(chosen.zone, offered.zone, idOf.zone)
  } else if (level === 'region') {
    offered.zone = zonesIn(full, chosen.region)
    chosen.zone = kept(chosen.zone, offered.zone, idOf.zone)
    if (chosen.region.length) chosen.country = countriesOf(full, chosen.region)
  } else if (level === 'zone' && chosen.zone.length) {
    chosen.region = regionsOf(full, chosen.zone)
    chosen.country = countriesOf(full, chosen.region)
  }
  const bounds = boundsAfter(level, chosen)
  // Countries without a region have nothing below them.
  if (level === 'country' && !offered.region.length) bounds.country_vns = new Set()
  offered.venue = within(bounds, full.venue)
  if (level !== 'sector' && level !== 'organisation') {
    chosen.venue = chosen[level].length ? within(bounds, chosen.venue) : []
  }
  return filter(offered, chosen, bounds)
}

/** Sectors and organisations bound the venues too, but a choice of sectors offers every venue of these. */
function boundsAfter(level: Level, { sector, organisation, country, region, zone }: Lists): Bounds {
  const bounds: Bounds = {}
  if (sector.length) bounds.sector_id = ids(sector, idOf.sector)
  if (level === 'sector') return bounds
  // Venues know their organisation by its name.
  if (organisation.length) bounds.organisation = new Set(organisation.map(({ name }) => name))
  if (level === 'zone') bounds.zone_vns = ids(zone, idOf.zone)
  if (level === 'region' && region.length) bounds.region_vns = ids(region, idOf.region)
  if (level === 'country' || (level === 'region' && !region.length && country.length)) {
    bounds.country_vns = ids(country, idOf.country)
  }
  return bounds
}

/** The countries, regions and zones of venues. */
function above(full: Lists, venues: VenuePlace[]) {
  const named = (field: 'country_vns' | 'region_vns' | 'zone_vns') => ids(venues, (venue) => venue[field])
  return {
    country: matching(full.country, idOf.country, named('country_vns')),
    region: matching(full.region, idOf.region, named('region_vns')),
    zone: matching(full.zone, idOf.zone, named('zone_vns')),
  }
}

function regionsOf(full: Lists, zones: Entries['zone'][]) {
  const regions = new Set(zones.flatMap((zone) => zone.region.map(({ fk_region }) => String(fk_region))))
  return matching(full.region, idOf.region, regions)
}

function countriesOf(full: Lists, regions: Entries['region'][]) {
  const countries = new Set(regions.flatMap((region) => region.country.map(({ id_cnt }) => String(id_cnt))))
  return matching(full.country, idOf.country, countries)
}

function zonesIn(full: Lists, regions: Entries['region'][]) {
  const within = ids(regions, idOf.region)
  return full.zone.filter((zone) => zone.region.some(({ fk_region }) => within.has(String(fk_region))))
}

function within(bounds: Bounds, venues: VenuePlace[]): VenuePlace[] {
  const tests = Object.entries(bounds) as [keyof VenuePlace, Set<string>][]
  return tests.length
    ? venues.filter((venue) => tests.every(([field, values]) => values.has(String(venue[field]))))
    : venues
}

function kept<Entry>(entries: Entry[], offered: Entry[], id: (entry: Entry) => Id): Entry[] {
  return matching(offered, id, ids(entries, id))
}

function matching<Entry>(entries: Entry[], id: (entry: Entry) => Id, wanted: Set<string>): Entry[] {
  return wanted.size ? entries.filter((entry) => wanted.has(String(id(entry)))) : []
}

function ids<Entry>(entries: Entry[], id: (entry: Entry) => Id | null | undefined): Set<string> {
  return new Set(entries.map(id).filter(Boolean).map(String))
}

/** Frozen, so that a screen can hold lists of any length without the cost of watching each entry. */
function filter(offered: Lists, chosen: Lists, bounds: Bounds): LocationFilter {
  return Object.freeze({ offered, chosen, bounds })
}

/** The ids that a list request sends for each level; 0 stands for no restriction. */
export function locationValues({ chosen }: LocationFilter): Record<Level, 0 | Id[]> {
  const values = levels.map((level) => {
    const id = idOf[level] as (entry: Entries[Level]) => Id
    return [level, chosen[level].length ? chosen[level].map(id) : 0]
  })
  return Object.fromEntries(values)
}

const venueKeys: Record<keyof Bounds, string> = {
  sector_id: 'sector_id',
  organisation: 'org_name',
  country_vns: 'country_id',
  region_vns: 'region_id',
  zone_vns: 'zone_id',
}

/** The same bounds as conditions of the server's venue list, for a panel that has a venue picker. */
export function venueConditions({ bounds }: LocationFilter): HVLConditionList {
  return Object.entries(bounds).map(([field, values]) => ({
    key: venueKeys[field as keyof Bounds],
    op: 'IN',
    value: [...values],
    join: 'and',
  }))
}
