/*
 * Drives the real router through the functions that lead people about, and checks the address
 * where each one ends. One empty screen answers for all paths, so nothing is rendered and a result
 * depends only on how the address was built, on rights and on the configuration. Router, keys,
 * configuration and APP_CONFIG are shared by all tests here. Only the keys and the current place
 * are reset before each, so a test that needs certain rights or menus sets them itself.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { hasSeveralDashboards, resolveHome } from './home'
import { globalNavigations } from './openers'
import { openRecord } from './openRecord'
import { onRefresh, refreshApp } from './refresh'
import { amend, opened, router } from './router'
import { addTitle } from './screens'

const screen = { render: () => null }
// The route has no `needs`, so `canOpen` agrees to any path; which home wins is then left to the
// menu entries alone.
router.addRoute({ path: '/:anything(.*)*', component: screen })
const path = () => router.currentRoute.value.fullPath

beforeEach(async () => {
  keys.clear()
  // This counts as a newly opened screen, which also drops a reload that an earlier test left with
  // `onRefresh`.
  await router.push('/start')
})

describe('a record', () => {
  // A number with a letter is looked up whole before its module: "145c" gives the card in the
  // list, "145" the profile. Modules without a `record` path get `?id=` on their list. 999 has no
  // role, so nobody moves from /start.
  test.each([
    ['213', '/incident/7/detail'],
    ['204', '/taskAndCheckList/view/7'],
    ['203', '/inboxView?type=inbox&id=7'],
    ['36', '/inboxView?type=notification&id=7'],
    ['258', '/offenderView?id=7'],
    ['265', '/vehicle?id=7'],
    ['257w', '/securityVictimwitness?type=witness&id=7'],
    ['145', '/profile/7'],
    ['145c', '/staff-directory?id=7'],
    ['33', '/employmentMain/venueDetail?id=7'],
    ['33c', '/employmentMain/venueDirectory?id=7'],
    ['8', '/faqs?id=7'],
    ['999', '/start'],
  ])('of module %s opens at %s', async (modid, address) => {
    await openRecord(modid, '7')
    expect(path()).toBe(address)
  })

  test('never leaves the place that its id is written into', async () => {
    await openRecord(213, '../../x?y')
    expect(path()).toBe('/incident/..%2F..%2Fx%3Fy/detail')
    // Unescaped, the ampersand would add `pane=add`, which asks for the form instead of the
    // record.
    await openRecord(265, '7&pane=add')
    expect(router.currentRoute.value.query).toEqual({ id: '7&pane=add' })
  })
})

test('an address opened again shows a new screen, and "refresh" only where the screen cannot do it itself', async () => {
  const before = opened.value
  await router.push('/offenderView')
  // The router reports this as a duplicated navigation, which still counts as a new screen.
  await router.push('/offenderView')
  expect(opened.value).toBe(before + 2)
  await amend({ id: 8 })
  expect([path(), opened.value]).toEqual(['/offenderView?id=8', before + 2])
  // Somebody is on their way to a screen that is slow to load.
  const load = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 50, screen)))
  router.addRoute({ path: '/slow', component: load as () => Promise<typeof screen> })
  const leaving = router.push('/slow')
  // Once the loader has been called, the guard has noted the departure. `amend` must then do
  // nothing, as its `replace` would cancel the way to /slow.
  await expect.poll(() => load.mock.calls).toHaveLength(1)
  await amend({ id: 9 })
  await leaving
  expect([path(), opened.value]).toEqual(['/slow', before + 3])

  let loads = 0
  onRefresh(() => void loads++)
  await refreshApp()
  expect([loads, opened.value]).toEqual([1, before + 3])
  await router.push('/vehicle')
  // Opening /vehicle dropped the reload, so the screen itself is reopened: one step for the push,
  // one for this.
  await refreshApp()
  expect([loads, opened.value]).toEqual([1, before + 5])
})

// Each pair is the access code and whether the page is chosen as home. The order of `pages` in
// home.ts decides, not that of the entries.
test.each<[string, Record<number, [access: number, home: boolean]>, string]>([
  ['the first of several', { 99999: [1, true], 99998: [1, true] }, '/dashboard/1'],
  ['one that may be managed', { 99999: [1, false], 99998: [2, true] }, '/dashboard/2'],
  ['never one without access', { 99998: [4, true], 99995: [1, true] }, '/dashboard/3'],
  ['the calendar, which stands on the activity wall', { 99997: [1, true], 99995: [1, true] }, '/dashboard/2'],
  ['the dashboards', { 99994: [3, true] }, '/multidashboard/6/default-widget-dashboard'],
  ['where everybody is', { 99993: [1, true] }, '/locationTracking'],
  ['the plain one where none is chosen', { 99998: [1, false] }, '/dashboard'],
])('the home page is %s', async (_case, pages, home) => {
  const dash_menue = Object.fromEntries(
    Object.entries(pages).map(([id, [access_permission, isHome]]) => [
      id,
      { name: id, access_permission, default: isHome },
    ]),
  )
  await configuration.replace({ appMenuConfig: { dash_menue } })
  expect(resolveHome()).toBe(home)
})

test('where nothing can be stored, people have the one dashboard that the server lists', () => {
  const { storageServiceURL } = APP_CONFIG
  expect(hasSeveralDashboards()).toBe(true)
  APP_CONFIG.storageServiceURL = undefined
  expect(hasSeveralDashboards()).toBe(false)
  Object.assign(APP_CONFIG, { storageServiceURL })
})

test('openers keep to rights, types and presets', async () => {
  const { offenderListView, viewVictimWitness, addIncidentMainCtrl } = globalNavigations
  const allow = (code: number) =>
    configuration.replace({ userInfo: { app_access_restrictions_user: { 258: code, 257: code } } })

  await allow(6)
  await offenderListView('my_offenders')
  expect(path()).toBe('/start')

  await allow(1)
  await offenderListView('my_offenders')
  expect(path()).toBe('/offenderView?type=my_offenders')
  await viewVictimWitness('moveToWitnessList')
  expect(path()).toBe('/securityVictimwitness?type=moveToWitnessList')
  // With a list remembered, the type asked for is dropped and the address stays bare.
  keys.set('listType', 'moveToWitnessList')
  await viewVictimWitness('moveToVictimList')
  expect(path()).toBe('/securityVictimwitness')

  // An outcome counts only together with its type, so a lone 3 is left out. An empty category adds
  // no segment, yet the linked incident still reaches the query.
  for (const [given, address] of [
    [[], '/createIncident'],
    [['incident'], '/createIncident'],
    [[5, undefined, 3, 9], '/createIncident/5/3/9'],
    [[5, undefined, 3], '/createIncident/5'],
    [['absence'], '/absenceMain'],
    [['', 55], '/createIncident?linked_incident_id=55'],
  ] as const) {
    await addIncidentMainCtrl(...given)
    expect(router.currentRoute.value.fullPath).toBe(address)
  }
})

// "Add vehicle" gives way only where the module goes by another word, as in "Cars"; "New message"
// stays although "In-mail" shares no word with it.
test.each([
  ['Add vehicle', 'Vehicles', 'Add vehicle'],
  ['Add victim or witness', 'Victims & witnesses', 'Add victim or witness'],
  ['Add vehicle', 'Cars', 'Add to Cars'],
  ['New message', 'In-mail', 'New message'],
])('“%s” is what people read who know the module as “%s”: “%s”', (title, module, read) => {
  expect(addTitle(title, module)).toBe(read)
})
