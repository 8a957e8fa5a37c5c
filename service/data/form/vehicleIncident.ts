/*
 * Asks about a vehicle incident after criminal damage, with the description of vehicles behind
 * page breaks.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st1003',
  tab: 'Details',
  place: 67,
  title: 'Vehicle incident',
  fields: ['vehicleIncident', PAGE_BREAK, 'describeVehicle', PAGE_BREAK, 'describedVehicles'],
  types: ['criminalDamage'],
})
