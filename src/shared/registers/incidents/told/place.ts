import { listOf, same } from '@/core/compare'
import { pointOf, type Point } from '@/core/geometry'
import { entered, joined, type Fact } from '@/shared/records/record'
import type { IncidentDetailRecord, IncidentDetails } from '../details'
import { known, reached, type Wording } from './wording'

const among =
  (...types: number[]) =>
  ({ location_type }: IncidentDetails) =>
    types.some((type) => same(type, location_type))

export const isUnknown = among(1002, 5)
export const isPointOfInterest = among(1000, 3)

/** The place as people find it, also where somebody called for help some way off their venue. */
export const foundBy = ({ way_from_venue }: IncidentDetails, place: unknown) =>
  joined(' of ', way_from_venue, place)

/** In a few words. */
export function placeText({ incident_details: details, multiple_location }: IncidentDetailRecord): string {
  const venues = listOf(multiple_location)
  if (venues.length > 1) return `${venues[0].name} and ${venues.length - 1} more`
  const { name, venue, unknown_location_note: words } = details
  return foundBy(details, [name, venue, words].find(entered))
}

/** The address below the name, which may be the address itself. */
export const addressOf = ({ name, address, address2, address3, county, postcode }: IncidentDetails) => [
  joined(', ', address === name ? '' : address, address2, address3),
  joined(', ', county, postcode),
]

/** To about a metre. */
export const degrees = (value: unknown): string | undefined => entered(value) && Number(value).toFixed(5)

/** What else is known of the place. Where people may only know it roughly, its position isn't told. */
export function placeFacts(
  { latitude, longitude, venue_description, ...place }: IncidentDetails,
  words: Wording,
  isRough: boolean,
): Fact[] {
  const { label } = words
  const isPoint = isPointOfInterest(place)
  return known(
    isPoint
      ? [
          { label: label('incident', 53, 'Latitude'), value: isRough ? undefined : degrees(latitude) },
          { label: label('incident', 52, 'Longitude'), value: isRough ? undefined : degrees(longitude) },
          { label: label('app_common', 3599, 'Description'), value: entered(venue_description), full: true },
        ]
      : [
          {
            label: 'Position',
            value:
              place.way_from_venue &&
              `${place.way_from_venue} of the venue, at ${degrees(latitude)}, ${degrees(longitude)}`,
            full: true,
          },
          { label: label('incident', 95, 'Site code'), value: entered(place.venue_code) },
          { label: label('incident', 4, 'Site number'), value: entered(place.venue_site_number) },
          {
            label: label('incident', 45, 'Telephone'),
            ...reached(words, 'tel:', place.venue_telephone_number),
          },
          { label: label('incident', 3606, 'Region'), value: entered(place.Region) },
          { label: label('incident', 3605, 'Country'), value: entered(place.Country) },
          { label: label('incident', 3607, 'Head of region'), value: entered(place.Region_head) },
        ],
  )
}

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
