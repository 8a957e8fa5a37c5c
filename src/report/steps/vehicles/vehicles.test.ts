/*
 * Walks through the vehicle pages of a report as its writer would: open the pages, set answers on
 * the step objects, press Next or Back, then compare the page shown, the report and the rows in
 * the store of the test service. Many tests begin with typed, which says yes, enters a number and
 * presses Next. Each test signs in first and reconnects afterwards, so it may leave the network
 * cut off. An editor has to load its record before its fields are read or filled in, hence the
 * awaited refresh calls.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { configuration } from '@/core/configuration'
import { modules } from '@/core/modules'
import { mediaItem } from '@/shared/media/items'
import { readQueue } from '@/shared/device/outbox/queue'
import { fields } from '@/shared/questions/formFields'
import { lookedAt, recordScreens } from '@/shared/records/linked'
import record from '@/shared/registers/vehicles/record'
import { questions } from '@/ui/dialogs'
import { notices } from '@/ui/notices'
import { agree, answer } from '../../../../tests/support/answer'
import { field, openPages, shown } from '../../../../tests/support/report/openPages'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import type { FormState, ReportForm } from '../../model/reportForm'
import type { StoredReport } from '../../model/reportPart'
import type { DescribeVehicleStep } from './describeVehicle.step'
import type { DescribedVehiclesStep } from './describedVehicles.step'
import type { FindVehiclesStep } from './findVehicles.step'
import type { SelectedVehiclesStep } from './selectedVehicles.step'
import type { VehicleIncidentStep } from './vehicleIncident.step'
import type { VehiclesStep } from './vehicles.step'

const FULL = '1'
/**
 * Each inner list is one page. With one question to a page, field(form) tells exactly where a
 * press has led.
 */
const pages = [[fields.vehicles], [fields.findVehicles], [fields.selectedVehicles], [fields.start]]
const describing = [[fields.describeVehicle], [fields.describedVehicles], [fields.start]]

interface Known {
  id: number
  plate: string
}
/** A vehicle of the register, by its whole plate. */
const known = (offset = 0) =>
  service.store.one<Known>(`SELECT id, plate FROM vehicles WHERE plate LIKE '_Q%' LIMIT 1 OFFSET ${offset}`)!

const finderOf = (form: ReportForm) => form.stepOf<FindVehiclesStep>(fields.findVehicles)!

/** The form after somebody said yes and typed a plate. */
async function typed(plate: string, type?: string) {
  const { form, report, step } = await openPages<VehiclesStep>(pages)
  // The place of the report goes along with a vehicle that is written down: the row of NEW 123
  // ends with venue_id 5.
  report.chooseVenue({ id: 5 })
  step.say('yes')
  step.plate = plate
  // Without a type the partial one stays, which say('yes') has set.
  if (type) step.plateType = type
  await form.next()
  const finder = () => finderOf(form)
  // A function, so that the numbers are read from the report at the time of each comparison.
  return { form, report, step, finder, plates: () => report.vehicles.map((one) => one.licence_plate_vtk) }
}

beforeEach(() => signIn())
afterEach(() => reconnect())

test('a number must be one before anybody looks for it', async () => {
  const { form, step } = await openPages<VehiclesStep>(pages)
  await form.next()
  expect(step.errors.answer).toBe('Required')
  step.say('yes')
  // An empty number, one that is a character short, and one that is long enough but has an
  // underscore.
  for (const [plate, message] of [
    ['', 'Vehicle registration number cannot be blank.'],
    ['AB', 'Please enter atleast 3 characters.'],
    ['AB_12', 'Special Characters are not allowed.'],
  ]) {
    step.plate = plate
    await form.next()
    expect([field(form), step.errors.plate]).toEqual([fields.vehicles, message])
  }
  // A message that begins with 'Special' goes into the banner too, while the other two stand at
  // the field alone. Setting the plate empties the banner, so this one comes from the last round.
  expect(form.banner).toEqual(['Special Characters are not allowed.'])
  // A no needs no number: the press passes over both pages about vehicles, though AB_12 was
  // entered last.
  step.say('no')
  await form.next()
  expect(field(form)).toBe(fields.start)
})

