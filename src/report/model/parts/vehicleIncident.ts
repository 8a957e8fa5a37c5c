import { definePart } from '../reportPart'
import type { YesNo } from './people'

/** `VehicleIncidentEntry`: a vehicle that took part in the incident itself, as its own steps describe it. */
export interface VehicleIncidentEntry {
  status?: string
  img?: string
  [member: string]: unknown
}

declare module '../reportPart' {
  interface ReportState {
    linked_vehicle_incident: VehicleIncidentEntry[]
    /** Whether there were any, which a step of its own asks. */
    vehicleIncident?: YesNo
  }
  interface StoredReport {
    linked_vehicle_incident?: VehicleIncidentEntry[]
  }
}

export default definePart({
  together: true,
  start: () => ({ linked_vehicle_incident: [], vehicleIncident: undefined }),
  // Nobody who hasn't answered yet says that there was none.
  send: ({ linked_vehicle_incident: entries, vehicleIncident }) => ({
    linked_vehicle_incident: vehicleIncident || entries.length ? entries : undefined,
  }),
  restore: {
    linked_vehicle_incident(entries, report) {
      report.linked_vehicle_incident = entries
      report.vehicleIncident = entries.length ? 'yes' : 'no'
    },
  },
})
