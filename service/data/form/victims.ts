import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st98',
  tab: 'Details',
  place: 44,
  title: 'Victims',
  fields: [98, PAGE_BREAK, 330, PAGE_BREAK, 213],
  types: ['injury', 'slipOrFall'],
})
