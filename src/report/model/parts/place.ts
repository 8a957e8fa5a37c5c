/*
 * Keeps where an incident happened and translates it between the stored report, the state that the
 * steps work on, and what is sent. The kind of location decides the shape: `byKind` picks the
 * members that go out, and a new location fills `addLocationFields` as well. On restoring,
 * `locations` builds `location` afresh, and the handlers for regions, polygon, radius and the like
 * write into that object, so they have to run after it or their values are lost.
 */
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import { definePart } from '../reportPart'

/**
 * "0" a venue from the list, "1" the device's position, "2" the person's own site, "3" a new location, "4" several
 * venues, "5" none, described in notes. Stored reports bring numbers.
 */
export type LocationKind = Id

export interface ChosenVenue {
  id: Id
  organisation_id?: string
  sector_id?: Id
  police_force?: Id
  /** Ids of its areas, between commas. */
  swasareas?: string
  [member: string]: unknown
}

/** `LocationVenueData`: what the location step knows beyond the venue. */
export interface LocationVenueData {
  /**
   * May differ from the report's own `locationType`: restoring turns 1 into 0 here and 3 into
   * undefined, while the report keeps the stored kind.
   */
  locationType?: LocationKind
  /** A venue, or all chosen ones for several. */
  venueData?: Id | Id[] | null
  regionData?: { id_rgs: Id }[]
  polygon_points?: { lat: number; lng: number }[]
  all_locations?: boolean
  distanceType?: 'Miles' | 'Km'
  postcode?: string
  radius?: string
  notes?: string
  addLocationFields?: NewLocation | ''
}

/** `addLocationFields`: a place that is none of the organisation's venues. */
export interface NewLocation {
  newPoint?: 0 | 1
  newVenue?: 0 | 1
  lat?: Id
  lng?: Id
  /** What somebody calls the place. */
  location_name?: string
  title?: string
  siteCode?: string
  siteNumber?: string
  address_1?: string
  address_2?: string
  address_3?: string
  city?: string
  county?: string
  postcode?: string
  category?: Id[]
  sectors?: Id[]
  organisations?: Id[]
  country?: Id
  venue_area?: Id
  description?: string
  dataAdded?: number
  venueId?: Id
}

declare module '../reportPart' {
  interface ReportState {
    locationType?: LocationKind
    /** Set it with `chooseVenue`. */
    venue: ChosenVenue
    swasAreaID: Id
    swasSubAreaId: Id
    userSelectedOrg?: Id
    currentLatLong?: { store_latitude: Id; store_longitude: Id }
    location: LocationVenueData
    newLocation: NewLocation
  }
  interface StoredReport extends Pick<
    LocationVenueData,
    'polygon_points' | 'all_locations' | 'distanceType' | 'postcode' | 'radius' | 'notes'
  > {
    locations?: { locationType?: Id; venueId?: Id; swasArea?: Id | null }
    /** The venue of that id; where the server doesn't tell it, the device looks it up. */
    venue?: ChosenVenue
    multiple_location?: { id: Id }[]
    addLocationFields?: NewLocation
    linked_organisation?: { org_id: Id }[]
    swasSubAreaId?: Id
    regions?: Id[]
    currentLatLong?: { store_latitude: Id; store_longitude: Id }
  }
}

/**
 * A function, so that no two reports share the object. The id "-1" is also what goes out as
 * `venueID` while no venue is chosen.
 */
export const noVenue = (): ChosenVenue => ({ id: '-1' })

