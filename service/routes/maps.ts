/*
 * Answers searches for places, reverse lookups and routes from a fixed list of towns and the
 * stored venues. Towns, areas and venues all become the same kind of place, with a centre and a
 * reach, and leave through one formatter. Venues are read under the condition of what the user may
 * see, while routes lead over towns alone. Points hold named latitudes and longitudes, but the
 * pairs in route addresses and in the returned geometry put the longitude first.
 */
import { metresBetween, type Point } from '../../src/core/geometry'
import { plainName, typedText } from '../../src/core/plainText'
import { joined, without, written } from '../clauses'
import { towns } from '../data/fixed/towns'
import { countries } from '../data/places'
import { Refusal } from '../refusal'
import { visibleVenues } from '../rights'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'

interface Place extends Point {
  name: string
  address: string
  /** Half the width of what it takes, in degrees. */
  reach: number
}

/** Stands in for public map services, which know nothing of venues: finds places and ways among the service's own. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/places/search', async ({ user, input }) => {
    const text = typedText(input.q).replace(country, '').trim()
    // Every town name includes the empty text, so without this stop a bare "England," would find
    // them all.
    if (!text) return []
    // The order is west, south, east, north. Splitting an empty text leaves one empty part, which
    // would turn into a west of 0; dropping it lets the defaults span the whole world.
    const [west = -180, south = -90, east = 180, north = 90] = String(input.viewbox ?? '')
      .split(',')
      .filter(Boolean)
      .map(Number)
    const view = { west, south, east, north }
    const inView = ({ lat, lng }: Place) => lat > south && lat < north && lng > west && lng < east
    // The sort is stable: places in view move to the front, and otherwise towns stay before areas
    // and areas before venues.
    return [...townsLike(text), ...areasLike(store, user, text), ...venuesLike(store, user, text, view)]
      .sort((a, b) => Number(inView(b)) - Number(inView(a)))
      .slice(0, Number(input.limit) || 10)
      .map(answer)
  })

  app.get('/api/v1/places/reverse', async ({ user, input }) => {
    const point = { lat: Number(input.lat), lng: Number(input.lon) }
    const town = nearest(point, townPlaces)
    // Written as a negation so that a distance that is not a number also ends here, since such a
    // comparison is false.
    if (!(metresBetween(point, town) < 60_000)) return { error: 'There is no address.' }
    // The town is among the candidates, so the list is never empty. A venue 250 metres away gives
    // its own address; at 400 metres the town answers.
    const venue = nearest(point, [town, ...venuesAround(store, user, point)])
    return answer(metresBetween(point, venue) < 300 ? venue : town)
  })

  app.get<With<'ends'>>('/api/v1/routes/:ends', async ({ params }) => {
    const ends = params.ends.split(';').map((pair) => pair.split(',').map(Number))
    if (ends.length !== 2 || ends.flat().some(Number.isNaN)) throw new Refusal(422, 'A route has two ends.')
    const [from, to] = ends.map(([lng, lat]) => ({ lat: lat, lng: lng })) as [Point, Point]
    const way = wayBetween(from, to)
    if (!way) return { code: 'NoRoute', routes: [] }
    const coordinates = way.map(({ lat, lng }) => [lng, lat])
    // The slice shifts the places by one, so way[index] is the one before the current place and
    // each leg is counted once.
    const metres = way.slice(1).reduce((sum, place, index) => sum + metresBetween(way[index], place), 0)
    return {
      code: 'Ok',
      routes: [{ distance: Math.round(metres), geometry: { type: 'LineString', coordinates } }],
    }
  })
}

/**
 * The box runs south, north, west, east: latitude 51 with a reach of 0.05 begins with 50.95000 and
 * 51.05000.
 */
const answer = ({ name, address, lat, lng, reach }: Place) => ({
  name,
  display_name: address,
  lat: String(lat),
  lon: String(lng),
  boundingbox: [lat - reach, lat + reach, lng - reach, lng + reach].map((degrees) => degrees.toFixed(5)),
})

const townPlaces = towns.map(([name, county, country, outcode, lat, lng]): Place & { outcode: string } => ({
  name,
  address: [name, county, country].join(', '),
  outcode,
  lat,
  lng,
  reach: 0.05,
}))

/** Addresses may begin with it: "England, SO14 2AN". */
const country = new RegExp(`^(${Object.keys(countries).join('|')}),`, 'i')

/** By name, or by a postcode of which only the first half needs to be known here. */
function townsLike(text: string): Place[] {
  const words = plainName(text)
  // "so14 2an" and "so14" both give "so14". Other text gives undefined, which equals no town's
  // code, so only the name can match.
  const outcode = /^([a-z]{1,2}\d{1,2}[a-z]?)\s*(\d[a-z]{2})?$/.exec(words)?.[1]
  return townPlaces.filter(
    (town) => plainName(town.name).includes(words) || plainName(town.outcode) === outcode,
  )
}

