/*
 * Runs the vehicle list and record against the test service and takes most expected numbers from
 * that service's own store, so that they follow its data. Each test starts signed in; `open` then
 * fetches the preselection before it opens a list. The last test needs no stored vehicle and hands
 * `record.view` its details directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { filterPreselection } from '@/shared/device/lists/lists'
import { RegisterList } from '@/shared/records/register'
import { listVehicles } from './requests'
import { service, signIn } from '../../../../tests/support/service'
import record from './record'
import { vehicles } from './register'
import type { VehicleRow } from './vehicle'

/**
 * Counts within one organisation and `kind = 1`. The condition is put into the SQL as it stands,
 * so an OR in it would need brackets of its own.
 */
const count = (where: string) => service.store.count(`vehicles WHERE org_id = 655 AND kind = 1 AND ${where}`)
/**
 * Gives an empty array where the list has no value, and numbers otherwise, so that they compare
 * with ids from the store.
 */
const ids = (list: RegisterList<VehicleRow>) => (list.pages.value ?? []).map(({ id_vtk }) => Number(id_vtk))

async function open(part = {}) {
  await filterPreselection.get()
  const list = new RegisterList(vehicles, part)
  await list.open()
  return list
}

beforeEach(() => signIn())

test('a page is asked for what the first one was, and a search looks through all plates', async () => {
  // Gives user 1 enough vehicles for the three pages expected below; at 20 a page that takes 41 to
  // 60.
  service.store.run('UPDATE vehicles SET created_by = 1 WHERE id <= 45')
  const list = await open({ type: 'my_vehicle' })
  const seen = ids(list)
  while (list.pages.shown.next) {
    await list.pages.next()
    seen.push(...ids(list))
  }
  const { id } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM vehicles')!
  // Together these two show that paging neither loses a vehicle nor brings one twice.
  expect(seen).toHaveLength(count('created_by = 1'))
  expect(new Set(seen).size).toBe(seen.length)
  expect(seen).not.toContain(id)
  // Page 99 lies past the end, and the list settles on its last page.
  await list.pages.goTo(99)
  expect(list.pages.shown).toMatchObject({ page: 3, pages: 3 })

  await list.turnToTab('partial')
  expect(list.pages.shown.total).toBe(count('created_by = 1 AND plate_type = 2'))
  // The search leaves the tab of partial plates for "all" but keeps to the user's own vehicles,
  // hence `created_by` in the count.
  await list.searchWords('corvane')
  expect([list.tab, list.pages.shown.total]).toEqual(['all', count("created_by = 1 AND (make = 'Corvane')")])
})

test('a search without a result is empty, and a failed one shows nothing of the one before', async () => {
  const list = await open()
  await list.searchWords('zeppelin')
  expect([list.pages.state, list.pages.empty]).toEqual(['there', true])
  // Brings back a full first page, so that the failure below has rows to clear away.
  await list.searchWords('')
  expect(ids(list)).toHaveLength(20)
  service.refuseNext('ListVehicles', 500, { error: 'Closed for a moment.' })
  await list.searchWords('morrow')
  expect([list.pages.failure, ids(list)]).toEqual(['Closed for a moment.', []])
  // Only the next request was refused, so refreshing repeats the search for "morrow" and now gets
  // its answer.
  await list.pages.refresh()
  expect(list.pages.shown.total).toBe(count("make = 'Morrow'"))
})

test('a filter of any length reaches the service', async () => {
  // Ids 1 to 3000 take in the venues of all the counted vehicles, so the total must equal the
  // number that have a venue.
  const venue = Array.from({ length: 3000 }, (_, id) => id + 1)
  const asked = { tab: 'all', part: {}, search: { venue }, searching: false }
  const page = await listVehicles(asked, { page: 2 }, new AbortController().signal)
  expect([page.page, page.total]).toEqual([2, count('venue_id IS NOT NULL AND kind = 1')])
})

test.each([
  ['staff', 'created_by'],
  ['venue', 'venue_id'],
])('the vehicles of one %s', async (of, column) => {
  const { id } = service.store.one<{ id: number }>(`SELECT ${column} AS id FROM vehicles LIMIT 1`)!
  const list = await open({ [of]: id })
  expect(list.pages.shown.total).toBe(count(`${column} = ${id}`))
  // Read before a tab is turned: the counts that came with the first page must agree with what
  // each tab then finds.
  const promised = vehicles.tabs!(list.pages.shown.counts).map((tab) => tab.count)
  for (const [place, name] of ['all', 'full', 'partial'].entries()) {
    await list.turnToTab(name)
    expect(list.pages.shown.total).toBe(promised[place])
  }
})

test('the service shows nobody more than is theirs', async () => {
  // Turns a refusal into its status. A record that did load would come back itself and fail the
  // comparison.
  const refused = (id: number) => record.load(id).catch(({ status }) => status)
  const foreign = service.store.insert('vehicles', { org_id: 731, created_by: 1 })
  expect(await refused(foreign)).toBe(404)
  await signIn('tom.brandt@example.org')
  expect(await refused(1)).toBe(403)
  expect((await open()).pages.state).toBe('failed')
})

test('a record shows where the vehicle belongs and all that its form asks', async () => {
  service.store.update('vehicles', 1, {
    venue_id: 1,
    record: { year_of_manufacture_vtk: '2019', mot_vtk: 'Valid' },
  })
  const detail = await record.load(1)
  // A function, because polling calls it again and again: the venue's name may come later than the
  // record, and each call builds the view anew.
  const known = () => Object.fromEntries(record.view(detail).facts.map(({ label, value }) => [label, value]))
  await expect.poll(known).toMatchObject({
    Venue: expect.stringContaining('Harbour Gate'),
    'Year of manufacture': '2019',
    MOT: 'Valid',
  })
})

test('a record says what is not known, and leads on', () => {
  // Holds one case of each kind: an empty plate makes the title "Unknown", "Not Entered" and a "0"
  // for tax give no value, and an escaped "&" is read back. The empty list of locations gets no
  // section.
  const view = record.view({
    vehicle_detail: [
      {
        id_vtk: 1,
        licence_plate_vtk: '',
        make_vtk: '<b>Not Entered</b>',
        taxed_vtk: '0',
        model_vtk: 'B&amp;W',
      },
    ],
    linked_offender: [
      { id: 3, firstname_usr: null, lastname_usr: null },
      { id: 4, firstname_usr: null, lastname_usr: 'Frayne' },
    ],
    linked_locations: [],
    link: { previous: 0, next: 17 },
  })
  const fact = (label: string) => view.facts.find((known) => known.label === label)?.value
  expect([view.title, fact('Make'), fact('Taxed'), fact('Model')]).toEqual([
    'Unknown',
    undefined,
    undefined,
    'B&W',
  ])
  expect(view.sections?.map(({ name, links }) => [name, links?.map(({ title }) => title)])).toEqual([
    ['offenders', ['Unknown', 'Frayne']],
  ])
})
