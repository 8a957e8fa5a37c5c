/*
 * Checks known days against their week numbers and back, including the week around 1 January,
 * which goes by two names.
 */
import { expect, test } from 'vitest'
import { mondayOf } from '../calendar/days'
import { mondayOfWeek, weekOf } from './weeks'

test.each([
  ['2025-03-03', 10, 2025],
  ['2025-03-07', 10, 2025],
  ['2025-12-29', 53, 2025],
  ['2026-01-02', 1, 2026],
  ['2023-01-02', 1, 2023],
])('%s lies in week %i of %i', (day, week, year) => {
  expect(weekOf(day)).toEqual({ week, year })
  expect(mondayOfWeek({ week, year })).toBe(mondayOf(day))
})
