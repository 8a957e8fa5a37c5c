/*
 * Gathers the lists by which records are narrowed to places, down to the single venue a report
 * names. Venue lists are built as JSON text inside the database, while the smaller lists are read
 * as rows, most of them through `rows`, which keeps them to the user's organisation.
 * `locationFilters` brings them all together in one JSON text. Counties, cities and radii come
 * from fixed data instead of the store. Whoever works at certain venues only gets a shorter venue
 * list and a preselection.
 */
import { cached, jsonOf } from '../../cached'
import { everything, type Clause } from '../../clauses'
import { radii } from '../../data/fixed/choices'
import { towns } from '../../data/fixed/towns'
import { all } from '../../registers'
import { seesOnlyAssigned, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** A venue as the stored lists have it, as JSON text made by the database: there may be very many. */
const venue = `json_object(
  'id', venues.id, 'name', venues.name, 'venue_name', venues.name, 'venue_code', code, 'venue_site_number', site_number,
  'venue_cost_center', cost_center,
  'address', address, 'address2', address2, 'address3', address3, 'city', city, 'county', county, 'postcode', postcode,
  'telephone', telephone, 'gLat', latitude, 'gLng', longitude,
  'country_vns', country_id, 'name_cnt', countries.name, 'region_vns', region_id,
  'name_rgs', regions.name, 'zone_vns', zone_id, 'sector_id', sector_id, 'sector_title', sectors.name,
  'organisation', companies.name, 'organisation_id', CAST(company_id AS TEXT), 'police_force', police_force,
  'swasareas', areas)`

/**
 * Left joins keep a venue that has no country, region, sector or company; its names are then null.
 * The zone is given by id only, so it needs no join.
 */
const joined = `venues LEFT JOIN countries ON countries.id = country_id LEFT JOIN regions ON regions.id = region_id
  LEFT JOIN sectors ON sectors.id = sector_id LEFT JOIN companies ON companies.id = company_id`

/** The venues that somebody may choose, or those of them that fit, as the JSON text of a list. */
export function venueList(store: Store, user: SignedIn, fitting?: Clause): string {
  // A function, so that it can be handed to `cached` as well as called directly.
  const list = () => {
    const { sql, values } = all(visibleVenues(store, user), fitting ?? everything)
    // An aggregate without GROUP BY gives one row even when no venue fits, with the text `[]`,
    // which is why the `!` holds.
    return store.one<{ text: string }>(
      `SELECT json_group_array(${venue} ORDER BY venues.name) AS text FROM ${joined} WHERE active = 1 AND ${sql}`,
      values,
    )!.text
  }
  // The cache key has the organisation and the word "venues", but neither the person nor the
  // filter. Only the list that is the same for the whole organisation may therefore be stored
  // under it; a filtered or personal list there would be shown to colleagues.
  const isOwn = fitting || seesOnlyAssigned(store, user)
  return isOwn ? list() : cached(store, user.organisation, 'venues', list)
}

/** A venue that a report names, also for somebody who may no longer choose it. */
export function venueNamed(store: Store, id: unknown): object | undefined {
  // Unlike `venueList`, this does not ask for `active = 1`, so older reports can still show a
  // venue that is no longer in use.
  const sql = `SELECT ${venue} AS text FROM ${joined} WHERE venues.id = ?`
  // An id that is no number, such as undefined or "abc", becomes 0 instead of NaN; "12" becomes
  // 12.
  const found = store.one<{ text: string }>(sql, [Number(id) || 0])
  return found && JSON.parse(found.text)
}

/**
 * Table and columns are pasted into the SQL, so they must be fixed texts from this code and never
 * input; only the organisation is bound.
 */
const rows = (store: Store, columns: string, table: string, user: SignedIn) =>
  store.all(`SELECT ${columns} FROM ${table} WHERE org_id = ? ORDER BY id`, [user.organisation])

export const sectorsOf = (store: Store, user: SignedIn) =>
  rows(store, 'id AS sector_id, name AS sector_title', 'sectors', user)

export const venueCategoriesOf = (store: Store, user: SignedIn) =>
  rows(store, 'id AS id_venuectg, name AS category_venuectg', 'venue_categories', user)

export const policeForcesOf = (store: Store, user: SignedIn) =>
  rows(store, 'id AS id_pat, name AS name_pat', 'police_forces', user)

/**
 * An area without a parent gets 0 instead of null. The two flags are constants, the same for every
 * area.
 */
export const areasOf = (store: Store, user: SignedIn) =>
  rows(
    store,
    `id AS id_vna, name AS title_vna, 1 AS active_vna, 1 AS assign_vna, ifnull(parent, 0) AS parent,
     excluded AS exclude_wru_vna`,
    'areas',
    user,
  )

/**
 * Not tied to an organisation: everybody gets the same countries, by name. The id goes out under
 * two keys.
 */
export const countriesOf = (store: Store) =>
  store.all('SELECT id AS id_cnt, id, name AS name_cnt FROM countries ORDER BY name')

/** Regions and zones name the places above them in a list of records. */
const below = (places: Record<string, unknown>[], above: string, key: string) =>
  places.map((place) => ({
    ...place,
    [above]: (JSON.parse(place[above] as string) as number[]).map((id) => ({ [key]: id })),
  }))

/**
 * The column holds a JSON list of country ids as text: `[3,7]` becomes `[{ id_cnt: 3 }, { id_cnt:
 * 7 }]`.
 */
const regionsOf = (store: Store, user: SignedIn) =>
  below(
    rows(store, 'id AS id_rgs, name AS name_rgs, countries AS country', 'regions', user),
    'country',
    'id_cnt',
  )

/**
 * Works as for regions, one level lower: the ids are those of regions, each under `fk_region`.
 */
const zonesOf = (store: Store, user: SignedIn) =>
  below(
    rows(store, 'id AS pk_zone, name AS zone_name, regions AS region', 'zones', user),
    'region',
    'fk_region',
  )

/** Where lists start for somebody who works at certain venues only. */
const preselected = (store: Store, user: SignedIn) =>
  store.all(
    `SELECT id, country_id AS country_vns, region_id AS region_vns, zone_id AS zone_vns FROM venues
     WHERE id IN (SELECT venue_id FROM staff_venues WHERE user_id = ?)`,
    [user.id],
  )

const levels = ['sector', 'organisation', 'country', 'region', 'zone', 'venue']
const nationalities = ['British', 'French', 'German', 'Indian', 'Irish', 'Nigerian', 'Polish', 'Other']
/**
 * The set is spread into a new array before sorting, so the fixed data keeps its own order.
 */
const unique = (names: string[]) => [...new Set(names)].sort()

/** Everything by which lists are narrowed to places, as JSON text. */
export function locationFilters(store: Store, user: SignedIn): string {
  // Counties and cities have no stored ids: the number is the place in the sorted list, from 1.
  // With Avon and Kent, Kent is 2; adding Devon makes it 3, so these numbers must not be kept
  // anywhere.
  const lists = {
    country: countriesOf(store),
    county: unique(towns.map(([, county]) => county)).map((name_sta, index) => ({
      id_sta: index + 1,
      name_sta,
    })),
    city: unique(towns.map(([name]) => name)).map((name_cit, index) => ({ id_cit: index + 1, name_cit })),
    Nationality: nationalities.map((nationality) => ({ nationality })),
    regions: regionsOf(store, user),
    zones: zonesOf(store, user),
    sectors: sectorsOf(store, user),
    organisations: rows(store, 'id, name', 'companies', user),
    location_selection: seesOnlyAssigned(store, user) ? preselected(store, user) : [],
    filters_to_display: levels.map((name) => ({ name, active: 1 })),
    radius: Object.entries(radii).map(([key, value]) => ({ key, value })),
  }
  // Each list is turned into text by itself because the venues already are text, and can so be put
  // in without being parsed again.
  return jsonOf({
    ...Object.fromEntries(Object.entries(lists).map(([name, list]) => [name, JSON.stringify(list)])),
    venues: `{"data":${venueList(store, user)}}`,
  })
}
