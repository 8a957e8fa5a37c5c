import type { Id } from '@/core/ids'

/** A venue as the service's list has it. */
export interface VenueRow {
  id: Id
  name: string
  venue_site_number?: Id
  venue_code?: string
  venue_cost_center?: Id
  venue_active?: Id
  telephone?: string
  address?: string
  address2?: string
  address3?: string
  postcode?: string
  latitude?: Id
  longitude?: Id
  country_id?: Id
  country_name?: string
  region_id?: Id
  id_rgs?: Id
  name_rgs?: string
  zone_id?: Id
  sector_id?: Id
  sector_title?: string
  org_id?: Id
  org_name?: string
  police_force?: Id
  swas_areas?: string
  /** The place of somebody among its keyholders, where the list is asked for with their `user_id`. */
  keyholder_priority?: Id | null
}

/** A venue as screens, pickers and the lists on the device know it. */
export type VenueRecord = ReturnType<typeof reFormatVenues>

export function reFormatVenues(row: VenueRow, nameOnly = false) {
  return {
    id: row.id,
    name: row.name,
    venue_name: row.name,
    venue_site_number: row.venue_site_number,
    venue_code: row.venue_code,
    venue_cost_center: row.venue_cost_center,
    venue_active: row.venue_active,
    telephone: row.telephone,
    address: row.address,
    address2: row.address2,
    address3: row.address3,
    postcode: row.postcode,
    gLat: row.latitude,
    gLng: row.longitude,
    country_vns: row.country_id,
    name_cnt: row.country_name,
    region_vns: row.region_id,
    id_rgs: row.id_rgs,
    name_rgs: row.name_rgs,
    zone_vns: row.zone_id,
    sector_id: row.sector_id,
    sector_title: row.sector_title,
    organisation: row.org_name,
    organisation_id: row.org_id ? String(row.org_id) : '',
    police_force: row.police_force,
    swasareas: row.swas_areas,
    formatedLabelName: nameOnly ? known(row.name) : described(row),
  }
}

const known = (value?: Id | null) => (value && value !== 'Not defined' ? String(value) : '')

function described(venue: VenueRow): string {
  const place = `${known(venue.name_rgs)}, ${known(venue.country_name)}`
  const site = `${known(venue.name)} (${known(venue.venue_site_number)})`
  return `${site} - (${place}) - (${known(venue.venue_cost_center)})`
}

/** The lists on the device hold venues in the form of screens; this is the way back. */
export function rowOfVenue(venue: Partial<VenueRecord> & { id: Id }): VenueRow {
  return {
    ...venue,
    name: venue.venue_name ?? venue.name ?? '',
    latitude: venue.gLat,
    longitude: venue.gLng,
    country_id: venue.country_vns,
    country_name: venue.name_cnt,
    region_id: venue.region_vns,
    zone_id: venue.zone_vns,
    org_id: venue.organisation_id,
    org_name: venue.organisation,
    swas_areas: venue.swasareas,
  }
}
