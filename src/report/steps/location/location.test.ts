/*
 * Exercises the page that asks where an incident happened, together with the choice of several
 * venues, against the test service. `open` builds a form of two pages, so that a test sees by the
 * page it lands on whether Next was let through. Most checks compare what the step offers with
 * what the report holds, since a way that is merely looked at must leave the report alone. Who is
 * signed in matters: Dana has several venues, while Tom has one and may report nowhere else.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { venueAreas } from '@/shared/device/lists/venueAreas'
import { fields } from '@/shared/questions/formFields'
import { classification, openPages } from '../../../../tests/support/report/openPages'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import type { StoredReport } from '../../model/reportPart'
import type { LocationStep } from './location.step'
import { SeveralVenues } from './severalVenues'

const DANA = 'dana.whitlow@example.org'
const TOM = 'tom.brandt@example.org'

/**
 * Every way is switched on, but not the question for an area, which would hold up Next in tests
 * that are about something else. Tests switch single entries by spreading their own over these.
 */
const everything = {
  ...{ let_me_choose: 1, my_store: 1, locate_me_automatically: 1, multi_location: 1, unknown_location: 1 },
  ...{ add_new_location: 1, add_new_point_of_interest: 1, swas_area: 0 },
}

const venue = (name: string) =>
  service.store.one<{ id: number; lat: number; lng: number }>(
    'SELECT id, latitude AS lat, longitude AS lng FROM venues WHERE name = ?',
    [name],
  )!

/** The device stands at a venue, or doesn't say where it is. */
function standAt(place?: { lat: number; lng: number }) {
  // Without a place `staticApp` is undefined, which stands for a device that gives no position.
  // The stub lasts until `afterEach` removes it.
  const staticApp = place && { latitude: place.lat, longitude: place.lng }
  vi.stubGlobal('APP_CONFIG', { ...APP_CONFIG, staticApp })
}

/** The page about the place and one after it, in a category with these switches. */
async function open(switches: object = everything, start: object = {}, others: { skip_validation?: 1 } = {}) {
  // All categories get the switches, so it doesn't matter which one a test picks.
  const category = classification.category.map((one) => ({ ...one, ...switches }))
  const { form, step, ...more } = await openPages<LocationStep>([[fields.location], [fields.start]], {
    classification: { ...classification, category },
    areas: await venueAreas.get(),
    start: { category: 1, ...start },
    ...others,
  })
  // The step loads the person's own venues without the form waiting for it. An empty list is
  // truthy too, so this also ends for somebody who has none left.
  if (step.hasFewOwn) await expect.poll(() => step.own).toBeTruthy()
  return { ...more, form, step, page: () => form.page?.fields[0] }
}

beforeEach(() => signIn(DANA))
afterEach(() => void vi.unstubAllGlobals())

describe('the ways to say where', () => {
  // While '0' is offered, a few own venues are shown within it and '2' is left out; without '0'
  // (third row) '2' appears and comes first. In the fourth row '5' is preselected although '1'
  // stands before it, because '1' is never a default. With everything off, '0' remains.
  it.each<[who: string, switches: object, ways: string[], first: string]>([
    [DANA, {}, ['0', '1', '3', '4', '5'], '0'],
    [TOM, {}, ['0', '1', '4', '5'], '0'],
    [DANA, { let_me_choose: 0 }, ['2', '1', '3', '5'], '2'],
    [DANA, { let_me_choose: 0, my_store: 0, add_new_point_of_interest: 0 }, ['1', '5'], '5'],
    [DANA, Object.fromEntries(Object.keys(everything).map((name) => [name, 0])), ['0'], '0'],
  ])('%s with %o has %o', async (who, switches, ways, first) => {
    await signIn(who)
    const { step } = await open({ ...everything, ...switches })
    expect([step.ways, step.way]).toEqual([ways, first])
  })
})

