/*
 * Checks forms, bookmarks, venues, language and notifications of a profile, mostly against a test
 * service with a store that can be read and changed directly. Each test starts signed in. `open`
 * shows a form as a screen would, and the rows in the store then tell what was really written,
 * whatever the form reports. `refuseNext` and `loseNextAnswer` set up a failure for a coming
 * request, so they have to stand right before the call that should meet it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { label } from '@/core/labels'
import { ownName } from '@/shared/application/session/ownName'
import { chosenLanguage, languages } from '@/shared/application/translation/language'
import { loadStaffDetail } from '@/shared/directory/staffDetail'
import { ownVenues } from '@/shared/directory/venues'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'
import { agree } from '../../tests/support/answer'
import { service, signIn } from '../../tests/support/service'
import { Bookmarks } from './bookmarks'
import { offerLanguages, speakFromNowOn } from './language'
import { methodsOf } from './notifications'
import { recentTime } from './recentTime'
import { lookUp, staffForm } from './staffForm'
import { LinkedVenues } from './venues'

const MARA = 6
/**
 * The name must exist in the table, since the row is used without a check.
 */
const idOf = (table: string, name: string) =>
  service.store.one<{ id: number }>(`SELECT id FROM ${table} WHERE name = ?`, [name])!.id
/**
 * Reads the row past the code under test, so a wrong value in the form can't hide a wrong one in
 * the store.
 */
const stored = (id: Id) => service.store.one('SELECT * FROM users WHERE id = ?', [id])!

beforeEach(() => signIn())

/**
 * Without an id the form is for somebody new. `onMatch` is a mock that records which field matched
 * whom.
 */
async function open(id?: Id, onMatch = vi.fn()) {
  const form = new RecordForm(staffForm(id, onMatch), id)
  await form.show()
  return { form, onMatch }
}

test('somebody is added once, however often the answer gets lost, and nobody who is there already', async () => {
  const { form, onMatch } = await open()
  const venue = idOf('venues', 'Northfield Park')
  Object.assign(form.fields, {
    firstname_usr: 'Iona',
    lastname_usr: 'Petrie',
    email_usr: 'mara.osei@example.org',
    // As it is copied from a phone's contacts.
    mobile_usr: '\u202a07700\u00a0900123\u202c',
    venues_usr: [venue],
  })
  // The address is Mara's, so nothing may be inserted; the form hands over her id instead.
  expect(await form.save()).toBeUndefined()
  expect(onMatch).toHaveBeenCalledWith('email_usr', MARA)
  expect(form.failure).toBe('A matching profile already exists.')

  form.fields.email_usr = 'iona.petrie@example.org'
  // When the look for a match fails, the save must fail too: going on could add somebody who is
  // there already.
  service.refuseNext('staff/lookup', 500)
  expect(await form.save()).toBeUndefined()
  // Here the request does its work and just the answer is lost. The form sees a failure, yet the
  // row exists, and the next save must return its id instead of adding a second one. Four saves in
  // all leave one Petrie.
  service.loseNextAnswer('insertstaff')
  expect(await form.save()).toBeUndefined()
  const id = (await form.save())!
  expect(service.store.count("users WHERE last_name = 'Petrie'")).toBe(1)
  // The number has lost its direction marks, and its no-break space has become a plain one.
  expect(await loadStaffDetail(id)).toMatchObject({
    firstname_usr: 'Iona',
    job_usr: '',
    mobile_usr: '07700 900123',
    linked_venue: [{ id: venue }],
  })
})

test('a look for a colleague says who is here, who has left, and that nobody has it', async () => {
  const { first_name, last_name, email } = stored(MARA) as Record<string, string>
  // Three answers are told apart: an id for somebody active, a sentence for somebody who has left,
  // and an empty object when nobody matches.
  expect(await lookUp('email_usr', email)).toEqual({ id: MARA })
  service.store.update('users', MARA, { active: 0 })
  const left = `${first_name} ${last_name} was here with this, and has left.`
  expect(await lookUp('email_usr', email)).toEqual({ left })
  service.store.update('users', MARA, { active: 1 })
  expect(await lookUp('email_usr', 'nobody@example.org')).toEqual({})
})

