/*
 * Checks the searches for venues and staff against the service from the test support, and the
 * labels and names that are made from raw rows. Expected values mostly come from an earlier
 * search, so that the tests depend on few fixed records. One sign-in serves them all. Several
 * tests change what is shared, such as the device's position, the user's assigned staff or a
 * person's record at the service, and read what they need before doing so. The last test repeats
 * its searches without a network and compares the answers.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { configuration } from '@/core/configuration'
import { position } from '@/core/position'
import { linkedStaffList } from '@/shared/device/lists/lists'
import { cutOff, reconnect, service, signIn } from '../../../tests/support/service'
import { myStaff, reFormatStaffs, staffService, staffUtilService } from './staff'
import { reFormatVenues } from './venueRecord'
import { myVenues, venueService, venuesHere } from './venues'

beforeAll(() => signIn())

const names = (records: { name: string }[]) => records.map(({ name }) => name)

describe('venues', () => {
  // `start` counts rows, not pages, so 3 begins the second page of three. A total above 6 means
  // that both pages are full, and six different names show that they don't overlap.
  test('are found by name, site number and code, page by page in the order of their names', async () => {
    const first = await venueService.search('car park', { limit: 3 })
    const second = await venueService.search('car park', { start: 3, limit: 3 })
    expect(first.total).toBeGreaterThan(6)
    expect(names([...first.rows, ...second.rows])).toEqual(names([...first.rows, ...second.rows]).sort())
    expect(new Set(names([...first.rows, ...second.rows])).size).toBe(6)

    const [venue] = first.rows
    expect((await venueService.search(String(venue.venue_site_number))).rows).toContainEqual(venue)
    expect((await venueService.search(venue.venue_code!)).rows).toContainEqual(venue)
    expect((await venueService.search('"%&(,')).rows).toEqual([])
  })

  test('are had by id, and none without ids', async () => {
    const { rows } = await venueService.search('', { limit: 3 })
    // The comparison includes the order: the records come back as the search had them.
    expect(await venueService.getVenuesById(rows.map(({ id }) => id))).toEqual(rows)
    expect(await venueService.getVenuesById()).toEqual([])
    // Cut up as `listedById` does it, 4000 ids make eight portions of 500. Ids without a venue may
    // be among them, hence the loose lower bound.
    const many = Array.from({ length: 4000 }, (_, index) => index + 1)
    expect((await venueService.getVenuesById(many)).length).toBeGreaterThan(50)
  })

  test('can be those of the user, or those where the device is', async () => {
    const { rows } = await venueService.search('', { conditions: myVenues() })
    // A plain `sort` compares as text, so 10 comes before 9, and the assigned ids are expected in
    // that same order.
    expect(rows.map(({ id }) => id).sort()).toEqual(venueService.getAssignedVenueIds())

    const [venue] = rows
    // While the position is unknown, the conditions exclude nothing and the total equals that of a
    // plain search. This has to run before the position is set below.
    const anywhere = await venueService.search('', { conditions: venuesHere() })
    expect(anywhere.total).toBe((await venueService.search('')).total)
    Object.assign(position, { latitude: Number(venue.gLat), longitude: Number(venue.gLng) })
    expect((await venueService.search('', { conditions: venuesHere() })).rows).toContainEqual(venue)
  })

  test('are found within an area', async () => {
    const [centre] = (await venueService.search('Harbour Gate')).rows
    const [lat, lng] = [Number(centre.gLat), Number(centre.gLng)]
    // A circle takes its centre as `long`, while the corners of a drawn shape have `lng`. The
    // radius is in miles.
    const near = await venueService.getVenuesByLocation({ location: { lat, long: lng }, radius: 5 })
    expect(names(near)).toEqual([
      'Brayle and Tam Southampton Store',
      'Harbour Gate Centre',
      'Quayside Car Park',
    ])
    // The corners average out at the centre itself, so it lies well inside. The shape is 0.003
    // degrees high, roughly 330 metres, which leaves out the neighbours found within five miles.
    const triangle = [
      { lat: lat - 0.001, lng: lng - 0.001 },
      { lat: lat + 0.002, lng },
      { lat: lat - 0.001, lng: lng + 0.001 },
    ]
    expect(names(await venueService.getVenuesByLocation({ paths: triangle }))).toEqual([
      'Harbour Gate Centre',
    ])
  })

  // The label reads name, site number, region with country, then cost centre. A site number of 0,
  // the text "Not defined" and a missing field each leave their place empty, but the brackets and
  // dashes stay.
  test.each([
    [
      { venue_site_number: 12, name_rgs: 'South', country_name: 'England', venue_cost_center: 'C1' },
      'Gate (12) - (South, England) - (C1)',
    ],
    [
      { venue_site_number: 0, name_rgs: 'Not defined', country_name: 'England' },
      'Gate () - (, England) - ()',
    ],
  ])('%j is labelled %s', (fields, text) => {
    expect(reFormatVenues({ id: 1, name: 'Gate', org_id: 42, ...fields })).toMatchObject({
      formatedLabelName: text,
      organisation_id: '42',
    })
    // With `true` as the second argument the label is the bare name, even though the other fields
    // are filled.
    expect(reFormatVenues({ id: 1, name: 'Gate', ...fields }, true).formatedLabelName).toBe('Gate')
  })

  test('without a name are labelled with nothing in its place', () => {
    // The space after the missing name stays, so the full label begins with one.
    expect(reFormatVenues({ id: 1, name: 'Not defined' }).formatedLabelName).toBe(' () - (, ) - ()')
    expect(reFormatVenues({ id: 1, name: 'Not defined' }, true).formatedLabelName).toBe('')
  })
})

describe('staff', () => {
  test('are found by name and had by id', async () => {
    const [dana] = (await staffUtilService.search('whitlow')).rows
    expect(dana).toMatchObject({
      firstname_usr: 'Dana',
      lastname_usr: 'Whitlow',
      email_label: 'Dana Whitlow <dana.whitlow@example.org>',
    })
    expect(await staffUtilService.getStaffsById([dana.id])).toEqual([dana])
    expect(names(await staffUtilService.getStaffsById([]))).toEqual([])

    // The search text runs across the space into the last name. These rows keep the service's own
    // fields, `staff_id` and `staff_name`, unlike the records above.
    const [row] = await staffService.getStaffMembers('Dana Wh')
    expect(row).toMatchObject({ staff_id: dana.id, staff_name: 'Dana Whitlow' })
    expect(await staffService.getStaffMembersSelected([dana.id])).toEqual([row])
  })

  test('are offered to everybody, but as reporters only those who are assigned', async () => {
    const [dana] = (await staffUtilService.search('whitlow')).rows
    // The other user details are copied over, so that just the assigned staff change. `myStaff()`
    // is called after this and finds Dana alone.
    await configuration.replace({
      userInfo: { ...configuration.get('userInfo'), staffs_assigned: [dana.id] },
    })
    expect((await staffUtilService.search('')).rows.length).toBeGreaterThan(1)
    expect((await staffUtilService.search('', { conditions: myStaff() })).rows).toEqual([dana])
  })

  test('who have left are found by filters alone, and keep their names', async () => {
    const [emre] = (await staffUtilService.search('sakal')).rows
    // Emre was looked up first because a plain search no longer finds him once he is inactive.
    // `everybody` brings him back, and a lookup by id needs no such option.
    service.store.update('users', Number(emre.id), { active: 0 })
    expect((await staffUtilService.search('sakal')).rows).toEqual([])
    expect(names((await staffUtilService.search('sakal', { everybody: true })).rows)).toEqual([emre.name])
    expect(names(await staffUtilService.getStaffsById([emre.id]))).toEqual([emre.name])
  })

  // The name is split at its spaces and the first two words are kept, so "Silva" appears in
  // neither field. One word leaves the last name empty, and null leaves both empty.
  test.each([
    ['Ana Maria Silva', 'Ana', 'Maria'],
    ['Cher', 'Cher', ''],
    [null, '', ''],
  ])('%s has the names %j and %j', (staff_name, firstname_usr, lastname_usr) => {
    expect(reFormatStaffs({ staff_id: 1, staff_name })).toMatchObject({ firstname_usr, lastname_usr })
  })

  test('have access levels, which are asked for once', async () => {
    const levels = await staffService.getStaffAccessLevels()
    expect(levels).toContainEqual(expect.objectContaining({ id_ulv: 1, level_ulv: 'Administrator' }))
    // `toBe` asks for the very same array; an equal one from a second request would fail.
    expect(await staffService.getStaffAccessLevels()).toBe(levels)
  })
})

test('without a network the lists on the device answer', async () => {
  // Fetches the staff list while there is still a network, so that the device has it afterwards.
  await linkedStaffList.get()
  const venues = await venueService.search('car park', { conditions: myVenues() })
  const staff = await staffUtilService.search('whitlow')
  cutOff()
  // The conditions matter here: offline, `listed` applies them to the stored rows itself, and has
  // to arrive at the same venues in the same order as the service did.
  const known = await venueService.search('car park', { conditions: myVenues() })
  expect(known.total).toBe(venues.total)
  expect(names(known.rows)).toEqual(names(venues.rows))
  expect(names((await staffUtilService.search('whitlow')).rows)).toEqual(names(staff.rows))
  await reconnect()
})