describe('a venue', () => {
  it('enters with Next if its writer works at no other, and not by being looked at', async () => {
    await signIn(TOM)
    const { step, form, report, page } = await open()
    const { id } = venue('Quayside Car Park')
    // The step shows the only venue as a suggestion while the report still has '-1'. Next saves it
    // by way of `choose`, which turns '0' into '2' for an own venue when `my_store` is on.
    expect([step.venue?.id, report.venue.id, step.offersOthers]).toEqual([id, '-1', false])
    await form.next()
    expect([page(), report.venue.id, report.locationType]).toEqual([fields.start, id, '2'])
  })

  it('enters with its only area', async () => {
    await signIn(TOM)
    const { step, form, report, page } = await open({ ...everything, swas_area: 1 })
    const entrance = step.areas.find(({ title_vna }) => title_vna === 'Entrance')!
    // The venue is narrowed to one area. With a single area nothing is left to ask, so `choose`
    // takes it along and Next isn't held up.
    step.own = [{ ...step.own![0], swasareas: String(entrance.id_vna) }]
    await form.next()
    expect([page(), report.swasAreaID]).toEqual([fields.start, entrance.id_vna])
  })

  it('that the report names stays a choice for whoever works elsewhere by now', async () => {
    const { id } = venue('Harbour Gate Centre')
    const named = { id, venue_name: 'Harbour Gate Centre' }
    const locations = { locationType: 0, venueId: id }
    await signIn(TOM)
    const reopen = () =>
      open(everything, { stored: { incidentId: 4, categoryID: 1, locations, venue: named } })
    const { step, report } = await reopen()
    const [present] = step.own!
    step.choose(present)
    // `choose` puts the former venue aside before it is replaced. That is how `earlier` can still
    // offer it once the report names another.
    expect([report.venue.id, step.earlier]).toEqual([present.id, named])
    step.choose(step.earlier)
    expect(report.venue.id).toBe(id)

    // With no venue left to him, the ways that need one disappear as soon as the search has
    // answered. '0' stays nevertheless, because the report already names a place of that kind.
    service.store.run('DELETE FROM staff_venues WHERE user_id = 4')
    // Signing in again follows the deletion, so that the session starts from the changed
    // assignments.
    await signIn(TOM)
    const { step: last } = await reopen()
    await expect.poll(() => !last.ways.includes('4')).toBeTruthy()
    expect([last.way, last.earlier]).toEqual(['0', named])
    service.store.run('INSERT INTO staff_venues (user_id, venue_id) VALUES (4, ?)', [present.id])
  })

  it('is near only as far as the person may report there', async () => {
    // Both people stand at the same spot. Tom doesn't get the venue he stands at, only the one
    // where he may report.
    standAt(venue('Harbour Gate Centre'))
    const names = async () => {
      const { step } = await open()
      step.take('1')
      await expect.poll(() => step.near.state).toBe('there')
      return step.near.value!.venues.map(({ venue }) => venue.venue_name)
    }
    expect((await names())[0]).toBe('Harbour Gate Centre')
    await signIn(TOM)
    expect(await names()).toEqual(['Quayside Car Park'])
  })

  it('wants its area and the part of that where the category does', async () => {
    const { step, form, report, page } = await open({ ...everything, swas_area: 1 })
    const [centre] = step.own!
    step.choose(centre)
    // Gives the page after Next and what is missing there. The area is asked for first, and the
    // part only once an area with parts is chosen.
    const press = async () => {
      await form.next()
      return [page(), Object.keys(step.errors)]
    }
    expect(await press()).toEqual([fields.location, ['area']])
    // Looks in areas and parts alike, because 'Tills' is a part and never among the areas. `parts`
    // follows the chosen area, so 'Tills' can be found only after 'Shop floor' was chosen.
    const area = (title: string) =>
      [...step.areas, ...step.parts].find((one) => one.title_vna === title)!.id_vna
    expect(step.areas.map(({ title_vna }) => title_vna)).not.toContain('Tills')
    step.chooseArea(area('Shop floor'))
    expect(step.errors).toEqual({})
    expect(await press()).toEqual([fields.location, ['part']])
    report.swasSubAreaId = area('Tills')
    expect(await press()).toEqual([fields.start, []])
    step.choose(step.own![1])
    // Another venue has other areas, so both answers fall back to 0.
    expect([report.swasAreaID, report.swasSubAreaId]).toEqual([0, 0])
  })

  it('of several organisations has the report filed under one that the person belongs to', async () => {
    const { step, report } = await open()
    // The person's list has 1 and 3 but not 99, so [1, 3] remains to choose from, and the last of
    // them, 3, is preset.
    step.choose({ ...step.own![0], organisation_id: '1,99,3' })
    // Filing runs on after `choose` returns; `next` waits for it, and without this the
    // organisation might not be set yet.
    await step.next()
    expect([step.organisations.map(({ id }) => id), report.userSelectedOrg]).toEqual([[1, 3], 3])
    step.choose({ ...step.own![1], organisation_id: '2' })
    await step.next()
    // A single organisation is taken straight from the venue's text without a lookup, hence the
    // string '2' where the case above has a number.
    expect([step.organisations, report.userSelectedOrg]).toEqual([[], '2'])
  })
})

