/*
 * Describes the screen of one piece of equipment. `load` fetches it with the request used for
 * vehicles, `elsewhere` sends those with a plate to the vehicle page, and `view` turns the rest
 * into a title and facts.
 */
import { symRoundedInventory2 } from '@quasar/extras/material-symbols-rounded'
import { isOn } from '@/core/compare'
import { friendlyTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { recordAddress } from '@/shared/application/navigation/modules'
import { entered, type RecordScreen } from '@/shared/records/record'
import { vehicleDetails } from '@/shared/registers/vehicles/requests'
import { categoryOf, titleOf, type Equipment } from './equipment'

interface EquipmentDetail {
  vehicle_detail: [Equipment & { licence_plate_vtk?: string }]
  link?: { previous?: Id; next?: Id }
}

const record: RecordScreen<EquipmentDetail> = {
  role: 'Equipment',

  // A number from the shared table may be a vehicle's. Record 1 has a plate and leads to
  // "/vehicle?id=1"; without a plate the result is falsy and the screen stays.
  elsewhere: ({ vehicle_detail: [{ id_vtk, licence_plate_vtk }] }) =>
    entered(licence_plate_vtk) && recordAddress(modules.vehicle, id_vtk),

  load: vehicleDetails,

  view: ({ vehicle_detail: [equipment], link }) => ({
    title: titleOf(equipment),
    icon: symRoundedInventory2,
    link,
    hasNotes: isOn(equipment.add_comm),
    facts: [
      { label: 'Asset number', value: entered(equipment.asset_no_vtk) },
      { label: 'Category', value: categoryOf(equipment) },
      { label: 'Description', value: entered(equipment.description_vtk), full: true },
      { label: 'Last changed', value: friendlyTime(entered(equipment.updated_time)), full: true },
    ],
  }),
}
export default record