test('a whole plate leads to its vehicle, which Next puts into the report once', async () => {
  const { id, plate } = known()
  // As it is copied from a message.
  const copied = `\u200e${plate.toLowerCase().replace(' ', '\u00a0')} `
  // Neither the invisible mark, the small letters, the no-break space nor the space at the end may
  // keep the number from matching its plate.
  const { form, step, finder, plates } = await typed(copied, FULL)
  // The record is merely shown at this point, so the report has no vehicle until the next press.
  expect([field(form), finder().pane, plates()]).toEqual([fields.findVehicles, `record ${id}`, []])
  await form.next()
  expect([field(form), plates()]).toEqual([fields.selectedVehicles, [plate]])
  // The way back and forth looks for nothing that is there already.
  form.show(fields.vehicles)
  expect(step.plate).toBe(plate)
  // The number is in the report already, so next passes over findVehicles, and the plate is listed
  // once, not twice.
  await form.next()
  expect([field(form), plates()]).toEqual([fields.selectedVehicles, [plate]])

  // The no empties the list but sets its vehicles aside, and the yes brings them back.
  step.say('no')
  expect(plates()).toEqual([])
  step.say('yes')
  expect(plates()).toEqual([plate])
})

test('looking at a vehicle of the report brings up to date what the report says of it', async () => {
  const { form, report } = await typed(known().plate, FULL)
  await form.next()
  const [vehicle] = report.vehicles
  // Changed in the store alone, so the entry in the report still has the old colour.
  service.store.update('vehicles', Number(vehicle.id_vtk), { colour: 'Newly blue' })
  recordScreens[modules.vehicle] = async () => ({ default: record })
  // No screen is drawn here. The test plays its part: it loads the record that look has asked for
  // and hands it to onLoaded, which renews the entry.
  shown<SelectedVehiclesStep>(form).look(vehicle)
  const { id, onLoaded } = lookedAt.value!
  onLoaded!(await record.load(id))
  expect(report.vehicles).toMatchObject([{ id_vtk: vehicle.id_vtk, colour_vtk: 'Newly blue' }])
})

test('a part of a plate leads to all that it may belong to, at other venues too', async () => {
  const { id, plate } = known()
  // Four characters with the partial type open a list to choose from, not a record.
  const { form, finder, plates } = await typed(plate.slice(0, 4))
  await expect.poll(() => finder().list?.pages.value?.map((row) => row.id_vtk)).toContain(id)
  // Next chooses nothing from a list by itself, so it stops with the message that the find step
  // has for an empty choice.
  await form.next()
  expect(form.banner).toEqual(['Please add/select a vehicle.'])
  await agree(finder().choose(id))
  expect(plates()).toEqual([plate])
})

test('an unknown vehicle is written down with its number filled in, and becomes a record', async () => {
  const { form, finder, plates } = await typed('NEW 123', FULL)
  await finder().editor!.record.refresh()
  // The number and its type both come over from the page before.
  expect(finder().editor!.fields).toMatchObject({ licence_plate_vtk: 'NEW 123', licence_plate_type: FULL })
  finder().editor!.fields.colour_vtk = 'Red'
  // One press does both: it stores the record and names it in the report, and the pane then shows
  // the record under its new id.
  await form.next()
  const record = service.store.one<Known>("SELECT * FROM vehicles WHERE plate = 'NEW 123'")
  expect(record).toMatchObject({ colour: 'Red', venue_id: 5 })
  expect([finder().pane, plates()]).toEqual([`record ${record!.id}`, ['NEW 123']])
})

test('whoever is no longer at the venue of their report adds a vehicle all the same', async () => {
  // This account may not add a vehicle at venue 5, which typed chooses. The insert is tried again
  // without a venue, and the row ends up at venue 2.
  await signIn('tom.brandt@example.org')
  const { form, finder, plates } = await typed('FAR 55')
  await finder().editor!.record.refresh()
  await form.next()
  expect(plates()).toEqual(['FAR 55'])
  const record = service.store.one("SELECT venue_id FROM vehicles WHERE plate = 'FAR 55'")
  expect(record).toEqual({ venue_id: 2 })
})

