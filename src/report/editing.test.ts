/*
 * Checks that an incident survives being opened, paged through and saved again. Nearly all tests
 * go through `inForm`, which opens a wizard, lets the test work on its form, saves, and leaves.
 * The service's own rows, read by `stored`, are then compared with those from before or with
 * expected values. Tests share one service and find their incident with `newest`, so it has to be
 * read before another one is made. The later tests cover taking vehicles out, going on with a
 * draft on another device, and answers that a changed type no longer asks for.
 */
import { clear } from 'idb-keyval'
import { afterEach, beforeAll, describe, expect, it } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { outbox } from '@/shared/device/outbox/outbox'
import { service, signIn } from '../../tests/support/service'
import { nameIn, takeOut } from './model/namedRecords'
import { noCalls } from './model/parts/keyholders'
import { describedVehicles } from './model/parts/vehicleIncident'
import { namedVehicles } from './model/parts/vehicles'
import type { Report } from './model/report'
import type { Preset, ReportForm } from './model/reportForm'
import { ReportWizard } from './wizard'

/** The clocks that devices go by; the service has its own. */
const zones = ['Europe/London', 'UTC', 'America/New_York', 'Australia/Sydney']

/**
 * Kept because the tests below change the zone of the whole process.
 */
const { TZ } = process.env
afterEach(() => void (process.env.TZ = TZ))
beforeAll(async () => {
  // Each writes alone.
  outbox.layOver = ({ json_data }) => Promise.resolve(json_data)
  await clear()
  await signIn()
})

/**
 * The save at the end belongs to each use: whatever `work` changes last is sent without the test
 * saying so. Anything but a clean `saved` fails here, before the wizard is left.
 */
async function inForm(wanted: Preset & { incident?: number }, work: (form: ReportForm) => unknown) {
  const wizard = new ReportWizard(wanted)
  await wizard.opening.refresh()
  const form = wizard.form!
  await work(form)
  await form.save()
  expect(form.delivery).toEqual({ of: 'save', result: 'saved' })
  wizard.leave()
}

/** Shows the pages of all types, to enter what the incident's own doesn't ask for. */
function askEverything(form: ReportForm) {
  // An empty `fieldset_id` in each link lifts the restriction to certain pages. The links are
  // copied, not changed, and the effect ends with this form, so a test that opens the incident
  // again has to call it again.
  const { incident } = form.configuration
  const outcome_type_link = incident.outcome_type_link?.map((link) => ({ ...link, fieldset_id: [] }))
  form.configure({ incident: { ...incident, outcome_type_link } })
}

/** Presses Next as far as it goes. */
async function pageThrough(form: ReportForm) {
  // Stops on the last page, or when `next` leaves the page as it was, which happens where
  // something holds the person up. Without the comparison with `left` such a page would make the
  // loop endless.
  for (let left; left !== form.page && !form.isLast;) {
    left = form.page
    await form.next()
  }
  expect(form.isWritten).toBe(true)
}

/** What the service has of an incident, except when and how it was sent last. */
function stored(id: number) {
  // The members taken out here differ from one save to the next or only tell how it was sent, so
  // they would spoil a comparison of two states. Where nothing was ever sent, `report` stays null
  // instead of becoming an empty object.
  const { updated, sent, ...row } = service.store.one('SELECT * FROM incidents WHERE id = ?', [id])!
  const { incidentTempId, incidentId, insertType, timeOfIncidentCreatae, userID, left_at, ...report } =
    JSON.parse(String(sent ?? '{}'))
  const answers =
    'SELECT question_id, answer FROM incident_answers WHERE incident_id = ? ORDER BY question_id'
  return { ...row, report: sent && report, answers: service.store.all(answers, [id]) }
}

/** The same document as a server writes it that knows no types. */
function loosened(value: unknown): unknown {
  // Swaps the types both ways: 5 becomes `5` as a text, and the text `12` becomes a number. Texts
  // such as `0` or `09` stay, since the pattern wants a first digit from 1 to 9.
  if (typeof value === 'number') return String(value)
  if (typeof value === 'string' && /^[1-9]\d*$/.test(value)) return Number(value)
  if (typeof value !== 'object' || !value) return value
  // `Object.entries` also takes lists apart, so a list of two becomes a record with the keys 0 and
  // 1, and an empty list or record becomes an empty text.
  const members = Object.entries(value).map(([name, member]) => [name, loosened(member)])
  return members.length ? Object.fromEntries(members) : ''
}

const newest = () => service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!.id

