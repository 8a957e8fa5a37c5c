/*
 * Reads one venue for display and decides who may see it. A caller first passes the id through
 * venueOf, which checks the right and the visibility; venueRecord and venueDetails then take that
 * id as given. The details combine the record with companies, images, staff and the latest linked
 * records, where a missing right empties a list but doesn't refuse the whole answer.
 */
import { shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { linkedImages } from '../../data/recordPictures'
import { sectorsOfVenues } from '../../data/venues'
import { vehicleKinds } from '../../data/vehicles'
import { Refusal } from '../../refusal'
import { seesOnlyAssigned, visibleIncidents, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { incidentFields } from '../incidents/list'

/** A venue that somebody may look at. */
export function venueOf(store: Store, user: SignedIn, id: unknown): { id: number } {
  user.must(modules.venuesManager, 'view')
  const { sql, values } = visibleVenues(store, user)
  // An id that isn't a number becomes 0. The id has the first placeholder, so it stands before the
  // values of the visibility clause.
  const venue = store.one<{ id: number }>(`SELECT id FROM venues WHERE id = ? AND ${sql}`, [
    Number(id) || 0,
    ...values,
  ])
  // A venue that exists but isn't visible to this user gets the same answer as one that doesn't
  // exist.
  if (!venue) throw new Refusal(404, 'This venue no longer exists.')
  return venue
}

/** What is known of a venue, by the names that its record has for it. */
export function venueRecord(store: Store, user: SignedIn, id: number) {
  // The sectors arrive as JSON text in one column and are taken out of the record. The sort puts
  // the venue's own sector first, because IS NOT gives 0 for it and 1 for the others, and the rest
  // follow by name. With sector_id 4, the sectors 2 "Food" and 4 "Retail" come as 4, 2. IS NOT
  // also gives a plain 0 or 1 where sector_id is null.
  const { sectors, ...record } = store.one<{ sectors: string }>(
    `SELECT venues.id, venues.name AS title_vna, venues.name AS venue_name, code AS venue_code,
       site_number AS venue_site_number, venue_categories.name AS category_venuectg, telephone, email AS email_venue,
       address, address2, address3, postcode, county, city, regions.name AS name_rgs, zones.name AS zone_vns,
       countries.name AS name_cnt, country_id AS country_vns, latitude AS gLat, longitude AS gLng,
       (SELECT json_group_array(json_array(sectors.id, sectors.name) ORDER BY own.sector_id IS NOT venues.sector_id, sectors.name)
        FROM ${sectorsOfVenues} AS own JOIN sectors ON sectors.id = own.sector_id WHERE own.venue_id = venues.id) AS sectors
     FROM venues LEFT JOIN venue_categories ON venue_categories.id = category_id
     LEFT JOIN regions ON regions.id = region_id LEFT JOIN zones ON zones.id = zone_id
     LEFT JOIN countries ON countries.id = country_id WHERE venues.id = ?`,
    [id],
  )!
  // A venue without sectors yields an empty array here, so its title below becomes an empty
  // string.
  const all = JSON.parse(sectors) as [id: number, name: string][]
  const isLinked = store.count('staff_venues WHERE user_id = ? AND venue_id = ?', [user.id, id]) > 0
  // Somebody who sees only assigned venues gets 0 for both flags, as they may not change their own
  // assignment. For everybody else exactly one of the two is 1.
  const mayChoose = !seesOnlyAssigned(store, user)
  return {
    ...record,
    sector_title: all[0]?.[1] ?? '',
    sector_array: all.map(([sector]) => sector),
    assign_venue: Number(mayChoose && !isLinked),
    unassign_venue: Number(mayChoose && isLinked),
  }
}

/** A venue with what belongs to it, as far as somebody may see that. */
export function venueDetails(store: Store, user: SignedIn, id: number, origin: string) {
  const images = linkedImages(store, 'Venue', id, origin)
  // The record stands under the venue's id in a list of one, the same shape that an update of the
  // venue answers with.
  return {
    [id]: [venueRecord(store, user, id)],
    organisation: store.all(
      'SELECT companies.id, companies.name FROM venues JOIN companies ON companies.id = company_id WHERE venues.id = ?',
      [id],
    ),
    misc: store.all(
      `SELECT 'Cost centre' AS title, cost_center AS value FROM venues WHERE id = :id AND cost_center <> ''
       UNION ALL SELECT 'Police force', police_forces.name FROM venues JOIN police_forces ON police_forces.id = police_force
       WHERE venues.id = :id`,
      { id },
    ),
    linked_images: images,
    count: images.length,
    assigned_staff: user.may(modules.staff, 'view')
      ? store.all(
          `SELECT id AS id_usr, first_name AS firstname_usr, last_name AS lastname_usr, job AS job_usr
           FROM staff_venues JOIN users ON users.id = user_id WHERE venue_id = ? AND active = 1
           ORDER BY first_name, last_name`,
          [id],
        )
      : [],
    linked_incident: latestIncidents(store, user, id),
    linked_offender: latest(store, user, modules.offender, 'offenders', person, id),
    linked_vehicles: latest(store, user, modules.vehicle, `vehicles`, vehicle, id, vehicleKinds.vehicle),
    linked_witness: latest(store, user, modules.victimWitness, 'people', person, id, "'witness'"),
    linked_victim: latest(store, user, modules.victimWitness, 'people', person, id, "'victim'"),
  }
}

/** Their registers show the others. */
const FEW = 5

/**
 * Used for offenders as well as for people, so both tables need these columns.
 */
const person = 'id, first_name AS firstname_usr, last_name AS lastname_usr'
const vehicle = 'id AS id_vtk, plate AS licence_plate_vtk, colour, make AS make_vtk, model AS model_vtk'

/** The records of a register that were seen at the venue last. */
function latest(
  store: Store,
  user: SignedIn,
  module: number,
  table: string,
  select: string,
  venue: number,
  kind?: number | string,
) {
  // No right gives an empty list and not a refusal, so the rest of the venue can still be shown.
  if (!user.may(module, 'view')) return []
  // Columns, table and kind are written into the SQL as they are, so they must come from constants
  // in the code and never from a request. A kind that is text brings its own quotes, as
  // "'witness'" does. A kind of 0 would count as no kind at all.
  return store.all(
    `SELECT ${select} FROM ${table} WHERE org_id = ? AND venue_id = ? ${kind ? `AND kind = ${kind}` : ''}
     ORDER BY updated DESC LIMIT ${FEW}`,
    [user.organisation, venue],
  )
}

function latestIncidents(store: Store, user: SignedIn, venue: number) {
  // Incidents don't go through latest, because their visibility has a clause of its own and their
  // venues are matched through incidentFields.
  const { sql, values } = visibleIncidents(store, user)
  // The venue fills the placeholder that comes before those of the visibility clause. Sorting is
  // done on the stored date; only afterwards is it turned into the form for display.
  return store
    .all<{ date: string }>(
      `SELECT id, reference, title, date, ${incidentFields.type.column} AS type, ${incidentFields.outcome.column} AS outcome,
         ${incidentFields.status} AS status
       FROM incidents WHERE ${incidentFields.venues_id.within('id = ?')} AND ${sql} ORDER BY date DESC LIMIT ${FEW}`,
      [venue, ...values],
    )
    .map((incident) => ({ ...incident, date: shownTime(incident.date) }))
}