test('a corrected number is that of a vehicle that is being written down, or of its record after a yes', async () => {
  const { form, step, finder, plates } = await typed('ZZ99 ZZA', FULL)
  await finder().editor!.record.refresh()
  finder().editor!.fields.colour_vtk = 'Red'
  // Goes back, types another number and presses Next, as somebody does who notices a mistake.
  const correct = async (plate: string) => {
    form.show(fields.vehicles)
    step.plate = plate
    await form.next()
    const { editor } = finder()
    // A form that is open already is left as it is, since 'Red' has to survive the new number.
    if (editor!.record.state === 'idle') await editor!.record.refresh()
    return editor!.fields
  }
  // The vehicle is still a form and no record, so the new number goes straight into it and nobody
  // is asked.
  expect(await correct('QQ11 QQB')).toMatchObject({ licence_plate_vtk: 'QQ11 QQB', colour_vtk: 'Red' })
  await form.next()
  expect(plates()).toEqual(['QQ11 QQB'])
  // Not awaited here: the press waits for the answer to the question, so awaiting it first would
  // hang the test.
  const corrected = correct('QQ11 QQC')
  await expect.poll(() => questions[0]?.text).toBe('Is QQ11 QQC the corrected number of QQ11 QQB?')
  await agree(corrected)
  expect(await corrected).toMatchObject({ licence_plate_vtk: 'QQ11 QQC', colour_vtk: 'Red' })
  // A number that was changed in the form itself wins over the one that is typed on the page
  // before: QQD stays and QQE is dropped.
  finder().editor!.fields.licence_plate_vtk = 'QQ11 QQD'
  expect(await correct('QQ11 QQE')).toMatchObject({ licence_plate_vtk: 'QQ11 QQD' })
  await form.next()
  expect(plates()).toEqual(['QQ11 QQD'])
  // A single row after all the corrections shows that they changed the same record and added none.
  const written = service.store.all<Known>("SELECT plate, colour FROM vehicles WHERE plate LIKE 'QQ11%'")
  expect(written).toEqual([{ plate: 'QQ11 QQD', colour: 'Red' }])
})

// ONE 111 becomes a record and the network stays, ONE 222 is kept in the report alone, and ONE 333
// becomes a record before the network goes.
test.each([
  ['ONE 111', true, true],
  ['ONE 222', false, false],
  ['ONE 333', true, false],
])(
  'otherwise it is another vehicle (%s, network before: %s, now: %s)',
  async (plate, wasOnline, isOnline) => {
    if (!wasOnline) cutOff()
    const { form, step, finder, plates } = await typed(plate)
    const add = async () => {
      await finder().editor!.record.refresh()
      await form.next()
    }
    await add()
    if (!isOnline) cutOff()
    form.show(fields.vehicles)
    step.plate = 'TWO 222'
    // The first two cases bring up the question about a corrected number, which has to be answered
    // before the press can finish. For ONE 333 correctedBy asks nothing, and an answer would find
    // no question.
    const next = form.next()
    // What the register has can't be corrected without it.
    if (isOnline === wasOnline) await answer(false)
    await next
    await add()
    // Whether by a refusal or without a question, the second number adds a vehicle and leaves the
    // first as it was.
    expect(plates()).toEqual([plate, 'TWO 222'])
  },
)

test.each([
  [[fields.vehicles, fields.findVehicles, fields.selectedVehicles]],
  [[fields.vehicles], [fields.findVehicles], [fields.selectedVehicles]],
])('a number goes into the form that is open already, also on one page (%j)', async (...pages) => {
  // Without a network the search gives an empty list at once, so the number leads to a form.
  cutOff()
  const { form, report, step } = await openPages<VehiclesStep>([...pages, [fields.start]])
  step.say('yes')
  form.show(fields.findVehicles)
  await finderOf(form).editor!.record.refresh()
  form.show(fields.vehicles)
  step.plate = 'OPEN 1'
  await form.next()
  // On a single page the press that fills in the form must not also complain that no vehicle was
  // added, so the banner has to be empty.
  expect([finderOf(form).pane, form.banner]).toEqual(['form', []])
  await finderOf(form).editor!.record.refresh()
  await form.next()
  expect(report.vehicles).toMatchObject([{ licence_plate_vtk: 'OPEN 1' }])
})

