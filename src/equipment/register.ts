/*
 * Describes the equipment register: how its rows are requested, which columns they fill, and what
 * it leaves out of the filters shared with vehicles.
 */
import { friendlyTime } from '@/core/dates'
import type { Register } from '@/shared/records/register'
import { listVehicles } from '@/shared/registers/vehicles/requests'
import { categoryOf, titleOf, type Equipment } from './equipment'

/** Among all that the server keeps as vehicles. */
const EQUIPMENT = 2

export const equipment: Register<Equipment> = {
  role: 'Equipment',
  family: 'vehicles',
  // It has no plates, and incidents don't name it.
  without: [
    'offender_vehicle_type',
    'by_plate_type',
    'by_category',
    'by_outcome',
    'by_type',
    'sector',
    'organisation',
  ],
  rowKey: 'id_vtk',
  // The type is set after `search` is spread, so nothing asked for can replace it and the list
  // stays limited to equipment. That is also why `offender_vehicle_type` is listed in `without`:
  // `load` fills it itself.
  load: ({ search, ...asked }, at, signal) =>
    listVehicles(
      { ...asked, search: { ...search, offender_vehicle_type: [EQUIPMENT] }, searching: false },
      at,
      signal,
    ),
  columns: [
    { name: 'type_vtk', label: 'Title', value: titleOf },
    { name: 'asset_no_vtk', label: 'Asset number' },
    { name: 'title_vtk', label: 'Category', value: categoryOf },
    { name: 'description_vtk', label: 'Description', optional: true },
    {
      name: 'updated_time',
      label: 'Last changed',
      value: (row) => friendlyTime(row.updated_time),
      optional: true,
    },
  ],
  words: 'Title, category or asset number',
  notes: { basic: true },
}
