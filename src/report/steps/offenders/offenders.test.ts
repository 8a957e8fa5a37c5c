/*
 * Takes the offender pages of a report through a test service, with the network cut off or answers
 * refused where a test needs it. Tests either start from openFinder, which answers yes and goes on
 * to the finder, or open the pages themselves, one field to a page or all on one. What they check
 * is the report's own list of offenders, the rows and pictures in the service's store, and the
 * queue of files on the device.
 */
import { clear } from 'idb-keyval'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { nextTick } from 'vue'
import type { Id } from '@/core/ids'
import { readQueue } from '@/shared/device/outbox/queue'
import { mediaItem } from '@/shared/media/items'
import { forgetPictures } from '@/shared/media/pictures/pictures'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import { RecordPictures } from '@/shared/media/recordPictures/recordPictures'
import { fields } from '@/shared/questions/formFields'
import type { Answer } from '@/ui/dialogs'
import { picturesOf } from '../../../../service/data/recordPictures'
import { agree, answer } from '../../../../tests/support/answer'
import { field, openPages, shown } from '../../../../tests/support/report/openPages'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import type { FormState } from '../../model/reportForm'
import type { StoredReport } from '../../model/reportPart'
import type { FindOffendersStep } from './findOffenders.step'
import type { OffendersStep } from './offenders.step'
import type { SelectedOffendersStep } from './selectedOffenders.step'

/**
 * With one field to a page, each step can be reached, skipped or returned to by itself.
 */
const pages = [[fields.offenders], [fields.findOffenders], [fields.selectedOffenders], [fields.start]]
/**
 * Without the page of selected offenders, the finder leads straight to the last page.
 */
const finding = [[fields.offenders], [fields.findOffenders], [fields.start]]
const status = { id_it: 3, name_it: 'Got away', civil_recovery_it: 0 }
/**
 * chooseStatus(…, 3) picks the entry under this key, and its civil_recovery_it of 0 is what the
 * tests then look for in the report.
 */
const incident = { offender_status: { 3: status }, offendersStatusCheck: true }

/** The form at the page that finds offenders. */
async function openFinder(way: 'List' | 'Add' = 'List') {
  // The order matters: the way can only hold Next up once the answer is yes, so both are given
  // before form.next(), which would otherwise stay on the first page. Venue 2 is the one that a
  // new offender's record is expected to carry.
  const { form, report } = await openPages<OffendersStep>(pages)
  report.chooseVenue({ id: 2 })
  form.configure({ incident: { ...form.configuration.incident, ...incident } })
  shown<OffendersStep>(form).say('yes')
  shown<OffendersStep>(form).way = way
  await form.next()
  const finder = shown<FindOffendersStep>(form)
  const named = () => report.offenders.map(({ id_usr }) => Number(id_usr))
  return { form, report, finder, named }
}

/**
 * The finder must have its form open, as there is no editor otherwise. The record is awaited
 * first, and only then are the given fields laid over those of the form.
 */
async function type(finder: FindOffendersStep, fields: object) {
  await finder.editor!.record.refresh()
  Object.assign(finder.editor!.fields, fields)
}

/**
 * The offset counts from 0 in the order of the ids, so idOf(1) is the second lowest with this
 * org_id. Different offsets give different people, and an offset beyond the last row makes the
 * test fail here.
 */
const idOf = (offset: number): Id =>
  service.store.one<{ id: number }>(
    `SELECT id FROM offenders WHERE org_id = 655 ORDER BY id LIMIT 1 OFFSET ${offset}`,
  )!.id

// The storage is emptied before the sign-in, so nothing that the sign-in may keep there is lost.
beforeEach(async () => {
  await clear()
  await signIn()
})
// Runs after a failed test too, so a network that was cut off doesn't stay so for the next one.
afterEach(() => reconnect())