test('in a submitted incident a number renames no vehicle, whoever wrote it down', async () => {
  const vehicle = { id_vtk: known().id, licence_plate_vtk: known().plate, form_key: 'of a colleague' }
  // The entry has a number and a form_key, as correctedBy wants them, so it is the submission that
  // rules out a correction.
  const stored = {
    ...{ incidentId: 42, isDraft: 0, categoryID: 1, outcomeID: 5, typeId: 10 },
    vehicle: { areVehicleInvolved: 'yes', vehicleList: [vehicle], licence_plate_vtk: known().plate },
  } as StoredReport
  const { form, step } = await openPages<VehiclesStep>(pages, { start: { stored } })
  // What is open for something else follows no number either.
  const finder = finderOf(form)
  // Opens a correction of the vehicle that the report has and leaves it unsaved, to see that the
  // new number does not slip into it.
  await finder.begin('form', known().id)
  await finder.editor!.record.refresh()
  finder.editor!.fields.colour_vtk = 'Green'
  form.show(fields.vehicles)
  step.plate = 'ZD77 QQQ'
  await agree(form.next())
  await finder.editor!.record.refresh()
  // The number stands in a form for another vehicle, and the one in the report keeps its plate.
  expect([finder.pane, finder.editor!.fields.licence_plate_vtk]).toEqual(['form', 'ZD77 QQQ'])
})

test.each([
  ['LEFT 1', {}],
  ['LEFT 2', { skip_validation: 1 as const }],
])(
  'a number that somebody left by the list of parts is looked for before the report goes out (%s, %j)',
  async (plate, more) => {
    const { form, report, step } = await openPages<VehiclesStep>(pages, more)
    step.say('yes')
    // With a vehicle in the report already, the number that nobody has looked for is all that can
    // hold the report back.
    report.vehicles = [{ id_vtk: 3, licence_plate_vtk: 'AB1 CDE' }]
    // Leaves by the list of parts, straight to the last page, and tells where the submit ended,
    // what the banner says and whether anything went out.
    const submit = async ({ form }: { form: ReportForm }) => {
      form.show(fields.start)
      await form.submit()
      return [field(form), form.banner, !!form.delivery]
    }
    step.plate = plate
    // The report itself is saved; the step merely answers that the typed number is not part of it.
    await form.save()
    expect(form.banner[0]).toMatch(/^The report is saved, but not what you are entering/)
    const back = [
      fields.vehicles,
      [`${plate} is not part of this report yet. Please press Next to look for it.`],
      false,
    ]
    // Also with skip_validation, because strict names 'submit elsewhere' as long as the number is
    // unsought.
    expect(await submit({ form })).toEqual(back)
    // It is there again with the answer, and after a reload; one that a build until 2.0 left has been looked for.
    step.say('no')
    step.say('yes')
    // Packing the form and opening new pages from the copy stands for a reload.
    const left = JSON.parse(form.packed) as FormState
    expect(await submit(await openPages(pages, { ...more, start: { left } }))).toEqual(back)
    // Without halfDone the typed text is gone. The number in involvedVehicles alone does not count
    // as unsought, so this report goes out.
    const earlier = { ...left, halfDone: {} }
    expect((await submit(await openPages(pages, { ...more, start: { left: earlier } })))[2]).toBe(true)
    // Looks for the number, and the second press adds the vehicle from the form; after that
    // nothing holds the report back.
    await form.next()
    await finderOf(form).editor!.record.refresh()
    await form.next()
    expect((await submit({ form }))[2]).toBe(true)
  },
)

