/*
 * Checks how the codes of a category decide whether its list opens, and how its rating names the
 * column of states. Each test puts its own configuration in place after a fresh sign-in, then asks
 * the functions directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { configuration } from '@/core/configuration'
import { signIn } from '../../tests/support/service'
import { headingOf, mayList } from './category'

beforeEach(() => signIn())

const entry = (access_permission: number, more: object = {}) => ({
  name: 'Thefts',
  access_permission,
  restrict_to_users: 0,
  read_only: 0,
  ...more,
})

// Codes 4 and 6 close a category, and with it the list of all. In the last row 4 is restricted and
// read-only, so the list of all stays open.
test.each<[category: object, all: boolean, one: boolean]>([
  [entry(1), true, true],
  [entry(3), true, true],
  [entry(6), false, false],
  [entry(4), false, false],
  [entry(6, { restrict_to_users: 1 }), false, false],
  [entry(4, { restrict_to_users: 1, read_only: 1 }), true, false],
])('with a category like %j the list of all opens: %s, its own: %s', async (category, all, one) => {
  await configuration.replace({
    appMenuConfig: { ...configuration.get('appMenuConfig'), pseudo_modules: { 213: { 5: category } } },
    reportCategories: { category: [{ ...category, pk_incident_category: 5 }] },
  })
  // Category 6 isn't configured, so no closed entry can explain its false: that comes from the
  // rights alone.
  expect([mayList(), mayList('5'), mayList('6')]).toEqual([all, one, false])
})

test.each([
  [{ priority: '1', severity: 0 }, 'Status & Priority'],
  [{ priority: 0, severity: '1' }, 'Status & Severity'],
  [{ priority: 0, severity: 0 }, 'Status'],
])('a category with %j heads its states with %s', async (rated, status) => {
  // Ratings come as text or number, '1' or 0, and both must be understood.
  await configuration.replace({ appMenuConfig: { pseudo_modules: { 213: { 5: entry(1, rated) } } } })
  expect(headingOf('5')).toMatchObject({ title: 'Thefts', status })
  expect(headingOf().status).toBe('Status & Priority')
})
