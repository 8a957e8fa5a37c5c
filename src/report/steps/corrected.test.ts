/*
 * Checks that going back on an answer loses nothing and sends nothing superfluous. Most tests
 * follow one pattern: fill in the report, remember what `filed` gives, change an answer that makes
 * part of it pointless, look at what would go out now, then restore the answer and expect the
 * remembered record again. Several do the second half in a form opened anew through `reopened`, so
 * what was put aside must be part of the packed state. The comparison is of the record to send,
 * not of the report, which may hold more than goes out.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { venueAreas } from '@/shared/device/lists/venueAreas'
import { fields } from '@/shared/questions/formFields'
import { classification, openPages, shown } from '../../../tests/support/report/openPages'
import { signIn } from '../../../tests/support/service'
import type { ProductLine } from '../model/parts/goods'
import { noCalls } from '../model/parts/keyholders'
import type { ChosenVenue } from '../model/parts/place'
import type { Report } from '../model/report'
import type { FormState, ReportForm, Start } from '../model/reportForm'
import type { ClassificationStep } from './classificationStep'
import type { ReportStep } from './contract'
import type { LocationStep } from './location/location.step'
import type { StaffStep } from './staff/staff.step'

/** Whoever corrects something on the way files what they would have filed by giving the last answers at once. */

/** What is sent. A report without a time of its own has the present one. */
const filed = (form: ReportForm) =>
  JSON.parse(JSON.stringify({ ...form.recordToSend('submit'), date: undefined })) as object

/** The form as its page finds it again after it was closed. */
async function reopened(form: ReportForm, ...[pages, more]: Parameters<typeof openPages>) {
  // Going through JSON drops shared references and anything that can't be written down, as a real
  // reopening would. `start` comes last, so the left state wins over a start given in `more`.
  const left = JSON.parse(form.packed) as FormState
  return openPages(pages, { ...more, start: { left } })
}

type Asks = ReportStep & { say: (answer: 'yes' | 'no') => unknown }

describe('what was entered beneath an answer', () => {
  // The file id makes the outbox matter as well: a person who is put aside must not lose their
  // picture.
  const al = { id_usr: 4, firstname_usr: 'Al', fileid: [7] }

  // Each row names the pages, of which the first asks yes or no, and enters something that only a
  // yes has room for.
  it.each<[what: string, pages: number[], enter: (report: Report, step: ReportStep) => unknown]>([
    [
      'offenders',
      [fields.offenders, fields.findOffenders, fields.selectedOffenders],
      ({ offender }) => (offender!.offenderDetails = [al]),
    ],
    [
      'victims',
      [fields.victims, fields.findVictims, fields.selectedVictims],
      ({ victim }) => (victim!.victimDetails = [al]),
    ],
    [
      'witnesses',
      [fields.witnesses, fields.findWitnesses, fields.selectedWitnesses],
      ({ witness }) => (witness!.witnesses = [al]),
    ],
    [
      'vehicles',
      [fields.vehicles, fields.findVehicles, fields.selectedVehicles],
      (report) => (report.vehicles = [{ id_vtk: 3, licence_plate_vtk: 'AB1 CDE' }]),
    ],
    [
      'a vehicle incident',
      [fields.vehicleIncident, fields.describeVehicle, fields.describedVehicles],
      (report) => (report.linked_vehicle_incident = [{ key: 'a' }]),
    ],
    [
      'colleagues',
      [fields.linkedStaff],
      (_, step) => (step as StaffStep).choose([{ caption: 'Dana', value: 6 }]),
    ],
    [
      'the police',
      [fields.police, fields.policeOfficer],
      ({ securityIncident: part }) => (part!.respondingOfficer = { police_log_number: '7' }),
    ],
    [
      'civil recovery',
      [fields.civilRecovery, fields.civilRecoveryForm],
      (report) => {
        // A claim needs an offender with an amount, so both are entered: offender 4 with 75 to
        // recover, then his id among those claimed.
        report.offender = { isOffenderInvolved: 'yes', offenderDetails: [{ ...al, recovery: 75 }] }
        report.civilRecovery.civilRecOffender = [4]
      },
    ],
  ])('is there again with it: %s', async (_what, fields, enter) => {
    // One page for each field, which leaves the yes or no question alone on the first page.
    const pages = fields.map((field) => [field])
    const { form, report, step, outbox } = await openPages<Asks>(pages)
    step.say('yes')
    enter(report, step)
    await form.save()
    // Remembered after saving, so that the `true` expected of `isWritten` below means that this
    // very state is the saved one.
    const before = filed(form)
    step.say('no')
    // Compared as a pair: it is enough that either the record or `isWritten` has changed.
    expect([filed(form), form.isWritten]).not.toEqual([before, true])
    step.say('yes')
    expect([filed(form), form.isWritten]).toEqual([before, true])
    step.say('no')
    // Closed while the answer is "no", the harder case, since what was entered is then in no part
    // of the record.
    const again = await reopened(form, pages)
    await again.form.save()
    // The files may lie among the usual ones or aside, but together they must be the ones from
    // before, with none lost and none doubled.
    expect([...again.outbox.files, ...again.outbox.aside]).toEqual(outbox.files)
    shown<Asks>(again.form).say('yes')
    expect(filed(again.form)).toEqual(before)
  })

  it('of an offender who was named since is nothing', async () => {
    const { report, step } = await openPages<Asks>([[fields.civilRecovery], [fields.civilRecoveryForm]])
    report.offender = { isOffenderInvolved: 'yes', offenderDetails: [{ ...al, recovery: 75 }] }
    step.say('yes')
    step.say('no')
    // The list is replaced while the answer is "no": 5 is new, and 4 is named again without his
    // amount. The second yes gives the 75 back to 4 alone, and 5 gets no amount.
    report.offender.offenderDetails = [{ id_usr: 5 }, al]
    step.say('yes')
    expect(report.offenders).toEqual([{ id_usr: 5 }, { ...al, recovery: 75 }])
  })
})

