/*
 * Turns what a message says of its alert into shapes and markers for a map. Coordinates may come
 * as text or be missing, so they are made numbers first, and whatever has no usable place is left
 * out.
 */
import { listOf } from '@/core/compare'
import type { Point } from '@/core/geometry'
import type { MapMarker, MapShape } from '@/elements/map/content'
import type { AlertShape, AssignedVenue, MessageDetail } from './message'

/**
 * A missing coordinate becomes NaN, which isPlace then turns away.
 */
const pointOf = ({ lat, lng }: { lat?: unknown; lng?: unknown } = {}): Point => ({
  lat: Number(lat),
  lng: Number(lng),
})
const isPlace = ({ lat, lng }: Point) => Number.isFinite(lat) && Number.isFinite(lng)

const look = { fill: '#AADBE6', density: 0.5, stroke: '#0091B0' }

function shapeOf({ objectType, data }: AlertShape): MapShape<AssignedVenue> | undefined {
  const [first] = listOf(data)
  if (objectType === 'circle') {
    const center = pointOf(first?.center)
    const radius = Number(first?.radius)
    // A radius that is no number fails this comparison too.
    return isPlace(center) && radius > 0 ? { kind: 'circle', center, radius, ...look } : undefined
  }
  if (objectType === 'polygon') {
    const points = listOf(data).map(pointOf).filter(isPlace)
    // Points without a place are dropped one by one; the polygon goes only when none is left.
    return points.length ? { kind: 'polygon', points, ...look } : undefined
  }
  const { lat1, lng1, lat2, lng2 } = first ?? {}
  // The two corners may be given in either order: latitudes 52 and 51 give 51 for the first corner
  // and 52 for the second. One missing value makes both NaN, and the rectangle is dropped.
  const [lats, lngs] = [[lat1, lat2].map(Number), [lng1, lng2].map(Number)]
  const corners: [Point, Point] = [
    { lat: Math.min(...lats), lng: Math.min(...lngs) },
    { lat: Math.max(...lats), lng: Math.max(...lngs) },
  ]
  return corners.every(isPlace) ? { kind: 'rectangle', points: corners, ...look } : undefined
}

/** The areas that an alert was drawn for. */
export const areasOf = ({ map }: MessageDetail): MapShape<AssignedVenue>[] =>
  listOf(map ? map.polygon_value?.[0] : []).flatMap((shape) => shapeOf(shape) ?? [])

/** The venues that an alert was sent to, as far as their places are known. */
export const venuesOf = ({ assigned_venues }: MessageDetail): MapMarker<AssignedVenue>[] =>
  listOf(assigned_venues)
    .filter(({ latitude, longitude }) => Number(latitude) && Number(longitude))
    .map((venue) => ({
      lat: Number(venue.latitude),
      lng: Number(venue.longitude),
      title: venue.name,
      item: venue,
    }))
