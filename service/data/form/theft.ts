import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

/** Thefts are reported most, so their short questions stand together; what an answer asks for follows. */
export default defineFieldset({
  id: 'st101',
  tab: 'Details',
  place: 53,
  title: 'People, goods and files',
  fields: [
    ...[210, 18, 32, 54, PAGE_BREAK],
    ...[320, PAGE_BREAK, 209, PAGE_BREAK],
    ...[72, PAGE_BREAK],
    ...[310, PAGE_BREAK, 205, 201, PAGE_BREAK],
    ...[57, 100, 20],
  ],
  required: [18, 32],
  types: ['theft'],
})
