/*
 * Drives ReportWizard through closing, reopening, leaving and resending, and compares the form
 * with the rows of the service's store and the device's queue. A typical test opens a wizard,
 * changes form.report, leaves, and opens another wizard, which knows of the first what the device
 * or the service has kept. create puts each wizard into a shared list, and afterEach leaves those
 * that are still in it. beforeEach clears the device's key-value store and deletes rows with a
 * temporary id, whereas other incidents stay in the service's store from test to test.
 */
import { clear, update } from 'idb-keyval'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import { locationTrack } from '@/core/device/location'
import { connectRemoteFlags, remoteFlagsAsked } from '@/core/features'
import { keys } from '@/core/keys'
import { modules } from '@/core/modules'
import { FileUploadModuleId } from '@/core/requestTypes'
import { dataBaseObj } from '@/core/tables'
import { forgetDraft } from '@/shared/device/outbox/deleted'
import { formOf, keptForms } from '@/shared/device/outbox/keptForms'
import { outbox } from '@/shared/device/outbox/outbox'
import { change, readQueue } from '@/shared/device/outbox/queue'
import type { FileRow } from '@/shared/device/outbox/types'
import { isClaimed } from '@/shared/forms/entries/claims'
import { fields } from '@/shared/questions/formFields'
import { attach as attachRecord } from '@/shared/records/attached'
import { notices } from '@/ui/notices'
import { agree } from '../../tests/support/answer'
import { fillIn } from '../../tests/support/report/sayings'
import { submitUnchecked } from '../../tests/support/report/submitUnchecked'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { layOver } from './layOver'
import type { Report } from './model/report'
import { ReportForm } from './model/reportForm'
import type { AttachmentsStep } from './steps/attachments.step'
import type { OffendersStep } from './steps/offenders/offenders.step'
import type { FindPeopleStep } from './steps/people/findPeople.step'
import type { TypeStep } from './steps/type.step'
import { downloadReport } from './storedReport'
import { findChanges, letOthersOpen } from './unfinished'
import { ReportWizard, type Wanted } from './wizard'

const wizards: ReportWizard[] = []
// Vitest takes a function returned from beforeAll for a teardown and would call it; void keeps
// layOver from being returned.
beforeAll(() => void (outbox.layOver = layOver))
afterEach(() => {
  // splice(0) hands over the wizards and empties the list at once, so the next test starts with
  // none. Some tests have left theirs by hand without taking them out, so leave has to bear being
  // called twice.
  for (const wizard of wizards.splice(0)) wizard.leave()
})

function create(wanted: Wanted): ReportWizard {
  const wizard = new ReportWizard(wanted)
  wizards.push(wizard)
  return wizard
}

/**
 * For openings that ask nothing. Where a question about an unfinished report comes up, openAsked
 * is needed, because the opening is awaited here before the test could answer.
 */
async function open(wanted: Wanted = {}): Promise<ReportWizard> {
  const wizard = create(wanted)
  await wizard.opening.refresh()
  return wizard
}

/** Opens the form on a device that holds an unfinished report. */
async function openAsked(wanted: Wanted = {}) {
  const wizard = create(wanted)
  const opened = wizard.opening.refresh()
  await expect.poll(() => wizard.question).toBeTruthy()
  // The promise goes back inside an object. An async function that returned it directly would wait
  // for it, and the test has to answer the question first.
  return { wizard, opened, question: wizard.question! }
}

/** Presses the button that saves, and says yes. */
const save = (wizard: ReportWizard) => agree(wizard.save())

/**
 * Showing the page of attachments makes its step the first one; change puts the file into the list
 * and add stores it. The id is how tests find the file again: as tempId in the report, as
 * timeStamp or tempId in the queue, and as temporary_id in the service's store.
 */
async function attach(form: ReportForm, id: number, title: string): Promise<void> {
  form.show(fields.attachments)
  const file = { id, title, src: new File(['A picture'], title, { type: 'image/png' }) }
  const step = form.steps[0] as AttachmentsStep
  step.change([...step.files, file])
  await step.add(file)
}

/**
 * Goes by the temporary id and not by the status, so an incident that was submitted from this
 * device is listed as well. A length of one therefore also proves that a draft and its later
 * submission share one row.
 */
const drafts = () =>
  service.store.all<{ title: string }>('SELECT title FROM incidents WHERE temporary_id IS NOT NULL')

beforeEach(async () => {
  await clear()
  await signIn()
  service.store.run('DELETE FROM incidents WHERE temporary_id IS NOT NULL')
})

