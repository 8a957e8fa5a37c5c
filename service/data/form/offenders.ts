import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st210',
  tab: 'Details',
  place: 54,
  title: 'Offenders',
  fields: [210, PAGE_BREAK, 310, PAGE_BREAK, 205],
  types: ['fraud', 'antiSocialBehaviour'],
})
