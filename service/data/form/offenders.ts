/*
 * Asks about offenders in frauds and antisocial behaviour, with finding and selecting them behind
 * page breaks.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st210',
  tab: 'Details',
  place: 54,
  title: 'Offenders',
  fields: ['offenders', PAGE_BREAK, 'findOffenders', PAGE_BREAK, 'selectedOffenders'],
  types: ['fraud', 'antiSocialBehaviour'],
})
