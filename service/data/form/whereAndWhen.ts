import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st3',
  tab: 'Overview',
  place: 30,
  title: 'Where and when',
  fields: [48, PAGE_BREAK, 1008, 55, 1010],
})
