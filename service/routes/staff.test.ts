/*
 * Tests what the staff routes show and change for different people, through the client functions
 * that load profiles and post to addresses. Each test signs somebody in, which decides as whom the
 * requests after it run. Rights, pictures and end states are set or read directly in
 * service.store, beside those requests, so a test can also check rows that no answer contains.
 * Refusals are compared by the status of the rejected promise.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { modules } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { can } from '@/core/rights'
import { sessionHeaders } from '@/core/session'
import { changeVenueLinks, loadStaffDetail, unlinkFromVenue } from '@/shared/directory/staffDetail'
import { service, signIn } from '../../tests/support/service'
import { endOtherSessions } from '../sessions'

/**
 * The name is first and last name joined by one blank. The exclamation mark checks nothing at run
 * time, so a misspelt name fails right here, on reading id of nothing.
 */
const idOf = (name: string) =>
  service.store.one<{ id: number }>("SELECT id FROM users WHERE first_name || ' ' || last_name = ?", [name])!
    .id
const venueOf = (name: string) =>
  service.store.one<{ id: number }>('SELECT id FROM venues WHERE name = ?', [name])!.id

const MARA = 'Mara Osei'
/**
 * One field stands for each part of a profile: CARD is on the short keyholder card too, SHOWN
 * belongs to the rest of the profile, and PERSONAL is only for the person themselves and editors
 * of staff.
 */
const CARD = 'mobile_usr'
const SHOWN = 'emergency_contact_tel_usr'
const PERSONAL = 'dob_usr'
const LOGINS = 'Recent_logins'
const OWN = 'profile_bookmarks'

/** Who looks at whom, and what they get to see of them. */
test.each([
  ['dana.whitlow', MARA, [CARD, SHOWN, PERSONAL, LOGINS]],
  ['lena.marsh', MARA, [CARD, SHOWN]],
  ['mara.osei', MARA, [CARD, SHOWN, PERSONAL, LOGINS, OWN]],
  ['tom.brandt', 'Tom Brandt', [CARD, SHOWN, PERSONAL, LOGINS, OWN]],
  ['tom.brandt', MARA, 403],
  ['elin.varga', MARA, 404],
])('%s sees of %s what is theirs to know', async (viewer, name, seen) => {
  await signIn(`${viewer}@example.org`)
  const asked = loadStaffDetail(idOf(name))
  if (typeof seen === 'number') return expect(asked).rejects.toMatchObject({ status: seen })
  const detail = (await asked)!
  // The filter keeps the order of this list, so the table above has to name its fields in the same
  // order.
  expect([CARD, SHOWN, PERSONAL, LOGINS, OWN].filter((field) => field in detail)).toEqual(seen)
})

test('limited access to staff tells nothing of others but their names', async () => {
  const change = 'UPDATE users SET permissions = json_set(permissions, ?, 7) WHERE id = ?'
  service.store.run(change, ['$."145"', idOf('Tom Brandt')])
  await signIn('tom.brandt@example.org')
  await expect(loadStaffDetail(idOf(MARA))).rejects.toMatchObject({ status: 403 })
  const { data } = await webRequestObject.postRequest<{ data: object[] }>(
    'GET',
    constanObject.GET_LIST_STAFF_MEMBERS,
  )
  expect(data[0]).toHaveProperty('firstname_usr')
  expect(data[0]).not.toHaveProperty(CARD)
  expect([can('staff'), can('taskCheckLists')]).toEqual([false, true])
})

test('a bookmark goes with the right to its register', async () => {
  // Signs in afresh on each call, so the second list is asked for in a new session, after the
  // right was taken away. Bookmarks arrive newest first; sorting by kind makes the comparison
  // independent of their dates.
  const kinds = async () => {
    await signIn('dana.whitlow@example.org')
    const detail = await loadStaffDetail(keys.get('userId'))
    return detail!.profile_bookmarks!.map(({ message_type }) => message_type).sort()
  }
  expect(await kinds()).toEqual(['document', 'incident', 'incident', 'offender'])
  const change = 'UPDATE users SET permissions = json_remove(permissions, ?) WHERE id = ?'
  service.store.run(change, [`$."${modules.offender}"`, idOf('Dana Whitlow')])
  // Only the offender goes: the document is judged by its own module, and incidents by the
  // conditions in the query.
  expect(await kinds()).toEqual(['document', 'incident', 'incident'])
})

