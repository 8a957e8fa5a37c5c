/*
 * Asks about witnesses of injuries, slips and falls, with finding and selecting them behind page
 * breaks.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st99',
  tab: 'Details',
  place: 45,
  title: 'Witnesses',
  fields: ['witnesses', PAGE_BREAK, 'findWitnesses', PAGE_BREAK, 'selectedWitnesses'],
  types: ['injury', 'slipOrFall'],
})