test('a profile changes only where somebody changed it', async () => {
  const { form } = await open(MARA)
  // Taken after the form was loaded but before the other person's correction, so the form still
  // holds the old home number and would overwrite the new one if it sent every field.
  const before = stored(MARA)
  // Somebody else corrects a number meanwhile.
  service.store.update('users', MARA, { home_number: '01632 960999' })
  form.fields.job_usr = 'Team leader'
  form.fields.venues_usr = form.fields.venues_usr.slice(0, 1)
  // The extension has four digits, which the rule for new ones doesn't take.
  expect(await form.save()).toBe(MARA)
  const own_changed = expect.any(Number)
  // Apart from the job, the correction and the changed `own_changed`, the row must equal the
  // earlier one.
  expect(stored(MARA)).toEqual({ ...before, job: 'Team leader', home_number: '01632 960999', own_changed })
  // Exactly one link is left, and it keeps its keys and its place 3; writing the links anew would
  // lose both.
  expect(service.store.all('SELECT * FROM staff_venues WHERE user_id = ?', [MARA])).toMatchObject([
    { keyholder: 1, keyholder_priority: 3 },
  ])
})

test('where two people let somebody work at the same time is all kept, with the keys', async () => {
  const [quayside, gate, park] = ['Quayside Car Park', 'Harbour Gate Centre', 'Northfield Park'].map((name) =>
    idOf('venues', name),
  )
  const links = () =>
    service.store.all(
      'SELECT venue_id AS id, keyholder FROM staff_venues WHERE user_id = ? ORDER BY venue_id',
      [MARA],
    )
  // Writes the links straight into the store, as if somebody else had changed them, while an open
  // form knows nothing of it.
  const workAt = (...venues: number[]) => {
    service.store.run('DELETE FROM staff_venues WHERE user_id = ?', [MARA])
    for (const venue_id of venues)
      service.store.insert('staff_venues', { user_id: MARA, venue_id, keyholder: 1 })
  }
  workAt(gate, quayside)
  const { form } = await open(MARA)
  // The form was loaded with two venues; the third is added behind its back.
  workAt(gate, quayside, park)
  // The form now lists the gate alone. Saved as a complete list, that would drop the park too, so
  // only the removal of the quayside may take effect.
  form.fields.venues_usr = form.fields.venues_usr.filter((id) => id !== quayside)
  await form.save()
  // The ids are sorted as numbers because the query orders by venue and the ids needn't follow the
  // order of the names.
  expect(links()).toEqual([gate, park].sort((a, b) => a - b).map((id) => ({ id, keyholder: 1 })))
  workAt(gate)
})

test.each([
  ['mobile_usr', '(020) 7946-0958', true],
  ['mobile_usr', '\u202d+44 7700\u2011900123\u202c', true],
  ['mobile_usr', '0123456', false],
  ['telephone_usr', '020 7946 0958 x', false],
  ['work_ext_usr', '42', true],
  ['work_ext_usr', 'front desk', false],
] as const)('in a profile "%s" takes "%s": %s', async (field, number, isRight) => {
  const { form } = await open(MARA)
  form.fields[field] = number
  expect(form.check()).toBe(isRight)
})

test('people change their own name, but neither their rights nor where they work', async () => {
  await signIn('mara.osei@example.org')
  const { form } = await open(MARA)
  const before = stored(MARA)
  // Signed in as Mara herself, the form is filled with more than she may change, since fields
  // could be set even where a screen doesn't offer them.
  Object.assign(form.fields, { lastname_usr: 'Osei-Grant', venues_usr: [], access_level: 1, reference: 'X' })
  await form.save()
  // Just the last name differs; rights and reference stay as they were.
  expect(stored(MARA)).toEqual({ ...before, last_name: 'Osei-Grant' })
  // Both the name in memory and the one remembered on the device have to follow without a new
  // sign-in.
  expect([ownName.value, keys.get('fullUsername')]).toEqual(['Mara Osei-Grant', 'Mara Osei-Grant'])
  expect(await ownVenues.get()).toHaveLength(1)
})

