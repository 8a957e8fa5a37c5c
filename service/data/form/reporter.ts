/*
 * Asks who reported the incident, without naming types it is limited to.
 */
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st1',
  tab: 'Overview',
  place: 10,
  title: 'Reported by',
  fields: ['reporter'],
})
