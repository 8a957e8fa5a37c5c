/*
 * Asks about keyholders after thefts, criminal damage and fire alarms.
 */
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st18',
  tab: 'Details',
  place: 62,
  title: 'Keyholders',
  fields: ['keyholders'],
  types: ['theft', 'criminalDamage', 'fireAlarm'],
})
