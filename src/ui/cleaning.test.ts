/*
 * Pins how typed text is cut down to what a field accepts.
 */
import { expect, test } from 'vitest'
import { amount, decimal, digits, lettersAndDigits } from './cleaning'

// Two digits follow the comma in '9,99', so it becomes the point; three follow in '1,200', so it
// goes.
test.each([
  [digits, '12a3', '123'],
  [lettersAndDigits, 'Gate 3-b, é!', 'Gate 3-b '],
  [decimal, '12.345', '12.34'],
  [decimal, '1.2.3', '1.2'],
  [decimal, '-5', '5'],
  [decimal, '.5', '.5'],
  [decimal, '7.', '7.'],
  [decimal, '9,99', '9.99'],
  [decimal, '1,200', '1200'],
  [decimal, '£1,200.50', '1200.50'],
  [decimal, '12,', '12'],
  [amount, '1,200.505', '1,200.50'],
])('%o makes of %s: %s', (clean, typed, text) => expect(clean(typed)).toBe(text))
