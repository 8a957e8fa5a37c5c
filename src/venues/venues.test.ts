/*
 * Checks venues against the test service: changing them, their keyholders, making them one's own,
 * permissions and the directory. Most expectations compare what a form or list shows with the row
 * in the store, read past the code under test. `formOf` opens a form as the app does, and each
 * test signs in before it loads anything. Several tests open two or more copies of the same record
 * on purpose, to see what happens when people work at the same time.
 */
import { expect, test, vi } from 'vitest'
import { filterPreselection } from '@/shared/device/lists/lists'
import { service, signIn } from '../../tests/support/service'
import { Directory } from '@/shared/directory/list/directory'
import { ownVenues } from '@/shared/directory/venues'
import { questions } from '@/ui/dialogs'
import { VenueCard } from './card'
import { venueDirectory } from './directory'
import { Keyholders } from './keyholders'
import { loadVenue } from './requests'
import { VenueForm } from './venueForm'

/**
 * Reads the row straight from the store, so a test sees what was really saved and not what the
 * form still holds.
 */
const stored = (name: string) =>
  service.store.one<Record<string, unknown> & { id: number }>('SELECT * FROM venues WHERE name = ?', [name])!
/**
 * A higher number makes devices download their lists again.
 */
const version = () =>
  service.store.one<{ incident_version: number }>('SELECT * FROM organisations WHERE id = 655')!
    .incident_version

/**
 * A failed load is noted in `record.failure`, so it is checked here, before a test goes on with
 * empty fields.
 */
async function formOf(name: string): Promise<VenueForm> {
  const form = new VenueForm(stored(name).id)
  await form.show()
  expect(form.record.failure).toBe('')
  return form
}

test('whoever changes a venue changes nothing else of it', async () => {
  await signIn()
  const before = stored('Copper Quay Park')
  const devices = version()
  const form = await formOf('Copper Quay Park')
  // The number stands between two invisible direction marks, as it may when pasted from elsewhere.
  // They must not reach the store.
  form.fields.telephone = '\u202a01632960001\u202c'
  const [, second] = service.store.all<{ id: number }>('SELECT id FROM sectors WHERE org_id = 655')
  form.fields.sector = [...form.fields.sector, second.id]
  expect(await form.save()).toBe(before.id)
  // Compares the whole row, so a column that changes by accident fails the test.
  expect(stored('Copper Quay Park')).toEqual({ ...before, telephone: '01632960001' })
  const { venue } = await loadVenue(before.id)
  expect(venue.sector_array).toEqual([before.sector_id, second.id])
  // Nobody has to download anything for a telephone number.
  expect(version()).toBe(devices)

  form.fields.name = 'Copper Quay'
  // An empty list leaves `sector` out of the request, and the server then has to remove them all.
  form.fields.sector = []
  await form.save()
  expect((await loadVenue(before.id)).venue).toMatchObject({ venue_name: 'Copper Quay', sector_array: [] })
  expect(version()).toBeGreaterThan(devices)
})

test('sectors that two people choose at the same time are all kept, and a place changes as a whole', async () => {
  await signIn()
  const [first, second, third] = service.store
    .all<{ id: number }>('SELECT id FROM sectors WHERE org_id = 655')
    .map(({ id }) => id)
  const name = 'Aireside Arcade'
  const { id, country_id, region_id } = stored(name)
  // Opens the form now and saves later, so that several forms can start from the same stored
  // state.
  const choose = async (sector: number[]) => {
    const form = await formOf(name)
    return { form, save: () => ((form.fields.sector = sector), form.save()) }
  }
  await (await choose([first])).save()
  // All three load [first]. One adds second, the other swaps first for third, and the last one
  // keeps what it loaded. Together that is second added, third added and first removed.
  const [one, other, third_] = [await choose([first, second]), await choose([third]), await choose([first])]
  await one.save()
  await other.save()
  // Whoever touches none leaves them as they are.
  third_.form.fields.name = 'Aireside'
  await third_.save()
  // The order doesn't matter, hence two checks: both are there, and with a length of 2 first is
  // gone.
  expect((await loadVenue(id)).venue.sector_array).toEqual(expect.arrayContaining([second, third]))
  expect((await loadVenue(id)).venue.sector_array).toHaveLength(2)
  expect(stored('Aireside')).toMatchObject({ country_id, region_id })
})

