/*
 * Builds the part of an incident's details that says where it happened. The stored venue is looked
 * up first; where no row fits, what the reporter typed in takes its place, and both are shaped so
 * that they can be spread into the same object. Around that come the coordinates, the way from the
 * venue, the further venues of an incident that names several, and any recorded movement. The
 * opened incident, which carries the store, the user and the report, is passed to each helper.
 */
import { pointOf, wayFrom } from '../../../../src/core/geometry'
import { levels } from '../../../data/fixed/levels'
import { callOf } from '../../../data/messages/send'
import { hidesPlaces, visibleVenues, type StoredIncident } from '../../../rights'
import type { DetailPart, OpenedIncident } from '../details'

interface Added {
  newPoint?: unknown
  siteCode?: string
  siteNumber?: string
  address_1?: string
  address_2?: string
  address_3?: string
  county?: string
  postcode?: string
  description?: string
}

/**
 * Compared as text, so that a location type sent as 5 or as '5' both match; the name is then left
 * empty.
 */
const UNKNOWN = '5'

/** A place that the reporter put on the map; only the organisation's venues have more to tell. */
function addedPlace({ incident, report }: OpenedIncident) {
  // A report without these fields counts as an empty object, so each value below is undefined
  // instead of the reading failing. The cast checks nothing.
  const added = (report.addLocationFields ?? {}) as Added
  return {
    name: String(report.locationType) === UNKNOWN ? '' : (incident.place ?? ''),
    venue: '',
    venue_code: added.siteCode,
    venue_site_number: added.siteNumber,
    venue_description: added.description,
    address: added.address_1,
    address2: added.address_2,
    address3: added.address_3,
    county: added.county,
    postcode: added.postcode,
  }
}

/**
 * Both arguments go into the SQL as they stand, so they must come from code. A '?' as the column
 * makes a placeholder that needs its own value in the list.
 */
const named = (table: string, column: string) => `(SELECT name FROM ${table} WHERE id = ${column})`

/**
 * An id that is null or unknown gives NULL, which the concatenation passes on and ifnull turns
 * into ''. A venue "Shop" with the area "Cellar" and no second one reads "Shop, Cellar". As it
 * stands twice before the venue's id, the two area ids must come first among the values.
 */
const part = `ifnull(', ' || ${named('areas', '?')}, '')`

/** The venue, with the part of it that somebody named, and where exactly. */
const venueOf = ({ store, incident, report }: OpenedIncident) =>
  store.one<Record<string, unknown>>(
    `SELECT name AS venue, name || ${part} || ${part} AS name, code AS venue_code, site_number AS venue_site_number, telephone AS venue_telephone_number,
       address, address2, trim(iif(address3 = city, '', address3) || ', ' || city, ', ') AS address3, county, postcode,
       ${named('regions', 'region_id')} AS Region, ${named('countries', 'country_id')} AS Country,
       (SELECT first_name || ' ' || last_name FROM users
        WHERE users.region_id = venues.region_id AND access_level = ${levels.manager.id} AND active
        ORDER BY id LIMIT 1) AS Region_head
     FROM venues WHERE id = ?`,
    [incident.area_id, Number(report.swasSubAreaId) || null, incident.venue_id],
  )

/** How far from its venue somebody called for help, where people may know that. */
function wayFromVenue({ store, user, incident }: OpenedIncident): string | undefined {
  const { id, venue_id, latitude, longitude } = incident
  const venue = store.one<Pick<StoredIncident, 'latitude' | 'longitude'>>(
    'SELECT latitude, longitude FROM venues WHERE id = ?',
    [venue_id],
  )
  // Either end may lack coordinates, and the venue may not be found at all; no way is worked out
  // unless both points exist.
  const [from, to] = [pointOf(venue?.latitude, venue?.longitude), pointOf(latitude, longitude)]
  const way = from && to && wayFrom(from, to)
  return way && callOf(store, id) && !hidesPlaces(store, user) ? way : undefined
}

/** Where it happened. */
const place: DetailPart = (opened) => {
  const { store, user, incident, report } = opened
  // An incident without this list counts as having none. A list of one isn't "multiple" and gives
  // an empty answer below.
  const ids: number[] = JSON.parse(incident.venue_ids ?? '[]')
  const { user_movement } = JSON.parse(incident.details) as { user_movement?: object[] }
  // The values belong to the placeholders in this clause, so they must follow the id list in the
  // query, where the clause stands after json_each(?).
  const { sql, values } = visibleVenues(store, user)
  const { latitude, longitude } = incident
  return {
    incident_details: {
      location_type: report.locationType ?? '0',
      latitude,
      longitude,
      way_from_venue: wayFromVenue(opened),
      ...(venueOf(opened) ?? addedPlace(opened)),
    },
    multiple_location:
      ids.length > 1
        ? store.all(
            `SELECT id, name, code AS venue_code, site_number, postcode, latitude, longitude FROM venues
             WHERE id IN (SELECT value FROM json_each(?)) AND ${sql} ORDER BY name`,
            [incident.venue_ids, ...values],
          )
        : [],
    linked_locations: latitude == null ? [] : [{ latitude, longitude }],
    ...(user_movement && { user_movement }),
  }
}
export default place