describe('an incident that somebody pages through and saves stays as it is', () => {
  // Each kind fills a fresh report in its own way. `venue` is the first venue with keyholders in
  // the configuration; only the kind with the keyholder uses it.
  const kinds: [what: string, preset: Preset, fill: (report: Report, venue: string) => void][] = [
    [
      'with copies, a timetable and a signature',
      { category: 1, outcome: 14, type: 103 },
      (report) => {
        const ask = (id: number) => report.answers.ask(id)!
        ask(5201).chooseOnly([0, 2])
        ask(5211).write('2')
        ask(5211).addCopy()
        // The copy must be added before it can be written to; the indexes mean the first question
        // of the first copy. Its answer has to stay apart from that of the original.
        ask(5211).copies[0][0].write('Grey hood')
        ask(5221).choose(0)
        // Only the start hour of one day is set, so a timetable that is mostly empty has to come
        // back just as empty.
        ask(5221).children[0].setDay(1, { startH: '09' })
        ask(5311).choose(1)
        report.signature = { image: 'data:image/png;base64,AAAA', date: '05/07/2026 13:50' }
        report.finish_date = '05-07-2026 23 50'
      },
    ],
    [
      'with a time in an answer, at several venues',
      { category: 2, outcome: 24, type: 203 },
      (report) => {
        report.answers.ask(5501)!.setDate({ dt: '05-07-2026', hrSelect: '13', minSelect: '40' })
        report.locationType = '4'
        report.location = { venueData: [1, 2] }
      },
    ],
    [
      'whose times nobody entered, at a place in words',
      { category: 3, outcome: 31, type: 301 },
      (report) => {
        report.answers.ask(5601)!.write('AQ12 XYZ')
        report.locationType = '5'
        report.location = { notes: 'Behind the mill' }
      },
    ],
    ['of which only the type is known', { category: 4, outcome: 41, type: 402 }, () => {}],
    [
      'at a place marked on the map',
      { category: 1, outcome: 14, type: 103 },
      (report) => {
        report.locationType = '3'
        // The longitude 0 is a real place and must not be taken for a missing value on the way.
        report.newLocation = {
          newPoint: 1,
          newVenue: 0,
          lat: 51.5,
          lng: 0,
          venueId: 0,
          location_name: 'The mill',
        }
        report.currentLatLong = { store_latitude: 51.5, store_longitude: 0 }
      },
    ],
    [
      'at a venue whose keyholder was called',
      { category: 1, outcome: 14, type: 103 },
      (report, venue) => {
        const keyholder = {
          staff_id: 7,
          staff_name: 'Jo Hale',
          job_profile: 'Guard',
          work_mobile: '07700900123',
        }
        // The time is written without leading zeros and has to come back in just this form.
        const call = {
          call_log_outcome: 'Answered',
          call_log_note: 'Comes',
          call_log_datetime: '5/7/2026 9:5',
        }
        report.locationType = '0'
        report.chooseVenue({ id: Number(venue) })
        report.location = { venueData: venue }
        Object.assign(report, { swasAreaID: 1, swasSubAreaId: 2, userSelectedOrg: 1 })
        report.KeyholderData = [keyholder]
        // Starts from the record without calls for this keyholder and then replaces the entry of
        // one number, so the others stay uncalled.
        report.keyholder = [{ ...noCalls(keyholder), work_mobile: call }]
      },
    ],
    [
      'with everybody and everything that was involved, at venues found on the map',
      { category: 1, outcome: 14, type: 103 },
      (report) => {
        // `Object.assign` would accept any members, so `satisfies` has the compiler check them
        // against the report. The ids 0 and -1 belong to people too and must come back unchanged.
        Object.assign(report, {
          locationType: '4',
          location: {
            venueData: [2, 1],
            regionData: [{ id_rgs: 3 }],
            polygon_points: [{ lat: 52.5, lng: -1.9 }],
            all_locations: false,
            ...{ distanceType: 'Km', postcode: 'AQ1 2XY', radius: '5' },
          },
          offender: {
            isOffenderInvolved: 'yes',
            whyNot: '',
            offenderDetails: [
              { id_usr: 0, firstname_usr: 'Al', is_injury: 1, civilEnforcementList: [{ id: 1, value: 9 }] },
            ],
            actionTaken: { 0: 2 },
          },
          victim: { isvictimInvolved: 'no', victimDetails: '' },
          witness: { isWitnessInvolves: 'yes', witnesses: [{ id_usr: -1, categories: [{ id_uct: 3 }] }] },
          involvedVehicles: { areVehicleInvolved: 'no' },
          vehicleIncident: 'yes',
          linked_vehicle_incident: [{ status: 'Parked' }],
          securityIncident: {
            isPoliceInform: 'yes',
            isPoliceAttending: true,
            respondingOfficer: { log: '12' },
          },
          products: [{ id: 1, incident_brand: 'Tarn', incident_unitValue: '45.00', incident_checkbox: true }],
          productTotals: { totalItem: 1, totalItemVal: '45.00', stockLoad: 0 },
          linked_equipment_incident: [{ id: 1, equipment_assetNumber: 'A7' }],
          civilRecovery: { hasCivilRec: 'yes', whyNot: '', civilRecOffender: [0] },
          linkedStaff: { isSet: true, linkedStaff: [{ caption: 'Jo Hale', value: 7 }] },
        } satisfies Partial<Report>)
      },
    ],
  ]

  // Picks what a person can enter, with the members of the location lifted to the top. The trip
  // through JSON makes a copy that later changes to the report don't reach, and drops members that
  // are undefined, so that `toMatchObject` doesn't ask for them.
  const entered = ({ location, ...report }: Report) => {
    const { venueData, regionData, polygon_points, distanceType, postcode, radius, notes } = location
    const { offender, victim, witness, linked_vehicle_incident, vehicleIncident, securityIncident } = report
    const { products, productTotals, linked_equipment_incident, civilRecovery, linkedStaff } = report
    const { KeyholderData, keyholder, signature, report_title, date, finish_date } = report
    const { newLocation, currentLatLong, swasAreaID, swasSubAreaId, userSelectedOrg } = report
    return JSON.parse(
      JSON.stringify({
        venueData,
        ...{ newLocation, currentLatLong, swasAreaID, swasSubAreaId, userSelectedOrg },
        ...{
          regionData,
          polygon_points,
          distanceType,
          postcode,
          radius,
          notes,
          linkedStaff,
          date,
          finish_date,
        },
        ...{
          offender,
          victim,
          witness,
          linked_vehicle_incident,
          vehicleIncident,
          securityIncident,
          products,
        },
        ...{ productTotals, linked_equipment_incident, civilRecovery, KeyholderData, keyholder, signature },
        ...{ report_title, answer: report.involvedVehicles?.areVehicleInvolved },
      }),
    )
  }

  it.each(kinds)('%s', async (_what, preset, fill) => {
    // Two dates in four zones make eight rounds for each kind. A quarter to midnight in New York
    // is already the next day in UTC, so a time that is converted in one direction only would come
    // back with another hour or date.
    for (const date of ['05-07-2026 13 45', '05-12-2026 23 45']) {
      for (const zone of zones) {
        // Node goes by the new zone for dates handled from here on, so it is set before the form
        // is opened.
        process.env.TZ = zone
        let all = {}
        await inForm(preset, (form) => {
          // Otherwise the parts that the type doesn't ask for would be left out of what is sent,
          // and the comparison would have nothing to find.
          askEverything(form)
          const { report, configuration } = form
          Object.assign(report, { report_title: 'At the gate', date })
          fill(report, configuration.venuesWithKeyholders![0])
          // Taken before the save, so the reopened form is measured against what was entered and
          // not against what saving made of it.
          all = entered(report)
        })
        const id = newest()
        const before = stored(id)
        await inForm({ incident: id }, (form) => {
          // First the form must show what was entered; then paging through and the save in
          // `inForm` must leave the service's rows as they were.
          expect(entered(form.report)).toMatchObject(all)
          return pageThrough(form)
        })
        expect(stored(id)).toEqual(before)
      }
    }
  })

  it('also where the server mixes up numbers with texts, and lists with records or nothing', async () => {
    const [[, preset, fill]] = kinds
    await inForm(preset, ({ report }) => {
      // A title of digits only is turned into a number by `loosened`, yet it has to be stored as
      // text again.
      report.report_title = '4711'
      fill(report, '')
    })
    const id = newest()
    const { report, ...before } = stored(id)
    const { dynamicQues, report_title, date } = report
    // Fetches the service's real answer and has the next request for the details answered with its
    // loosened form, at status 200, so the form sees a success with odd types.
    const url = address(constanObject.GET_EDIT_DETAIL, id)
    const { data } = await webRequestObject.postRequest<{ data: object }>('GET', url)
    service.refuseNext('editIncidentDetails', 200, { data: loosened(data) })
    await inForm({ incident: id }, pageThrough)
    expect(stored(id)).toMatchObject({ ...before, report: { dynamicQues, report_title, date } })
  })

  it('as the organisation had it from the beginning', async () => {
    // Takes the newest incident of each type, separately for April to September and for the other
    // months, so both summer and winter time occur. `sent IS NULL` limits it to incidents that no
    // form has sent yet.
    const incidents = service.store.all<{ id: number }>(
      `SELECT max(id) AS id FROM incidents WHERE org_id = 655 AND status <> 4 AND sent IS NULL
       GROUP BY type_id, strftime('%m', date) BETWEEN '04' AND '09'`,
    )
    for (const [index, { id }] of incidents.entries()) {
      // The zones take turns: the fifth incident, with index 4, gets the first zone again.
      process.env.TZ = zones[index % zones.length]
      // `report` is null here because nothing was sent before. The save below fills it, so it is
      // left out of the comparison.
      const { report, ...before } = stored(id)
      await inForm({ incident: id }, async (form) => {
        await pageThrough(form)
        // If the paging got stuck, the title of that page is the message of the failure.
        expect(form.isLast, form.page?.field_group_title).toBe(true)
      })
      expect(stored(id)).toMatchObject(before)
    }
    // Saving without a change must not leave an entry of this kind in the trail.
    expect(service.store.all("SELECT * FROM incident_trail WHERE kind = 'report'")).toEqual([])
  })

  it('whichever part somebody goes to first', async () => {
    const { id } = service.store.one<{ id: number }>(
      'SELECT max(id) AS id FROM incidents WHERE org_id = 655 AND status <> 4',
    )!
    await inForm({ incident: id }, async (form) => {
      const part = form.entries.at(-1)!
      // Goes straight to the last part without passing those before it, which must neither stop
      // the jump nor put anything in the banner.
      await form.jump(part)
      expect([form.page?.key, form.banner]).toEqual([part.key, []])
    })
  })
})

