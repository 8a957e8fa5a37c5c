import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st8',
  tab: 'Details',
  place: 60,
  title: 'Police',
  fields: [18, PAGE_BREAK, 72, PAGE_BREAK, 201],
  required: [18],
  types: ['criminalDamage', 'suspiciousItem'],
})
