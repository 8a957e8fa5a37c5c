/*
 * Checks the offender register from its list and searches to its form and its requests, with the
 * test service answering and its store open to direct SQL. Most tests fill in a form, save it and
 * load the record again to compare what was really kept. A form has to be refreshed before its
 * fields are set. Every test starts signed in with the default account, and those about rights
 * sign in again with another.
 */
import { beforeEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import { constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { mediaItem } from '@/shared/media/items'
import { lookOf, nameOf, type OffenderRow } from '@/shared/registers/offenders/offender'
import record from '@/shared/registers/offenders/record'
import { offenders } from '@/shared/registers/offenders/register'
import { insertOffender, loadOffender, updateOffender } from '@/shared/registers/offenders/requests'
import { filterPreselection } from '@/shared/device/lists/lists'
import { RegisterList } from '@/shared/records/register'
import { loadPersonChoices } from '@/shared/forms/recordForm/personFields'
import { service, signIn } from '../../tests/support/service'
import { formFor } from './registerForm'

/**
 * The condition goes into the SQL as it stands, so count('1') counts all offenders of the
 * organisation.
 */
const count = (where: string) => service.store.count(`offenders WHERE org_id = 655 AND ${where}`)
const ids = (list: RegisterList<OffenderRow>) => (list.pages.value ?? []).map(({ id_usr }) => Number(id_usr))

async function open(part = {}) {
  await filterPreselection.get()
  const list = new RegisterList(offenders, part)
  await list.open()
  return list
}

/**
 * Asks the register without a list around it, on the tab labelled All, and returns the ids of the
 * first answer only.
 */
async function search(search: object): Promise<number[]> {
  const asked = { tab: '0', part: {}, search: search as Record<string, unknown>, searching: true }
  const { rows } = await offenders.load(asked, {}, new AbortController().signal)
  return rows.map(({ id_usr }) => Number(id_usr))
}

beforeEach(() => signIn())

test('all pages of a tab are asked for what the first one was, and words are looked for within it', async () => {
  const list = await open()
  const tabs = offenders.tabs!(list.pages.shown.counts)
  expect(tabs.slice(0, 3)).toEqual([
    { name: '0', label: 'All', count: count('1') },
    { name: '3', label: 'Known', count: count('type = 3') },
    { name: '4', label: 'Unknown', count: count('type = 0') },
  ])
  // A tab's name is not the type it shows: tab '4' holds the records with type = 0.
  await list.turnToTab('4')
  const seen = ids(list)
  while (list.pages.shown.next) {
    await list.pages.next()
    seen.push(...ids(list))
  }
  // The set keeps each id once, so a row repeated on two pages can't make up for one that was
  // skipped.
  expect(new Set(seen).size).toBe(count('type = 0'))
  await list.searchWords('scarf')
  // The search stays within the tab: the total has to match the count with both conditions, not
  // that of all scarves.
  expect([list.tab, list.pages.shown.total]).toEqual([
    '4',
    count("type = 0 AND record ->> 'clothing_usr' LIKE '%scarf%'"),
  ])
  await list.searchWords('zeppelin')
  // Finding nothing is an ordinary result with no rows, not a failure.
  expect([list.pages.state, ids(list)]).toEqual(['there', []])
})

test('somebody is found by a name, a look, a mark, a place, an incident and a loss', async () => {
  const id = Number(
    await insertOffender({
      firstname_usr: 'Zoë',
      lastname_usr: "O'Quist Łoś",
      hair_color_usr: '4',
      sex_usr: '2',
      tattoo_usr: 1,
      tattoo: [{ value: 'Neck', desc: 'A heron' }],
      venues_usr: [17],
    }),
  )
  const [incident] = service.store.all<{ id: number }>('SELECT id FROM incidents WHERE type_id = 101 LIMIT 1')
  // The date and loss searches below find the offender through this incident, so it gets a known
  // date and an expensive item and is linked with them.
  service.store.run('UPDATE incidents SET date = ? WHERE id = ?', ['1999-05-03 10:00:00', incident.id])
  service.store.run('INSERT INTO record_links VALUES (258, ?, 213, ?)', [id, incident.id])
  service.store.insert('incident_products', {
    ...{ incident_id: incident.id, kind_id: 1, name: 'A fur coat', value: 9_000_000, quantity: 1 },
  })
  // Each search is paired with whether it should find the offender. Case and accents don't matter,
  // so 'los' finds 'Łoś', and words may come from the name or from a tattoo's description. Several
  // values of one filter are alternatives, while different filters must all fit: hair '4' or '5'
  // is met by 4, but the right venue doesn't save the wrong tattoo answer. Dates are day first and
  // the last day counts: 03/05/1999 to 03/05/1999 includes 10:00 on 3 May, and a range ending on
  // 02/05/1999 misses it.
  const fits: [object, boolean][] = [
    [{ name: "zoe o'qu" }, true],
    [{ name: 'los' }, true],
    [{ name: 'ŁOŚ' }, true],
    [{ name: 'heron' }, true],
    [{ name: '?!' }, false],
    [{ first_name: 'zoe', last_name: 'heronson' }, false],
    [{ gender: ['2'], hair_colour: ['4', '5'], tattoos: ['2'], venue: [17] }, true],
    [{ tattoos: ['3'], venue: [17] }, false],
    [{ offender_type: ['3'] }, true],
    [{ offender_type: ['0'] }, false],
    [{ hair_color: [['5']] }, false],
    [{ by_custom_date_from: ['03/05/1999'], by_custom_date_to: ['03/05/1999'] }, true],
    [{ by_custom_date_to: ['02/05/1999'] }, false],
    [{ by_total_loss_min: ['90000'] }, true],
    [{ by_total_loss_min: ['90000'], by_date_range: ['2'] }, false],
  ]
  for (const [asked, isFound] of fits) {
    // The search stands on both sides of the comparison so that a failure shows which one it was.
    expect([asked, (await search(asked)).includes(id)]).toEqual([asked, isFound])
  }
})

test('whoever changes only a surname loses nothing', async () => {
  const add = formFor()
  await add.record.refresh()
  Object.assign(add.fields, {
    firstname_usr: 'Ada',
    lastname_usr: 'Crake & Sons',
    dob_usr: '1980-03-07',
    ethnicity_usr: '3',
    address_2usr: 'Second floor',
    scar_usr: 1,
    scar: [{ value: 'Face', desc: 'Below the eye' }],
    tattoo_usr: 1,
    tattoo: [{ value: 'Neck', desc: 'Waves' }, { desc: 'No idea where' }],
    form_identity: [{ form_identity_usr: '1', form_identity_refernce: '' }],
    offender_statement: [{ offender_statement_usr: '2', offender_statement_usr_comment: 'Never there' }],
    venues_usr: [17],
  })
  // The identity row has a kind but an empty reference, so the form's check stops the save: it
  // returns undefined and marks that one field. The tattoo without a place is no obstacle.
  expect([await add.save(), Object.keys(add.wrong)]).toEqual([undefined, ['form_identity']])
  add.fields.form_identity[0].form_identity_refernce = '123'
  const id = (await add.save())!
  // The record's own fields are split from its lists, so that below only the surname may differ
  // and the lists must match as a whole.
  const {
    offender_detail: [before],
    ...lists
  } = await loadOffender(id)

  const edit = formFor(id)
  await edit.record.refresh()
  edit.fields.lastname_usr = 'Crake'
  expect(await edit.save()).toBe(id)
  const {
    offender_detail: [after],
    ...stillLists
  } = await loadOffender(id)
  // The time of the last update is taken from the new state, since saving may change it.
  expect(after).toEqual({ ...before, lastname_usr: 'Crake', last_updated: after.last_updated })
  expect(stillLists).toEqual(lists)
  expect(lists.tattoo).toHaveLength(2)

  // Setting the answer to 0 is enough to remove the stored tattoos, though the list in the form
  // isn't emptied here. The scars have an answer of their own and stay.
  edit.fields.tattoo_usr = 0
  edit.fields.form_identity = []
  await edit.save()
  expect(await loadOffender(id)).toMatchObject({ tattoo: [], form_identity: [], scar: lists.scar })
})

test('what two people tell of marks, papers and statements at the same time is all kept', async () => {
  const add = formFor()
  await add.record.refresh()
  const [passport, licence] = ['1', '2'].map((form_identity_usr) => ({
    ...{ form_identity_usr, form_identity_refernce: '77', form_identity_other: '' },
  }))
  const [neck, arm, hand] = ['Neck', 'Arm', 'Hand'].map((value) => ({ value, desc: 'Waves' }))
  Object.assign(add.fields, { tattoo_usr: 1, tattoo: [neck, arm], form_identity: [passport] })
  const id = (await add.save())!
  const forms = [formFor(id), formFor(id), formFor(id)]
  // All three forms load the same state before any of them saves, so the second and third know
  // nothing of what was saved before them.
  for (const form of forms) await form.record.refresh()
  const [first, second, third] = forms
  first.fields.tattoo = [neck, arm, hand]
  first.fields.form_identity = [passport, licence]
  await first.save()
  // This form never saw the hand or the licence. Its save may therefore change the neck and remove
  // the passport, but must not remove those two.
  second.fields.tattoo = [{ ...neck, desc: 'Rose' }, arm]
  second.fields.form_identity = []
  await second.save()
  // Says that there are no tattoos, having seen the neck with waves and the arm. The arm is as it
  // was and goes. The neck has become a rose since and the hand is new, so both stay.
  third.fields.tattoo_usr = 0
  await third.save()
  const { tattoo, form_identity, offender_detail } = await loadOffender(id)
  expect([tattoo, form_identity]).toMatchObject([[{ ...neck, desc: 'Rose' }, hand], [licence]])
  // As tattoos are left, the answer has to remain 1 despite the third form's 0.
  expect(offender_detail[0].tattoo_usr).toBe(1)
})

test('nobody was born in the future or in another century', async () => {
  // The second date is the last day before 1900. Both go straight to the request, without the
  // form's own checks.
  for (const dob_usr of ['2062-03-12', '1899-12-31']) {
    await expect(insertOffender({ lastname_usr: 'Ostrell', dob_usr })).rejects.toThrow('date of birth')
  }
})

test('an empty record is not saved', async () => {
  const form = formFor()
  await form.record.refresh()
  expect(await form.save()).toBeUndefined()
  // The complaint about an empty record is attached to the first name, though any other entry
  // would do as well.
  expect(Object.keys(form.wrong)).toEqual(['firstname_usr'])
})

test('whoever was interrupted in correcting a new record goes on with that, and writes the next one anew', async () => {
  const first = formFor()
  await first.record.refresh()
  first.fields.firstname_usr = 'Ada'
  first.pictures!.items = [await mediaItem(new File(['A face'], 'face.png', { type: 'image/png' }))]
  // The record itself is written and only its picture fails. The save therefore returns undefined
  // although the form already has an id.
  service.refuseNext('UploadOffenderFiles', 500)
  expect(await first.save()).toBeUndefined()
  first.fields.clothing_usr = 'Red coat'
  first.leave()

  const again = formFor()
  await again.record.refresh()
  // A new form without an id picks up the interrupted one: it now corrects the existing record and
  // still holds the coat that was not saved.
  expect([again.adds, again.id, again.fields.clothing_usr]).toEqual([false, first.id, 'Red coat'])
  await again.startAnew()
  expect([again.adds, again.begun, again.fields.clothing_usr]).toEqual([true, false, ''])
  again.fields.firstname_usr = 'Bea'
  // If the old id survived the fresh start, Bea would overwrite Ada instead of becoming a record
  // of her own.
  expect(await again.save()).not.toBe(first.id)
  expect((await loadOffender(first.id!)).offender_detail[0].firstname_usr).toBe('Ada')
})

test('one who is added from the page of another is linked with them, also after an interruption', async () => {
  // A form opened from offender 5 keeps its draft under the place 'offender 5'. The plain form
  // below has no place and must not resume it, while the next one from offender 5 does and still
  // makes the link.
  const begun = formFor(undefined, 5)
  await begun.record.refresh()
  begun.fields.lastname_usr = 'Ostrell'
  await nextTick()
  begun.leave()
  const other = formFor()
  await other.record.refresh()
  expect(other.resumed).toBe(false)
  other.leave()

  const form = formFor(undefined, 5)
  await form.record.refresh()
  expect(form.fields.lastname_usr).toBe('Ostrell')
  const id = await form.save()
  const { linked_offender } = await loadOffender(5)
  expect(linked_offender!.map((one) => one.id)).toContain(id)
})

// The expected answers are for reading, adding and changing, in that order. Being allowed to add
// does not include being allowed to read.
test.each([
  ['lena.marsh@example.org', [200, 403, 403]],
  ['tom.brandt@example.org', [403, 200, 403]],
])('%s is refused what they may not do', async (email, expected) => {
  await signIn(email)
  // Turns success and refusal alike into a number, so that one refusal doesn't make Promise.all
  // reject before the others are compared.
  const status = (work: Promise<unknown>) =>
    work.then(
      () => 200,
      (failure) => failure.status,
    )
  const asked = [
    loadOffender(5),
    insertOffender({ lastname_usr: 'X' }),
    updateOffender(5, { lastname_usr: 'X' }),
  ]
  expect(await Promise.all(asked.map(status))).toEqual(expected)
})

test("nobody sees another organisation's offenders", async () => {
  const foreign = service.store.insert('offenders', { org_id: 731, created_by: 1 })
  // The answer is the one for a record that doesn't exist, so it doesn't reveal that there is one
  // elsewhere.
  await expect(loadOffender(foreign)).rejects.toMatchObject({ status: 404 })
  await expect(updateOffender(foreign, { lastname_usr: 'X' })).rejects.toMatchObject({ status: 404 })
})

test('a record warns first, and says what is not known', () => {
  const view = record.view({
    offender_detail: [
      {
        id_usr: 1,
        firstname_usr: null,
        lastname_usr: 'Unknown',
        eye_color_usr: '0',
        offender_category: null,
      },
    ],
    assigned_markers: [{ id_marker: 1, name: 'May be violent' }],
    incident: [],
    link: { previous: 0, next: 17 },
  })
  const eyes = view.facts.find(({ label }) => label === 'Eyes')
  // An eye colour of '0' yields no value to show, and an empty list of incidents yields no
  // section.
  expect([view.title, view.states?.[0].label, view.warnings, eyes?.value, view.sections]).toEqual([
    'Unknown',
    'Unknown Offender',
    ['May be violent'],
    undefined,
    [],
  ])
})

test.each([
  ['1', 'Passport'],
  ['5', 'Library card'],
])('a document of the kind %s is a %s, whatever was chosen first', async (form_identity_usr, name) => {
  await loadPersonChoices()
  // The free text is filled in for both kinds, as when somebody chose another kind first. It names
  // the document only for kind '5'; for kind '1' it is ignored.
  const paper = { form_identity_usr, form_identity_refernce: '77', form_identity_other: 'Library card' }
  const view = record.view({ offender_detail: [{ id_usr: 1 }], form_identity: [paper], incident: [] })
  const { facts } = view.sections!.find((section) => section.name === 'person')!
  expect(facts).toContainEqual({ label: name, value: '77' })
})

test('whoever has no name is told apart by what they wore', async () => {
  const add = formFor()
  await add.record.refresh()
  // The first section can be the plain word 'pictures', which carries no hint.
  const hintOf = ({ sections: [first] }: typeof add) => first !== 'pictures' && first.hint
  expect(hintOf(add)).toBe('A name or anything about their look is enough')
  add.fields.clothing_usr = 'Yellow raincoat'
  const id = (await add.save())!
  // Opens a new list each time, since one opened before the save would show the old row.
  const row = async () => (await open()).pages.value!.find(({ id_usr }) => String(id_usr) === String(id))!
  expect([nameOf(await row()), lookOf(await row())]).toEqual(['Unknown', 'Yellow raincoat'])

  const edit = formFor(id)
  await edit.record.refresh()
  expect(hintOf(edit)).toBeFalsy()
  edit.fields.lastname_usr = 'Crake'
  await edit.save()
  // Once there is a name, the clothing no longer stands in for it.
  expect([nameOf(await row()), lookOf(await row())]).toEqual(['Crake', ''])
})

test('a bookmark shows in the list', async () => {
  const [row] = await open().then((list) => list.pages.value!)
  const before = Number(row.bookmark)
  await webRequestObject.postRequest('POST', constanObject.OffenderBookmarked, { id: row.id_usr })
  // The request names no wanted state but flips the present one: 0 becomes 1, and 1 becomes 0.
  expect((await open()).pages.value![0].bookmark).toBe(1 - before)
})

test('a vehicle that is added from the page of an offender is linked with them', async () => {
  const { data: vehicle } = await webRequestObject.postRequest<{ data: number }>(
    'POST',
    constanObject.AddNewVechile,
    { licence_plate_vtk: 'KQ12 ABC', linkedOffenderId: 5 },
  )
  // The link is made by the request that adds the vehicle, through the offender's id sent along
  // with it.
  expect((await loadOffender(5)).vehicle!.map(({ id_vtk }) => id_vtk)).toContain(vehicle)
})
