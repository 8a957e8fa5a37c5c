import type { HVLConditionList } from '@/shared/conditions/conditions'

export interface Point {
  lat: number
  lng: number
}

/** A shape drawn on a map, or everything within some miles of a point. */
export interface Area {
  paths?: Point[]
  location?: { lat: number; long: number }
  radius?: number | string
}

const MILE = 1.609344
const EARTH = 6371
const DEGREE = (Math.PI / 180) * EARTH
const radians = (degrees: number) => (degrees * Math.PI) / 180

/** The distance between two places in kilometres. */
export function distance(from: Point, to: Point): number {
  const half = (a: number, b: number) => Math.sin(radians(b - a) / 2) ** 2
  const a =
    half(from.lat, to.lat) + Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * half(from.lng, to.lng)
  return 2 * EARTH * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a))
}

export function lies({ paths, location, radius }: Area, point: Point): boolean {
  if (paths) return surrounds(paths, point)
  if (location) return distance({ lat: location.lat, lng: location.long }, point) / MILE < Number(radius)
  return true
}

/** A line from the point to the east leaves the shape an odd number of times only if it began inside. */
function surrounds(corners: Point[], { lat, lng }: Point): boolean {
  const crossed = corners.filter((corner, index) => {
    const next = corners[(index + 1) % corners.length]
    if (corner.lat > lat === next.lat > lat) return false
    return lng < corner.lng + ((next.lng - corner.lng) * (lat - corner.lat)) / (next.lat - corner.lat)
  })
  return crossed.length % 2 === 1
}

/** Conditions for the box around an area, which the service can test. */
export function boxAround({ paths, location, radius }: Area): HVLConditionList {
  const corners = paths ?? (location ? square(location, Number(radius) * MILE) : [])
  if (!corners.length) return []
  const between = (key: string, values: number[]) =>
    ({ key, op: 'between', value: `${Math.min(...values)}|${Math.max(...values)}` }) as const
  return [
    {
      ...between(
        'latitude',
        corners.map(({ lat }) => lat),
      ),
      join: 'and',
    },
    between(
      'longitude',
      corners.map(({ lng }) => lng),
    ),
  ]
}

function square({ lat, long }: { lat: number; long: number }, side: number): Point[] {
  const high = side / DEGREE
  const wide = high / Math.cos(radians(lat))
  return [
    { lat: lat - high, lng: long - wide },
    { lat: lat + high, lng: long + wide },
  ]
}
