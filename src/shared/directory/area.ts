import { boxOf, inside, metresBetween, MILE, squareAround, type Point } from '@/core/geometry'
import type { HVLConditionList } from '@/shared/search/conditions/conditions'

/** A shape drawn on a map, or everything within some miles of a point. */
export interface Area {
  paths?: Point[]
  location?: { lat: number; long: number }
  radius?: number | string
}

function circleOf({ location, radius }: Area) {
  return location && { centre: { lat: location.lat, lng: location.long }, metres: Number(radius) * MILE }
}

/** Tells of places whether they lie in the area. */
export function within(area: Area): (place: Point) => boolean {
  if (area.paths) return inside(area.paths)
  const circle = circleOf(area)
  return (place) => !circle || metresBetween(circle.centre, place) < circle.metres
}

/** Conditions for the box around an area, which the service can test. */
export function boxAround(area: Area): HVLConditionList {
  const circle = circleOf(area)
  const corners = area.paths ?? (circle && squareAround(circle.centre, circle.metres))
  if (!corners?.length) return []
  const [south, north] = boxOf(corners)
  return [
    { key: 'latitude', op: 'between', value: `${south.lat}|${north.lat}`, join: 'and' },
    { key: 'longitude', op: 'between', value: `${south.lng}|${north.lng}` },
  ]
}
