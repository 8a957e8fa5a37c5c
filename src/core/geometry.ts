export interface Point {
  lat: number
  lng: number
}

/** South-west and north-east corner. */
export type Box = [Point, Point]

/** The place that two values of a record name, numbers or texts; nothing where one is missing. */
export function pointOf(latitude: unknown, longitude: unknown): Point | undefined {
  const [lat, lng] = [latitude, longitude].map((value) =>
    value == null || value === '' ? NaN : parseFloat(String(value)),
  )
  return Number.isFinite(lat) && Number.isFinite(lng) ? { lat: lat, lng: lng } : undefined
}

export function boxOf(points: readonly Point[]): Box {
  const south = { lat: Infinity, lng: Infinity }
  const north = { lat: -Infinity, lng: -Infinity }
  for (const { lat, lng } of points) {
    if (lat < south.lat) south.lat = lat
    if (lat > north.lat) north.lat = lat
    if (lng < south.lng) south.lng = lng
    if (lng > north.lng) north.lng = lng
  }
  return [south, north]
}

/** The middle of the box around some points. */
export function middleOf(points: readonly Point[]): Point {
  const [south, north] = boxOf(points)
  return { lat: (south.lat + north.lat) / 2, lng: (south.lng + north.lng) / 2 }
}

/**
 * A test whether points lie inside a shape: a line from them to the east leaves it an odd number of times. A shape
 * wider than half the world is one across the 180th meridian, both sides of which are then counted on to the east.
 */
export function inside(corners: readonly Point[]): (point: Point) => boolean {
  const [west, east] = boxOf(corners).map(({ lng }) => lng)
  const across = east - west > 180
  const shifted = ({ lat, lng }: Point) => ({ lat, lng: across && lng < 0 ? lng + 360 : lng })
  const shape = corners.map(shifted)
  const [from, to] = boxOf(shape)
  return (point) => {
    const { lat, lng } = shifted(point)
    if (lat < from.lat || lat > to.lat || lng < from.lng || lng > to.lng) return false
    let within = false
    shape.forEach((corner, index) => {
      const next = shape[(index + 1) % shape.length]
      if (corner.lat > lat === next.lat > lat) return
      const crossing = corner.lng + ((next.lng - corner.lng) * (lat - corner.lat)) / (next.lat - corner.lat)
      if (lng < crossing) within = !within
    })
    return within
  }
}

/** A mile in metres. */
export const MILE = 1609.344

/** The distance between two places in metres. */
export function metresBetween(from: Point, to: Point): number {
  const radians = (degrees: number) => (degrees * Math.PI) / 180
  const half = (a: number, b: number) => Math.sin(radians(b - a) / 2) ** 2
  const arc =
    half(from.lat, to.lat) + Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * half(from.lng, to.lng)
  return 2 * 6_371_000 * Math.asin(Math.sqrt(arc))
}

const directions = ['north', 'north-east', 'east', 'south-east', 'south', 'south-west', 'west', 'north-west']

/** How to get from one place to another: "640 m south-west". Nothing where they are the same. */
export function wayFrom(from: Point, to: Point): string | undefined {
  const metres = Math.round(metresBetween(from, to))
  if (!metres) return undefined
  const kilometres = metres / 1000
  const distance = metres < 1000 ? `${metres} m` : `${Number(kilometres.toFixed(metres < 10_000 ? 1 : 0))} km`
  const east = (to.lng - from.lng) * Math.cos((from.lat * Math.PI) / 180)
  const turns = Math.atan2(east, to.lat - from.lat) / (2 * Math.PI)
  return `${distance} ${directions[Math.round(turns * 8 + 8) % 8]}`
}

/** Two corners of the square that just holds a circle. */
export function squareAround({ lat, lng }: Point, radius: number): Box {
  const high = radius / 111_195
  const wide = high / Math.cos((lat * Math.PI) / 180)
  return [
    { lat: lat - high, lng: lng - wide },
    { lat: lat + high, lng: lng + wide },
  ]
}
