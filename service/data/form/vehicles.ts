import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st54',
  tab: 'Details',
  place: 66,
  title: 'Vehicles',
  fields: [54, PAGE_BREAK, 320, PAGE_BREAK, 209],
  types: [],
})
