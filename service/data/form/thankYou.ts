/*
 * Closes the form with thanks, at the highest place among these fieldsets.
 */
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st6',
  tab: 'Finish',
  place: 90,
  title: 'Thank you',
  fields: ['thankYou'],
})
