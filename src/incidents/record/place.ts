import { listOf, same } from '@/core/compare'
import { pointOf, type Point } from '@/core/geometry'
import type { IncidentDetailRecord, IncidentDetails } from '@/shared/registers/incidents/details'
import { entered, joined } from '@/shared/records/record'

const among =
  (...types: number[]) =>
  ({ location_type }: IncidentDetails) =>
    types.some((type) => same(type, location_type))

export const isUnknown = among(1002, 5)
export const isPointOfInterest = among(1000, 3)

/** In a few words. */
export function placeText({ incident_details: details, multiple_location }: IncidentDetailRecord): string {
  const venues = listOf(multiple_location)
  if (venues.length > 1) return `${venues[0].name} and ${venues.length - 1} more`
  const { name, venue, unknown_location_note: words } = details
  return joined('', [name, venue, words].find(entered))
}

/** The address below the name. */
export const addressOf = ({ address, address2, address3, county, postcode }: IncidentDetails) => [
  joined(', ', address, address2, address3),
  joined(', ', county, postcode),
]

export interface MovementPoint extends Point {
  /** Counts the points that are shown, from 1. */
  number: number
}

/** The way of whoever reported it: points beside the one before them on both axes. */
export function pathOf({ user_movement }: IncidentDetailRecord): MovementPoint[] {
  const points = listOf(user_movement).flatMap(({ lat, lng }) => pointOf(lat, lng) ?? [])
  return points
    .filter(
      ({ lat, lng }, index) => !index || (lat !== points[index - 1].lat && lng !== points[index - 1].lng),
    )
    .map((point, index) => ({ ...point, number: index + 1 }))
}
