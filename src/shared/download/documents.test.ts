/*
 * Pins down what `withoutGaps` drops: null members and null records in a list go, while a list of
 * texts keeps its nulls.
 */
import { expect, test } from 'vitest'
import { withoutGaps } from './documents'

test.each([
  [{ 8: { name: 'Reports' }, 24: null }, { 8: { name: 'Reports' } }],
  [[{ id: 1, hint: null }, null], [{ id: 1 }]],
  [
    { options: ['Yes', 'No'], hints: [null, 'Please say why.'] },
    { options: ['Yes', 'No'], hints: [null, 'Please say why.'] },
  ],
])('of %j only %j is kept', (sent, kept) => expect(withoutGaps(sent)).toStrictEqual(kept))
