/*
 * Checks how labels break into lines, counting every character as one wide, so that widths read as
 * numbers of characters.
 */
import { expect, test } from 'vitest'
import { inLines } from './labels'

// "Anti-social" is 11 wide: for 9 it keeps eight characters and the ellipsis.
test.each<[string, number, number, string[], boolean]>([
  ['Theft', 8, 3, ['Theft'], true],
  ['Fire door check', 9, 3, ['Fire door', 'check'], true],
  ['Anti-social behaviour', 9, 2, ['Anti-soc…', 'behaviour'], false],
  ['Weavers Yard Centre, level two', 12, 2, ['Weavers Yard', 'Centre, lev…'], false],
])('"%s" in a width of %i and at most %i lines', (label, width, most, lines, isWhole) => {
  expect(inLines(label, width, most, (text) => text.length)).toEqual({ lines, isWhole })
})
