import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st10',
  tab: 'Overview',
  place: 40,
  title: 'Calendar',
  fields: [1009],
  types: ['suspiciousItem', 'injury', 'slipOrFall'],
})