test('nobody is asked for names where nobody did it, but why', async () => {
  const { form, report } = await openPages<OffendersStep>(pages)
  const step = shown<OffendersStep>(form)
  await form.next()
  expect([form.banner, step.errors.answer]).toEqual([
    ['You have some form errors. Please check below.'],
    'Required',
  ])
  step.say('yes')
  await form.next()
  expect(form.banner).toEqual(['Insufficient Information: Please Select the required fields.'])
  // Somebody is put in by hand, because say('yes') starts with an empty list. Only so can the test
  // see the names go with the no and return with the next yes.
  report.offender!.offenderDetails = [{ id_usr: 7 }]
  step.say('no')
  await form.next()
  expect([report.offenders, step.errors.reason]).toEqual([[], 'Please say why.'])
  step.say('yes')
  expect(report.offenders).toEqual([{ id_usr: 7 }])
  step.say('no')
  report.offender!.whyNot = 'Found in the morning'
  await form.next()
  expect(field(form)).toBe(fields.start)
})

test.each([true, false])(
  'one page may ask all of it: a no leaves only the question, a yes brings back what was half written (%s)',
  async (isOnline) => {
    if (!isOnline) cutOff()
    const { form, report, step } = await openPages<OffendersStep>([
      [fields.offenders, fields.findOffenders, fields.selectedOffenders],
    ])
    const [, finder] = form.steps as [OffendersStep, FindOffendersStep]
    step.say('yes')
    step.way = 'Add'
    // The question and the way are both answered by now, so it is the finder on the same page that
    // stops the report.
    await form.submit()
    expect([form.banner, form.delivery]).toEqual([['Please add/select an offender.'], undefined])
    finder.show('form')
    await type(finder, { firstname_usr: 'Half' })
    // The answer changes while the form is open and nothing of it is saved. The page then shrinks
    // to the question alone, yet the half-written person has to outlast that.
    step.say('no')
    step.part!.whyNot = 'Nobody was seen'
    expect([form.page?.fields, form.isLast, form.onTheWay[0].fields]).toEqual([
      [fields.offenders],
      true,
      [fields.offenders],
    ])
    step.say('yes')
    expect([form.steps[1], finder.editor?.fields.firstname_usr]).toEqual([finder, 'Half'])

    await form.next()
    // With a network the first Next makes a record and stops beside it, so it takes a second one
    // to go on. Without a network the person goes straight into the report, and one is enough.
    if (isOnline) await form.next()
    expect([report.offenders, form.isLast]).toMatchObject([[{ firstname_usr: 'Half' }], true])
    await form.submit()
    expect(form.delivery?.of).toBe('submit')
  },
)

test('whoever is taken out while somebody corrects them becomes no record by that', async () => {
  const { form, report, step } = await openPages<OffendersStep>([
    [fields.offenders, fields.findOffenders, fields.selectedOffenders],
  ])
  step.say('yes')
  step.way = 'Add'
  const [, finder, selected] = form.steps as [OffendersStep, FindOffendersStep, SelectedOffendersStep]
  // Al is written down without a network, so the report holds him while the register has no record
  // of him. Once the network is back, saving a correction of him could make one.
  cutOff()
  finder.show('form')
  await type(finder, { firstname_usr: 'Al' })
  await form.next()
  await reconnect()
  const [al] = report.offenders
  selected.correct(al)
  // The correction isn't awaited, so the test waits until the finder shows this very person before
  // it types.
  await expect.poll(() => finder.shownId).toBe(String(al.id_usr))
  await type(finder, { firstname_usr: 'Alan' })
  expect(finder.isWriting).toBe(true)
  await agree(selected.remove(al))
  // Counted after the removal and before Next, so a record made from the open correction would
  // show as a difference.
  const known = service.store.count('offenders')
  await form.next()
  expect([report.offenders, finder.isWriting, form.banner]).toEqual([
    [],
    false,
    ['Please add/select an offender.'],
  ])
  expect(service.store.count('offenders')).toBe(known)
})

