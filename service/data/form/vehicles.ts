/*
 * Asks about vehicles, then finding and selecting them; its list of types is empty.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st54',
  tab: 'Details',
  place: 66,
  title: 'Vehicles',
  fields: ['vehicles', PAGE_BREAK, 'findVehicles', PAGE_BREAK, 'selectedVehicles'],
  types: [],
})