describe('a report whose page is closed', () => {
  // Runs after the outer beforeEach, so each test in this group starts with a report that was
  // closed but never sent: the service has no row of it, and its title, answer and picture are
  // kept on the device.
  beforeEach(async () => {
    const wizard = await open({ category: '1' })
    const form = wizard.form!
    Object.assign(form.report, { outcomeID: 14, typeId: 104, report_title: 'Broken door' })
    form.report.answers.ask(5231)!.write('The north gate')
    await attach(form, 7, 'gate.png')
    wizard.leave()
  })

  it('is there again when the page opens anew, with its files', async () => {
    // With reopened the kept report comes back without a question, on the page where it was left.
    const { form, question } = await open({ category: '1', reopened: true })
    const { report } = form!
    expect([question, form!.page?.fields.includes(100)]).toEqual([undefined, true])
    expect([report.report_title, report.answers.find(5231)?.answer]).toEqual([
      'Broken door',
      'The north gate',
    ])
    expect(await (report.attachments[0].src as File).text()).toBe('A picture')
  })

  it('says which file the device had not written down yet', async () => {
    // The report stays but the contents of its picture are gone. As nothing was sent there is no
    // incident number either, so bringFiles can't turn to the server and announces the loss.
    await dataBaseObj.deleteTableData('createReportFiles')
    await open({ category: '1', reopened: true })
    expect(notices.at(-1)?.text).toBe('gate.png was lost. Please remove it and add it again.')
  })

  it('shows the files that the service has from there', async () => {
    const wizard = await open({ category: '1', reopened: true })
    await wizard.form!.save()
    // flush resolves before the files are through; uploads is a second promise for those. Without
    // waiting for it, the report could be reopened before the service has the picture.
    await (
      await outbox.flush('resend')
    ).uploads
    wizard.leave()
    const { form } = await open({ category: '1', reopened: true })
    expect(form!.report.attachments).toMatchObject([
      { tempId: 7, title: 'gate.png', dSrc: expect.stringContaining('getIncidentMedia') },
    ])
  })

  // Each row gives the answer, the title in the form afterwards, and the number of drafts at the
  // service. 'save' sends the kept report there and opens an empty form, so the title is undefined
  // and the count is 1.
  it.each([
    ['continue', 'Broken door', 0],
    ['save', undefined, 1],
    ['discard', undefined, 0],
  ] as const)('is asked about before a new one: %s', async (fate, title, saved) => {
    const { wizard, opened, question } = await openAsked()
    expect(question.form.report.report_title).toBe('Broken door')
    question.answer(fate)
    await opened
    expect([wizard.form!.report.report_title, drafts().length]).toEqual([title, saved])
    wizard.leave()
    // A continued report is kept again by leave, so a question would be right there. After 'save'
    // or 'discard' nothing is left to ask about.
    if (title) return
    expect((await open()).question).toBeUndefined()
  })

  it('is what its draft is opened with, as another device has changed it since', async () => {
    const { form } = await open({ category: '1', reopened: true })
    await form!.save()
    form!.report.report_title = 'Broken glass door'
    for (const wizard of wizards) wizard.leave()
    // json_set changes what the service holds without going through a form, so this device hasn't
    // heard of the comment.
    service.store.run(
      `UPDATE incidents SET sent = json_set(sent, '$.comment.additionalComment', 'By the gate')`,
    )
    // Both sides have news now: the title was changed on the device after the save, the comment at
    // the service. Continuing has to bring the two together, with the answer that neither side
    // touched.
    const draft = await openAsked({ incident: form!.report.incidentId })
    draft.question.answer('continue')
    await draft.opened
    const { report } = draft.wizard.form!
    expect(report).toMatchObject({
      editing: true,
      report_title: 'Broken glass door',
      comment: { additionalComment: 'By the gate' },
    })
    expect(report.answers.find(5231)?.answer).toBe('The north gate')
    draft.wizard.leave()
    // Once it is opened through its incident, the report belongs to that number, and a page for a
    // new report doesn't ask about it.
    expect((await open()).question).toBeUndefined()
  })

  it('keeps the records that somebody came with who continues it', async () => {
    // The offender comes through the attached records and the linked incident through what is
    // wanted of the wizard. Both have to be laid into the kept report when it is continued, and
    // not just into a new one.
    attachRecord({ module: modules.offender, id: 5, record: { id_usr: 5 } })
    const { wizard, opened, question } = await openAsked({ linkedIncident: 3 })
    question.answer('continue')
    await opened
    expect(wizard.form!.report).toMatchObject({
      report_title: 'Broken door',
      linked_incident_id: 3,
      offender: { offenderDetails: [{ id_usr: 5 }] },
    })
  })

  it('is an edit of the incident when its draft was submitted on another device', async () => {
    const first = await open({ category: '1', reopened: true })
    await first.form!.save()
    first.form!.report.report_title = 'Broken glass door'
    first.leave()
    // A status of 1 is read as wasSubmitted below. The device still has a title that it changed
    // after its own save, and that has to end up as an edit.
    service.store.run('UPDATE incidents SET status = 1 WHERE temporary_id IS NOT NULL')
    const { form } = await open({ category: '1', reopened: true })
    expect(form!.report).toMatchObject({ wasSubmitted: true, report_title: 'Broken glass door' })
    await form!.save()
    // Still one row: the save changed the submitted incident and made no second draft beside it.
    expect(drafts()).toEqual([{ title: 'Broken glass door' }])
  })

  // Goes through three ways to meet the deletion: in the open form, by opening the draft's
  // incident with changes on the device, and with a file that is still waiting when the draft is
  // forgotten.
  it('becomes a new report when its draft was deleted meanwhile, however it is opened', async () => {
    const remove = () => service.store.run('DELETE FROM incidents WHERE temporary_id IS NOT NULL')
    const first = await open({ category: '1', reopened: true })
    await save(first)
    remove()
    // This save finds the draft gone. The form is taken away, nothing is sent in its place, and
    // renewed holds the id under which the next wizard can open the report as a new one.
    await save(first)
    expect([drafts(), first.form]).toEqual([[], undefined])

    const second = await open({ correct: first.renewed })
    await save(second)
    expect(drafts()).toEqual([{ title: 'Broken door' }])
    const incident = second.form!.report.incidentId
    // The picture is uploaded here and leaves the device's queue. That is why the report renewed
    // further down still lists it but has to say that it was lost: the deleted draft was the last
    // place that had it.
    await (
      await outbox.flush('resend')
    ).uploads
    second.leave()

    const draft = await open({ incident })
    draft.form!.report.report_title = 'Broken glass door'
    draft.leave()
    remove()
    const { renewed } = await open({ incident })
    // Emptied so that the comparison below covers just the notices of the next opening, and proves
    // that there is exactly one.
    notices.length = 0
    const third = await open({ correct: renewed })
    expect(third.form!.report.attachments).toHaveLength(1)
    expect(notices.map(({ text }) => text)).toEqual([
      expect.stringContaining('was lost. Please remove it and add it again.'),
    ])
    await save(third)
    expect(drafts()).toEqual([{ title: 'Broken glass door' }])

    third.leave()
    const { incidentId } = third.form!.report
    const last = await open({ incident: incidentId })
    await attach(last.form!, 5, 'late.png')
    const files = async () => (await readQueue()).createReportFiles.map(({ tempId }) => tempId)
    // While the draft is open, forgetting it must not take the file of the page that is still
    // being written. The same call after leave removes it.
    await forgetDraft(incidentId)
    expect(await files()).toEqual(['5'])
    last.leave()
    await forgetDraft(incidentId)
    expect(await files()).toEqual([])
    expect((await open({ reopened: true })).form!.report.report_title).toBeUndefined()
  })

  it('is a new report also where the deleted draft had more than this device has heard', async () => {
    const { form } = await open({ category: '1', reopened: true })
    await form!.save()
    const incident = form!.report.incidentId
    wizards.pop()!.leave()
    const draft = await open({ incident })
    // The service writes this save down, but the device doesn't hear of it. When the draft is
    // deleted, the device therefore knows an older state of it than the service had, and the next
    // save has to notice the deletion all the same.
    service.loseNextAnswer('insertincident')
    await draft.form!.save()
    service.store.run('DELETE FROM incidents WHERE temporary_id IS NOT NULL')
    await save(draft)
    const again = await open({ correct: draft.renewed })
    await save(again)
    expect(drafts()).toEqual([{ title: 'Broken door' }])
  })

  it('sends nothing any more that is taken out after the page closed right behind a save', async () => {
    const first = await open({ category: '1', reopened: true })
    // The kept form is copied before the save and put back after the wizard has left. The device
    // then looks as if the page had closed before it could note down that the save went through.
    const [{ name, ...kept }] = await keptForms()
    await fillIn(first.form!)
    await first.form!.save()
    wizards.pop()!.leave()
    await change((queue) => queue.keep(name, kept))

    const { form } = await open({ category: '1', reopened: true })
    const { report } = form!
    await fillIn(form!)
    // The earlier save had sent the picture along. Submitting without it must give an empty
    // fileid, and not bring it back from the state that was put back above.
    report.attachments = []
    cutOff()
    await form!.submit()
    await reconnect()
    await outbox.flush('resend')
    const stored = service.store.one<{ sent: string }>('SELECT sent FROM incidents WHERE temporary_id = ?', [
      String(report.incidentTempId),
    ])!
    expect(JSON.parse(stored.sent)).toMatchObject({ insertType: 'submit', fileid: [] })
  })

  it('is known to be open where its draft was, though nobody had heard that it arrived', async () => {
    const { form } = await open({ category: '1', reopened: true })
    service.loseNextAnswer('insertincident')
    await form!.save()
    wizards.pop()!.leave()
    // The device never heard the number, so it is read from the service's store; the newest
    // incident is the one just saved.
    const { id: incident } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!
    await open({ incident, reopened: true })
    const row = (await outbox.waiting(form!.report.incidentTempId))!
    // The row is looked up by its temporary id. By now it has to carry the number it lacked, and
    // its form has to be claimed by the page that opened the incident.
    expect([row.json_data.incidentId, await isClaimed(formOf(row))]).toEqual([incident, true])
  })

  it('shows a photo also where the service got it only after it had listed the others', async () => {
    const first = await open({ category: '1', reopened: true })
    await save(first)
    first.leave()
    // Downloaded before the second photo is attached, so this copy can't list it.
    const stored = await downloadReport(first.form!.report.incidentId)
    const { form } = await open({ incident: stored.incidentId })
    const { configuration } = form!
    await attach(form!, 12, 'gate.png')
    cutOff()
    await form!.save()
    wizards.pop()!.leave()
    // The rows are read while they still wait. After the flush they are no longer in the queue,
    // which gives findChanges the same view as an opening that began before the sending and ended
    // after it.
    const { createIncidentRequest: waiting } = await readQueue()
    await reconnect()
    await (
      await outbox.flush('resend')
    ).uploads

    const { state: left } = (await findChanges(stored, waiting))!
    const { report } = new ReportForm(configuration, { steps: [], outbox }, { stored, left })
    // This form was made without a wizard, so no leave will follow for it and the incident is
    // released by hand.
    letOthersOpen(report)
    expect(report.attachments.at(-1)).toMatchObject({ title: 'gate.png', dSrc: expect.any(String) })
  })

  it('takes along into the new report what its deleted draft never got', async () => {
    const first = await open({ category: '1', reopened: true })
    // Five refusals in a row outlast the save and the flush: the draft arrives, while its picture
    // stays on the device.
    for (let time = 0; time < 5; time++) service.refuseNext('UploadAllIncidentFiles', 503)
    await save(first)
    await (
      await outbox.flush('resend')
    ).uploads
    const incident = first.form!.report.incidentId
    first.leave()
    const draft = await open({ incident })
    draft.form!.report.report_title = 'Broken glass door'
    draft.leave()
    // A file of report 99 lies in the same queue. It must neither go along with the renewed report
    // nor be cleared away with the deleted draft; the last line of the test finds it still
    // waiting.
    await outbox.addFile({ id: 8, reportId: 99, moduleId: '1', content: new Blob(['Of another report']) })
    service.store.run('DELETE FROM incidents WHERE temporary_id IS NOT NULL')
    // Ends the refusals, because the upload of the renewed report has to get through.
    service.calm()

    const { renewed } = await open({ incident })
    const { form } = await open({ correct: renewed })
    expect(await (form!.report.attachments[0].src as File).text()).toBe('A picture')
    await form!.save()
    await (
      await outbox.flush('resend')
    ).uploads
    expect(service.store.count('incident_files WHERE incident_id = ?', [+form!.report.incidentId])).toBe(1)
    // Ids given to addFile as numbers come back from the queue as strings, so 8 is expected as
    // '8'.
    expect((await readQueue()).createReportFiles).toMatchObject([{ timeStamp: '8', incidentTempId: '99' }])
  })

  it('leads to its number as soon as a later sending got it through', async () => {
    const { wizard, opened, question } = await openAsked()
    question.answer('continue')
    await opened
    const form = wizard.form!
    await fillIn(form)
    // An answer that isn't JSON, as a gateway between device and service might give. The
    // submission counts as failed but stays in the queue, from where the flush sends it again.
    service.refuseNext('insertincident', 502, '<html></html>')
    await wizard.submit()
    expect(form.delivery).toMatchObject({ result: 'failed' })
    await outbox.flush('resend')
    // The form is still open and is told of the arrival from outside, which may happen after flush
    // has resolved; hence the polling.
    await expect.poll(() => form.receipt).toMatchObject({ tmp_id: form.report.incidentTempId })
  })

  it('comes back to be corrected when the server refuses it later', async () => {
    const { wizard, opened, question } = await openAsked()
    question.answer('continue')
    await opened
    await fillIn(wizard.form!)
    cutOff()
    await wizard.submit()
    expect(wizard.form!.delivery).toMatchObject({ result: 'kept' })
    wizard.leave()
    // A submitted report that waits for the network isn't unfinished, so nothing is asked. The
    // refusal further down makes it unfinished again.
    expect((await open()).question).toBeUndefined()

    service.refuseNext('insertincident', 422, { error: 'This venue no longer exists.' })
    await reconnect()
    await outbox.flush('resend')
    const again = await openAsked()
    again.question.answer('continue')
    await again.opened
    // The service's own words have to be in the banner after reopening, although no page was open
    // when the refusal came.
    expect(again.wizard.form).toMatchObject({
      banner: ['This venue no longer exists.'],
      report: { report_title: 'Broken door' },
    })
    again.wizard.leave()
    // Leaving without a change kept the refused report, so it is asked about once more. Discarding
    // takes it out of the queue, and as the service never accepted it, no draft remains either.
    const last = await openAsked()
    last.question.answer('discard')
    await last.opened
    expect([outbox.state.reports, drafts()]).toEqual([0, []])
  })

  it('is found by its own window where another one has a later report', async () => {
    // The note of which report belongs to a window lies in its session storage. The space at the
    // end is part of the key, and without it nothing would be found.
    const name = `unfinished report of ${keys.get('userId')} `
    const own = sessionStorage.getItem(name)!
    // No report has the id 'none', so a new form opens without a question about the kept one.
    const other = await open({ correct: 'none' })
    other.form!.report.report_title = 'Another report'
    other.leave()
    expect((await open({ reopened: true })).form!.report.report_title).toBe('Another report')
    wizards.pop()!.leave()
    // Putting the first note back turns this into the first window again. Had reopened simply
    // taken the latest report, the other title would appear.
    sessionStorage.setItem(name, own)
    expect((await open({ category: '1', reopened: true })).form!.report.report_title).toBe('Broken door')
  })

  it('stays one report though the device has sent hundreds of others since it was saved', async () => {
    const { form } = await open({ category: '1', reopened: true })
    cutOff()
    await form!.save()
    wizards.pop()!.leave()
    await reconnect()
    await outbox.flush('resend')
    // Both records of the arrival are worn away: the device loses its receipts, and the service's
    // own note is dated far back. The later save must still meet the same draft and add no second
    // row.
    await change((queue) => void (queue.reportReceipts = []))
    service.store.run("UPDATE received SET written = '2020-01-01 09:00:00'")
    const again = await open({ category: '1', reopened: true })
    again.form!.report.report_title = 'Broken glass door'
    await again.form!.save()
    expect(drafts()).toEqual([{ title: 'Broken glass door' }])
  })

  it('opens at once when somebody wants to correct it rather than the last one', async () => {
    const last = await open({ correct: 'none' })
    last.form!.report.report_title = 'Another report'
    last.leave()
    // The other report has no file, so the one row in this table leads to the report from
    // beforeEach.
    const [file] = await dataBaseObj.getDatafromDataBase<FileRow>('createReportFiles')
    const { form, question } = await open({ correct: file.incidentTempId })
    expect([form!.report.report_title, question]).toEqual(['Broken door', undefined])
  })

  it('can be gone on with without a network, after a minute of one has sent its draft', async () => {
    const { form } = await open({ category: '1', reopened: true })
    const minuteOfNetwork = async () => {
      await reconnect()
      await (
        await outbox.flush('resend')
      ).uploads
    }
    cutOff()
    await form!.save()
    const leave = async () => {
      // Everything was saved before each call, so mayLeave resolves without a question. With
      // unsaved changes it would wait here for an answer that nobody gives.
      await wizards.at(-1)!.mayLeave()
      wizards.pop()!.leave()
    }
    await leave()
    await minuteOfNetwork()
    const { id: incident } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!
    // Changed while the device is without word of it. The edits made offline below don't know this
    // comment, and it has to survive them.
    service.store.run(
      `UPDATE incidents SET sent = json_set(sent, '$.comment.additionalComment', 'By the gate')`,
    )

    cutOff()
    // Whoever begins another report or only looks takes nothing away.
    expect((await open()).form!.report.report_title).toBeUndefined()
    await open({ incident })
    await leave()
    // Inside this test, change means this function and not the queue's function of the same name.
    // Each call first proves that the former title is there without a question, then saves the
    // next one offline.
    const change = async (from: string, to: string) => {
      const { form, question } = await open({ incident })
      expect([form!.report.report_title, question]).toEqual([from, undefined])
      form!.report.report_title = to
      await form!.save()
      await leave()
    }
    await change('Broken door', 'Broken glass door')
    await minuteOfNetwork()
    const { report } = (await open({ incident })).form!
    // The first opening after a minute of network brings the service's comment together with the
    // title sent from here.
    expect(report).toMatchObject({ editing: true, comment: { additionalComment: 'By the gate' } })
    report.report_title = 'Two broken doors'
    // Left with a title that was never saved. The next change expects just this title, so what
    // leave keeps has to be found offline too.
    wizards.pop()!.leave()

    cutOff()
    await change('Two broken doors', 'Three broken doors')
    await change('Three broken doors', 'Four broken doors')
    await minuteOfNetwork()
    // Several saves were made offline in a row, yet the service ends with one row and the last
    // title.
    expect(drafts()).toEqual([{ title: 'Four broken doors' }])
  })

  it('can be gone on with after it was saved without a network', async () => {
    const { form } = await open({ category: '1', reopened: true })
    cutOff()
    await form!.save()
    for (const wizard of wizards) wizard.leave()
    // Saved and waiting to be sent, the report no longer counts as unfinished, so a plain opening
    // starts a new one. It is still found by its temporary id.
    expect((await open()).form!.report.report_title).toBeUndefined()
    const again = await open({ correct: String(form!.report.incidentTempId) })
    expect(again.form!.report.report_title).toBe('Broken door')
    // None of this file's hooks calls reconnect, so a test that cuts the network off restores it
    // itself.
    await reconnect()
  })

  it('is nobody else’s', async () => {
    await signIn('ravi.imlay@example.org')
    expect((await open()).form!.report.report_title).toBeUndefined()
  })
})