test('Back leads out of a correction also where one page asks all of it', async () => {
  cutOff()
  const all = [fields.offenders, fields.findOffenders, fields.selectedOffenders]
  const { form, report } = await openPages([[fields.title], all])
  report.report_title = 'At the gate'
  report.offender = { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr: 0, firstname_usr: 'Al' }] }
  await form.next()
  const [, finder, selected] = form.steps as [OffendersStep, FindOffendersStep, SelectedOffendersStep]
  const goBack = async (said: Answer) => {
    // Going back asks a question first. Its promise is kept aside and awaited only after the
    // answer, or the test would wait for itself.
    const back = form.back()
    await answer(said)
    await back
  }
  selected.correct(report.offenders[0])
  await type(finder, { firstname_usr: 'Alan' })
  // 'keep' leaves the page and holds on to the correction, which is there again after Next. The
  // answer true further down gives it up: the writer stays on the page and the finder returns to
  // its list.
  await goBack('keep')
  expect(field(form)).toBe(fields.title)
  await form.next()
  await finder.editor!.record.refresh()
  expect(finder.editor!.fields.firstname_usr).toBe('Alan')
  await goBack(true)
  expect([field(form), finder.view, finder.isWriting]).toEqual([fields.offenders, 'list', false])
})

test('a correction passes over the list where somebody is named', async () => {
  const stored: StoredReport = {
    ...{ incidentId: 42, isDraft: 0, categoryID: 1, outcomeID: 5, typeId: 10 },
    offender: { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr: 7 }] },
  }
  // The finder's page lies between the two, and is passed over because offenderDetails already
  // names somebody.
  const { form } = await openPages(pages, { start: { stored } })
  await form.next()
  expect(field(form)).toBe(fields.selectedOffenders)
})

test('an answer opens that a server has stored in part', async () => {
  // The cast lets through what the type forbids. whyNot is missing altogether, and the step has to
  // take that as a reason not given and not fail on it.
  const stored = {
    ...{ incidentId: 42, isDraft: 1, categoryID: 1, outcomeID: 5, typeId: 10 },
    offender: { isOffenderInvolved: 'no', offenderDetails: '' },
    vehicle: { areVehicleInvolved: 'yes', licence_plate_vtk: null, vehicleList: '' },
  } as unknown as StoredReport
  const { form } = await openPages([[fields.offenders, fields.vehicles], [fields.start]], {
    start: { stored },
  })
  await form.next()
  expect(form.steps.map(({ errors }) => Object.keys(errors))).toEqual([['reason'], ['plate']])
})

describe('in the list', () => {
  test('looking at somebody or correcting them names nobody; Next does, once', async () => {
    const { form, report, finder, named } = await openFinder()
    await form.next()
    expect([field(form), form.banner]).toEqual([fields.findOffenders, ['Please add/select an offender.']])

    const id = idOf(4)
    finder.show('record', id)
    await finder.record!.refresh()
    finder.show('form', id)
    await type(finder, { lastname_usr: 'Corrected' })
    // This Next only saves the correction and returns to the record. It takes another one, from
    // the record itself, to name the person.
    await form.next()
    expect([finder.pane, named()]).toEqual([`record ${id}`, []])
    await finder.record!.refresh()
    // Whoever leaves the report beside a record keeps it as it was.
    await form.save(true)
    expect(named()).toEqual([])
    await form.next()
    expect([field(form), named()]).toEqual([fields.selectedOffenders, [id]])

    const selected = shown<SelectedOffendersStep>(form)
    await form.next()
    expect(form.banner).toEqual(['Please provide the status of offender.'])
    // The status puts civil_recovery_it into the entry. The second correction below must change
    // the name and leave that value alone.
    selected.chooseStatus(report.offenders[0], 3)
    await form.back()
    finder.show('form', id)
    await type(finder, { lastname_usr: 'Again' })
    await form.next()
    await finder.record!.refresh()
    await form.next()
    // toMatchObject compares the length of an array too, so this also shows that naming the same
    // person again adds no second entry.
    expect(report.offenders).toMatchObject([{ lastname_usr: 'Again', civil_recovery_it: 0 }])
  })

  test('rows are added and taken out once somebody agrees', async () => {
    const { finder, named } = await openFinder()
    await agree(finder.choose(idOf(1)))
    await agree(finder.choose(idOf(2)))
    // Choosing a row that is already named takes it out: first 1, then 1 and 2, and after this
    // only 2.
    await agree(finder.choose(idOf(1)))
    expect(named()).toEqual([idOf(2)])
  })
})

