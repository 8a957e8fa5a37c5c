/*
 * Checks that different spellings of a text come out equal for a search.
 */
import { expect, test } from 'vitest'
import { plainName, plainText } from './plainText'

test.each([
  ['O’Brien', "o'brien"],
  ['Smith–Jones', 'smith-jones'],
  ['Jose\u0301 ', 'josé'],
  ['Harbour\u00a0 Gate\u200b', 'harbour gate'],
  ['\u202a+44 20\u202c', '+44 20'],
])('%j is found as %j', (written, wanted) => expect(plainText(written)).toBe(wanted))

// Unlike `plainText`, which keeps the accent of josé, this drops it.
test.each(['Wójcik', 'WOJCIK ', 'Wo\u0301jcik'])('%s is found as Wojcik', (name) => {
  expect(plainName(name)).toBe('wojcik')
})
