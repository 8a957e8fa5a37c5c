import { expect, test } from 'vitest'
import { linkAddress } from './linkAddress'

test.each([
  ['https://example.org/a', 'https://example.org/a'],
  ['www.example.org', 'https://www.example.org'],
  ['example.org:8080/a', 'https://example.org:8080/a'],
  ['https://http://example.org', 'http://example.org'],
  ['https://mailto:desk@example.org', 'mailto:desk@example.org'],
  ['https://localhost:80/a', 'https://localhost:80/a'],
  [' ', ''],
])('a link to "%s" leads to "%s"', (typed, address) => {
  expect(linkAddress(typed)).toBe(address)
})