it('a draft that arrives later leaves no photo of somebody who was taken back', async () => {
  const wizard = await open({ category: '1' })
  const { report } = wizard.form!
  const offenders = wizard.form!.stepOf<OffendersStep>(fields.offenders)!
  const photo = { id: 7, reportId: report.incidentTempId, content: new File(['A face'], 'face.png') }
  await outbox.addFile({ ...photo, moduleId: FileUploadModuleId.OFFENDER })
  offenders.say('yes')
  // The photo is tied to the person by its id in fileid. Answering 'no' afterwards takes the
  // person back, but the photo was already put into the queue.
  report.offender!.offenderDetails = [{ id_usr: 0, fileid: [photo.id] }]
  offenders.say('no')
  const photos = async () => (await readQueue()).createReportFiles.length
  cutOff()
  await wizard.form!.save()
  await wizard.mayLeave()
  wizard.leave()
  await reconnect()
  await outbox.flush('resend')
  // The draft has arrived and the photo is still in the queue. It is the opening of the next form
  // that clears it away.
  expect([drafts().length, await photos()]).toEqual([1, 1])
  await open({ category: '1' })
  expect(await photos()).toBe(0)
})

it('a patrol has the way recorded on by its writer, and not by whoever opens its draft', async () => {
  const [first, second] = [1, 2].map((latitude) => ({ latitude, longitude: 0 }))
  // A plain copy by way of JSON, with null where there is no way, so that the comparison sees the
  // positions alone.
  const wayOf = ({ form }: ReportWizard) => JSON.parse(JSON.stringify(form!.report.location_details ?? null))
  const patrol = await open({ category: '4', outcome: '41', type: '403' })
  locationTrack.push(first)
  patrol.leave()
  const { wizard, opened, question } = await openAsked()
  question.answer('continue')
  await opened
  locationTrack.push(second)
  const type = wizard.form!.stepOf<TypeStep>(fields.type)!
  // Changing to another type and back must neither lose the way nor write a position twice.
  for (const id of [403, 404, 403]) await type.choose(id)
  expect(wayOf(wizard)).toEqual([first, second])
  await wizard.form!.save()
  wizard.leave()

  const draft = await open({ incident: wizard.form!.report.incidentId })
  // The draft is open now, but the track goes on without it: the way stays at two positions, and
  // as it is unchanged it isn't sent either.
  locationTrack.push(first)
  expect(wayOf(draft)).toEqual([first, second])
  expect(draft.form!.recordToSend('save')).not.toHaveProperty('location_details')
  draft.form!.report.chooseType(404)
  // A type without a way sends an empty list. A missing property, as before the choice, would
  // leave the stored way as it is.
  expect(draft.form!.recordToSend('save')).toMatchObject({ location_details: [] })
})

