/*
 * Runs each case through both steps: `listChange` finds what was done to the own copy since
 * `before`, and `joinedList` applies that to the list as it is stored by now.
 */
import { expect, test } from 'vitest'
import { joinedList, listChange } from './listChanges'

const gate = { id: 1, name: 'Gate' }
const dock = { id: 2, name: 'Dock' }
const yard = { id: 3, name: 'Yard' }
const scar = { value: 'Arm', desc: 'Long' }

// Ids are compared as texts, so a stored '1' is the own 1, and the stored form is kept. Of two
// equal scars the second is known by its text and a 2; with one left, that second one counts as
// removed.
test.each<[string, before: unknown[], own: unknown[], stored: unknown[], joined: unknown[]]>([
  ['what a colleague added stays', [1], [1, 2], [1, 3], [1, 2, 3]],
  ['what a colleague removed stays away', [1, 2], [1, 2, 3], ['1'], ['1', 3]],
  ['only what was removed here goes', [1, 2], [2], [1, 2, 3], [2, 3]],
  [
    'each keeps the entry that it changed',
    [gate, dock],
    [{ ...gate, name: 'East' }, dock],
    [gate, { ...dock, name: 'Pier' }, yard],
    [{ ...gate, name: 'East' }, { ...dock, name: 'Pier' }, yard],
  ],
  [
    'entries without an id go by what they say',
    [scar],
    [],
    [
      { value: 'Arm', desc: 'Long' },
      { value: 'Leg', desc: '' },
    ],
    [{ value: 'Leg', desc: '' }],
  ],
  ['two that say the same are two', [], [scar, { ...scar }], [], [scar, scar]],
  ['one of two that say the same goes', [scar, scar], [scar], [scar, scar, gate], [scar, gate]],
  ['an empty text is no entry', [''], [4], ['', 5], [4, 5]],
])('%s', (_name, before, own, stored, joined) => {
  expect(joinedList(stored, own, listChange(own, before))).toEqual(joined)
})