it('another way changes nothing until somebody says where, and a place of another kind replaces the first', async () => {
  const { step, form, report, page } = await open()
  step.choose(step.own![0])
  // `aside` is left out of the comparison, since that is where the step may note things while
  // somebody only looks at another way.
  const said = () => JSON.stringify({ ...report, aside: undefined })
  const before = said()
  step.take('5')
  await form.next()
  expect([page(), step.errors.place, said()]).toEqual([
    fields.location,
    'Please describe where it happened.',
    before,
  ])
  step.take('3')
  // A longitude of 0 is a real place and must not count as missing.
  step.pin({ lat: 51.5, lng: 0 })
  await form.next()
  await form.save()
  expect(page()).toBe(fields.start)
})

it('a place that was passed over where nobody is held up stays marked', async () => {
  // With `skip_validation` Next goes through although the venue is missing. The mark set by that
  // press must still be there on the way back, while a page not yet pressed shows none.
  const { form, step, page } = await open(everything, {}, { skip_validation: 1 })
  expect(step.errors).toEqual({})
  await form.next()
  await form.back()
  expect([page(), step.errors.place]).toEqual([fields.location, 'Please choose a venue.'])
})

describe('a call for help', () => {
  const call = { outcome: 5, type: 9 }

  it('says by itself where it came from, once', async () => {
    standAt({ lat: 51.5, lng: 0 })
    const { form, report, page, outbox } = await open({ unknown_location: 1 }, call)
    // Nobody presses Next here: the step pins the position of the device and goes on by itself.
    await expect.poll(() => page()).toBe(fields.start)
    await form.save()
    expect(outbox.last).toMatchObject({
      locationType: '3',
      venueID: '-1',
      addLocationFields: { newPoint: 1, newVenue: 0, lat: 51.5, lng: 0, venueId: 0 },
      currentLatLong: { store_latitude: 51.5, store_longitude: 0 },
    })
    await form.back()
    // Coming back must not send the person on again, or they could never correct the place.
    expect([page(), report.newLocation.lng]).toEqual([fields.location, 0])
  })

  it('asks where the device does not know', async () => {
    standAt()
    const { step, page } = await open(everything, call)
    // `locating` is set as soon as the page is entered, so its end means that the device has been
    // asked. Without a position nothing is pinned, and the usual way is shown.
    await expect.poll(() => step.locating).toBeFalsy()
    expect([page(), step.way]).toEqual([fields.location, '0'])
  })
})