it('takes the last vehicles out of a saved report, also when it is opened anew', async () => {
  // Counts both lists as they were sent, first the named vehicles and then the described ones, so
  // `[1, 1]` means one of each.
  const vehicles = (id: number) => {
    const { vehicle, linked_vehicle_incident } = stored(id).report
    return [vehicle.length, linked_vehicle_incident.length]
  }
  const name = (form: ReportForm) => {
    askEverything(form)
    const { report } = form
    // A vehicle that was typed in has no id of its own yet, so the key identifies it, and
    // `takeOut` is given that key later.
    nameIn(namedVehicles, report, { id_vtk: 0, key: 'new-1', licence_plate_vtk: 'ONE 1' })
    nameIn(describedVehicles, report, { key: 'new-2', licence_plate_vtk: 'TWO 2' })
    report.vehicleIncident = 'yes'
  }
  const empty = (form: ReportForm) => {
    askEverything(form)
    const { report } = form
    takeOut(namedVehicles, report, 'new-1')
    takeOut(describedVehicles, report, 'new-2')
  }
  await inForm({ category: 1, outcome: 14, type: 103 }, async (form) => {
    // This save and the one at the end of `inForm` come from the same form: the first stores the
    // vehicles, the second has to send the emptied lists and not just leave them out.
    name(form)
    await form.save()
    expect(vehicles(newest())).toEqual([1, 1])
    empty(form)
  })
  const id = newest()
  expect(vehicles(id)).toEqual([0, 0])
  // The same again across separate openings, so the keys must have come back from the service for
  // `takeOut` to find the vehicles.
  await inForm({ incident: id }, name)
  expect(vehicles(id)).toEqual([1, 1])
  await inForm({ incident: id }, empty)
  expect(vehicles(id)).toEqual([0, 0])
})

