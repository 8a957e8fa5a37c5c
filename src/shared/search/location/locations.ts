import type { Id } from '@/core/ids'

export interface Country {
  id_cnt: Id
  name_cnt: string
}

export interface Region {
  id_rgs: Id
  name_rgs: string
  /** The countries that it lies in. */
  country: { id_cnt: Id }[]
}

export interface Zone {
  pk_zone: Id
  zone_name: string
  /** The regions that it lies in. */
  region: { fk_region: Id }[]
}

/** What places a venue. Records of the venue list and of the venue picker both carry it. */
export interface VenuePlace {
  id: Id
  country_vns?: Id | null
  region_vns?: Id | null
  zone_vns?: Id | null
  sector_id?: Id | null
  /** The organisation's name. */
  organisation?: string | null
  venue_name?: string
  venue_code?: string | null
  venue_site_number?: string | null
}

export interface Sector {
  sector_id: Id
  sector_title: string
}

export interface Organisation {
  id: Id
  name: string
}

/** What each level of a location filter consists of, in the order in which panels show them. */
export interface Entries {
  sector: Sector
  organisation: Organisation
  country: Country
  region: Region
  zone: Zone
  venue: VenuePlace
}

export type Level = keyof Entries

/** The server's document behind every location filter. */
export interface LocationRecord {
  country?: Country[]
  regions?: Region[]
  zones?: Zone[]
  venues?: { data?: VenuePlace[] } | VenuePlace[]
  sectors?: Sector[]
  organisations?: Organisation[]
  /** The venues that the user starts with. */
  location_selection?: VenuePlace[]
  filters_to_display?: { name: string; active: number | string | boolean }[]
  /** Choices of the activity walls. */
  radius?: unknown[]
  [member: string]: unknown
}

export function venuesOf({ venues }: LocationRecord): VenuePlace[] {
  return (Array.isArray(venues) ? venues : venues?.data) ?? []
}

export const idOf: { [L in Level]: (entry: Entries[L]) => Id } = {
  sector: (sector) => sector.sector_id,
  organisation: (organisation) => organisation.id,
  country: (country) => country.id_cnt,
  region: (region) => region.id_rgs,
  zone: (zone) => zone.pk_zone,
  venue: (venue) => venue.id,
}

export const levels = Object.keys(idOf) as Level[]

export const nameOf: { [L in Level]: (entry: Entries[L]) => string } = {
  sector: (sector) => sector.sector_title,
  organisation: (organisation) => organisation.name,
  country: (country) => country.name_cnt,
  region: (region) => region.name_rgs,
  zone: (zone) => zone.zone_name,
  venue: ({ venue_name = '', venue_code, venue_site_number }) => {
    const numbers = [venue_code, venue_site_number].filter(Boolean).join(' / ')
    return numbers ? `${venue_name} (${numbers})` : venue_name
  },
}
