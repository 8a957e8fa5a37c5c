import { getUniqueId, type Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { fields } from '@/shared/questions/formFields'
import type { NamedRecords } from '../namedRecords'
import { definePart } from '../reportPart'
import { listOfNamed, withoutFillers, type YesNo } from './people'

export interface Vehicle {
  /** 0 for one that was added without a network, which has a key of its own. */
  id_vtk?: Id
  key?: string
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
  /** The form that it was written down with. */
  form_key?: unknown
  [member: string]: unknown
}

/** `InvolvedVehicleDetails` stays with the report for its steps; what is sent are the selected vehicles. */
export interface InvolvedVehicleDetails {
  areVehicleInvolved: YesNo
  /** Somebody had said no before a vehicle was named on another page. */
  wasDenied?: boolean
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
    /** What somebody answered; a list may also be empty because the last one was taken out. */
    areVehicleInvolved?: YesNo | ''
  }
}

export const namedVehicles: NamedRecords<Vehicle> = {
  module: modules.vehicle,
  idName: 'id_vtk',
  idOf: ({ id_vtk, key }) => (Number(id_vtk) ? id_vtk : key),
  isNew: ({ id_vtk }) => !Number(id_vtk),
  withNewId: (vehicle) => ({ ...vehicle, id_vtk: 0, key: `new-${getUniqueId()}` }),
  titleOf: ({ licence_plate_vtk }) => licence_plate_vtk || 'A vehicle without a plate',
  of: ({ vehicles }) => vehicles,
  put(report, vehicles) {
    const [{ licence_plate_vtk, licence_plate_type } = {} as Vehicle] = vehicles
    const { involvedVehicles: part } = report
    const wasDenied = part?.wasDenied || part?.areVehicleInvolved === 'no'
    report.vehicles = vehicles
    if (!vehicles.length && wasDenied) return void (report.involvedVehicles = { areVehicleInvolved: 'no' })
    report.involvedVehicles = {
      ...part,
      wasDenied,
      areVehicleInvolved: 'yes',
      vehicleList: vehicles,
      // The number that was looked for has led to a vehicle, which may have another.
      ...(licence_plate_vtk && { licence_plate_vtk, licence_plate_type }),
    }
  },
}

export default definePart({
  named: namedVehicles,
  lists: [listOfNamed(namedVehicles)],
  together: true,
  askedBy: [fields.vehicles, fields.findVehicles, fields.selectedVehicles],
  start: () => ({ vehicles: [], involvedVehicles: undefined }),
  none: () => ({ vehicles: [], involvedVehicles: { areVehicleInvolved: 'no', vehicleList: [] } }),
  // An empty list says that there is none, or none any more; nobody who has named none yet says that.
  send({ vehicles, involvedVehicles: { areVehicleInvolved: answer, vehicleList } = {} }) {
    const wereNamed = Array.isArray(vehicleList)
    return {
      vehicle: answer === 'no' || wereNamed || vehicles.length ? vehicles : undefined,
      areVehicleInvolved: wereNamed && !vehicles.length ? '' : answer,
    }
  },
  restore: {
    vehicle(part, report, { areVehicleInvolved: said }) {
      report.vehicles = [part.vehicleList || []].flat().map(withoutFillers)
      const isDenied = said === 'no' && !report.vehicles.length
      report.involvedVehicles = isDenied ? { ...part, vehicleList: '' } : part
    },
  },
  sentAs: { vehicle: ['vehicle', 'areVehicleInvolved'] },
})
