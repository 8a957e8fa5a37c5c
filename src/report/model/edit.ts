import { same } from '@/core/compare'
import { readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import type { DynamicAnswerList } from '@/shared/questions/answers'
import { KEPT_TIME } from '../rules/times'
import type {
  Attachment,
  ChosenVenue,
  CivilRecoveryPart,
  InvolvedVehicleDetails,
  LinkedStaff,
  NewLocation,
  OffenderPart,
  PolicePart,
  ProductLine,
  ProductTotals,
  VictimPart,
  WitnessPart,
} from './parts'
import type { Report } from './report'

/** A stored incident as the server hands it out for editing; not the shape in which it takes it. */
export interface StoredReport {
  incidentId: Id
  /** DD-MM-YYYY HH:mm */
  date?: string
  /** ISO 8601 */
  finish_date?: string | null
  categoryID: Id
  outcomeID: Id
  typeId: Id
  isDraft?: Id
  linkedStaff?: LinkedStaff
  product?: { allProduct: ProductLine[]; totalProductValue: ProductTotals; load_stock_value?: unknown }
  offender?: OffenderPart
  vehicle?: InvolvedVehicleDetails
  linked_organisation?: { org_id: Id }[]
  dynamicQues?: DynamicAnswerList
  comment?: { additionalComment: string } | null
  securityIncident?: PolicePart | null
  civilRecovery?: CivilRecoveryPart
  reported_by?: string
  userID?: Id
  attachment?: Attachment[]
  keyholder?: object
  locations?: { locationType?: Id; venueId?: Id; swasArea?: Id | null }
  /** The venue of that id, which the device looks up. */
  venue?: ChosenVenue
  addLocationFields?: NewLocation
  multiple_location?: { id: Id }[]
  witness?: WitnessPart
  victim?: VictimPart
  report_title?: string
  subTypes?: Id[]
  linked_equipment_incident?: Record<string, unknown>[]
}

/** Puts a stored incident into a fresh report, and tells which members of the sent record it brought. */
export function fillReport(report: Report, stored: StoredReport): Set<string> {
  const brought = new Set(['categoryID', 'outcomeID', 'typeId'])
  /** Takes a part that the download has; an absent one leaves the report as it was. */
  const take = <T>(part: T | null | undefined, names: string[], keep: (part: T) => void) => {
    if (part == null) return
    keep(part)
    for (const name of names) brought.add(name)
  }

  Object.assign(report, {
    incidentId: stored.incidentId,
    editing: true,
    isDraft: stored.isDraft ?? report.isDraft,
    categoryID: stored.categoryID,
    outcomeID: stored.outcomeID,
    typeId: stored.typeId,
    reportedBy: stored.reported_by ?? '',
    storedKeyholders: stored.keyholder,
  })
  take(readMoment(stored.date), ['date'], (time) => (report.date = time.format(KEPT_TIME)))
  take(readMoment(stored.finish_date), ['finish_date'], (time) => {
    report.finish_date = time.format(KEPT_TIME)
  })
  take(stored.userID, ['userID'], (id) => (report.userID = id))
  take(stored.report_title, ['report_title'], (title) => (report.report_title = String(title)))
  take(stored.subTypes, ['subTypes'], (types) => (report.subTypes = types))
  take(stored.linkedStaff, ['linkedStaff'], (staff) => (report.linkedStaff = staff))
  take(stored.product, ['product'], ({ allProduct, totalProductValue, load_stock_value }) => {
    report.products = allProduct ?? []
    report.productTotals =
      load_stock_value == null ? totalProductValue : { ...totalProductValue, stockLoad: load_stock_value }
    report.stockLoad = load_stock_value
  })
  take(stored.linked_equipment_incident, ['linked_equipment_incident'], (lines) => {
    report.linked_equipment_incident = lines
  })
  take(stored.offender, ['offender'], (part) => (report.offender = part))
  take(stored.vehicle, ['vehicle'], (part) => {
    report.involvedVehicles = part
    report.vehicles = [part.vehicleList || []].flat().map(withoutFillers)
  })
  take(stored.victim, ['victim'], (part) => (report.victim = part))
  take(stored.witness, ['Witness'], (part) => (report.witness = part))
  take(stored.securityIncident, ['securityIncident'], (part) => (report.securityIncident = part))
  take(stored.civilRecovery, ['civilRecovery'], (part) => (report.civilRecovery = part))
  take(stored.comment, ['comment'], (comment) => (report.comment = comment))
  take(stored.attachment?.length ? stored.attachment : undefined, ['fileid', 'delete_images'], (files) => {
    report.attachments = files
  })
  take(stored.dynamicQues, ['dynamicQues'], (answers) => report.answers.restore(answers))
  const [organisation, ...others] = stored.linked_organisation ?? []
  take(others.length ? undefined : organisation, ['userSelectedOrg'], ({ org_id }) => {
    report.userSelectedOrg = org_id
  })
  take(stored.locations, ['locationType', 'venueID', 'swasAreaID'], (place) =>
    fillLocation(report, stored, place),
  )
  take(stored.multiple_location?.length ? true : undefined, ['venues'], () => {})
  return brought
}

function fillLocation(report: Report, stored: StoredReport, place: NonNullable<StoredReport['locations']>) {
  const { locationType, venueId, swasArea } = place
  report.locationType = locationType
  if (same(locationType, 3)) report.newLocation = stored.addLocationFields ?? {}
  const several = stored.multiple_location?.map(({ id }) => id)
  report.location = {
    // The step offers the device's position as a choice from the list.
    locationType: same(locationType, 1) ? 0 : same(locationType, 3) ? undefined : locationType,
    swasArea: String(swasArea || 0),
    venueData: several?.length ? several : String(venueId ?? ''),
  }
  if (venueId != null) report.chooseVenue(stored.venue ?? { id: venueId })
  report.swasAreaID = swasArea || 0
}

/** Record screens write this into what nobody entered; it must not go back as a value. */
const NOT_ENTERED = '<b>Not Entered</b>'

export function withoutFillers<Entry extends object>(entry: Entry): Entry {
  return Object.fromEntries(
    Object.entries(entry).map(([name, value]) => [name, value === NOT_ENTERED ? '' : value]),
  ) as Entry
}