describe('leaving', () => {
  it('asks what becomes of the report, and keeps it until somebody decides', async () => {
    const wizard = await open()
    // mayLeave is called without await because it settles after the question is answered. It gives
    // false for whoever goes on and true for whoever may go.
    const leave = async (fate: 'continue' | 'save' | 'discard') => {
      const left = wizard.mayLeave()
      await expect.poll(() => wizard.question).toBeTruthy()
      wizard.question!.answer(fate)
      return left
    }
    expect(await leave('continue')).toBe(false)
    expect(await leave('save')).toBe(true)
    expect(drafts()).toHaveLength(1)
    // Nothing was written since the save, so there is no second question. The next change of the
    // title brings it back.
    expect([await wizard.mayLeave(), wizard.question]).toEqual([true, undefined])
    wizard.form!.report.report_title = 'One more thing'
    expect(await leave('discard')).toBe(true)
    wizard.leave()
    expect((await open()).question).toBeUndefined()
  })

  /** Presses the button, and reads that the server answered so. */
  const submit = async (wizard: ReportWizard, status: number) => {
    service.refuseNext('insertincident', status, { error: 'No.' })
    await wizard.submit()
    expect(wizard.form!.delivery).toMatchObject({ of: 'submit', reason: 'No.' })
    // Cleared so that a delivery read later in the test comes from a later sending.
    wizard.form!.delivery = undefined
  }
  // Each row names a state, the steps that bring the report there, and whether nothing at all is
  // left after discarding. That is so just where the report was never saved or submitted.
  it.each<[what: string, bring: (wizard: ReportWizard) => Promise<unknown>, isGone?: boolean]>([
    ['was never saved', async () => {}, true],
    ['is a draft', ({ form }) => form!.save()],
    [
      'waits as a draft',
      ({ form }) => {
        cutOff()
        return form!.save()
      },
    ],
    [
      'waits as a build until 2.0 wrote it',
      async ({ form }) => {
        cutOff()
        await form!.save()
        const [{ rest }] = (await readQueue()).createIncidentRequest
        // The larger part of a waiting row lies under its own key, named by rest. Without state in
        // it, the form has to be rebuilt from the request that was to be sent.
        await update<object>(rest!, (whole) => ({ ...whole, state: undefined }))
      },
    ],
    ['waits as submitted', (wizard) => submit(wizard, 503)],
    ['was refused', (wizard) => submit(wizard, 422)],
  ])('gives up only what was written since, where the report %s', async (_what, bring, isGone) => {
    const wizard = await open({ category: '1', outcome: '14', type: '103' })
    const form = wizard.form!
    const { report } = form
    await attach(form, 7, 'gate.png')
    await fillIn(form)
    await bring(wizard)
    // Remembered to compare at the end: giving up later changes must not turn a waiting submission
    // into a draft or the other way round. Where no row waits, both are undefined.
    const status = (await outbox.waiting(report.incidentTempId))?.json_data.insertType
    report.report_title = 'Later'
    form.show(fields.attachments)
    const [files] = form.steps as AttachmentsStep[]
    const [photo] = files.files
    // The photo is taken out of the list and then removed, the reverse of attach. As this comes
    // after the save, discarding has to bring it back too.
    files.change([])
    await files.remove(photo)
    const left = wizard.mayLeave()
    await expect.poll(() => wizard.question).toBeTruthy()
    wizard.question!.answer('discard')
    expect(await left).toBe(true)
    wizard.leave()

    const again = await open({ correct: report.incidentTempId })
    const { report_title, attachments } = again.form!.report
    // 'At the gate' is the title from fillIn, and the photo was attached before it, so both belong
    // to what was saved. 'Later' has to be gone.
    expect([report_title, attachments.length]).toEqual(isGone ? [undefined, 0] : ['At the gate', 1])
    expect((await outbox.waiting(report.incidentTempId))?.json_data.insertType).toBe(status)
    // Some rows of the table have cut the network off, so it is restored before the early return
    // as well.
    await reconnect()
    if (isGone) return
    await again.submit()
    expect(drafts()).toEqual([{ title: 'At the gate' }])
    await (
      await outbox.flush('resend')
    ).uploads
    // The removed photo has to arrive with the report after all, and once, even where an earlier
    // sending had brought it already.
    expect(service.store.count('incident_files WHERE incident_id = ?', [+again.form!.receipt!.inc_id])).toBe(
      1,
    )
  })

  it('a report that is refused while its writer reads that it waits, and written on, loses nothing', async () => {
    const wizard = await open({ category: '1', outcome: '14', type: '103' })
    const form = wizard.form!
    await fillIn(form)
    cutOff()
    await wizard.submit()
    // The refusal meets the report while its page is open and shows that it waits. The form has to
    // take the report back from the queue, or what is written next would belong to nothing.
    service.refuseNext('insertincident', 422)
    await reconnect()
    await outbox.flush('resend')
    await expect.poll(() => form.delivery?.result).toBe('refused')
    const row = (await outbox.waiting(form.report.incidentTempId))!
    // The claim is made some time after the result is shown, so it is polled before the title is
    // changed and the page left.
    await expect.poll(() => isClaimed(formOf(row))).toBe(true)
    form.report.report_title = 'Behind the gate'
    wizards.pop()!.leave()
    expect((await open({ correct: row.temp_id })).form!.report.report_title).toBe('Behind the gate')
  })

  it('a refused submission of a draft, and giving it up later, leaves the draft', async () => {
    const wizard = await open({ category: '1', outcome: '14', type: '103' })
    await fillIn(wizard.form!)
    await wizard.form!.save()
    wizard.form!.report.report_title = 'Behind the gate'
    await submit(wizard, 422)
    // There is no question, because the refused submission is kept with the new title. The draft
    // at the service still has the old one.
    expect(await wizard.mayLeave()).toBe(true)
    wizards.pop()!.leave()
    const { opened, question } = await openAsked()
    question.answer('discard')
    await opened
    // Discarding gives up the refused submission and its form, while the draft from before keeps
    // the title it was saved with.
    expect([outbox.state.reports, drafts(), await keptForms()]).toEqual([0, [{ title: 'At the gate' }], []])
  })

  it('a refused report as a draft makes it one', async () => {
    const wizard = await open({ category: '1', outcome: '14', type: '103' })
    await fillIn(wizard.form!)
    await submit(wizard, 503)
    // After 503 the report waits as a submission and can't go back to being a draft. After 422 it
    // was refused for good, and saving it as a draft is possible again.
    expect(wizard.savesDrafts).toBe(false)
    await submit(wizard, 422)
    expect(wizard.savesDrafts).toBe(true)
    wizard.form!.report.chooseVenue()
    await save(wizard)
    // One row in all: the refused submission and the draft saved after it are the same report.
    expect(service.store.all('SELECT status FROM incidents WHERE temporary_id IS NOT NULL')).toEqual([
      { status: 4 },
    ])
  })

  /** Somebody who is being written down on the page of victims. */
  async function writeDown(form: ReportForm, firstname_usr: string) {
    Object.assign(form.report, { categoryID: 2, outcomeID: 21, typeId: 201 })
    form.report.victim = { isvictimInvolved: 'yes', victimDetails: [] }
    form.show(fields.findVictims)
    const [finder] = form.steps as FindPeopleStep[]
    finder.show('form')
    // The editor's record is loaded first, so that the name written next isn't replaced by it.
    await finder.editor!.record.refresh()
    Object.assign(finder.editor!.fields, { firstname_usr })
    // The step may notice the writing a moment later. Leaving before that would miss the person
    // this helper is meant to leave half written.
    await expect.poll(() => finder.isWriting).toBeTruthy()
  }
  it('with somebody half written down is decided once, and they are there again with the draft', async () => {
    const wizard = await open()
    await writeDown(wizard.form!, 'Una')
    const left = wizard.mayLeave()
    await expect.poll(() => wizard.question).toBeTruthy()
    wizard.question!.answer('save')
    // One answer settles both the report and the person in the editor: nothing is asked
    // afterwards, and a second mayLeave gives true at once.
    expect([await left, wizard.asksBeforeLeaving, await wizard.mayLeave()]).toEqual([true, false, true])
    wizard.leave()

    // The draft is saved, but the half-written person isn't part of it yet, so the next page still
    // asks. Answering 'save' must not lose them: they are in the editor again when the draft is
    // opened.
    const { opened, question, wizard: next } = await openAsked()
    question.answer('save')
    await opened
    next.leave()
    const { id } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!
    const draft = await open({ incident: id, reopened: true })
    const [finder] = draft.form!.steps as FindPeopleStep[]
    await finder.editor!.record.refresh()
    expect(finder.editor!.fields.firstname_usr).toBe('Una')
  })

  it('keeps what is written by somebody who stays after all', async () => {
    const wizard = await open()
    wizard.form!.report.report_title = 'At the gate'
    const left = wizard.mayLeave()
    await expect.poll(() => wizard.question).toBeTruthy()
    wizard.question!.answer('save')
    await left
    // The answer 'save' had settled the leaving. stay takes that back, and without it the title
    // written next wouldn't be kept by leave.
    wizard.stay()
    wizard.form!.report.report_title = 'Behind the gate'
    wizard.leave()
    expect((await open({ reopened: true })).form!.report.report_title).toBe('Behind the gate')
  })

  it('while the report is on its way ends in word of its arrival', async () => {
    const wizard = await open({ category: '1', outcome: '14', type: '103' })
    await fillIn(wizard.form!)
    // Not awaited, so that the wizard is left while the report is still being sent. With no page
    // to show the result, word of it has to come as a notice.
    const submitted = wizard.submit()
    wizard.leave()
    await submitted
    expect(notices.at(-1)?.text).toBe('Submitted. Thank you for your report.')
    expect((await open()).question).toBeUndefined()
  })
})

