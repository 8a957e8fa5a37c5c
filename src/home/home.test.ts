/*
 * Tests the home page against a test service: links from outside, due dates, counts on tiles, and
 * the registers with their quick panel. Most tests sign in first, because what is shown depends on
 * the person's rights, and then compare results or the router's current address.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { pages } from '@/core/pages'
import { menuAdditions } from '@/shared/application/navigation/additions'
import { router } from '@/shared/application/navigation/router'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { counts, loadCounts } from './counts'
import { dueOf } from './due'
import { Home } from './home'
import { QuickPanel } from './quickPanel'
import { registersOf } from './registers'
import { figuresOf } from './tiles'

// Replaced by a stub that does nothing, so no page is really opened.
vi.spyOn(pages, 'open').mockReturnValue()
// Matches each address with an empty component, so navigation succeeds without the real screens
// and path() tells where it led.
router.addRoute({ path: '/:anything(.*)*', component: { render: () => null } })
const path = () => router.currentRoute.value.fullPath

describe('a link from outside', () => {
  const record = { modid: '213', id: '55' }
  beforeEach(async () => {
    await signIn()
    // Starting at the link's own address lets the second test show that a refusal moves nobody.
    await router.push('/dashboard/213/55')
  })

  test('leads on to its record', async () => {
    await new Home().open(record)
    expect(path()).toBe('/incident/55/detail')
  })

  test('stays at the home page when the session can not be confirmed', async () => {
    service.refuseNext('validateToken', 500, { error: 'Closed for a moment.' })
    await expect(new Home().open(record)).rejects.toThrow('Closed for a moment.')
    expect(path()).toBe('/dashboard/213/55')
  })
})

// Now is 23:10, yet 3 January is 'Tomorrow', because both moments are cut to the start of their
// day. Six days ahead still gives the weekday, seven gives the date, and an empty date gives an
// empty label.
test.each([
  ['01-01-2027', 'Overdue'],
  ['02-01-2027', 'Today'],
  ['03-01-2027', 'Tomorrow'],
  ['08-01-2027', 'Friday'],
  ['09-01-2027', '9 Jan'],
  ['', ''],
])('on 2 January something for %s is due: %s', (date, label) => {
  expect(dueOf(date, '2027-01-02 23:10:00').label).toBe(label)
})

test('tiles tell whose reports they count, and keep a count while the service is away', async () => {
  await signIn('ravi.imlay@example.org')
  const own = 'SELECT count(*) AS rows FROM incidents WHERE reporter_id = 2 AND status'
  // The expected count leaves out reports with status 4.
  const { rows } = service.store.one<{ rows: number }>(`${own} <> 4`)!
  await loadCounts(['incidentReport'])
  // Only incidentReport was asked for, and a count that never came is absent, not 0.
  expect(counts.offenders).toBeUndefined()
  expect(figuresOf('incidentReport')).toMatchObject({ count: rows, to: '/incidentView?type=myincident' })

  // Now none of the person's reports is left to count, so the tile shows 0 and no longer has an
  // address to lead to.
  service.store.run('UPDATE incidents SET status = 4 WHERE reporter_id = 2')
  await loadCounts(['incidentReport', 'offender'])
  expect(figuresOf('incidentReport')).toEqual({
    count: 0,
    note: expect.stringMatching(/^by you, and \d+ in draft$/),
  })
  menuAdditions.counts = { offender: 3 }
  expect(figuresOf('offender')).toEqual({ count: 128, note: '3 new' })

  cutOff()
  // loadCounts doesn't reject when a request fails, and it writes a count only after an answer, so
  // the 128 from before stays.
  await loadCounts(['offender'])
  expect(counts.offenders).toBe(128)
  await reconnect()
})

// Each boolean is one register in the order of the table, true where a new record may be added. An
// empty list means that the person finds no register at all.
test.each([
  ['dana.whitlow@example.org', [true, true, true, true]],
  ['lena.marsh@example.org', [false, false, false, false]],
  ['tom.brandt@example.org', []],
])('%s finds the registers that they may look into, and may add to: %j', async (email, adds) => {
  await signIn(email)
  expect(registersOf('security').map(({ add }) => !!add)).toEqual(adds)
})

describe('the panel of registers', () => {
  let panel: QuickPanel
  // Toggles by role, so a second call with the same role closes the register again.
  const open = (role: string) => panel.toggle(panel.registers.find((register) => register.role === role)!)
  beforeEach(async () => {
    await signIn()
    await router.push('/dashboard?section=security')
    // Built after signing in, since registersOf checks the rights at the moment it is called.
    panel = new QuickPanel(registersOf('security'))
  })

  test('has one register open at most', () => {
    open('incidentReport')
    open('offender')
    expect(panel.register?.role).toBe('offender')
    open('offender')
    expect(panel.register).toBeUndefined()
  })

  test.each([
    ['incidentReport', 'theft', /Theft/, '/incident/:id/detail'],
    ['offender', 'callum', /Callum/, '/offenderView?id=:id'],
    ['vehicle', 'corvane', /^\w/, '/vehicle?id=:id'],
    ['victimWitness', 'a', /a/i, '/securityVictimwitness?id=:id'],
  ])('finds and opens a record of %s', async (role, name, title, address) => {
    open(role)
    await panel.search(name)
    const [found] = panel.results!.value!.rows
    expect(found.title).toMatch(title)
    await panel.showDetail(found)
    // The expected address takes its id from the record that was found, so the test depends on no
    // particular one.
    expect(path()).toBe(address.replace(':id', String(found.id)))
  })

  test('says in the words of the service that there is nothing, and forgets it with the register', async () => {
    // No register is open yet, so nothing is looked for.
    await panel.search('callum')
    expect(panel.results).toBeUndefined()
    open('vehicle')
    await panel.search('zeppelin')
    expect(panel.results?.value).toEqual({ rows: [], notFound: 'No vehicle fits this.' })
    // Not awaited yet: the register changes while this search is under way. Toggling lets go of
    // the results, so the late answer must not bring them back.
    const late = panel.search('corvane')
    open('offender')
    await late
    expect(panel.results).toBeUndefined()
  })

  test("opens somebody's own records", async () => {
    open('incidentReport')
    await panel.showList('mydraft')
    expect(path()).toBe('/incidentView?type=mydraft')
  })
})
