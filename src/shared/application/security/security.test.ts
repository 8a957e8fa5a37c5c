/*
 * Checks the rules for passwords and PINs through tables of examples, without a server or a
 * session. The passwords sit on either side of a limit: three mandatory rules and three of the
 * other four make six.
 */
import { expect, test } from 'vitest'
import { isAcceptable, passwordRules } from './passwordRules'
import { isWeakPin } from './pinRule'

test.each([
  ['Abcdefgh12', true, 'no special character, but the other three kinds'],
  ['Abcdefg12', false, 'too short'],
  ['abcdefghij', false, 'one kind only'],
  ['abcdefgh12', false, 'two kinds'],
  ['abcdefg 12', true, 'a blank is special'],
  ['abcdéfgh12', false, 'é is neither a small letter more nor special'],
  ['Aa1' + '-x'.repeat(62) + 'y', true, '128 characters'],
  ['Aa1' + '-x'.repeat(63), false, '129 characters'],
  ['Bananaaa12', false, 'three in a row'],
  ['BananAaA12', false, 'three in a row in mixed case'],
  ['Aabracada1', true, 'the same letter apart'],
  [String.raw`Abcdef\\\12`, true, 'backslashes count for nothing'],
  ['Abcdefg---', false, 'three special characters in a row'],
])('the password %j is acceptable: %s (%s)', (password, acceptable) => {
  expect(isAcceptable(password)).toBe(acceptable)
})

test('an empty field meets what a longer one could break', () => {
  // Nothing is too long or repeated in an empty text, while the other five rules each ask for a
  // character.
  expect(passwordRules.filter((rule) => rule.met('')).map((rule) => rule.label)).toEqual([3638, 3641])
})

// Runs don't wrap around: from 5 upwards the comparison is with "5678910", so "567890" passes.
test.each([
  ['', true],
  ['123456', true],
  ['012345', true],
  ['987654', true],
  ['112345', true],
  ['135791', true],
  ['567890', false],
  ['210987', false],
  ['246810', false],
  ['135790', false],
])('the PIN %j is weak: %s', (pin, weak) => {
  expect(isWeakPin(pin)).toBe(weak)
})
