import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st2',
  tab: 'Overview',
  place: 20,
  title: 'What happened',
  fields: [10, PAGE_BREAK, 11, PAGE_BREAK, 12],
  required: [10, 11, 12],
})