test('the keys of a venue are switched at once, and back where the server refuses', async () => {
  const staff = (await loadStaffDetail(MARA))!
  // A stored priority of 9 is deliberately higher than the number of holders, to tell it from the
  // place that is shown.
  service.store.run('UPDATE staff_venues SET keyholder_priority = 9 WHERE user_id = ?', [MARA])
  const venues = new LinkedVenues(MARA, staff.linked_venue!)
  await venues.list.refresh()
  const [venue] = venues.list.value!
  // They are called after all others there.
  const holders =
    'staff_venues JOIN users ON users.id = user_id WHERE venue_id = ? AND keyholder = 1 AND active = 1'
  // The place is a rank among active holders: with three of them, the last is 3 and not 9.
  expect(venue.place).toBe(service.store.count(holders, [venue.id]))
  await venues.switchKeys(venue)
  expect(venue).toMatchObject({ keyholder: false, category: 'City site' })
  // The keys are off by now, so this tries to switch them on; after the refusal they must be off
  // again.
  service.refuseNext('v2/staff', 403)
  await venues.switchKeys(venue)
  expect(venue.keyholder).toBe(false)
  // A lost answer is no refusal: the server did switch, so the new state has to stay, in both
  // directions.
  for (const keyholder of [true, false]) {
    service.loseNextAnswer('v2/staff')
    await venues.switchKeys(venue)
    expect(venue.keyholder).toBe(keyholder)
  }
  // Read from the server again, to show that it agrees with what the list said.
  await venues.list.refresh()
  expect(venues.list.value).toMatchObject([{ keyholder: false }])
})

test('a bookmark goes once, and comes back where the server refuses', async () => {
  const staff = (await loadStaffDetail(keys.get('userId')))!
  const bookmarks = new Bookmarks(staff)
  const [first, ...others] = staff.profile_bookmarks!
  // Both calls start before either is answered. The request toggles, so a second one would set the
  // bookmark again.
  await Promise.all([bookmarks.remove(first), bookmarks.remove(first)])
  expect(staff.profile_bookmarks).toEqual(others)
  service.refuseNext('Bookmark', 500)
  await bookmarks.remove(others[0])
  // Compared with its order, so the refused bookmark must be back in its old place and not at the
  // end.
  expect(staff.profile_bookmarks).toEqual(others)
  // The server is one short of the start as well: the first removal reached it, the refused one
  // changed nothing.
  expect((await loadStaffDetail(keys.get('userId')))!.profile_bookmarks).toHaveLength(others.length)
})

test('another language replaces all texts once the server agrees', async () => {
  await offerLanguages()
  const french = languages.value[1]
  // Pairs a translated text with the chosen language, since one changing without the other would
  // be a mistake.
  const spoken = () => [label('app_common', 3478), chosenLanguage.value?.name]
  // The server refuses before any text is fetched, so the old texts and the open choice stay.
  service.refuseNext('updateLanguage', 500)
  await expect(agree(speakFromNowOn(french))).rejects.toThrow()
  expect(spoken()).toEqual(['Recent sign-ins', undefined])
  // One whose texts didn't come can be chosen again.
  service.refuseNext('GetAllConfig', 401)
  // This time the language was accepted but the download failed. The time stamp is gone by then,
  // so `offerLanguages` chooses none, and French can be picked once more.
  await expect(agree(speakFromNowOn(french))).rejects.toThrow()
  await offerLanguages()
  expect(spoken()).toEqual(['Recent sign-ins', undefined])
  await agree(speakFromNowOn(french))
  expect(spoken()).toEqual(['Connexions récentes', 'Français'])
})

// Days go by the calendar, not by hours: ten past midnight on the 18th is under fifteen hours
// later, yet 09:30 is already yesterday. Text that is no time passes unchanged, and a missing one
// becomes empty.
test.each([
  ['17-05-2024 09:30', '2024-05-17T12:00', 'Today 09:30'],
  ['17-05-2024 09:30', '2024-05-18T00:10', 'Yesterday 09:30'],
  ['17-05-2024 09:30', '2024-05-19T12:00', '17-05-2024 09:30'],
  ['Currently Online', '2024-05-17T12:00', 'Currently Online'],
  [undefined, '2024-05-17T12:00', ''],
])('%s is read at %s as "%s"', (time, now, shown) => {
  expect(recentTime(time, new Date(now))).toBe(shown)
})

test('people are notified by what the organisation offers, in their own order', () => {
  // Switches come as numbers or as text, and both count; the telephone with 0 must be left out.
  const offered = { Push_Notification: 1, in_app_message: '1', email: 1, telephone: 0 }
  const staff = {
    id_usr: 1,
    ...offered,
    conf_push_noti_priority: 3,
    conf_primary_mail: 1,
    email_usr: 'a@b.org',
  }
  // In-app messages have no priority and take their id, 2. Push has 3, and e-mail falls back to 3
  // as well, so the tie keeps the order of the table.
  expect(methodsOf(staff).map(({ id, deliverTo, active }) => [id, deliverTo, active])).toEqual([
    [2, 'App', false],
    [1, 'App', false],
    [3, 'a@b.org', true],
  ])
})