test('people find out who signed in as them, and where', async () => {
  await signIn('mara.osei@example.org')
  const logins = async () => (await loadStaffDetail(keys.get('userId')))!.Recent_logins!
  const [now] = await logins()
  expect(now).toMatchObject({
    logged_out_at: 'Currently Online',
    IP: expect.stringMatching(/127\.0\.0\.1/),
  })
  endOtherSessions(service.store, Number(keys.get('userId')))
  await signIn('mara.osei@example.org')
  // The text in now.logged_out_at is still Currently Online. The earlier row must have received an
  // end by this point, or two rows would match instead of one.
  expect((await logins()).filter(({ logged_out_at }) => logged_out_at === now.logged_out_at)).toHaveLength(1)
})

test('whoever looks after keys reaches the keyholders of the venues that they see, and learns no more', async () => {
  const change = 'UPDATE users SET permissions = json_set(permissions, ?, 3) WHERE id = ?'
  service.store.run(change, ['$."291"', idOf('Tom Brandt')])
  await signIn('tom.brandt@example.org')
  const card = (await loadStaffDetail(idOf(MARA)))!
  // The venues on the card are only those that Tom may see: Mara works at Harbour Gate Centre as
  // well, and it is missing here.
  expect(card).toMatchObject({ firstname_usr: 'Mara', view_profile: 0, venue_usr: 'Quayside Car Park' })
  expect(card).not.toHaveProperty(SHOWN)
  // Beth holds no keys at a venue visible to Tom, so keyholderCard counts 0 and refuses the card.
  await expect(loadStaffDetail(idOf('Beth Anscombe'))).rejects.toMatchObject({ status: 403 })
})

test('keyholders are called in the order that somebody gave them, and new ones last', async () => {
  await signIn()
  const venue_id = venueOf('Harbour Gate Centre')
  // Reads the places straight from the table, as text such as "2 Nia", so that gaps and duplicates
  // in the numbering show up too.
  const order = () =>
    service.store
      .all<{ name: string; place: number }>(
        `SELECT first_name AS name, keyholder_priority AS place FROM staff_venues JOIN users ON id = user_id
         WHERE venue_id = ? AND keyholder = 1 ORDER BY place`,
        [venue_id],
      )
      .map(({ name, place }) => `${place} ${name}`)
  expect(order()).toEqual(['1 Dana', '2 Nia', '3 Mara'])

  await changeVenueLinks(idOf(MARA), { venue_id, keyholder_priority: 2 })
  await changeVenueLinks(idOf('Nia Prosser'), { venue_id, keyholder_priority: 3 })
  expect(order()).toEqual(['1 Dana', '2 Mara', '3 Nia'])

  // Whoever misses the switch puts everything back with a second press.
  for (const keyholder_on_off of [0, 1] as const)
    await changeVenueLinks(idOf('Dana Whitlow'), { venue_id, keyholder_on_off })
  expect(order()).toEqual(['1 Dana', '2 Mara', '3 Nia'])

  // Callie joins behind Nia. Taking Dana off and unlinking Nia must then close the gaps: Mara
  // moves from 2 to 1, and Callie ends at 2.
  await changeVenueLinks(idOf('Callie Drummond'), { venue_id, keyholder_on_off: 1 })
  await changeVenueLinks(idOf('Dana Whitlow'), { venue_id, keyholder_on_off: 0 })
  await unlinkFromVenue(idOf('Nia Prosser'), venue_id)
  expect(order()).toEqual(['1 Mara', '2 Callie'])
})

test('people choose their own venues, but neither those of others nor who holds the keys', async () => {
  await signIn('mara.osei@example.org')
  const venue_id = venueOf('Quayside Car Park')
  const own = Number(keys.get('userId'))
  await expect(unlinkFromVenue(idOf('Emre Sakal'), venue_id)).rejects.toMatchObject({ status: 403 })
  await expect(changeVenueLinks(own, { venue_id, keyholder_on_off: 0 })).rejects.toMatchObject({
    status: 403,
  })
  await unlinkFromVenue(own, venue_id)
  const left = (await loadStaffDetail(own))!.linked_venue!.map(({ name }) => name)
  expect(left).toEqual(['Harbour Gate Centre'])
})

test('whoever may only add staff sends pictures of those whom they added, and of nobody else', async () => {
  const change = 'UPDATE users SET permissions = json_set(permissions, ?, 6) WHERE id = ?'
  service.store.run(change, ['$."145"', idOf('Tom Brandt')])
  await signIn('tom.brandt@example.org')
  const person = { firstname_usr: 'Iona', lastname_usr: 'Petrie', email_usr: 'iona.petrie@example.org' }
  const { data } = await webRequestObject.postRequest<{ data: Id }>('POST', constanObject.ADD_STAFF, person)
  // The path is relative to the working directory, so the tests have to run from the root of the
  // project.
  const face = readFileSync('public/images/logo_zezararuraz.png')
  const send = (id: Id) =>
    webRequestObject.postRequestBinary(
      'POST',
      address(constanObject.UPLOAD_STAFF_IMAGE, id),
      'image_users',
      new File([face], 'face.png', { type: 'image/png' }),
    )
  await expect(send(data)).resolves.toMatchObject({ data: true })
  await expect(send(idOf(MARA))).rejects.toMatchObject({ status: 403 })
})