test('somebody new becomes a record of the venue and is named', async () => {
  const { form, finder, named } = await openFinder('Add')
  await finder.editor!.record.refresh()
  // A form with nothing typed into it counts as nobody, so Next stops with the banner and makes no
  // record.
  await form.next()
  expect(form.banner).toEqual(['Please add/select an offender.'])
  await type(finder, { firstname_usr: 'Ines', sex_usr: '2' })
  await form.next()
  const { id, venue_id } = service.store.one<{ id: number; venue_id: number }>(
    "SELECT id, venue_id FROM offenders WHERE first_name = 'Ines'",
  )!
  // The venue is the one chosen in openFinder, although nobody typed it into the form. The person
  // is named as soon as the record exists, while the finder still shows it.
  expect([venue_id, finder.pane, named()]).toEqual([2, `record ${id}`, [id]])
})

test.each([
  ['dana.whitlow@example.org', 'may see others'],
  ['tom.brandt@example.org', 'may only add some'],
])(
  'somebody new whose photo was on its way when the page closed is in the report, and the next one is another: %s %s',
  async (email) => {
    // This takes the place of the sign-in before each test, so the same steps run with different
    // rights.
    await signIn(email)
    const { form, finder } = await openFinder('Add')
    await type(finder, { firstname_usr: 'Nora' })
    finder.editor!.pictures!.items = [await mediaItem(new File(['GIF89a'], 'face.gif'))]
    // Only the upload is refused. The person already has a record and an id, and just the photo is
    // left to send.
    service.refuseNext('UploadOffenderFiles', 503)
    await finder.editor!.save()
    const { id } = finder.editor!
    // Gives Vue a turn, so that whatever watches the form has run before its state is read.
    await nextTick()
    const left = JSON.parse(form.packed) as FormState
    finder.leave()

    // A second form starts from the packed state, as after the page was closed. Nora must turn up
    // in the report by herself, with one photo and not two.
    const again = await openPages(pages, { start: { left } })
    const opened = shown<FindOffendersStep>(again.form)
    await expect.poll(() => again.report.offenders).toMatchObject([{ id_usr: id, firstname_usr: 'Nora' }])
    expect(picturesOf(service.store, 'Offender', Number(id))).toHaveLength(1)
    opened.show('form')
    await type(opened, { firstname_usr: 'Olaf' })
    // Without this, Olaf would be saved over Nora's record, whose id the kept state had.
    expect(opened.editor!.id).toBeUndefined()
  },
)

test('a photo that could not be sent stays with its person, also when somebody went on meanwhile', async () => {
  const { form, report, finder } = await openFinder()
  await agree(finder.choose(idOf(1)))
  await form.next()
  const selected = shown<SelectedOffendersStep>(form)
  selected.chooseStatus(report.offenders[0], 3)
  service.refuseNext('UploadOffenderFiles', 500)
  const photo = await mediaItem(new File(['A face'], 'face.png', { type: 'image/png' }))
  // Not awaited yet, so that the writer goes on to the next page while the upload is still
  // failing.
  const adding = selected.addPhoto(report.offenders[0], photo)
  await form.next()
  await adding
  // The entry keeps the id of the photo, which is what ties the unsent file to this person.
  expect(report.offenders[0].fileid).toEqual([photo.id])
})