it('brings the photos of a report whose writer may not change it any more, not knowing that it arrived', async () => {
  await signIn('tom.brandt@example.org')
  const { form } = await open({ category: '1', outcome: '14', type: '104' })
  await attach(form!, 7, 'gate.png')
  service.loseNextAnswer('insertincident')
  await submitUnchecked(form!)
  const { id } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!
  // This row takes the right to change the incident from its writer, as the result 'forbidden'
  // below shows. The device doesn't know yet that the first submission arrived.
  const change = { incident_id: id, user_id: 2, added: '2027-01-31 10:00:00', kind: 'report', value: -1 }
  service.store.insert('incident_trail', change)

  form!.report.report_title = 'Written on'
  await attach(form!, 8, 'door.png')
  await submitUnchecked(form!)
  expect(form!.delivery?.result).toBe('forbidden')
  await (
    await outbox.flush('resend')
  ).uploads
  const files = service.store.all('SELECT temporary_id FROM incident_files WHERE incident_id = ?', [id])
  // Photo 7 belongs to the submission that arrived, so it is still uploaded although the second
  // one was refused. Photo 8 came with the refused writing and must not reach the incident.
  expect(files).toEqual([{ temporary_id: '7' }])
  // What came with the refused writing is still here.
  expect((await readQueue()).createReportFiles).toMatchObject([{ timeStamp: '8' }])
  expect((await outbox.waiting(form!.report.incidentTempId))?.refusal).toBeTruthy()
})