describe('another place', () => {
  beforeEach(() => signIn('dana.whitlow@example.org'))
  const pages = [[fields.location], [fields.keyholders], [fields.start]]

  const open = async () => {
    // Switched on for all categories, so that the test doesn't depend on which one it starts with.
    const switches = { let_me_choose: 1, multi_location: 1, unknown_location: 1, swas_area: 1 }
    const category = classification.category.map((one) => ({ ...one, ...switches }))
    const more = { classification: { ...classification, category }, areas: await venueAreas.get() }
    const opened = await openPages<LocationStep>(pages, { ...more, start: { category: 1 } })
    // The person's own venues arrive after the page has opened, and both tests need two of them.
    await expect.poll(() => opened.step.own?.length).toBeGreaterThan(1)
    // Enters a keyholder and an answered call to them, as the keyholders' page would leave it in
    // the report. The id tells the calls of one place from those of another.
    const call = ({ report }: typeof opened, staff_id: number) => {
      const keyholder = { staff_id, staff_name: 'Dana' }
      const called = { ...noCalls(keyholder).work_mobile, call_log_outcome: 'Answered' }
      report.KeyholderData = [keyholder]
      report.keyholder = [{ ...noCalls(keyholder), work_mobile: called }]
    }
    return { ...opened, more, call: (id: number) => call(opened, id) }
  }

  it('has its own area, organisation and calls to keyholders, and the first one has them still', async () => {
    const { form, step, report, call, more } = await open()
    const [first, second] = step.own!
    // Two organisations at one venue, so that the choice of 1 below is an answer of its own that
    // can get lost.
    const venue = { ...first, organisation_id: '1,3' }
    step.choose(venue)
    await step.next()
    step.chooseArea(step.areas[0].id_vna)
    report.userSelectedOrg = 1
    call(6)
    const before = filed(form)
    step.choose(second)
    await step.next()
    // Nothing of the first venue carries over: no area, no keyholders, and the organisation is the
    // second venue's own.
    expect(report).toMatchObject({
      swasAreaID: 0,
      KeyholderData: {},
      userSelectedOrg: second.organisation_id,
    })
    // Closed at the second venue, so the first one's area, organisation and calls have to come
    // from what was put aside.
    const again = await reopened(form, pages, more)
    const location = shown<LocationStep>(again.form)
    location.choose(venue)
    await location.next()
    expect(filed(again.form)).toEqual(before)
  })

  it('among several has its own keyholders', async () => {
    const { form, step, call } = await open()
    const [first, second] = step.own!
    step.choose(first)
    await step.next()
    step.chooseArea(step.areas[0].id_vna)
    call(6)
    const before = filed(form)
    step.take('4')
    // The two venues together count as a place of their own, which starts without keyholders and
    // area although the first venue is among them.
    step.put('4', { venueData: [first.id, second.id], venue: second })
    expect(filed(form)).toMatchObject({ KeyholderData: {}, swasSubAreaId: 0 })
    call(7)
    // Back at the single venue keyholder 6 is there again, and 7 stays with the several venues
    // until `take('4')` returns to them.
    step.take('0')
    expect(filed(form)).toEqual(before)
    step.take('4')
    expect(filed(form)).toMatchObject({ KeyholderData: [{ staff_id: 7 }] })
  })
})

