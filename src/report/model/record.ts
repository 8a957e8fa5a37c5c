import dayjs from 'dayjs'
import { same } from '@/core/compare'
import { readMoment, sentTime } from '@/core/dates'
import type { DynamicAnswerList } from '@/shared/questions/answers'
import type { InsertType, QueuedReport } from '@/shared/outbox/types'
import { KEPT_TIME } from '../rules/times'
import type { Report } from './report'

/** What the record takes from the form rather than from the report. */
interface FormPart {
  dynamicQues: DynamicAnswerList
  allDynamicQuesCount: number
  displayedDynamicQuesCount: number
  /** The keyholder pages are not part of the form, so nothing of them is sent. */
  withoutKeyholders?: boolean
  /** No page asks for a signature any more, so nobody could take back one that was given before. */
  withoutSignature?: boolean
}

/** The report as the server takes it. A member without a value is not sent. */
export function incidentReportRecord(report: Report, form: FormPart) {
  const fileid = report.fileIds
  return {
    vehicle: report.vehicles,
    locationType: report.locationType,
    ...locationOf(report),
    swasSubAreaId: report.swasSubAreaId,
    currentLatLong: report.currentLatLong,
    product: { allProduct: report.products, totalProductValue: report.productTotals },
    offender: report.offender,
    addLocationFields: same(report.locationType, 3)
      ? { ...report.newLocation, venueId: report.newLocation.venueId || 0 }
      : {},
    userID: report.userID,
    linkedStaff: report.linkedStaff,
    categoryID: report.categoryID,
    outcomeID: report.outcomeID,
    typeId: report.typeId,
    subTypes: report.subTypes,
    date: inUTC(report.date || (report.editing ? '' : dayjs().format(KEPT_TIME))),
    finish_date: inUTC(report.finish_date),
    victim: report.victim,
    Witness: report.witness,
    securityIncident: report.securityIncident,
    fileid,
    /** The server expects the same list twice. */
    delete_images: fileid,
    civilRecovery: report.civilRecovery,
    dynamicQues: form.dynamicQues,
    comment: report.comment,
    linked_vehicle_incident: report.linked_vehicle_incident,
    linked_equipment_incident: report.linked_equipment_incident,
    location_details: report.location_details,
    signature: form.withoutSignature ? {} : report.signature,
    linked_incident_id: report.linked_incident_id,
    report_title: report.report_title,
    userSelectedOrg: report.userSelectedOrg,
    KeyholderData: form.withoutKeyholders ? {} : report.KeyholderData,
    keyholder: form.withoutKeyholders ? {} : report.keyholder,
    allDynamicQuesCount: form.allDynamicQuesCount,
    displayedDynamicQuesCount: form.displayedDynamicQuesCount,
  }
}

export type IncidentReportRecord = ReturnType<typeof incidentReportRecord>

/** A report at one or several venues, or at none. */
function locationOf({ locationType, venue, swasAreaID, location }: Report) {
  if (same(locationType, 5)) return { notes: location.notes }
  if (!same(locationType, 4)) return { venueID: venue.id, swasAreaID }
  return {
    venues: location.venueData,
    regions: (location.regionData ?? []).map((region) => region.id_rgs),
    polygon_points: location.polygon_points,
    all_locations: location.all_locations,
    distanceType: location.distanceType,
    postcode: location.postcode,
    radius: location.radius,
  }
}

/** ISO 8601; a text that is no time stays as it is. */
const inUTC = (text: string) => readMoment(text)?.toISOString() ?? (text || undefined)

/** The members of a record as texts, to tell later which of them changed. */
export function membersOf(record: object): Map<string, string | undefined> {
  return new Map(Object.entries(record).map(([name, value]) => [name, JSON.stringify(value)]))
}

/**
 * Of a stored report only what the download brought or the person changed: what this device never knew must not be
 * emptied by sending its starting value.
 */
export function changesOnly(
  record: object,
  before: ReadonlyMap<string, string | undefined>,
  brought: ReadonlySet<string>,
): object {
  return Object.fromEntries(
    Object.entries(record).filter(
      ([name, value]) => brought.has(name) || JSON.stringify(value) !== before.get(name),
    ),
  )
}

/** The report as it waits in the queue: a copy that nobody changes any more. */
export function submissionRecord(record: object, report: Report, insertType: InsertType): QueuedReport {
  return JSON.parse(
    JSON.stringify(
      {
        ...record,
        incidentTempId: report.incidentTempId,
        timeOfIncidentCreatae: sentTime(new Date()),
        insertType,
        incidentId: report.incidentId,
      },
      withoutCycles(),
    ),
  )
}

/** Leaves out an object that stands inside itself; one that merely stands in two places is written twice. */
function withoutCycles() {
  const above: unknown[] = []
  return function (this: unknown, _name: string, value: unknown) {
    if (typeof value !== 'object' || value === null) return value
    while (above.length && above.at(-1) !== this) above.pop()
    if (above.includes(value)) return undefined
    above.push(value)
    return value
  }
}