describe('changing a stored incident', () => {
  afterEach(() => void vi.useRealTimers())
  // Runs while Vitest collects the tests, before any hook, so the store has to hold this incident
  // as soon as the service is imported. The tests below share it and change it in turn.
  const { id } = service.store.one<{ id: number }>(
    'SELECT id FROM incidents WHERE org_id = 655 AND status = 1',
  )!
  // The service's mark that the incident is open somewhere, or undefined when there is none.
  const heard = () =>
    service.store.one<{ last: number }>('SELECT last FROM open_incidents WHERE incident_id = ?', [id])?.last

  it('tells the service every minute, until it is left', async () => {
    // Just the intervals are faked. setTimeout stays real, so the short pauses below pass by
    // themselves.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    const wizard = await open({ incident: id })
    expect([wizard.form!.report.incidentId, await wizard.mayLeave()]).toEqual([id, true])
    const first = heard()
    // A few real milliseconds, so that the next mark can differ from the first.
    await new Promise((resolve) => setTimeout(resolve, 5))
    vi.advanceTimersByTime(60_000)
    await expect.poll(heard).not.toBe(first)
    wizard.leave()
    await expect.poll(heard).toBeUndefined()
    vi.advanceTimersByTime(60_000)
    // That nothing happens can't be polled for, since undefined is true from the start. A real
    // pause gives a late message time to arrive before the check.
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(heard()).toBeUndefined()
  })

  it('is over for others once the page is closed or reloaded', async () => {
    await open({ incident: id })
    expect(heard()).toBeTruthy()
    // The wizard isn't left here: the event of the closing page alone has to make the service drop
    // the mark.
    dispatchEvent(new Event('pagehide'))
    await expect.poll(heard).toBeUndefined()
  })

  it('works though its type was withdrawn since', async () => {
    const first = await open({ category: '1', outcome: '14', type: '103' })
    await fillIn(first.form!)
    await first.submit()
    const { incidentId } = first.form!.report
    wizards.pop()!.leave()

    const { type, ...others } = configuration.get<{ type: { id_it: number }[] }>('reportCategories')!
    // Takes the id as a parameter, so the same statement withdraws the type with 0 and restores it
    // with 103 at the end. The restoring is needed because the store outlives the test.
    const withdrawn = "UPDATE types SET record = json_set(record, '$.id_it', ?) WHERE id = 103"
    service.store.run(withdrawn, [0])
    // The device's own list loses the type as well, so the form has to manage with an incident
    // whose type it can't look up there.
    await configuration.replace({
      reportCategories: { ...others, type: type.filter(({ id_it }) => id_it !== 103) },
    })
    connectRemoteFlags()
    await remoteFlagsAsked
    const { form } = await open({ incident: incidentId })
    // Goes forward page by page. left holds the page before next, so the loop ends on the last
    // page and also where next doesn't get any further, instead of running for ever.
    for (let left; left !== form!.page && !form!.isLast; await form!.next()) left = form!.page
    form!.report.report_title = 'Corrected'
    await form!.submit()
    expect([form!.banner, form!.receipt?.inc_id, form!.report.typeId]).toEqual([[], incidentId, 103])
    const stored = service.store.one('SELECT title, type_id FROM incidents WHERE id = ?', [+incidentId])
    expect(stored).toEqual({ title: 'Corrected', type_id: 103 })
    service.store.run(withdrawn, [103])
  })

  it('leaves it to others as soon as it is submitted', async () => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    const wizard = await open({ incident: id })
    await fillIn(wizard.form!)
    // The wizard isn't left after the submission. The minute that follows must bring no new mark
    // even so.
    await wizard.submit()
    expect(wizard.form!.receipt).toMatchObject({ inc_id: id })
    vi.advanceTimersByTime(60_000)
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(heard()).toBeUndefined()
  })

  it('is over for whoever leaves while word of their changes arrives', async () => {
    const wizard = await open({ incident: id })
    wizard.form!.report.report_title = 'On its way'
    service.refuseNext('insertincident', 502, '<html></html>')
    await save(wizard)
    await outbox.flush('resend')
    // Left before the result has reached the form. The delivery must still turn to 'saved', and
    // the incident has to open again afterwards.
    wizard.leave()
    await expect.poll(() => wizard.form!.delivery?.result).toBe('saved')
    expect((await open({ incident: id })).form).toBeDefined()
  })

  it('goes on with what was not saved', async () => {
    const first = await open({ incident: id })
    const { report_title } = first.form!.report
    first.form!.report.report_title = 'Corrected'
    first.leave()
    // Unsaved changes to a stored incident are no business of a page for a new report, so nothing
    // is asked until the incident itself is opened.
    expect((await open()).question).toBeUndefined()
    // The order counts: 'continue' leaves the changes in place for the second round, where
    // 'discard' brings back the title from the service.
    for (const [fate, title] of [
      ['continue', 'Corrected'],
      ['discard', report_title],
    ] as const) {
      const { wizard, opened, question } = await openAsked({ incident: id })
      question.answer(fate)
      await opened
      expect(wizard.form!.report).toMatchObject({ incidentId: id, report_title: title })
      wizard.leave()
    }
    expect((await open({ incident: id })).question).toBeUndefined()
  })

  it.each([200, 503])(
    'gives up only changes that were not saved, whether the others arrive (%i)',
    async (status) => {
      const { form } = await open({ incident: id })
      // The status is part of the title, so the second run can't pass on what the first one left
      // in the shared incident.
      form!.report.report_title = `Saved ${status}`
      cutOff()
      await form!.save()
      form!.report.report_title = 'A slip'
      wizards.pop()!.leave()
      await reconnect()
      // With 200 nothing is refused and the saved title can arrive during the opening. With 503 it
      // has to be shown from the queue and is sent by the flush below. In both runs just 'A slip'
      // is given up.
      if (status > 200) service.refuseNext('insertincident', status)
      const { wizard, opened, question } = await openAsked({ incident: id })
      question.answer('discard')
      await opened
      expect(wizard.form!.report.report_title).toBe(`Saved ${status}`)
      await outbox.flush('resend')
      expect(service.store.one('SELECT title FROM incidents WHERE id = ?', [id])).toEqual({
        title: `Saved ${status}`,
      })
    },
  )

  it('knows of changes that arrived at the service during the download', async () => {
    const { form } = await open({ incident: id })
    form!.report.report_title = 'Written without a network'
    cutOff()
    await form!.save()
    for (const wizard of wizards) wizard.leave()
    // Read before the flush and handed over after it. The rows are then out of the queue, and a
    // download begun earlier would lack the title, so findChanges has to know it from them.
    const { createIncidentRequest: waiting } = await readQueue()
    await reconnect()
    await outbox.flush('resend')
    const found = await findChanges({ incidentId: id }, waiting)
    expect(found?.state.report.report_title).toBe('Written without a network')
    // Releases the incident by hand, as the tests after this one open it too.
    letOthersOpen(form!.report)
  })

  it('knows what was taken back after it had been saved without a network', async () => {
    const { form } = await open({ incident: id })
    const { report } = form!
    const { report_title } = report
    report.report_title = 'A slip'
    cutOff()
    await form!.save()
    // The queue still holds 'A slip' and the service will get it. The device has to remember that
    // the title was put back afterwards, or reopening would show the slip as current.
    report.report_title = report_title
    for (const wizard of wizards) wizard.leave()
    await reconnect()
    await outbox.flush('resend')
    expect((await open({ incident: id, reopened: true })).form!.report.report_title).toBe(report_title)
  })

  it.each(['one goes on', 'the changes go out'])(
    'leaves alone what somebody else changed before %s',
    async (what) => {
      const isSaved = what === 'the changes go out'
      // Question ids: the first is answered by the other account, the second by this one. The
      // third is answered before the submission and then changed by the other account.
      const [theirs, mine, both] = [5201, 5211, 5221]
      const stored = await open({ category: '1', outcome: '14', type: '103' })
      stored.form!.report.answers.ask(both)!.choose(0)
      stored.form!.report.answers.ask(mine)!.write('2')
      await fillIn(stored.form!)
      await stored.form!.submit()
      const incident = stored.form!.report.incidentId
      stored.leave()
      const edit = async (change: (report: Report) => void) => {
        const wizard = await open({ incident, reopened: true })
        change(wizard.form!.report)
        return wizard
      }
      const unsaved = await edit((report) => {
        report.report_title = 'My title'
        // Asked but not answered. That must not count as a change, or it would wipe out the answer
        // that the other account gives.
        report.answers.ask(theirs)
        report.answers.ask(mine)!.write('3')
        report.chooseVenue({ id: 3 })
      })
      await attach(unsaved.form!, 8, 'mine.png')
      if (isSaved) {
        cutOff()
        await unsaved.form!.save()
      }
      unsaved.leave()
      await reconnect()

      // Takes away the marks of who has the incident open, so that the next account can edit it.
      service.store.run('DELETE FROM open_incidents')
      await signIn('ravi.imlay@example.org')
      const other = await edit((report) => {
        Object.assign(report, { report_title: 'Their title', comment: { additionalComment: 'Seen by Ravi' } })
        report.chooseVenue({ id: 5 })
        report.swasAreaID = 7
        report.answers.ask(theirs)!.chooseOnly([0])
        report.answers.ask(both)!.choose(1)
      })
      await attach(other.form!, 9, 'theirs.png')
      await other.form!.save()
      expect(other.form!.delivery?.result).toBe('saved')
      other.leave()

      service.store.run('DELETE FROM open_incidents')
      await signIn()
      // The saved changes go out after the other account's. In the other run nothing is sent, and
      // the opening below lays the kept changes over the newer incident.
      if (isSaved) await outbox.flush('resend')
      const { report } = (await edit(() => {})).form!
      // The third question went from 0 to 1 through the other account, and this one left it alone,
      // so [1] stands. The second has text and no choice, hence the empty list beside its '3'. The
      // title was changed by both, and the one laid over last wins.
      const answers = [theirs, mine, both].map((question) => report.answers.find(question)!.chosen)
      expect([report.report_title, report.comment, report.answers.find(mine)!.answer, answers]).toEqual([
        'My title',
        { additionalComment: 'Seen by Ravi' },
        '3',
        [[0], [], [1]],
      ])
      // Files of both, and no area of a venue that isn't the chosen one.
      expect([report.fileIds, report.venue.id, report.swasAreaID]).toEqual([[9, 8], 3, 0])
    },
  )

  it('tells somebody who may no longer see it what they wrote, and nothing else', async () => {
    const stored = await open({ category: '1', outcome: '14', type: '103' })
    await fillIn(stored.form!)
    stored.form!.report.comment = { additionalComment: 'Of a colleague' }
    stored.form!.report.offender = {
      isOffenderInvolved: 'yes',
      offenderDetails: [{ id_usr: 5, firstname_usr: 'Al', clothing_usr: 'Grey hood' }],
    }
    await stored.form!.save()
    const incident = stored.form!.report.incidentId
    stored.leave()
    const { form } = await open({ incident })
    const { report } = form!
    report.report_title = 'Corrected'
    report.answers.ask(5211)!.write('3')
    // Three kinds of people: one who was in the incident already and gains a number, one who is
    // new with id 0, and one taken from the register with id 6.
    report.offender!.offenderDetails = [
      // Their record was looked at, and has more to tell.
      ...report.offenders.map((one) => ({ ...one, p_mob_usr: '07700 900111' })),
      { id_usr: 0, firstname_usr: 'Bo', clothing_usr: 'Red cap' },
      { id_usr: 6, firstname_usr: 'Cy', clothing_usr: 'Of the register' },
    ]
    await attach(form!, 8, 'mine.png')
    service.refuseNext('insertincident', 403, { error: 'You are not allowed to change this incident.' })
    await form!.save()
    wizards.pop()!.leave()

    // The refused save stays on the device, and now the incident can't be downloaded either. What
    // is told has to come from the difference between the form and what it was opened with.
    service.refuseNext('editIncidentDetails', 403)
    const { restricted, written } = await open({ incident })
    const { title } = form!.configuration.questions.get(5211)!
    const told = written!.words.map(({ label, value }) => `${label}: ${value}`)
    // The colleague's comment and the added phone number are missing from the list. Of the person
    // from the register just the name is told, whereas the new person's clothing is told as well.
    // Both sides are sorted, so the order isn't tested.
    expect([restricted, told.sort(), written!.files.length]).toEqual([
      true,
      [
        ...['Clothing: Red cap', 'First name: Bo', 'First name: Cy', 'Title: Corrected', `${title}: 3`],
      ].sort(),
      1,
    ])
  })

  it('is refused to those who may not, and says why nothing else opens', async () => {
    await signIn('lena.marsh@example.org')
    expect((await open({ incident: id })).restricted).toBe(true)
    await signIn()
    // A number that the service doesn't have gives a failure and no form, so nobody writes a new
    // report believing it to be the old one.
    const { form, opening } = await open({ incident: 999_999 })
    expect([form, opening.failure]).toEqual([undefined, 'This incident no longer exists.'])
  })
})

it('opens no new report in place of an incident that the server does not have', async () => {
  // The request succeeds but brings no incident. That is told apart from one that no longer
  // exists, and it leaves the form undefined as well.
  service.refuseNext('editIncidentDetails', 200, { data: [] })
  const { form, opening } = await open({ incident: 42 })
  expect([form, opening.failure]).toEqual([undefined, 'This incident could not be opened.'])
})
