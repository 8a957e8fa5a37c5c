/*
 * Asks for category, outcome and type, all of them required, with page breaks between them.
 */
import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

export default defineFieldset({
  id: 'st2',
  tab: 'Overview',
  place: 20,
  title: 'What happened',
  fields: ['category', PAGE_BREAK, 'outcome', PAGE_BREAK, 'type'],
  required: ['category', 'outcome', 'type'],
})
