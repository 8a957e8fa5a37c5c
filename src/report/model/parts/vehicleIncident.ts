import { getUniqueId, type Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { fields } from '@/shared/questions/formFields'
import type { NamedRecords } from '../namedRecords'
import { definePart } from '../reportPart'
import { listOfNamed, type YesNo } from './people'

/**
 * `VehicleIncidentEntry`: a vehicle that took part in the incident itself, as its own steps describe it. It has a key of
 * its own; some servers hand out entries without one.
 */
export interface VehicleIncidentEntry {
  key?: string
  status?: string
  licence_plate_vtk?: string
  make_vtk?: string
  model_vtk?: string
  colour_vtk?: string
  description_vtk?: string
  /** The name of its photo, or where a server has it. */
  img?: string
  /** The temporary ids of photos that go out with the report. */
  fileid?: Id[]
  [member: string]: unknown
}

declare module '../reportPart' {
  interface ReportState {
    linked_vehicle_incident: VehicleIncidentEntry[]
    /** Whether there were any, which a step of its own asks. */
    vehicleIncident?: YesNo
    /** Some were described, and may have been taken out since. */
    wereDescribed?: boolean
  }
  interface StoredReport {
    linked_vehicle_incident?: VehicleIncidentEntry[]
    /** What somebody answered; a list may also be empty because the last one was taken out. */
    vehicleIncident?: YesNo | ''
  }
}

/** These never become records. */
export const describedVehicles: NamedRecords<VehicleIncidentEntry> = {
  module: modules.vehicle,
  idName: 'key',
  idOf: (entry) => entry.key ?? JSON.stringify(entry),
  isNew: () => true,
  withNewId: (entry) => ({ ...entry, key: `new-${getUniqueId()}` }),
  titleOf: ({ licence_plate_vtk }) => licence_plate_vtk || 'A vehicle without a plate',
  of: (report) => report.linked_vehicle_incident,
  put(report, entries) {
    report.linked_vehicle_incident = entries
    report.wereDescribed = true
  },
}

const described = listOfNamed(describedVehicles)

export default definePart({
  together: true,
  lists: [
    {
      ...described,
      put(report, entries) {
        described.put(report, entries)
        report.vehicleIncident = entries.length ? 'yes' : 'no'
      },
    },
  ],
  askedBy: [fields.vehicleIncident, fields.describeVehicle, fields.describedVehicles],
  none: () => ({ linked_vehicle_incident: [], vehicleIncident: 'no', wereDescribed: true }),
  start: () => ({ linked_vehicle_incident: [], vehicleIncident: undefined, wereDescribed: undefined }),
  // An empty list says that there is none, or none any more; nobody who has described none yet says that.
  send: ({ linked_vehicle_incident: entries, vehicleIncident, wereDescribed }) => ({
    linked_vehicle_incident:
      vehicleIncident === 'no' || wereDescribed || entries.length ? entries : undefined,
    vehicleIncident: wereDescribed && !entries.length ? '' : vehicleIncident,
  }),
  restore: {
    linked_vehicle_incident(entries, report, { vehicleIncident: said }) {
      report.linked_vehicle_incident = entries
      report.vehicleIncident = entries.length ? 'yes' : 'no'
      report.wereDescribed = !entries.length && said !== 'no'
    },
  },
  sentAs: { linked_vehicle_incident: ['linked_vehicle_incident', 'vehicleIncident'] },
})
