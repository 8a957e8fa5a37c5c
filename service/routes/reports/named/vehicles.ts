import { modules } from '../../../../src/core/modules'
import { FileUploadModuleId } from '../../../../src/core/requestTypes'
import { addVehicle } from '../../vehicleForm'
import type { NamedKind } from '../named'
import type { SentReport } from '../record'

const vehicles: NamedKind = {
  module: modules.vehicle,
  table: 'vehicles',
  idName: 'id_vtk',
  pictures: 'Vehicle',
  fileModule: FileUploadModuleId.VECHILE,
  of: ({ vehicle }) => vehicle,
  put: (_report, vehicle) => ({ vehicle: vehicle as SentReport['vehicle'] }),
  insert: addVehicle,
}
export default vehicles