test('a newer photo takes the place of those that the report added, and one of the register stays', async () => {
  const id = idOf(3)
  const named = (name: string) => mediaItem(new File(['GIF89a'], name))
  const inRegister = () => picturesOf(service.store, 'Offender', Number(id)).map(({ name }) => name)
  const known = inRegister()
  const { form, report } = await openPages([[fields.selectedOffenders], [fields.start]])
  // An assignment yields its right-hand side, so offender is the entry as written here, while
  // addPhoto is given the one read back from the report.
  const [offender] = (report.offender = {
    ...{ isOffenderInvolved: 'yes', whyNot: '' },
    offenderDetails: [{ id_usr: id, images: 1 }],
  }).offenderDetails
  form.show(fields.selectedOffenders)
  const selected = shown<SelectedOffendersStep>(form)
  await expect.poll(() => selected.photoOf(offender)).toHaveLength(1)
  // The photos shown at that moment are handed over as those to be replaced. Even so, one that was
  // in the register before the report must stay.
  const replace = async (name: string) =>
    selected.addPhoto(report.offenders[0], await named(name), selected.photoOf(offender))
  await replace('first.gif')
  expect(inRegister()).toEqual(['first.gif', ...known])
  // Somebody doesn't wait until it is sent.
  await Promise.all([replace('second.gif'), replace('third.gif')])
  // Both were started before either had ended, and still only the later one may be left, with
  // first.gif gone as well.
  expect(inRegister()).toEqual(['third.gif', ...known])
  // The device hears nothing back and keeps the file in its queue. The next photo must then clear
  // away both the queued file and any copy that the service took.
  service.loseNextAnswer('UploadOffenderFiles')
  await replace('unheard.gif')
  expect((await readQueue()).createReportFiles).toHaveLength(1)
  await replace('last.gif')
  expect(inRegister()).toEqual(['last.gif', ...known])
  expect([report.offenders[0].fileid, (await readQueue()).createReportFiles]).toEqual([[], []])
})

test('a photo of the register is there also when the report opens anew without a network', async () => {
  const id = idOf(1)
  // The photo goes to the register outside any report, so the report knows of it only through
  // images: 1.
  const pictures = new RecordPictures(pictureKinds.offender, id)
  pictures.profile = [await mediaItem(new File(['GIF89a'], 'face.gif'))]
  await pictures.send(id)
  const open = async () => {
    const { form, report } = await openPages([[fields.selectedOffenders], [fields.start]], {
      start: { reportId: 7 },
    })
    report.offender = {
      ...{ isOffenderInvolved: 'yes', whyNot: '' },
      offenderDetails: [{ id_usr: id, images: 1 }],
    }
    form.show(fields.selectedOffenders)
    await expect.poll(() => shown<SelectedOffendersStep>(form).photoOf(report.offenders[0])).toHaveLength(1)
  }
  // The order is the point: open once with a network, forget the pictures, cut the network off and
  // open again. The second time the service can't be asked, so the photo has to come from what the
  // device has kept.
  await open()
  forgetPictures(APP_CONFIG.apiURL)
  cutOff()
  await open()
})

test('whoever goes back without a network finds again what they keep, with its photo, and writes it down', async () => {
  cutOff()
  const { form, finder, named, report } = await openFinder()
  await type(finder, { firstname_usr: 'Half' })
  finder.editor!.pictures!.items = [await mediaItem(new File(['GIF89a'], 'face.gif'))]
  await nextTick()
  const leaving = form.back()
  await answer('keep')
  await leaving
  // Keeping what was typed doesn't name the person. That happens only with the Next further down,
  // once the form is open again.
  expect([field(form), finder.editor, named()]).toEqual([fields.offenders, undefined, []])
  await form.next()
  await finder.editor!.record.refresh()
  expect(finder.editor!.fields.firstname_usr).toBe('Half')
  await form.next()
  expect(report.offenders).toMatchObject([{ firstname_usr: 'Half', fileid: [expect.anything()] }])
})

