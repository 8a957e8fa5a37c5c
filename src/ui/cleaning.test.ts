import { expect, test } from 'vitest'
import { decimal, digits, lettersAndDigits } from './cleaning'

test.each([
  [digits, '12a3', '123'],
  [lettersAndDigits, 'Gate 3-b, é!', 'Gate 3-b '],
  [decimal, '12.345', '12.34'],
  [decimal, '1.2.3', '1.2'],
  [decimal, '-5', '5'],
  [decimal, '.5', '.5'],
  [decimal, '7.', '7.'],
])('%o makes of %s: %s', (clean, typed, text) => expect(clean(typed)).toBe(text))
