/*
 * Writes 1234.5 by patterns with and without digits.
 */
import { expect, test } from 'vitest'
import { numberFormat } from './numberFormat'

// A share is multiplied by 100 first, hence 123450%.
test.each([
  [undefined, '1,234.5'],
  ['#,##0', '1,235'],
  ['0', '1235'],
  ['£#,##0.00', '£1,234.50'],
  ['0.#%', '123450%'],
  ['short', '1.2K'],
  ['no pattern', '1,234.5'],
])('the pattern %s writes 1234.5 as %s', (pattern, expected) => {
  expect(numberFormat(pattern)(1234.5)).toBe(expected)
})
