/*
 * Asks for the location first, then for title, start and finish together.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st3',
  tab: 'Overview',
  place: 30,
  title: 'Where and when',
  fields: ['location', PAGE_BREAK, 'title', 'start', 'finish'],
})