test.each([FULL, '2'])(
  'a corrected number that the register has leads to its vehicle, once nobody loses what they typed (%s)',
  async (type) => {
    const { form, step, finder } = await typed('ZZ99 ZZA', type)
    await finder().editor!.record.refresh()
    const correct = (plate: string) => {
      form.show(fields.vehicles)
      step.plate = plate
      return form.next()
    }
    // A whole number opens the record it matches; the other type stops at the list, where the pane
    // is an empty string.
    const view = type === FULL ? `record ${known().id}` : ''
    // Nothing but the number has been entered so far, so the form gives way without a question.
    await correct(known().plate)
    expect(finder().pane).toBe(view)
    await correct('ZZ99 ZZA')
    await finder().editor!.record.refresh()
    finder().editor!.fields.colour_vtk = 'Red'
    let asked = correct(known().plate)
    // A no keeps the writer on the page with the number, and the half-written form stays open
    // behind it.
    await answer(false)
    await asked
    expect([field(form), finder().isWriting]).toEqual([fields.vehicles, true])
    asked = correct(known().plate)
    // After a yes the form is given up, and the same number leads where it led at first.
    await agree(asked)
    expect([finder().pane, finder().isWriting]).toEqual([view, false])
  },
)

test('a search that fails says so, and holds nobody up', async () => {
  // Refuses a single request, which is enough: the search is given up at its first failure.
  service.refuseNext('ListVehicles', 500)
  const { finder } = await typed(known().plate)
  expect(notices.at(-1)?.text).toMatch(/could not be searched/)
  // The form comes up with the number in it, although the register has that vehicle.
  await finder().editor!.record.refresh()
  expect(finder().editor!.fields.licence_plate_vtk).toBe(known().plate)
})

test('without a network vehicles are kept in the report with their photos, and can be corrected', async () => {
  cutOff()
  const { form, report, finder, plates } = await typed('OFF 1')
  await finder().editor!.record.refresh()
  finder().editor!.pictures!.items = [await mediaItem(new File(['A car'], 'car.png', { type: 'image/png' }))]
  await form.next()
  // An id of 0 marks a vehicle that has no record in the register.
  expect([field(form), report.vehicles]).toMatchObject([
    fields.selectedVehicles,
    [{ id_vtk: 0, licence_plate_vtk: 'OFF 1' }],
  ])
  const { createReportFiles: files } = await readQueue()
  // The photo waits in the queue of the device, and the entry points to it by its timeStamp,
  // compared here as text.
  expect(report.vehicles[0].fileid?.map(String)).toEqual(files.map(({ timeStamp }) => timeStamp))

  const selected = shown<SelectedVehiclesStep>(form)
  selected.add()
  await finder().editor!.record.refresh()
  // One character is too short for the check of the form, which must stop the press before
  // anything is added.
  finder().editor!.fields.licence_plate_vtk = 'O'
  await form.next()
  expect(finder().editor!.wrong.licence_plate_vtk).toMatch(/^At least 3 characters/)
  finder().editor!.fields.licence_plate_vtk = 'OFF 2'
  await form.next()
  selected.correct(report.vehicles[0])
  await finder().editor!.record.refresh()
  finder().editor!.fields.licence_plate_vtk = 'OFF 3'
  await form.next()
  // The correction takes the place of OFF 1 at the head of the list and does not add a third
  // vehicle.
  expect(plates()).toEqual(['OFF 3', 'OFF 2'])
  await agree(selected.remove(report.vehicles[0]))
  expect(plates()).toEqual(['OFF 2'])
})

