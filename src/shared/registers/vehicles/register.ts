/*
 * Describes the list of vehicles to the shared register: its columns, tabs, search and what can be
 * done with its rows. `listVehicles` loads the pages, and the texts in the rows come from the
 * helpers that other lists of vehicles can use too.
 */
import { listOf } from '@/core/compare'
import { friendlyTime } from '@/core/dates'
import type { Register } from '@/shared/records/register'
import { listVehicles } from './requests'
import { lookOf, plateOf, type VehicleRow } from './vehicle'

/**
 * `listVehicles` looks up `full` and `partial` by these names; `all` has no entry there and gets
 * the whole list.
 */
const tabs = [
  { name: 'all', label: 'All' },
  { name: 'full', label: 'Full Plate' },
  { name: 'partial', label: 'Partial Plate' },
]

interface Counted {
  title_uct: string
  count: number
}

export const vehicles: Register<VehicleRow> = {
  role: 'vehicle',
  family: 'vehicles',
  // Equipment has a register of its own.
  without: ['offender_vehicle_type'],
  rowKey: 'id_vtk',
  load: listVehicles,
  columns: [
    { name: 'licence_plate_vtk', label: 'Plate', value: plateOf },
    { name: 'look', label: 'Vehicle', value: lookOf },
    { name: 'description_vtk', label: 'Description', optional: true },
    { name: 'updated_time', label: 'Last changed', value: (row) => friendlyTime(row.updated_time) },
  ],
  tabs: (counts) =>
    tabs.map((tab) => {
      // Counts are matched by label, not by name. If only "Full Plate" comes with 4, `full` gets 4
      // and the other tabs stay, with an undefined count.
      const counted = listOf(counts as Counted[]).find(({ title_uct }) => title_uct === tab.label)
      return { ...tab, count: counted?.count }
    }),
  words: 'Plate, make or colour',
  parts: { my_vehicle: 'My vehicles' },
  numbered: true,
  notes: { basic: true },
  reported: {
    add: 'Are you sure you want to add selected vehicle to incident?',
    remove: 'Are you sure you want to remove this vehicle?',
  },
  imports: ['Vehicle'],
}
