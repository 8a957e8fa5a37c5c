/*
 * Checks how a Directory of staff, keyholders or patients narrows, keeps and renews its list,
 * against a test service whose rows can be changed and whose next answer can be set. Each test
 * signs in before opened() makes its directory, since the rights of that person decide what comes
 * back. Letters work on rows already there and are checked at once, while whatever may need the
 * service is awaited or polled.
 */
import { expect, test } from 'vitest'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import type { VenuePlace } from '@/shared/search/location/locations'
import { filterOpen } from '@/shared/search/searchView'
import { Directory } from '@/shared/directory/list/directory'
import { loadStaffDetail } from '@/shared/directory/staffDetail'
import {
  keyholderDirectory,
  loadPatient,
  nameOf,
  patientDirectory,
  staffDirectory,
  type PersonRow,
} from './people'

const DANA = 'Dana Whitlow'
const MARA = 'Mara Osei'
const BETH = 'Beth Anscombe'
/**
 * Undefined while the list has no value, as after a failure; an empty array means that nobody
 * matches.
 */
const names = ({ list }: Directory<PersonRow>) => list.value?.map(nameOf)

/**
 * The rows are there when this returns, but the categories may come later, so tests poll for
 * those.
 */
async function opened(kind = staffDirectory) {
  const directory = new Directory(kind)
  await directory.open()
  return directory
}

test('a letter, words, a category and who is online narrow the staff', async () => {
  await signIn()
  const staff = await opened()
  const all = names(staff)!
  expect(all).toEqual(all.toSorted((one, other) => one.localeCompare(other)))
  await expect.poll(() => staff.categories.length).toBeGreaterThan(1)

  staff.turnToLetter('M')
  // Takes the first letter of each name, "M" of "Mara Osei"; the set shrinks to one letter if
  // nobody else slipped in.
  expect(new Set(names(staff)!.map(([letter]) => letter))).toEqual(new Set('M'))
  await staff.searchWords('officer osei')
  expect(names(staff)).toEqual([MARA])
  expect([staff.has('M'), staff.has('X')]).toEqual([true, false])

  // A new answer is shown with all its letters, and what was typed still counts.
  await staff.turnToCategory(staff.categories.find(({ name }) => name === 'Management')!.id)
  // The category has dropped the letter, but "officer osei" still counts and matches nobody in
  // Management.
  expect([staff.letter, names(staff)]).toEqual(['', []])
  await staff.searchWords('')
  expect(names(staff)).toContain(DANA)
  // 1 is Online and 2 Offline, as in the names below. Dana has to be in the first and missing from
  // the second.
  await staff.turnToPart(1)
  expect(names(staff)).toEqual([DANA])
  expect(staff.parts.map(({ name }) => name)).toEqual(['All', 'Online', 'Offline'])
  await staff.turnToPart(2)
  expect(names(staff)).not.toContain(DANA)
})

test('whoever comes back finds their place in the list, and new numbers there', async () => {
  await signIn()
  const staff = await opened()
  staff.turnToLetter('B')
  const { list } = staff
  service.store.run("UPDATE users SET work_mobile = '07700 900111' WHERE last_name = 'Anscombe'")
  await staff.open()
  // Compares identity: coming back must renew the very list that is held, not replace it.
  expect(staff.list).toBe(list)
  expect(list.value!.find((row) => nameOf(row) === BETH)?.mobile_usr).toBe('07700 900111')

  cutOff()
  await staff.open()
  // Without a network, opening again neither empties the list nor marks it as failed.
  expect([list.state, names(staff)]).toEqual(['there', expect.arrayContaining([BETH])])
  await reconnect()
})

test('a filter by place and access level holds for every category', async () => {
  await signIn()
  const staff = await opened()
  const { filters } = staff
  const venue = filters.record.value!.venues as { data: VenuePlace[] }
  filters.choosePlaces(
    'venue',
    venue.data.filter(({ venue_name }) => venue_name === 'Harbour Gate Centre'),
  )
  filters.apply()
  // Six people at this venue over all categories; category 3 then leaves two without another
  // apply(), so the filter outlives the change.
  await expect.poll(() => names(staff)).toHaveLength(6)
  await staff.turnToCategory(3)
  expect(names(staff)).toEqual(['Callie Drummond', MARA])

  // The level is added to the venue chosen before. Nobody meets both, so the list runs empty
  // instead of failing.
  const levels = filters.sections[0].fields!.find(({ name }) => name === 'access_level')!
  filters.choose(levels, [{ id: 7, label: 'Contract Guard' }])
  filters.apply()
  await expect.poll(() => names(staff)).toEqual([])
  // No apply() follows here: clearing takes effect by itself.
  filters.clear()
  await expect.poll(() => names(staff)?.length).toBeGreaterThan(2)
})

test('after a failed search people go on with what they had', async () => {
  await signIn()
  const staff = await opened()
  service.refuseNext('Category/2', 500)
  await staff.turnToCategory(2)
  expect([staff.list.state, staff.list.value]).toEqual(['failed', undefined])
  // One letter is enough to leave the failed category. The names are read without waiting, so they
  // come from rows that the directory still had.
  staff.turnToLetter('D')
  expect(names(staff)).toContain(DANA)
  expect(staff.category).toBe(0)
})