describe('a marked place', () => {
  const HERE = { lat: 50.9, lng: -1.4 }
  const THERE = { lat: 51.5, lng: -0.1 }

  it('has the address of where it was put last, also when its writer has gone on', async () => {
    const { step, form, report } = await open()
    step.take('3')
    step.pin(HERE)
    await expect.poll(() => report.newLocation.address_1).toBeTruthy()
    const before = report.newLocation.address_1
    // So the service names a call for help away from any venue.
    report.newLocation.location_name = `${HERE.lat.toFixed(5)}, ${HERE.lng.toFixed(5)}`
    // Moving the pin builds the place anew, so the old address is gone at once, before the new one
    // is known. The name goes as well, because it equals the old coordinates, '50.90000,
    // -1.40000'; a name that somebody had typed would stay.
    step.pin(THERE)
    const { address_1, location_name } = report.newLocation
    expect([address_1, location_name]).toEqual([undefined, ''])
    // The form moves on while the address is still being looked up. It must reach the report all
    // the same.
    await form.next()
    await expect.poll(() => report.newLocation.address_1).toBeTruthy()
    expect(report.newLocation).toMatchObject({ ...THERE, address_1: expect.stringContaining('London') })
    expect(before).not.toBe(report.newLocation.address_1)
  })

  it('gets one later where there was no network, and none if it came with the report', async () => {
    const { step, form, report } = await open()
    cutOff()
    step.take('3')
    step.pin(HERE)
    await form.next()
    await reconnect()
    expect(report.newLocation.address_1).toBeUndefined()
    // Entering the page again repeats the lookup that failed offline.
    await form.back()
    await expect.poll(() => step.address).toBeTruthy()
    await form.next()
    expect(report.newLocation.address_1).toBe(step.address)

    const stored = { incidentId: 4, categoryID: 1, locations: { locationType: 3 }, addLocationFields: HERE }
    const later = await open(everything, { stored })
    await expect.poll(() => later.step.address).toBeTruthy()
    await later.form.next()
    // The step shows an address for the stored pin, but the report keeps exactly what it came
    // with. Otherwise merely opening a report would change it.
    expect(later.report.newLocation).toEqual(HERE)
  })

  it('keeps none where incidents are shown only roughly', async () => {
    const incidentConfig = configuration.get<object>('incidentConfig')
    await configuration.replace({ incidentConfig: { ...incidentConfig, restrictOutcode: true } })
    const { step, form, report } = await open()
    step.take('3')
    step.pin(HERE)
    // The address is found and shown on the page, so its absence from the report below comes from
    // the restriction and not from a failed lookup.
    await expect.poll(() => step.address).toBeTruthy()
    await form.next()
    expect(report.newLocation.address_1).toBeUndefined()
    await configuration.replace({ incidentConfig })
  })
})

describe('several venues', () => {
  const names = ({ venues }: SeveralVenues) => venues.map((one) => one.venue_name)

  it('are found near a postcode, drawn around or all, and each way replaces what was chosen', async () => {
    const { step, report } = await open()
    const several = new SeveralVenues(step)
    // The regions load on their own, and the check of `chosenRegions` below needs them.
    await expect.poll(() => several.regions.value).toBeTruthy()
    await several.searchNear()
    expect(several.problem).toBe('Please enter valid postcode.')
    several.type({ postcode: 'SO14' })
    await several.searchNear()
    expect(names(several)).toContain('Harbour Gate Centre')
    expect(several.chosenRegions.map(({ name_rgs }) => name_rgs)).toEqual(['South'])
    // Only a postcode was typed; the radius of '5' is filled in by the search.
    expect([report.location, step.typed]).toMatchObject([{ postcode: 'SO14', radius: '5' }, {}])

    several.remove(several.venues[0])
    expect(several.chosenRegions).toHaveLength(1)

    const { lat, lng } = venue('Castle Wynd Arcade')
    // A triangle that reaches only 0.0001 to 0.0002 degrees from the venue, so that no neighbour
    // falls into it.
    const around = [
      { lat: lat - 0.0001, lng: lng - 0.0001 },
      { lat: lat + 0.0002, lng },
      { lat: lat - 0.0001, lng: lng + 0.0001 },
    ]
    await several.drawAround(around)
    // Drawing replaces the search: its venues go, and so does the postcode that would otherwise
    // still describe them.
    expect([names(several), report.location.postcode]).toEqual([['Castle Wynd Arcade'], ''])
    await several.chooseAll(true)
    expect(several.venues.length).toBeGreaterThan(50)
    several.leave()
  })

  it('are those that the person may report at, also without a network', async () => {
    await signIn(TOM)
    const { step } = await open()
    const several = new SeveralVenues(step)
    await several.chooseAll(true)
    expect(names(several)).toEqual(['Quayside Car Park'])
    cutOff()
    several.type({ postcode: 'SO14' })
    await several.searchNear()
    // A search that can't be made leaves the earlier choice as it was.
    expect([several.problem, names(several)]).toEqual([
      'Looking for a postcode needs a network.',
      ['Quayside Car Park'],
    ])
    await reconnect()
    several.leave()
  })
})

