/*
 * Checks that ids taken within the same millisecond still differ, by counting on past the clock.
 */
import { expect, test } from 'vitest'
import { getUniqueId } from './ids'

test('ids are times, and differ however quickly they are taken', () => {
  const began = Date.now()
  const ids = Array.from({ length: 1000 }, getUniqueId)
  expect(new Set(ids).size).toBe(1000)
  expect(ids[0]).toBeGreaterThanOrEqual(began)
})