test('categories that could not be had come with the next list', async () => {
  await signIn()
  service.refuseNext('listStaffCategories', 500)
  const staff = await opened()
  // Opening succeeds although the categories were refused; they just stay empty until the next
  // list is fetched.
  expect(staff.categories).toEqual([])
  await staff.turnToPart(1)
  await expect.poll(() => staff.categories.length).toBeGreaterThan(1)
})

test('whoever presses Enter without a network finds whom typing found', async () => {
  await signIn()
  const staff = await opened()
  cutOff()
  // Enter asks the service, unlike typing; cut off from it, the search has to make do with the
  // rows at hand.
  await staff.findWords('osei')
  expect(names(staff)).toEqual([MARA])
  await reconnect()
})

test('where the service says so, people choose places before they look at everybody', async () => {
  await signIn()
  const answer = {
    data: [{ id_usr: 1, firstname_usr: 'Dana', lastname_usr: 'Whitlow' }],
    show_location_filter: 0,
  }
  // With status 200 this sets an answer instead of a refusal. Its show_location_filter of 0 is
  // what opens the filter.
  service.refuseNext('ListStaffMembers/all', 200, answer)
  const staff = await opened()
  expect([names(staff), filterOpen.value]).toEqual([[DANA], true])
  // filterOpen is shared by the whole module, so it is closed by hand to see whether renew() opens
  // it again.
  filterOpen.value = false
  await staff.renew()
  expect(filterOpen.value).toBe(false)
})

test('words that the service looked for are asked anew once they change', async () => {
  await signIn()
  const staff = await opened()
  await staff.findWords('mara')
  expect(names(staff)).toEqual([MARA])
  // The rows at hand are only those found for "mara", so Dana can't be among them and the list has
  // to be fetched anew.
  await staff.searchWords('dana')
  expect(names(staff)).toEqual([DANA])

  // Others were changed meanwhile.
  staff.turnToLetter('D')
  // The new name begins with D as well, so the letter still lets the row through and only the
  // renewed name tells old from new.
  service.store.run("UPDATE users SET first_name = 'Dexter' WHERE first_name = 'Dev'")
  await staff.searchWords('')
  await staff.renew()
  expect([staff.letter, names(staff)]).toEqual(['D', [DANA, 'Dexter Chaturani']])
})

// One number in several spellings: "0044770090" stands for 0770090, the beginning of 07700900988,
// so part of a number is enough.
test.each([
  ['07700 900988', MARA],
  ['07700900988', MARA],
  ['+44 (0)7700 900 988', MARA],
  ['0044770090', MARA],
  ['01632 960-111', 'Élodie Roy'],
  ['élodie', 'Élodie Roy'],
  ['SECURITY osei', MARA],
])('Enter finds by "%s" whom typing found', async (words, name) => {
  await signIn()
  // Stored with +44 but looked for with 0 and a hyphen, so both sides must be brought to one form.
  const known = { first_name: 'Élodie', last_name: 'Roy', home_number: '+44 1632 960111' }
  service.store.update('users', 8, known)
  const staff = await opened()
  await staff.searchWords(words)
  expect(names(staff)).toContain(name)
  const typed = names(staff)
  await staff.findWords(words)
  // Compares all names in their order, so the service and the browser must agree on everybody, not
  // just on the one expected.
  expect(names(staff)).toEqual(typed)
})

test('keyholders are found by their venue, the first to be called coming first', async () => {
  await signIn()
  const keyholders = await opened(keyholderDirectory)
  await keyholders.searchWords('harbour gate')
  // Not by the alphabet, as staff are: Nia comes before Mara because she is called earlier.
  expect(names(keyholders)).toEqual([DANA, 'Nia Prosser', MARA])
  keyholders.turnToLetter('N')
  expect(names(keyholders)).toEqual(['Nia Prosser'])
})

test('people get the lists that their rights allow, of the venues that they see', async () => {
  await signIn('tom.brandt@example.org')
  const staff = await opened()
  expect(staff.list.value!.some(({ mobile_usr }) => mobile_usr)).toBe(false)
  await staff.turnToCategory(1)
  expect(staff.list.failure).toContain('not allowed')
  expect((await opened(keyholderDirectory)).list.failure).toContain('not allowed')

  // The right is changed in the store while he stays signed in, and the next directory opened
  // already goes by it.
  service.store.run('UPDATE users SET permissions = json_set(permissions, \'$."291"\', 3) WHERE id = 4')
  const keyholders = await opened(keyholderDirectory)
  expect(new Set(keyholders.list.value!.map(({ venue_usr }) => venue_usr))).toEqual(
    new Set(['Quayside Car Park']),
  )
})

test('patients are for those who look after them, with the profile of each', async () => {
  await signIn()
  const patients = await opened(patientDirectory)
  // Takes whichever patient comes first, so the checks below don't depend on a certain name.
  const [{ id_usr, firstname_usr, venue_usr }] = patients.list.value!
  const detail = { id_usr, firstname_usr, venue_usr, view_profile: 1 }
  expect(await loadPatient(id_usr)).toMatchObject(detail)
  expect(await loadStaffDetail(id_usr)).toMatchObject(detail)
  await patients.findWords(venue_usr!)
  expect(new Set(patients.list.value!.map((patient) => patient.venue_usr))).toEqual(new Set([venue_usr]))

  await signIn('tom.brandt@example.org')
  expect((await opened(patientDirectory)).list.failure).toContain('not allowed')
  // The id is still known from the earlier sign-in; asking for the profile directly must be
  // refused too, not just the list.
  await expect(loadStaffDetail(id_usr)).rejects.toMatchObject({ status: 403 })
})
