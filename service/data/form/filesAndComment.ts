/*
 * Asks for attachments and a comment; the types are derived from `typeIds`, so one added there is
 * included by itself.
 */
import { typeIds, type Type } from '../fixed/classification'
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st4',
  tab: 'Finish',
  place: 70,
  title: 'Files and comment',
  fields: ['attachments', 'comment'],
  // Thefts have these beside their goods.
  types: (Object.keys(typeIds) as Type[]).filter((type) => type !== 'theft'),
})
