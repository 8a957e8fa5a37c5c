import type { DynamicAnswerList } from '../../../src/shared/questions/answers'
import type { SentProduct } from './goods'
import type { SentPolice } from './police'

type Id = number | string

/** A report as devices send it, as far as the service reads it. A changed incident comes with some members only. */
export interface SentReport {
  incidentTempId?: Id
  /** Goes with that id. */
  form_key?: string
  incidentId?: Id
  /** When it was written, by the device's clock: "2027-01-31 09:05:00". */
  timeOfIncidentCreatae?: string
  /** The device has laid what it changed over the incident as it was a moment ago, and has these members otherwise. */
  laid_over?: object
  insertType?: 'save' | 'submit'
  categoryID?: Id
  outcomeID?: Id
  typeId?: Id
  report_title?: string
  /** ISO 8601 in UTC. */
  date?: string
  finish_date?: string
  locationType?: Id
  venueID?: Id
  swasAreaID?: Id
  venues?: Id[]
  notes?: string
  addLocationFields?: { location_name?: string; address_1?: string; lat?: Id; lng?: Id }
  currentLatLong?: { store_latitude?: Id; store_longitude?: Id }
  location_details?: { latitude: number; longitude: number }[]
  comment?: { additionalComment?: string } | null
  signature?: {
    image?: string
    date?: string
    /** The last change of the incident that whoever signed had before them, as the service numbers them. */
    seen?: Id
  }
  dynamicQues?: DynamicAnswerList
  fileid?: Id[]
  vehicle?: {
    id_vtk?: Id
    licence_plate_vtk?: string
    licence_plate_type?: Id
    make_vtk?: string
    model_vtk?: string
    colour_vtk?: string
  }[]
  /** Whether somebody said that there were any; builds until 2.0 only send the list. */
  areVehicleInvolved?: 'yes' | 'no' | ''
  /** Vehicles that took part in the incident itself, as the writer described them. */
  linked_vehicle_incident?: { fileid?: Id[]; img?: string; [member: string]: unknown }[]
  vehicleIncident?: 'yes' | 'no' | ''
  linkedStaff?: { isSet?: boolean; linkedStaff?: { caption: string; value: Id }[]; isDenied?: boolean }
  KeyholderData?: Record<string, unknown>[] | object
  keyholder?: Record<string, object>[] | object
  product?: {
    allProduct?: SentProduct[]
    totalProductValue?: { stockLoad?: unknown; [sum: string]: unknown }
  }
  Witness?: object
  userSelectedOrg?: Id
  securityIncident?: SentPolice | null
  linked_incident_id?: Id
  [member: string]: unknown
}

const lists = ['dynamicQues', 'location_details', 'venues', 'fileid', 'vehicle'] as const

/** Whether the service can go through what a device sent as a report. */
export function isReport(record: SentReport | null): boolean {
  const isList = (value: unknown) => Array.isArray(value) && value.every((entry) => entry !== null)
  return !!record && lists.every((name) => record[name] === undefined || isList(record[name]))
}

/** Ids of what nobody chose are missing, 0, -1 or an empty text. */
export function chosenId(id: unknown): number | undefined {
  const number = Number(id)
  return Number.isSafeInteger(number) && number > 0 ? number : undefined
}

/** Devices call a report by the time at which it was begun, which may be the same on two of them. */
export const ownIdOf = ({ incidentTempId, form_key }: SentReport): string =>
  [incidentTempId, form_key].filter(Boolean).join(' ')

/** What its device wrote down within a report. */
export const idWithin = (report: SentReport, id: Id): string => `${ownIdOf(report)} ${id}`

/** The report as its device has it, which may send it later on without knowing what others did. */
export const ownView = ({ laid_over: own, ...record }: SentReport): SentReport => ({ ...record, ...own })
