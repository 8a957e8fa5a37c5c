/*
 * Asks about equipment, and only where something was lost.
 */
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st1004',
  tab: 'Details',
  place: 56,
  title: 'Equipment',
  fields: ['equipment'],
  types: ['lostProperty'],
})
