/*
 * Asks for a signature, without naming types it is limited to.
 */
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st5',
  tab: 'Finish',
  place: 80,
  title: 'Signature',
  fields: ['signature'],
})