/** The regions and zones of the organisation, which lie where their venues are. */
function areasLike(store: Store, user: SignedIn, text: string): Place[] {
  const named = written('areas.name', text)
  // The centre lies midway between the outermost venues. Latitudes 50.0 to 50.4 and longitudes
  // -1.2 to -1.0 give a reach of 0.02 + 0.2 = 0.22; the 0.02 keeps an area with a single venue
  // from shrinking to a point. The join leaves out areas without venues.
  return ['region', 'zone'].flatMap((kind) =>
    store.all<Place>(
      `SELECT areas.name, areas.name AS address, (min(latitude) + max(latitude)) / 2 AS lat,
         (min(longitude) + max(longitude)) / 2 AS lng,
         0.02 + max(max(latitude) - min(latitude), max(longitude) - min(longitude)) / 2 AS reach
       FROM ${kind}s AS areas JOIN venues ON ${kind}_id = areas.id
       WHERE areas.org_id = ? AND ${named.sql} GROUP BY areas.id`,
      [user.organisation, ...named.values],
    ),
  )
}

/**
 * Ends inside its WHERE, so callers go on with AND. Empty parts become null, which concat_ws
 * skips, so no stray commas appear.
 */
const venuesWith = `SELECT name, concat_ws(', ', name, nullif(address, ''), nullif(city, ''), nullif(postcode, '')) AS address,
  latitude AS lat, longitude AS lng, 0.002 AS reach FROM venues WHERE latitude IS NOT NULL`

interface View {
  west: number
  south: number
  east: number
  north: number
}

/** Those within the view first. */
function venuesLike(store: Store, user: SignedIn, text: string, { west, south, east, north }: View): Place[] {
  // Postcodes are compared without spaces on both sides, so "SO142AN" finds "SO14 2AN".
  const fits = joined(
    [
      written('name', text),
      written('address', text),
      written(without(' ', 'postcode'), text.replaceAll(' ', '')),
    ],
    ' OR ',
  )
  const { sql, values } = joined([visibleVenues(store, user), fits], ' AND ')
  // The comparison yields 1 or 0, so venues in view come first and survive the limit. The bounds
  // are bound as south, north, west, east, unlike in the viewbox.
  return store.all<Place>(
    `${venuesWith} AND ${sql}
     ORDER BY latitude BETWEEN ? AND ? AND longitude BETWEEN ? AND ? DESC, name LIMIT 10`,
    [...values, south, north, west, east],
  )
}

/**
 * The box of 0.01 degrees each way only narrows the rows; the caller measures the real distance.
 */
function venuesAround(store: Store, user: SignedIn, { lat, lng }: Point): Place[] {
  const { sql, values } = visibleVenues(store, user)
  return store.all<Place>(
    `${venuesWith} AND ${sql} AND latitude BETWEEN ? AND ? AND longitude BETWEEN ? AND ?`,
    [...values, lat - 0.01, lat + 0.01, lng - 0.01, lng + 0.01],
  )
}

/**
 * Without a starting value reduce throws on an empty list, so callers must pass at least one
 * place. On a tie the earlier one stays.
 */
const nearest = <P extends Point>(point: Point, places: readonly P[]): P =>
  places.reduce((best, place) => (metresBetween(point, place) < metresBetween(point, best) ? place : best))

/** From town to town, since a long leap counts more than two short ones; none where a town is too far away. */
function wayBetween(from: Point, to: Point): Point[] | undefined {
  // The start has index 0 and the end the last one; the costs and the walk back rely on that.
  const places: Point[] = [from, ...townPlaces, to]
  const costs = places.map((_, index) => (index ? Infinity : 0))
  const before: number[] = []
  const open = new Set(places.keys())
  while (open.size) {
    // Dijkstra's method: the cheapest open place is final, as no later detour can make it cheaper.
    const here = [...open].reduce((best, next) => (costs[next] < costs[best] ? next : best))
    open.delete(here)
    for (const next of open) {
      const leap = metresBetween(places[here], places[next])
      // A leap of 100 km costs 10 million and two of 50 km about 7.6 million together, so towns on
      // the way are preferred.
      const cost = costs[here] + leap ** 1.4
      if (leap < 200_000 && cost < costs[next]) {
        costs[next] = cost
        before[next] = here
      }
    }
  }
  if (costs.at(-1) === Infinity) return undefined
  // Follows the predecessors back from the end to index 0. The check above must come first, since
  // an unreached end has no predecessor and the loop would not finish.
  const way = [places.length - 1]
  while (way[0] !== 0) way.unshift(before[way[0]])
  return way.map((index) => places[index])
}
