/*
 * Asks about victims of injuries, slips and falls, with finding and selecting them behind page
 * breaks.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st98',
  tab: 'Details',
  place: 44,
  title: 'Victims',
  fields: ['victims', PAGE_BREAK, 'findVictims', PAGE_BREAK, 'selectedVictims'],
  types: ['injury', 'slipOrFall'],
})
