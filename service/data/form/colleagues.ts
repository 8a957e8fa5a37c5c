/*
 * Asks which staff were linked to criminal damage or an injury, and requires an answer.
 */
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st9',
  tab: 'Details',
  place: 64,
  title: 'Colleagues',
  fields: ['linkedStaff'],
  required: ['linkedStaff'],
  types: ['criminalDamage', 'injury'],
})
