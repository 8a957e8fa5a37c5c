import { pointOf, type Box, type Point } from '@/core/geometry'
import { isHeld, sessionHeaders } from '@/core/session'

/** A place that the search found. */
export interface FoundPlace extends Point {
  name: string
  /** Its whole address. */
  address: string
  /** How much of the map it takes. */
  box?: Box
}

interface Found {
  lat: string
  lon: string
  name?: string
  display_name: string
  /** South, north, west, east. */
  boundingbox?: string[]
}

/** Places by name, address or postcode, those within the box first. */
export async function searchPlaces(text: string, near?: Box, signal?: AbortSignal): Promise<FoundPlace[]> {
  const box = near && near.flatMap(({ lat, lng }) => [lng, lat]).map((degrees) => degrees.toFixed(4))
  const query = { format: 'jsonv2', q: text, limit: '8', ...(box && { viewbox: box.join() }) }
  const found = await ask<Found[]>(APP_CONFIG.placeSearchURL, 'search', query, signal)
  return found.flatMap((place) => {
    const point = pointOf(place.lat, place.lon)
    if (!point) return []
    const [south, north, west, east] = (place.boundingbox ?? []).map(Number)
    const name = place.name || place.display_name.split(',')[0]
    return [
      {
        ...point,
        name,
        address: place.display_name,
        box:
          east === undefined
            ? undefined
            : [
                { lat: south, lng: west },
                { lat: north, lng: east },
              ],
      },
    ]
  })
}

/** The address of a place; nothing where there is none. */
export async function addressOf({ lat, lng }: Point, signal?: AbortSignal): Promise<string | undefined> {
  const query = { format: 'jsonv2', lat: String(lat), lon: String(lng) }
  const found = await ask<Partial<Found>>(APP_CONFIG.placeSearchURL, 'reverse', query, signal)
  return found.display_name
}

/** The way by car; nothing where no road leads there. */
export async function routeBetween(
  from: Point,
  to: Point,
  signal?: AbortSignal,
): Promise<Point[] | undefined> {
  const ends = [from, to].map(({ lat, lng }) => `${lng},${lat}`).join(';')
  const { routes } = await ask<{ routes?: { geometry: { coordinates: [number, number][] } }[] }>(
    APP_CONFIG.routeURL,
    ends,
    { overview: 'full', geometries: 'geojson' },
    signal,
  )
  return routes?.[0]?.geometry.coordinates.map(([lng, lat]) => ({ lat, lng }))
}

/** Map services are often somebody else's: only our own server gets the session. */
async function ask<Answer>(
  base: string | undefined,
  path: string,
  query: Record<string, string>,
  signal?: AbortSignal,
): Promise<Answer> {
  if (!base || !isHeld()) throw new Error('There is no map service.')
  const url = `${base}${path}?${new URLSearchParams(query)}`
  const headers = url.startsWith(APP_CONFIG.apiURL) ? sessionHeaders() : {}
  const answer = await fetch(url, { headers, signal }).catch(() => undefined)
  signal?.throwIfAborted()
  // A route service says with a refusal that there is no route.
  if (!answer?.ok && answer?.status !== 400) throw new Error('The map service did not answer.')
  return (await answer.json()) as Answer
}