test('a venue moves with its postcode and country, and back', async () => {
  await signIn()
  const before = stored('Whetstone Outlet')
  const form = await formOf('Whetstone Outlet')
  const { postcode, gLat, region_vns } = form.fields
  form.changePostcode('EH1 1AA')
  // Back before the pause of 600 ms is over. The lookup on saving finds the known postcode and
  // returns the known position, so the row stays as it was.
  form.changePostcode(postcode)
  await form.save()
  expect(stored('Whetstone Outlet')).toEqual(before)
  form.changePostcode('EH1 1AA')
  form.choosePlace('country_vns', 2)
  // The venue's region doesn't belong to country 2, so it is cleared together with its zone.
  expect([form.fields.region_vns, form.fields.zone_vns]).toEqual(['', ''])
  await form.save()
  const after = stored('Whetstone Outlet')
  expect(after).toMatchObject({ country_id: 2, region_id: null, zone_id: null, postcode: 'EH1 1AA' })
  // EH1 is in Edinburgh, at a latitude of nearly 56.
  expect(after.latitude).toBeGreaterThan(55)

  form.changePostcode(postcode)
  // From the top down, because a new country may clear the region, and a new region the zone.
  form.choosePlace('country_vns', before.country_id as number)
  form.choosePlace('region_vns', region_vns)
  form.fields.zone_vns = before.zone_id as number
  const { fields } = form
  // A copy is needed, as `choosePlace` writes into `fields` itself. Going to country 2 and back
  // has to restore region and zone from what was put aside.
  const entered = { ...fields }
  form.choosePlace('country_vns', 2)
  form.choosePlace('country_vns', before.country_id as number)
  expect(fields).toEqual(entered)
  await form.save()
  // Close is enough here, since a position that comes from a search needn't equal the stored one.
  expect(Math.abs(Number(stored('Whetstone Outlet').latitude) - Number(gLat))).toBeLessThan(0.1)
})

test('a postcode that could not be looked up is looked up when the venue is saved', async () => {
  await signIn()
  const lists = await filterPreselection.get()
  const late = vi.spyOn(filterPreselection, 'get')
  // The lists take 200 ms, so that a form which didn't wait for them would find no region or zone.
  late.mockImplementation(() => new Promise((resolve) => setTimeout(() => resolve(lists), 200)))
  const form = await formOf('Cutlers Park')
  late.mockRestore()
  // The lists came after the venue.
  expect([form.fields.region_vns, form.fields.zone_vns]).toEqual([expect.any(Number), expect.any(Number)])
  const { latitude } = stored('Cutlers Park')
  // Refuses one lookup, the one that the timer starts; the lookup on saving gets through.
  service.refuseNext('places/search', 503)
  const fetches = vi.spyOn(globalThis, 'fetch')
  form.changePostcode('EH1 1AA')
  const { calls, results } = fetches.mock
  await expect.poll(() => calls.some(([url]) => String(url).includes('places/search'))).toBe(true)
  // Waits until the refused answer is there. Before that, an unchanged position would prove
  // nothing.
  await Promise.allSettled(results.map(({ value }) => value as Promise<Response>))
  fetches.mockRestore()
  expect(form.fields.gLat).toBe(latitude)
  await form.save()
  expect(stored('Cutlers Park').latitude).toBeGreaterThan(55)
})

// The cases lie on both sides of the limits: 10 and 11 characters pass, 9 and 12 don't. An empty
// number is fine, and a no-break space counts as an ordinary one.
test.each([
  ['', true],
  ['0163296000', true],
  ['01632960001', true],
  ['01632 960 001', true],
  ['0a32960001', false],
  ['\u202a01632\u00a0960001\u202c', true],
  ['1632960001', false],
  ['016329600', false],
  ['016329600012', false],
])('the telephone number "%s" can be saved: %s', async (telephone, isRight) => {
  await signIn()
  const form = await formOf('Cutlers Park')
  form.fields.telephone = telephone
  expect(form.check()).toBe(isRight)
})