export default definePart({
  together: true,
  lists: [
    {
      // A single venue is an id and not an array, so it counts as an empty list here; only several
      // venues are listed.
      of: ({ location }) => (Array.isArray(location.venueData) ? location.venueData : []),
      put: ({ location }, venueData) => void (location.venueData = venueData),
      namesOf: (id) => [id],
      within: ({ locationType }) => locationType,
    },
  ],
  askedBy: [fields.location],
  start: () => ({
    locationType: undefined,
    venue: noVenue(),
    swasAreaID: 0,
    swasSubAreaId: 0,
    userSelectedOrg: undefined,
    currentLatLong: undefined,
    location: {},
    newLocation: {},
  }),

  // Whatever the kind, `addLocationFields` goes out, as an empty record unless the kind is 3. A
  // new location without a venue of its own gets `venueId` 0 there, while `byKind` still adds
  // `venueID` from `venue`, such as "-1".
  send({ locationType, newLocation, ...report }) {
    const { swasSubAreaId, currentLatLong, userSelectedOrg } = report
    return {
      locationType,
      ...byKind(locationType, report),
      swasSubAreaId,
      currentLatLong,
      userSelectedOrg,
      addLocationFields: same(locationType, 3) ? { ...newLocation, venueId: newLocation.venueId || 0 } : {},
    }
  },

  restore: {
    // Reads its stored neighbours too, because the venues, the venue's record and the new location
    // only make sense together with the kind. A list of several venues wins over `venueId`;
    // otherwise 12 becomes "12" and a missing id an empty text.
    locations({ locationType, venueId, swasArea }, report, { multiple_location, venue, addLocationFields }) {
      const several = multiple_location?.map(({ id }) => id)
      report.locationType = locationType
      if (same(locationType, 3)) report.newLocation = addLocationFields ?? {}
      report.location = {
        // The step offers the device's position as a choice from the list.
        locationType: same(locationType, 1) ? 0 : same(locationType, 3) ? undefined : locationType,
        venueData: several?.length ? several : String(venueId ?? ''),
      }
      // Without a venue record the id alone stands in for it; without an id the report keeps the
      // venue it had.
      if (venueId != null) report.venue = venue ?? { id: venueId }
      report.swasAreaID = swasArea || 0
    },
    // The ids were taken over by `locations` already, so nothing is written here; an empty list
    // answers false.
    multiple_location: (venues) => (venues.length ? undefined : false),
    // The state holds one organisation, so none or several leave `userSelectedOrg` untouched and
    // answer false.
    linked_organisation([organisation, ...others], report) {
      if (!organisation || others.length) return false
      report.userSelectedOrg = organisation.org_id
    },
    swasSubAreaId: (id, report) => void (report.swasSubAreaId = id),
    currentLatLong: (position, report) => void (report.currentLatLong = position),
    // Wraps plain ids, so [3, 5] becomes two records with `id_rgs` 3 and 5; `byKind` unwraps them
    // again for sending.
    regions: (ids, { location }) => void (location.regionData = ids.map((id_rgs) => ({ id_rgs }))),
    polygon_points: (points, { location }) => void (location.polygon_points = points),
    all_locations: (all, { location }) => void (location.all_locations = all),
    distanceType: (unit, { location }) => void (location.distanceType = unit),
    postcode: (postcode, { location }) => void (location.postcode = postcode),
    radius: (radius, { location }) => void (location.radius = radius),
    notes: (notes, { location }) => void (location.notes = notes),
  },
  sentAs: {
    locations: ['locationType', 'venueID', 'swasAreaID'],
    multiple_location: ['venues'],
    linked_organisation: ['userSelectedOrg'],
  },
})

interface Place {
  venue: ChosenVenue
  swasAreaID: Id
  location: LocationVenueData
}

/** A report at one or several venues, or at none. */
function byKind(kind: LocationKind | undefined, { venue, swasAreaID, location }: Place) {
  if (same(kind, 5)) return { notes: location.notes }
  // Every kind but 4 and 5 ends here with the one venue and its area, also a report whose kind is
  // still undefined.
  if (!same(kind, 4)) return { venueID: venue.id, swasAreaID }
  const { venueData: venues, polygon_points, all_locations, distanceType, postcode, radius } = location
  const regions = (location.regionData ?? []).map(({ id_rgs }) => id_rgs)
  return { venues, regions, polygon_points, all_locations, distanceType, postcode, radius }
}