test('vehicles of the incident are described one by one, corrected and taken out, and go with a no', async () => {
  const vehicle_status = [{ name: 'Please Select...' }, { name: 'Clamped' }]
  await configuration.replace({ DropdownLists: { vehicle_status } })
  const { form, report, step } = await openPages<VehicleIncidentStep>([
    [fields.vehicleIncident],
    [fields.describeVehicle],
    [fields.describedVehicles],
    [fields.start],
  ])
  await form.next()
  expect([field(form), step.errors.answer]).toEqual([fields.vehicleIncident, 'Required'])
  step.say('yes')
  await form.next()
  const describe = shown<DescribeVehicleStep>(form)
  await form.next()
  expect([field(form), describe.errors.status]).toEqual([fields.describeVehicle, 'Required'])

  const photo = await mediaItem(new File(['A car'], 'car.png', { type: 'image/png' }))
  // A photo has to be among those entered and also be passed to addPhoto, which brings it into the
  // queue.
  describe.entered.photos = [photo]
  await describe.addPhoto(photo, [])
  Object.assign(describe.entered, { licence_plate_vtk: 'ONE 1', status: 'Clamped' })
  await form.next()
  const described = shown<DescribedVehiclesStep>(form)
  const plates = () => described.entries.map((entry) => entry.licence_plate_vtk)
  // The report keeps its own list of file ids, which has to agree with those of its entries.
  expect([plates(), report.fileIds]).toEqual([['ONE 1'], report.linked_vehicle_incident[0].fileid])
  described.add()
  Object.assign(describe.entered, { licence_plate_vtk: 'TWO 2' })
  // Leaving by the list of parts is allowed, but the number without a status is reported as not
  // added.
  form.show(fields.describedVehicles)
  expect(describe.missing().status).toMatch(/not added yet/)
  described.add()
  describe.entered.status = 'Clamped'
  await form.next()
  described.correct(described.entries[0])
  await expect.poll(() => field(form)).toBe(fields.describeVehicle)
  // Going back from a correction that changed nothing returns to the list and leaves no
  // description begun.
  await form.back()
  expect([field(form), describe.isBegun]).toEqual([fields.describedVehicles, false])
  described.correct(described.entries[0])
  await expect.poll(() => field(form)).toBe(fields.describeVehicle)
  describe.entered.licence_plate_vtk = 'ONE 3'
  const newer = await mediaItem(new File(['A car'], 'newer.png', { type: 'image/png' }))
  describe.entered.photos = [newer]
  await describe.addPhoto(newer, [])
  await form.next()
  // The newer photo takes the place of the first one, so its id is the one that remains in the
  // report.
  expect([plates(), report.fileIds]).toEqual([['ONE 3', 'TWO 2'], [newer.id]])
  await expect.poll(() => described.photoOf(described.entries[0])).toMatchObject([{ id: newer.id }])
  await described.addPhoto(described.entries[0], photo, described.photoOf(described.entries[0]))
  expect(report.fileIds).toEqual([photo.id])
  const kept = (await readQueue()).createReportFiles.map(({ timeStamp }) => timeStamp)
  // Replacing a photo also takes the replaced one out of the queue; otherwise it would still be
  // sent.
  expect([kept.at(-1), kept.includes(String(newer.id))]).toEqual([String(photo.id), false])
  await agree(described.remove(described.entries[0]))
  // As TWO 2 is left in the list, back passes over the empty description page and lands on the
  // question.
  await form.back()
  expect([field(form), plates()]).toEqual([fields.vehicleIncident, ['TWO 2']])
  step.say('no')
  await form.next()
  expect([field(form), report.linked_vehicle_incident]).toEqual([fields.start, []])
})

test('whoever may leave answers open keeps a vehicle that was described without its status', async () => {
  await configuration.replace({ DropdownLists: { vehicle_status: [{ name: 'Clamped' }] } })
  const { form, report, step } = await openPages<DescribeVehicleStep>(describing, { skip_validation: 1 })
  step.entered.licence_plate_vtk = 'OPEN 1'
  await form.next()
  expect([field(form), report.linked_vehicle_incident]).toMatchObject([
    fields.describedVehicles,
    [{ licence_plate_vtk: 'OPEN 1' }],
  ])
})

test('a half-described vehicle holds up the report also where answers may stay open', async () => {
  const { form, report, step } = await openPages<DescribeVehicleStep>(describing, { skip_validation: 1 })
  // One whole vehicle is there, so the page lacks none, and what holds up the report is the
  // half-described one.
  report.linked_vehicle_incident = [{ licence_plate_vtk: 'WHOLE 1' }]
  step.entered.licence_plate_vtk = 'HALF 2'
  form.show(fields.start)
  await form.submit()
  expect([field(form), form.delivery]).toEqual([fields.describeVehicle, undefined])
  // With its number emptied the description counts as not begun, and the report may go out.
  step.entered.licence_plate_vtk = ''
  form.show(fields.start)
  await form.submit()
  expect(form.delivery?.of).toBe('submit')
})

