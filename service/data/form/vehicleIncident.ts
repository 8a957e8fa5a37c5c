import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st1003',
  tab: 'Details',
  place: 67,
  title: 'Vehicle incident',
  fields: [1003, PAGE_BREAK, 1005, PAGE_BREAK, 1006],
  types: ['criminalDamage'],
})