test('somebody half written down holds up the report also where answers may stay open', async () => {
  const { form, report } = await openPages<OffendersStep>(finding, { skip_validation: 1 })
  shown<OffendersStep>(form).say('yes')
  // Somebody complete is already named, so a missing name can't be what stops the report. Only the
  // half-written person is left as the cause.
  report.offender!.offenderDetails = [{ id_usr: 7, civil_recovery_it: 0 }]
  form.show(fields.findOffenders)
  const finder = shown<FindOffendersStep>(form)
  finder.show('form')
  await type(finder, { firstname_usr: 'Half' })
  await expect.poll(() => finder.isWriting).toBe(true)
  // Jumps to the last page past the open form. Submitting has to lead back to the finder with the
  // typed name still in it.
  form.show(fields.start)
  await form.submit()
  expect([field(form), finder.editor?.fields.firstname_usr, form.delivery]).toEqual([
    fields.findOffenders,
    'Half',
    undefined,
  ])
})

test('whoever says that there was an offender names one before the report goes out', async () => {
  const { form, report, step } = await openPages<OffendersStep>(finding, { skip_validation: 1 })
  step.say('yes')
  form.show(fields.findOffenders)
  // With skip_validation the page lets the writer pass without a name. The same gap stops the
  // report when it is submitted.
  await form.next()
  expect(field(form)).toBe(fields.start)
  await form.submit()
  expect([field(form), form.banner, form.delivery]).toEqual([
    fields.findOffenders,
    ['Please add/select an offender.'],
    undefined,
  ])
  report.offender!.offenderDetails = [{ id_usr: 7, civil_recovery_it: 0 }]
  form.show(fields.start)
  await form.submit()
  expect(form.delivery?.of).toBe('submit')
})

test('whoever may only add offenders writes them down, and goes on', async () => {
  await signIn('tom.brandt@example.org')
  const { form, finder, named } = await openFinder()
  await type(finder, { firstname_usr: 'Olga' })
  // One Next both makes the record and leads on to the next page. For whoever may see others, it
  // stops beside the new record.
  await form.next()
  const { id } = service.store.one<{ id: number }>("SELECT id FROM offenders WHERE first_name = 'Olga'")!
  expect([field(form), named()]).toEqual([fields.selectedOffenders, [id]])
})

test('without a network people are written down in the report, and can be corrected there', async () => {
  cutOff()
  const { form, report, finder, named } = await openFinder()
  await type(finder, { firstname_usr: 'Jon', dob_usr: '1990-05-01' })
  finder.editor!.pictures!.profile = [
    await mediaItem(new File(['A face'], 'face.png', { type: 'image/png' })),
  ]
  await form.next()
  // The first person written down without a network gets the id 0, and the next one -1.
  expect([field(form), named()]).toEqual([fields.selectedOffenders, [0]])
  const { createReportFiles: files } = await readQueue()
  // An entry points to its queued photos by their timeStamp. Both sides are turned into strings,
  // so the comparison doesn't depend on how either is stored.
  expect(report.offenders[0].fileid?.map(String)).toEqual(files.map(({ timeStamp }) => timeStamp))

  const selected = shown<SelectedOffendersStep>(form)
  selected.add()
  await type(finder, { firstname_usr: 'Kim' })
  await form.next()
  selected.correct(report.offenders[0])
  // Only the last name is typed, so the first name and the date must come back from the entry in
  // the report. The status is chosen while this correction is still open and has to survive its
  // saving.
  await type(finder, { lastname_usr: 'Dray' })
  selected.chooseStatus(report.offenders[0], 3)
  await form.next()
  expect(report.offenders).toMatchObject([
    {
      ...{ id_usr: 0, firstname_usr: 'Jon', lastname_usr: 'Dray', dob_usr: '1990-05-01T00:00:00.000Z' },
      civil_recovery_it: 0,
    },
    { id_usr: -1, firstname_usr: 'Kim' },
  ])
  await agree(selected.remove(report.offenders[1]))
  // The id -1 of the person taken out isn't given out again: the next one is -2, so two people
  // can't share an id within a report.
  expect([named(), report.newPersonId()]).toEqual([[0], -2])
})
