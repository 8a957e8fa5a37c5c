import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st4',
  tab: 'Finish',
  place: 70,
  title: 'Files and comment',
  fields: [100, 20],
})
