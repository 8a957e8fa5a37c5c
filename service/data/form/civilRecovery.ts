import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st7',
  tab: 'Details',
  place: 57,
  title: 'Civil recovery',
  fields: [60, PAGE_BREAK, 59],
  required: [60],
  types: ['theft', 'fraud', 'disturbance'],
})