test('everybody sees the profile picture of a colleague; further ones take the right to the profile', async () => {
  const mara = idOf(MARA)
  const add = (name: string, is_profile: boolean) =>
    service.store.insert('record_pictures', {
      ...{ kind: 'Staff', record_id: mara, name, is_profile },
      ...{ media_type: 'image/svg+xml', content: 'face 0-0-0-0-0-0-0' },
    })
  const seen = async (viewer: string) => {
    await signIn(`${viewer}@example.org`)
    // The last place reads scar, which is declared further down, so seen can only be called after
    // that declaration has run; earlier it would throw.
    const places = [[1], [2], [3], ['profile_pic'], [1, { of: scar }]]
    const answers = places.map((place) =>
      fetch(address(constanObject.GetStaffImage, mara, ...place), { headers: sessionHeaders() }),
    )
    // A fetch resolves on 403 as well, so refusals and empty places can be compared as plain
    // numbers, in the order of places.
    return (await Promise.all(answers)).map(({ status }) => status)
  }
  const scar = add('Scar', false)
  // 204 means that there is nothing at this place. Place 1 is kept for the profile picture, so
  // Scar is found at 2 while place 1 is still empty. Tom may ask for place 1 and profile_pic, but
  // naming Scar through "of" gets him a 403 even at place 1.
  expect(await seen('tom.brandt')).toEqual([204, 403, 403, 204, 403])
  expect(await seen('lena.marsh')).toEqual([204, 200, 204, 204, 200])
  const face = add('Face', true)
  expect(await seen('tom.brandt')).toEqual([200, 403, 403, 200, 403])
  expect(await seen('mara.osei')).toEqual([200, 200, 204, 200, 200])
  expect((await loadStaffDetail(mara))!.linked_images).toMatchObject([
    { imagename: 'Face', imageurl: address(constanObject.GetStaffImage, mara, 1, { of: face }) },
    { imagename: 'Scar', imageurl: address(constanObject.GetStaffImage, mara, 2, { of: scar }) },
  ])
})

test('somebody who has left opens from the lists that still name them, and nobody changes them', async () => {
  await signIn()
  const id = idOf('Emre Sakal')
  service.store.update('users', id, { active: 0 })
  expect(await loadStaffDetail(id)).toMatchObject({ firstname_usr: 'Emre', active_usr: 0 })
  // Only reading finds somebody who has left, and only for viewers with the right to view staff.
  // Changes look among active people, so they end in 404.
  await expect(unlinkFromVenue(id, venueOf('Quayside Car Park'))).rejects.toMatchObject({ status: 404 })
  await signIn('tom.brandt@example.org')
  await expect(loadStaffDetail(id)).rejects.toMatchObject({ status: 404 })
  service.store.update('users', id, { active: 1 })
})

test('whoever moves to another venue is filed and shown on the map there', async () => {
  await signIn()
  const id = idOf('Rowan Tilley')
  const places = 'company_id, region_id, latitude, longitude'
  // Users carry their own copies of these four columns. Both rows are read anew on each call, and
  // the name of the venue is the message shown on failure.
  const isAt = (name: string) => {
    const venue = service.store.one(`SELECT ${places} FROM venues WHERE name = ?`, [name])
    expect(service.store.one(`SELECT ${places} FROM users WHERE id = ?`, [id]), name).toEqual(venue)
  }
  const choose = (...names: string[]) =>
    webRequestObject.postRequestJSON('POST', address(constanObject.UPDATE_STAFF, id), {
      venues_usr: names.map(venueOf),
    })
  const [park, arcade, centre] = ['Northfield Park', 'Station Arcade', 'Lockside Centre']

  await choose(arcade, park)
  isAt(park)
  await choose(centre, arcade)
  isAt(centre)
  // Without any venue he keeps the last place, here the centre, rather than losing it.
  await choose()
  isAt(centre)
  await webRequestObject.postRequest('POST', address(constanObject.LinkUserToVenue, id), {
    venue_id: venueOf(park),
  })
  isAt(park)
  await choose(arcade, park)
  // Now the venue itself moves. The check reads the new latitude of 53.5 from its row, so the copy
  // in the user's row must have followed.
  service.store.update('venues', venueOf(park), { latitude: 53.5 })
  isAt(park)
  await unlinkFromVenue(id, venueOf(park))
  isAt(arcade)
})