it('opens a draft on another device where it was left, with the parts that were filled in', async () => {
  let left = ''
  await inForm({ category: 1, outcome: 14, type: 101 }, async (form) => {
    form.report.chooseVenue({ id: 1 })
    form.report.location = { locationType: '0', venueData: 1 }
    form.report.report_title = 'At the gate'
    // Presses Next twice; the names only tell which pages are passed.
    for (const _page of ['location', 'title']) await form.next()
    form.report.namesBy.offenders = 'Add'
    left = form.page!.key
  })
  // Empties the device's storage and signs in anew, so whatever the form shows afterwards came
  // from the service.
  await clear()
  await signIn()
  await inForm({ incident: newest() }, async (form) => {
    expect([form.page?.key, form.report.report_title]).toEqual([left, 'At the gate'])
    expect(form.report.namesBy).toEqual({ offenders: 'Add' })
    await form.openTab('1')
    const part = form.entries.find(({ fieldSetId }) => fieldSetId === 'st3')!
    await form.jump(part)
    expect([form.page?.key, form.banner]).toEqual([part.key, []])
  })
})

describe('what the pages of a report no longer ask for', () => {
  const THEFT = 101
  const OTHER = 103
  const theft = { category: 1, outcome: 14, type: THEFT }

  const fill = ({ report }: ReportForm) =>
    void Object.assign(report, {
      offender: {
        ...{ isOffenderInvolved: 'yes', whyNot: '', actionTaken: { 7: 2 } },
        offenderDetails: [{ id_usr: 7, recovery: 90, sentenced: 'true' }],
      },
      products: [{ id: 1, incident_unitValue: '45.00', incident_quantity: 1, incident_checkbox: true }],
      productTotals: { totalItem: 1, totalItemVal: '45.00' },
      securityIncident: { isPoliceInform: 'yes', respondingOfficer: { police_log_number: '412' } },
      linkedStaff: { isSet: true, linkedStaff: [{ caption: 'Jo Hale', value: 7 }] },
      civilRecovery: { hasCivilRec: 'yes', whyNot: '', civilRecOffender: [7] },
    })

  /** What the service has of all that a theft asks for, and what an incident says about the police. */
  function said(id = newest()) {
    // `details` is a JSON text in the incident's own row, apart from the document that was sent,
    // so the police number is checked in both places' terms. The offender must still be there,
    // since only some of his members depend on the type.
    const { report, details } = stored(id) as ReturnType<typeof stored> & { details: string }
    const { offender, product, securityIncident, linkedStaff, civilRecovery } = report
    const [{ recovery, sentenced }] = offender.offenderDetails
    return {
      ...{ recovery, sentenced, actionTaken: offender.actionTaken, goods: product.allProduct.length },
      ...{ products: service.store.count('incident_products WHERE incident_id = ?', [id]) },
      ...{ police: securityIncident?.isPoliceInform, log: JSON.parse(details).police_log_number },
      ...{ staff: linkedStaff?.linkedStaff.length, claims: civilRecovery.hasCivilRec },
    }
  }
  const all = {
    ...{ recovery: 90, sentenced: 'true', actionTaken: { 7: 2 }, goods: 1, products: 1 },
    ...{ police: 'yes', log: '412', staff: 1, claims: 'yes' },
  }
  // The expected values of a type that doesn't ask: lists are empty, an action becomes an empty
  // text, and the other members are gone.
  const nothing = {
    ...{ recovery: undefined, sentenced: undefined, actionTaken: '', goods: 0, products: 0 },
    ...{ police: undefined, log: '', staff: undefined, claims: undefined },
  }

  it('does not go out, and is there again with the type that asks for it', async () => {
    await inForm(theft, async (form) => {
      fill(form)
      form.report.chooseType(OTHER)
      await form.save()
      // The number was never stored at this point, so it is undefined. After it has been stored
      // once, leaving it out blanks it, which is why the last check of this test expects an empty
      // text.
      expect(said()).toEqual({ ...nothing, log: undefined })
      // The form still holds what it didn't send, so going back to the first type brings all of it
      // into the next save without filling it in again.
      form.report.chooseType(THEFT)
      await form.save()
      expect(said()).toEqual(all)
      form.report.chooseType(OTHER)
    })
    expect(said()).toEqual(nothing)
  })

  it('stays in an incident until a changed answer removes its page', async () => {
    await inForm(theft, fill)
    const id = newest()
    // A change that has nothing to do with the type must not cost any of the other answers.
    await inForm({ incident: id }, ({ report }) => void (report.report_title = 'At the gate'))
    expect(said(id)).toEqual(all)
    // The organisation has changed its form since, which nobody answered for.
    await inForm({ incident: id }, (form) => {
      const { incident } = form.configuration
      const outcome_type_link = incident.outcome_type_link?.map((link) => ({
        ...link,
        fieldset_id: ['st57', 'st7', 'st8', 'st9'],
      }))
      // The pages change here through the configuration and not through an answer, so what was
      // stored has to stay even though the title is saved with it.
      form.configure({ incident: { ...incident, outcome_type_link } })
      form.report.report_title = 'Behind the gate'
    })
    expect(said(id)).toEqual(all)
    // Now an answer changes, and with it the pages: the save at the end of `inForm` removes what
    // they no longer ask for.
    await inForm({ incident: id }, ({ report }) => report.chooseType(OTHER))
    expect(said(id)).toEqual(nothing)
    // Fills everything in under the first type and changes back before saving, so none of it may
    // reach the service.
    await inForm({ incident: id }, (form) => {
      form.report.chooseType(THEFT)
      fill(form)
      form.report.chooseType(OTHER)
    })
    expect(said(id)).toEqual(nothing)
  })
})