it('whoever may see only some of several venues chooses among these, and the others stay', async () => {
  await signIn(TOM)
  const own = venue('Quayside Car Park').id
  const others = ['Harbour Gate Centre', 'Northfield Park'].map((name) => venue(name).id)
  // Tom's own venue stands in the middle, so the checks below would notice if the order changed.
  // The report's main venue is the last one, which he may not see.
  const ids = [others[0], own, others[1]]
  const locations = { locationType: 4, venueId: ids[2] }
  const multiple_location = ids.map((id) => ({ id }))
  const last = { id: ids[2], police_force: 2 }
  const stored = { incidentId: 4, categoryID: 1, locations, multiple_location, venue: last }
  const { step, report } = await open(everything, { stored })
  // Their names didn't come at first.
  service.refuseNext('v2/venue', 500)
  const several = new SeveralVenues(step)
  await expect.poll(() => several.records.state).toBe('failed')
  several.choose(several.venues)
  const { lat, lng } = venue('Quayside Car Park')
  await several.drawAround([
    { lat: lat - 0.001, lng: lng - 0.001 },
    { lat: lat + 0.002, lng },
    { lat: lat - 0.001, lng: lng + 0.001 },
  ])
  // Neither choosing nor drawing loses the two venues that he can't see; they are counted in
  // `untold`.
  expect([report.location.venueData, several.untold]).toEqual([ids, 2])
  const [mine] = several.venues

  several.choose([mine])
  // Choosing what was chosen already changes nothing, not even the further details of the main
  // venue.
  expect([report.location.venueData, report.venue]).toEqual([ids, last])
  several.remove(mine)
  expect(report.location.venueData).toEqual(others)
  several.choose([mine])
  // Once removed and chosen again, his venue goes to the end and becomes the main one.
  expect([report.location.venueData, report.venue.id]).toEqual([[...others, own], own])
  await several.chooseAll(true)
  // Choosing all is the exception: it replaces the whole list, including the venues he can't see.
  expect(report.location.venueData).toEqual([own])
  several.leave()
})

it('a stored place shows in its own way, whatever the category offers now', async () => {
  const stored = (locations: { locationType: Id; venueId?: Id }, others: Partial<StoredReport> = {}) => ({
    stored: { incidentId: 4, isDraft: 0, categoryID: 1, locations, ...others },
  })
  const open5 = await open({ let_me_choose: 1 }, stored({ locationType: 5 }, { notes: 'Behind the mill' }))
  expect([open5.step.way, open5.report.location.notes]).toEqual(['5', 'Behind the mill'])
  const near = await open(everything, stored({ locationType: 1, venueId: 3 }))
  // A venue once found nearby is shown under '0', as nobody need be near it now, but the stored
  // kind stays 1.
  expect([near.step.way, near.step.venue?.id, near.report.locationType]).toEqual(['0', 3, 1])
  const venues = [3, 999_999, 1].map((id) => ({ id }))
  const { step } = await open(
    everything,
    stored({ locationType: 4, venueId: 3 }, { multiple_location: venues }),
  )
  const several = new SeveralVenues(step)
  await expect.poll(() => several.venues.length).toBe(2)
  // The id without a venue is dropped, and the others keep the stored order instead of being
  // sorted.
  expect(several.venues.map(({ id }) => id)).toEqual([3, 1])
})

it('what was chosen in one way is there again after a touch in another', async () => {
  const { step, report } = await open()
  step.put('4', { venueData: [3, 1], venue: { id: 1 } })
  step.take('3')
  step.pin({ lat: 51.5, lng: 0 })
  // A report names one place at a time, so the pin clears the venues; they are kept aside for the
  // return to '4'.
  expect(report.location.venueData).toBeUndefined()
  step.take('4')
  expect([report.locationType, report.location.venueData, report.venue.id]).toEqual(['4', [3, 1], 1])
  step.take('3')
  expect(step.point).toEqual({ lat: 51.5, lng: 0 })
})

it('a report needs no venue where there is none', async () => {
  await signIn(TOM)
  // The rows go after the sign-in, so the venues vanish during the session and the step learns of
  // it only by asking the service.
  service.store.run('DELETE FROM staff_venues')
  const { step, form } = await open()
  await expect.poll(() => step.way).toBe('5')
  const other = await open({ unknown_location: 0 })
  await other.form.next()
  // Without '5' no way is left that does without a venue. The message depends on the answer to a
  // search, hence the polling.
  await expect.poll(() => other.step.errors.place).toMatch('There is no venue you can report at.')
  step.describe('Behind the mill')
  await form.next()
  expect(form.page?.fields).toEqual([fields.start])
})
