/*
 * Asks about civil recovery after thefts, frauds and disturbances, with the form itself behind a
 * page break.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st7',
  tab: 'Details',
  place: 57,
  title: 'Civil recovery',
  fields: ['civilRecovery', PAGE_BREAK, 'civilRecoveryForm'],
  required: ['civilRecovery'],
  types: ['theft', 'fraud', 'disturbance'],
})
