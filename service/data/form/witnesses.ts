import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st99',
  tab: 'Details',
  place: 45,
  title: 'Witnesses',
  fields: [99, PAGE_BREAK, 340, PAGE_BREAK, 220],
  types: ['injury', 'slipOrFall'],
})
