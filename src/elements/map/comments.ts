import { pointOf, type Point } from '@/core/geometry'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { Drawing, MapShape } from './content'

type Degrees = number | string

/** A note that is pinned to a place. */
export interface CommentPointer {
  overlayType?: string
  latitude?: Degrees
  longitude?: Degrees
  polygonPaths?: { lat: Degrees; lng: Degrees }[]
  circleInfo?: { center: { lat: Degrees; lng: Degrees }; radius: Degrees }
  comm_type?: string
  date?: string
  note_id?: Id
}

/** An incident that was linked to the one on the map. */
export interface MappedIncident {
  latitude: Degrees
  longitude: Degrees
  reference_no: string
  name: string
  title: string
}

/** Where the incident itself happened. */
export interface LocationDetails {
  name: string
  postcode: string
  sitecode: string
  sitenumber: string
}

/** A place that somebody drew to say something about it. */
export interface NewPlace {
  overlayType: 'marker' | 'circle' | 'polygon'
  latitude: number
  longitude: number
  drawInfo: null | Point[] | (Point & { radius: number; center: Point })
}

/** What can't be drawn is passed over, or one note would take all others off the map. */
const point = (place?: { lat: Degrees; lng: Degrees } | null) => pointOf(place?.lat, place?.lng)

/** The place of a note as a marker or shape; nothing when it has none. The record's numbers may be texts. */
export function placeOf(comment: CommentPointer): Point | MapShape<CommentPointer> | undefined {
  const look = { colour: 'orange', title: comment.comm_type, item: comment } as const
  switch (comment.overlayType) {
    case 'marker':
      return pointOf(comment.latitude, comment.longitude)
    case 'polygon': {
      const points = listOf(comment.polygonPaths).flatMap((corner) => point(corner) ?? [])
      return points.length ? { ...look, kind: 'polygon', points } : undefined
    }
    case 'circle': {
      const { center, radius } = comment.circleInfo ?? {}
      const middle = point(center)
      return middle && { ...look, kind: 'circle', center: middle, radius: Number(radius) || 0 }
    }
  }
}

/** A drawing as a new note carries it. */
export function newPlace(drawing: Drawing): NewPlace {
  const nowhere = { latitude: 0, longitude: 0 }
  switch (drawing.kind) {
    case 'marker':
      return { overlayType: 'marker', latitude: drawing.lat, longitude: drawing.lng, drawInfo: null }
    case 'circle': {
      const { center, radius } = drawing
      return { overlayType: 'circle', ...nowhere, drawInfo: { ...center, radius, center } }
    }
    default:
      return { overlayType: 'polygon', ...nowhere, drawInfo: drawing.points }
  }
}
