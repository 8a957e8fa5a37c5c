/*
 * Checks how the server's parts are cleaned and shaped before tables get them: a null goes where a
 * record belongs, but stays in a list of texts, whose places count.
 */
import { expect, test } from 'vitest'
import { documentsOf, withoutGaps } from './documents'

test.each([
  [{ 8: { name: 'Reports' }, 24: null }, { 8: { name: 'Reports' } }],
  [[{ id: 1, hint: null }, null], [{ id: 1 }]],
  [
    { options: ['Yes', 'No'], hints: [null, 'Please say why.'] },
    { options: ['Yes', 'No'], hints: [null, 'Please say why.'] },
  ],
])('of %j only %j is kept', (sent, kept) => expect(withoutGaps(sent)).toStrictEqual(kept))

test('lists are kept as lists, also those that the server sends as records or texts', () => {
  // Key 1 of outcomeId is missing, and the values still close up to [5, 6]. An empty text turns
  // into [] only under a name that withLists is given for that part, as with type and hideFields;
  // sos_details isn't one, so it stays ''.
  const parts = {
    Listcot: { category: { 3: { outcomeId: { 0: 5, 2: 6 }, hideFields: '' } }, type: '' },
    ListVenues: { data: { 7: { id: 7 } } },
    sos_settings: { sos_details_cot: { 1: { catid: 1, outcomeId: 5 } }, sos_details: '' },
  }
  expect(documentsOf(parts)).toEqual({
    reportCategories: { category: [{ outcomeId: [5, 6], hideFields: [] }], type: [] },
    listVenues: [{ id: 7 }],
    sosSettings: { sos_details_cot: [{ catid: 1, outcomeId: 5 }], sos_details: '' },
  })
})
