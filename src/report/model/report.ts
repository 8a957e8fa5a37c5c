import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { newReportId } from '@/shared/outbox/reportId'
import type { Questions } from '@/shared/questions/question'
import { Answers } from './answers'
import type {
  Attachment,
  ChosenVenue,
  CivilRecoveryPart,
  InvolvedVehicleDetails,
  LinkedStaff,
  LocationKind,
  LocationVenueData,
  NewLocation,
  OffenderPart,
  PolicePart,
  ProductLine,
  ProductTotals,
  Signature,
  Vehicle,
  VictimPart,
  WitnessPart,
} from './parts'

/**
 * The report being written, from its first page until it is given up or sent: plain state that every step reads and
 * writes. A new report is a new object, so nothing of an earlier one can reach it.
 */
export class Report {
  /** One id from beginning to end: the report's row and all its files wait under it. */
  readonly incidentTempId = newReportId()
  /** The server's id; -1 until it has the report. */
  incidentId: Id = -1
  /** An incident of the server is being changed. */
  editing = false
  isDraft: Id = 1

  categoryID: Id = -1
  outcomeID: Id = -1
  typeId: Id = -1
  subTypes: Id[] = []
  report_title?: string

  userID: Id = 0
  /** Who reported a stored incident. */
  reportedBy = ''

  /** Start and finish as DD-MM-YYYY HH mm; without a start the present time counts. */
  date = ''
  finish_date = ''

  locationType?: LocationKind
  venue: ChosenVenue = { id: '-1' }
  swasAreaID: Id = 0
  swasSubAreaId: Id = 0
  /** The areas on offer at the venue. */
  swasAreas?: unknown[]
  userSelectedOrg?: Id
  currentLatLong?: { store_latitude: Id; store_longitude: Id }
  location: LocationVenueData = {}
  newLocation: NewLocation = {}
  /** Where the device was while the report was written, for types that ask for it. */
  location_details?: { latitude: number; longitude: number }[]

  offender?: OffenderPart
  victim?: VictimPart
  witness?: WitnessPart
  vehicles: Vehicle[] = []
  involvedVehicles?: InvolvedVehicleDetails
  linked_vehicle_incident: Vehicle[] = []
  /** Whether vehicles took part in the incident itself, which its own steps ask. */
  vehicleIncident?: 'yes' | 'no'
  /** How the person wants to name the people involved: from the list, or as new ones. */
  namesBy: { offenders?: 'Add' | 'List'; victims?: 'Add' | 'List'; witnesses?: 'Add' | 'List' } = {}
  linkedStaff?: LinkedStaff
  securityIncident: PolicePart | null = null

  products: ProductLine[] = []
  productTotals: ProductTotals | [] = []
  linked_equipment_incident: Record<string, unknown>[] = []
  /** How a stored report treats stock; a new one goes by its outcome and type. */
  stockLoad?: unknown
  civilRecovery: CivilRecoveryPart = {}

  KeyholderData: object = {}
  keyholder: object = {}
  /** The calls to keyholders that a stored report brought, until its step shows them. */
  storedKeyholders?: object

  comment: { additionalComment: string } | null = null
  signature: Signature = {}
  attachments: Attachment[] = []
  linked_incident_id: Id = -1

  readonly answers: Answers

  constructor(questions: Questions) {
    this.answers = new Answers(questions)
  }

  /** What is being changed is a submitted incident rather than a draft. */
  get wasSubmitted(): boolean {
    return this.editing && !isOn(this.isDraft)
  }

  get offenders() {
    return this.offender?.offenderDetails || []
  }

  /** The files that belong to the report itself, by the ids under which the server knows them. */
  get fileIds(): Id[] {
    return this.attachments.map((file) => file.tempId ?? file.id)
  }

  /** An area belongs to the venue that it was chosen for. */
  chooseVenue(venue: ChosenVenue = { id: '-1' }): void {
    if (!same(venue.id, this.venue.id)) this.swasAreaID = this.swasSubAreaId = 0
    this.venue = venue
  }

  /** Another outcome starts without a type. */
  chooseOutcome(id: Id): void {
    if (!same(id, this.outcomeID)) this.chooseType(-1)
    this.outcomeID = id
  }

  /** Another type asks other questions, so the answers given so far go. */
  chooseType(id: Id): void {
    if (same(id, this.typeId)) return
    this.typeId = id
    this.subTypes = []
    this.answers.clear()
  }
}
