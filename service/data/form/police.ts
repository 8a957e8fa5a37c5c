/*
 * Asks about the police, then the officer, then the action; only the first is required.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st8',
  tab: 'Details',
  place: 60,
  title: 'Police',
  fields: ['police', PAGE_BREAK, 'policeOfficer', PAGE_BREAK, 'policeAction'],
  required: ['police'],
  types: ['criminalDamage', 'suspiciousItem'],
})
