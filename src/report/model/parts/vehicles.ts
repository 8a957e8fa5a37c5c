import type { Id } from '@/core/ids'
import { definePart } from '../reportPart'
import { withoutFillers, type YesNo } from './people'

export interface Vehicle {
  /** 0 for one that was added without a network. */
  id_vtk?: Id
  licence_plate_vtk?: string
  /** 1 the full plate, 2 a part of it. */
  licence_plate_type?: Id
  possible_false_plate?: Id
  make_vtk?: string
  model_vtk?: string
  colour_vtk?: string
  description_vtk?: string
  images?: Id
  /** The temporary ids of photos that go out with the report. */
  fileid?: Id[]
  [member: string]: unknown
}

/** `InvolvedVehicleDetails` stays with the report for its steps; what is sent are the selected vehicles. */
export interface InvolvedVehicleDetails {
  areVehicleInvolved: YesNo
  vehicleList?: Vehicle[] | Vehicle | ''
  licence_plate_vtk?: string
  licence_plate_type?: Id
}

declare module '../reportPart' {
  interface ReportState {
    vehicles: Vehicle[]
    involvedVehicles?: InvolvedVehicleDetails
  }
  interface StoredReport {
    vehicle?: InvolvedVehicleDetails
  }
}

export default definePart({
  together: true,
  start: () => ({ vehicles: [], involvedVehicles: undefined }),
  // Nobody who hasn't answered yet says that there was none.
  send: ({ vehicles, involvedVehicles }) => ({
    vehicle: involvedVehicles || vehicles.length ? vehicles : undefined,
  }),
  restore: {
    vehicle(part, report) {
      report.involvedVehicles = part
      report.vehicles = [part.vehicleList || []].flat().map(withoutFillers)
    },
  },
})