test('the register is searched beside the description, which begins with what was found', async () => {
  const { id, plate } = known()
  const { form, report, step } = await openPages<DescribeVehicleStep>(describing)
  const plates = () => report.vehicles.map((one) => one.licence_plate_vtk)
  step.entered.licence_plate_vtk = plate.slice(0, 4)
  step.openRegister()
  // The search beside the description begins with the four characters that were entered there.
  const { search } = step
  await expect.poll(() => search.list?.pages.value?.map((row) => row.id_vtk)).toContain(id)
  await agree(search.choose(id))
  await form.next()
  // Next closes the register and stays on the page: the whole plate is filled in, and the vehicle
  // is now in the report as well.
  expect([field(form), step.pane, step.entered.licence_plate_vtk, plates()]).toEqual([
    fields.describeVehicle,
    '',
    plate,
    [plate],
  ])

  step.openRegister(report.vehicles[0])
  expect(step.pane).toBe(`register record ${id}`)
  // The first step back leaves the record and the second closes the register; neither leaves the
  // page.
  await form.back()
  await form.back()
  expect([field(form), step.pane]).toEqual([fields.describeVehicle, ''])
  // Choosing the same vehicle again takes it out.
  await agree(search.choose(id))
  expect(plates()).toEqual([])
  // Adding a vehicle turns a no into a yes, and taking it out again restores the no.
  report.involvedVehicles = { areVehicleInvolved: 'no' }
  await agree(search.choose(id))
  expect(report.involvedVehicles.areVehicleInvolved).toBe('yes')
  await agree(search.choose(id))
  expect(report.involvedVehicles.areVehicleInvolved).toBe('no')

  step.openRegister()
  search.show('form')
  await search.editor!.record.refresh()
  search.editor!.fields.licence_plate_vtk = 'HALF 1'
  // The form notices a change a little later, so the test waits until it counts as being written.
  await expect.poll(() => search.isWriting).toBe(true)
  form.show(fields.describedVehicles)
  expect(step.missing().status).toMatch(/not added yet/)
  // The form in the register is still open with its number, and the next press adds it to the
  // report.
  form.show(fields.describeVehicle)
  expect([step.pane, search.editor!.fields.licence_plate_vtk]).toEqual(['register form', 'HALF 1'])
  await form.next()
  expect(plates()).toEqual(['HALF 1'])
})

test('a vehicle that is taken out beside a description becomes no record by a correction left elsewhere', async () => {
  cutOff()
  const { form, report } = await openPages([...pages, ...describing])
  // Without a register id the vehicle goes by its key, which begin and choose take in place of the
  // id.
  const named = { id_vtk: 0, key: 'new-1', licence_plate_vtk: 'OFF 1' }
  const describe = form.stepOf<DescribeVehicleStep>(fields.describeVehicle)!
  // Leaves an unsaved correction in the finder it is given; the test does so in both finders for
  // the same vehicle.
  const correct = async (finder: FindVehiclesStep) => {
    await finder.editor!.record.refresh()
    finder.editor!.fields.colour_vtk = 'Red'
    await expect.poll(() => finder.isWriting).toBe(true)
  }
  report.vehicles = [named]
  await finderOf(form).begin('form', named.key)
  await correct(finderOf(form))
  form.show(fields.describeVehicle)
  describe.openRegister(named)
  await correct(describe.search)
  const back = form.back()
  // The answer keeps the correction while the register closes, so both are still unsaved when the
  // vehicle is taken out.
  await answer('keep')
  await back
  expect([field(form), describe.pane]).toEqual([fields.describeVehicle, ''])
  await agree(describe.search.choose(named.key))
  // choose gives up the correction in its own form and in that of the findVehicles page. One that
  // was left could still write the vehicle down.
  expect([report.vehicles, describe.search.isWriting, finderOf(form).isWriting]).toEqual([[], false, false])
})