test('keyholders change places for everybody, or go back where the server refuses', async () => {
  await signIn()
  const { id } = stored('Harbour Gate Centre')
  const keyholders = new Keyholders(id)
  await keyholders.list.refresh()
  const names = ({ list }: Keyholders) => list.value!.map(({ staff_name }) => staff_name)
  const [first, second, third] = names(keyholders)
  // Positions count from 0, so this moves the third keyholder to second place.
  await keyholders.moveUp(2)
  expect(names(keyholders)).toEqual([first, third, second])
  const again = new Keyholders(id)
  await again.list.refresh()
  expect(names(again)).toEqual([first, third, second])

  // Somebody else moves another one meanwhile, and both count.
  await Promise.all([again.moveUp(2), again.moveUp(1)])
  expect(names(again)).toEqual([second, first, third])
  // This list still shows [first, third, second], so third moves ahead of first. The server holds
  // [second, first, third] by now, and the same move there gives [second, third, first].
  await keyholders.moveUp(1)
  expect(names(keyholders)).toEqual([second, third, first])

  await signIn('lena.marsh@example.org')
  // The server refuses this user. The list ends up in the server's order, not in the [second,
  // first, third] that it showed before.
  await again.moveUp(1)
  expect(names(again)).toEqual([second, third, first])
})

test('somebody makes a venue their own on its card, and gives it up', async () => {
  await signIn()
  const { id } = stored('Tide House')
  const card = new VenueCard(id)
  await card.detail.refresh()
  const isOwn = async () => (await ownVenues.get()).some((venue) => venue.id === id)
  await card.change()
  expect([card.offer, await isOwn()]).toEqual(['unlink', true])
  await card.change()
  expect([card.offer, await isOwn()]).toEqual(['assign', false])

  const withKeys = new VenueCard(stored('Harbour Gate Centre').id)
  await withKeys.detail.refresh()
  // Not awaited yet: giving up this venue asks a question first, and `change` goes on after the
  // answer.
  const change = withKeys.change()
  await expect.poll(() => questions.length).toBe(1)
  questions[0].answer(false)
  await change
  expect(withKeys.offer).toBe('unlink')
})

test('a venue tells people what they may know', async () => {
  await signIn('tom.brandt@example.org')
  const { id } = stored('Quayside Car Park')
  await expect(loadVenue(id)).rejects.toMatchObject({ status: 403 })
  // The same user may see the venue now, but saving a change to it still ends without an id below.
  service.store.run(`UPDATE users SET permissions = json_set(permissions, '$."33"', 3) WHERE id = 4`)
  const { venue, ...others } = await loadVenue(id)
  expect(venue).toMatchObject({ venue_name: 'Quayside Car Park', assign_venue: 0, unassign_venue: 0 })
  expect(others).toMatchObject({ linked_incident: [], linked_offender: [], assigned_staff: [] })
  // Another venue answers 404 and not 403, as though it didn't exist.
  await expect(loadVenue(stored('Harbour Gate Centre').id)).rejects.toMatchObject({ status: 404 })
  const form = await formOf('Quayside Car Park')
  form.fields.name = 'Mine'
  expect(await form.save()).toBeUndefined()
})

test('venues are found by category, sector, letter and place', async () => {
  await signIn()
  const directory = new Directory(venueDirectory)
  await directory.open()
  const names = () => directory.list.value!.map(({ venue_name }) => venue_name)
  expect(names()).toHaveLength(60)
  await directory.findWords('leeds')
  expect(names()).toContain('Aireside Car Park')
  await directory.findWords('')
  directory.narrowToMarks(['Events', 'Offices'])
  directory.turnToLetter('P')
  expect(names()).toEqual(['Pellmoor House'])

  // "Tide House" doesn't begin with P, so turning to a category also lets go of the letter.
  await directory.turnToCategory(directory.categories.find(({ name }) => name === 'Support site')!.id)
  expect(names()).toEqual(['Pellmoor House', 'Tide House'])
  const offered = () => directory.filters.applied.places.offered.zone
  // The zones on offer arrive after the directory has opened, so the test waits for them before it
  // picks one.
  await expect.poll(() => offered().length).toBeGreaterThan(0)
  const zone = offered().find(({ zone_name }) => zone_name === 'Severn')!
  directory.filters.choosePlaces('zone', [zone])
  directory.filters.apply()
  await expect.poll(names).toEqual(['Tide House'])
})
