/*
 * Checks that a day and its week number lead to the same Monday, above all around New Year.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { DAY, mondayOf, mondayOfWeek, weekOf } from './weeks'

test.each([
  ['2025-03-03', 10, 2025],
  ['2025-03-07', 10, 2025],
  ['2025-12-29', 53, 2025],
  ['2026-01-02', 1, 2026],
  ['2023-01-02', 1, 2023],
  // Summer time begins in this week.
  ['2026-04-03', 14, 2026],
])('%s lies in week %i of %i', (day, week, year) => {
  expect(weekOf(dayjs(day))).toEqual({ week, year })
  // Week 53 of 2025 and week 1 of 2026 both give 29/12/2025.
  expect(mondayOfWeek({ week, year }).format(DAY)).toBe(mondayOf(dayjs(day)).format(DAY))
})

test('a Sunday belongs to the week that it ends', () => {
  expect(mondayOf(dayjs('2025-03-09T23:00')).format(DAY)).toBe('03/03/2025')
})
