/*
 * Describes vehicles as one kind of named record, tying a report's `vehicle` list to rows of the
 * `vehicles` table. `of` takes that list out of a report and `put` wraps one up again as a report
 * member, while storing is left to the vehicle form's functions.
 */
import { modules } from '../../../../src/core/modules'
import { FileUploadModuleId } from '../../../../src/core/requestTypes'
import { pictureCount } from '../../../data/recordPictures'
import { vehicleKinds } from '../../../data/vehicles'
import { addVehicle, changeVehicle, storedVehicle } from '../../vehicleForm'
import type { NamedKind } from '../named'
import type { SentReport } from '../record'

const vehicles: NamedKind = {
  module: modules.vehicle,
  member: 'vehicle',
  table: 'vehicles',
  rows: `kind = ${vehicleKinds.vehicle}`,
  shown: `id AS id_vtk, plate AS licence_plate_vtk, plate_type AS licence_plate_type, make AS make_vtk,
    model AS model_vtk, colour AS colour_vtk, ${pictureCount('Vehicle', 'vehicles.id')} AS images`,
  idName: 'id_vtk',
  pictures: 'Vehicle',
  fileModule: FileUploadModuleId.VECHILE,
  of: ({ vehicle }) => vehicle,
  put: (_report, vehicle) => ({ vehicle: vehicle as SentReport['vehicle'] }),
  insert: addVehicle,
  // The stored vehicle is looked up first, because `changeVehicle` takes it along with the
  // changes.
  correct: (store, user, id, changes) => changeVehicle(store, user, storedVehicle(store, user, id), changes),
}
export default vehicles
