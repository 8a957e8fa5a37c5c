import type { Id } from '@/core/ids'
import type { MediaItem } from '@/shared/media/items'

/** What the steps keep in a report. Names and odd spellings are the server's. */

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
  [member: string]: unknown
}

/** `LocationVenueData`: what the location step knows beyond the venue. */
export interface LocationVenueData {
  locationType?: LocationKind
  /** A venue, or all chosen ones for several. */
  venueData?: Id | Id[]
  swasArea?: string
  regionData?: { id_rgs: Id }[]
  polygon_points?: unknown
  all_locations?: unknown
  distanceType?: unknown
  postcode?: unknown
  radius?: unknown
  notes?: string
  addLocationFields?: NewLocation
}

export interface NewLocation {
  venueId?: Id
  lat?: Id
  lng?: Id
  [field: string]: unknown
}

export interface Offender {
  id_usr?: Id
  civil_recovery_it?: unknown
  images?: Id
  firstname_usr?: string | null
  lastname_usr?: string | null
  address_usr?: string | null
  dob_usr?: string | null
  fileid?: Id[]
  [member: string]: unknown
}

type YesNo = 'yes' | 'no'

/** Where nobody was involved the lists are empty texts. */
export interface OffenderPart {
  isOffenderInvolved: YesNo
  whyNot: string
  offenderDetails: Offender[] | ''
  actionTaken?: Record<string, unknown> | ''
}

export interface Vehicle {
  id_vtk?: Id
  [member: string]: unknown
}

/** Kept with the report for its steps and never sent; what is sent are the selected vehicles. */
export interface InvolvedVehicleDetails {
  areVehicleInvolved: YesNo
  vehicleList?: Vehicle[] | Vehicle | ''
  licence_plate_vtk?: string
  licence_plate_type?: Id
}

export interface VictimPart {
  isvictimInvolved: YesNo
  victimDetails: Record<string, unknown>[] | ''
  whyNot?: string
}

export interface WitnessPart {
  isWitnessInvolves: YesNo
  witnesses: Record<string, unknown>[] | ''
  whyNot?: string
}

export interface PolicePart {
  isPoliceInform?: YesNo
  whyNot?: string
  respondingOfficer?: unknown
  actionTaken?: unknown
  [member: string]: unknown
}

export interface ProductLine {
  incident_brand?: Id
  incident_quantity?: Id
  incident_code?: Id
  incident_name?: Id
  incident_unitValue?: Id
  incident_checkbox?: unknown
  [member: string]: unknown
}

export interface ProductTotals {
  /** How many items were recovered. */
  recProdect?: Id
  stockLoad?: unknown
  [member: string]: unknown
}

export interface CivilRecoveryPart {
  hasCivilRec?: YesNo
  whyNot?: string
  civilRecOffender?: unknown
}

export interface LinkedStaff {
  isSet: boolean
  linkedStaff: unknown
}

export interface Signature {
  /** The drawing as a data address. */
  image?: string
  date?: string
}

/** A file of the report itself. */
export interface Attachment extends MediaItem {
  /** Under this id the server has the file already. */
  tempId?: Id
  uploded?: boolean
}
