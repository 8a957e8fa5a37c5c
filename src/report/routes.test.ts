/*
 * Checks the report routes' access rules through the shared router, first for an account that may
 * add reports, then for one that may not but can still open them. The routes are registered once,
 * before the test runs.
 */
import { expect, test } from 'vitest'
import { configuration } from '@/core/configuration'
import { canOpen, router } from '@/shared/application/navigation/router'
import { signIn } from '../../tests/support/service'
import { routes } from './routes'

for (const route of routes) router.addRoute(route)

test('reports are for those who may write them, in the categories where they may', async () => {
  await signIn()
  const menu = configuration.get('appMenuConfig')!
  const categories = { ...menu.pseudo_modules[213], 2: { name: 'Safety', access_permission: 3 } }
  await configuration.replace({ appMenuConfig: { ...menu, pseudo_modules: { 213: categories } } })
  const paths = ['/createIncident', '/createIncident/1', '/createIncident/2', '/createIncident/2/21/201']
  expect(paths.map(canOpen)).toEqual([true, true, false, false])
  // No permission is known for the category abc, so the general right to add decides.
  expect(canOpen('/createIncident/abc')).toBe(true)

  await signIn('lena.marsh@example.org')
  expect([...paths, '/incident/5/edit'].map(canOpen)).toEqual([false, false, false, false, true])
  // What somebody wrote before stays theirs to read.
  expect(canOpen('/createIncident?correct=5')).toBe(true)
})