it('a slip among the categories changes neither outcome nor type', async () => {
  const pages = [[fields.category], [fields.outcome], [fields.type], [fields.start]]
  const { form, report } = await openPages(pages)
  // Chooses on whichever classification page is shown, then presses Next; the same helper serves
  // category, outcome and type.
  const choose = async (id: number) => {
    await shown<ClassificationStep>(form).choose(id)
    await form.next()
  }
  // Category 1, outcome 5 and type 10 are real choices, and leave the form on the page behind the
  // three.
  for (const id of [1, 5, 10]) await choose(id)
  await form.back()
  await form.back()
  await form.back()
  await choose(2)
  // Category 2 brings outcome 6 and type 9 by itself. Nobody chose these, so they must not replace
  // 5 and 10 for good.
  expect([report.outcomeID, report.typeId]).toEqual([6, 9])
  await form.back()
  // To and fro without Next: passing through category 1 must not disturb what category 2 had.
  for (const id of [1, 2]) await shown<ClassificationStep>(form).choose(id)
  expect([report.outcomeID, report.typeId]).toEqual([6, 9])
  await choose(1)
  // With the first category its outcome and type return, though two others stood in the report in
  // between.
  expect([report.outcomeID, report.typeId]).toEqual([5, 10])
})

describe('what only another type or venue asks for', () => {
  const area = (id_vna: number, title_vna: string) => ({ id_vna, title_vna })
  const ban = { ban_for: { id: 1, val: 'This venue' }, ban_from: '01-02-2027' }
  const sanction = { sanction: { value: 1, name: 'Warned' }, description_san: 'Shown the door' }
  const line = {
    id: 1,
    incident_where: 'Bar',
    incident_brand: 'Tarn',
    incident_unitValue: '9',
    incident_quantity: 1,
  }
  // Type 10 is the one that asks for the ban and the sanction. Sub-type 9 belongs to this answer
  // as well, and has to vanish with the type.
  const said = {
    ...{ categoryID: 1, outcomeID: 5, typeId: 10, subTypes: [9] },
    offender: { isOffenderInvolved: 'yes' as const, offenderDetails: [{ id_usr: 4, ...ban, ...sanction }] },
  }

  async function open(start?: Start) {
    const opened = await openPages([[fields.selectedOffenders], [fields.products], [fields.start]], {
      classification,
      areas: [area(5, 'Door'), area(6, 'Bar')],
      start,
    })
    const { form } = opened
    const incident = {
      enable_incident_sub_type: 1,
      offender_ban_list: { 1: 'This venue' },
      sanctioned_list: [{ value: 1, name: 'Warned' }],
      outcome_type_link: [
        { outcome_id: 5, type_id: 10, offender_fields: { ban: 1, sanctioned: 1 } },
        { outcome_id: 5, type_id: 9, load_stock_value: 1 },
      ],
    }
    // The present settings are spread in first, so only the ones named above change.
    form.configure({ incident: { ...form.configuration.incident, ...incident } })
    return opened
  }

  it('does not go out with this one, and is there again with the other', async () => {
    const { form, report } = await open()
    const venue = { id: 1, swasareas: '5,6' }
    const productTotals = { totalItem: 1, totalItemVal: '9.00', stockLoad: 0 }
    // Cloned, because the constants are shared by the tests and a change to the report would reach
    // the next one.
    Object.assign(report, structuredClone({ ...said, venue, products: [line], productTotals }))
    const before = filed(form)
    expect(before).toMatchObject({
      subTypes: [9],
      offender: { offenderDetails: [{ ...ban, ...sanction }] },
      product: { allProduct: [line] },
    })
    // The report itself still holds everything; only the record to send leaves out what type 9
    // doesn't ask.
    report.typeId = 9
    expect(filed(form)).toMatchObject({ subTypes: [], product: { allProduct: [], totalProductValue: [] } })
    // Searched as text, since these keys may stand at any depth of the record.
    expect(JSON.stringify(filed(form))).not.toMatch(/"ban_for|"sanction|description_san/)
    report.typeId = 10
    // Puts the report at a venue and gives the area that the product line goes out with. The line
    // says "Bar", which is area 6. A venue with area 5 only sends "Door", one with an empty list
    // sends no area, and one that says nothing of areas leaves "Bar" as it is.
    const placeAt = (at: ChosenVenue) => {
      report.venue = at
      return (filed(form) as { product: { allProduct: ProductLine[] } }).product.allProduct[0].incident_where
    }
    expect([{ id: 2, swasareas: '5' }, { id: 3, swasareas: '' }, { id: 4 }].map(placeAt)).toEqual([
      'Door',
      undefined,
      'Bar',
    ])
    // The line in the report was never rewritten, so the first venue brings the first record back.
    report.venue = venue
    expect(filed(form)).toEqual(before)
  })

  it('stays in a submitted incident with the type that it had', async () => {
    // Submitted with type 9, which asks for no ban or sanction by the present settings, and yet
    // the incident has them.
    const stored = { incidentId: 3, isDraft: 0, ...structuredClone(said), typeId: 9, subTypes: [10] }
    const location_details = [{ latitude: 51, longitude: 0 }]
    const { form, report } = await open({ stored: { ...stored, location_details } })
    // An edit elsewhere: what the incident had goes out unchanged, and the location, which nobody
    // touched, isn't sent at all.
    report.report_title = 'At the gate'
    expect(filed(form)).toMatchObject({ subTypes: [10], offender: said.offender })
    expect(filed(form)).not.toHaveProperty('location_details')
    // Another outcome ends that protection. What no longer belongs is sent empty, so that the
    // server clears it.
    report.outcomeID = 6
    expect(filed(form)).toMatchObject({ subTypes: [], location_details: [] })
    expect(JSON.stringify(filed(form))).not.toMatch(/"ban_for|"sanction|description_san/)
  })

  it('goes out empty where the server may have it, and nowhere else', async () => {
    const { form, report } = await open()
    const position = { store_latitude: 51, store_longitude: 0 }
    const say = () => Object.assign(report, { userSelectedOrg: 3, currentLatLong: position })
    const take = () => Object.assign(report, { userSelectedOrg: undefined, currentLatLong: undefined })
    say()
    take()
    // Entered and taken back before anything was saved, so the record doesn't mention it.
    expect(filed(form)).not.toHaveProperty('userSelectedOrg')
    say()
    await form.save()
    // The same after a save: now the empty value has to be sent, or the saved one would remain.
    take()
    expect(filed(form)).toMatchObject({ userSelectedOrg: '', currentLatLong: { store_latitude: '' } })
  })
})

