/*
 * Puts the events field into reports of suspicious items, injuries, slips and falls.
 */
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st10',
  tab: 'Overview',
  place: 40,
  title: 'Calendar',
  fields: ['events'],
  types: ['suspiciousItem', 'injury', 'slipOrFall'],
})