it('what the present category leaves out is no part of a report, and stays in an incident that is changed', async () => {
  const category = classification.category.map((one) => ({
    ...one,
    hideFields: one.name === 'Safety' ? [fields.title, fields.finish] : [],
  }))
  const more = { classification: { ...classification, category } }
  const pages = [[fields.category], [fields.title], [fields.start, fields.finish]]
  const said = { report_title: 'At the gate', date: '01-02-2027 09 00', finish_date: '01-02-2027 10 00' }
  const { form, report } = await openPages(pages, { ...more, start: { category: 1 } })
  Object.assign(report, said, { outcomeID: 6, typeId: 9 })
  const before = filed(form)
  // Category 2 hides title and finish. The title's page drops out, while the page with both times
  // stays with its start alone; the last page is the form's own.
  report.categoryID = 2
  expect(form.onTheWay.map(({ key, fields }) => [key, fields])).toEqual([
    ['all/0', [fields.category]],
    ['all/2', [fields.start]],
    ['all/3', [fields.thankYou]],
  ])
  expect([filed(form), form.isWritten]).toEqual([
    expect.not.objectContaining({ report_title: expect.anything() }),
    false,
  ])
  // The start time shares a page with the finish, so the hidden field must go out of the record
  // singly and not with its page.
  expect(filed(form)).not.toHaveProperty('finish_date')
  report.categoryID = 1
  expect(filed(form)).toEqual(before)

  const stored = {
    incidentId: 3,
    isDraft: 0,
    categoryID: 2,
    outcomeID: 6,
    typeId: 9,
    report_title: 'At the gate',
  }
  const changed = await openPages(pages, { ...more, start: { stored } })
  // Stored under the very category that hides the title, the incident keeps all three pages and
  // the last one.
  expect(changed.form.onTheWay).toHaveLength(4)
})
