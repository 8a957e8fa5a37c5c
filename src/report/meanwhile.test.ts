/*
 * These tests let a report change in two places and check what the service holds once both changes
 * have arrived. A form opened through a wizard stands for this device, and elsewhere posts changes
 * as another one. Connections are cut or answers lost in between, so the outbox has to send again,
 * and layOver has to join both sides. The outbox, the signed-in user and the kept data are shared,
 * so they are set up before each test and the wizards are left after it.
 */
import { clear } from 'idb-keyval'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { getUniqueId } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { DeviceOutbox, outbox } from '@/shared/device/outbox/outbox'
import { fields } from '@/shared/questions/formFields'
import type { IncidentDetailRecord } from '@/shared/registers/incidents/details'
import { submitUnchecked } from '../../tests/support/report/submitUnchecked'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { layOver } from './layOver'
import { nameIn } from './model/namedRecords'
import type { ProductLine, ProductTotals } from './model/parts/goods'
import { noCall, noCalls, type KeyholderCalls } from './model/parts/keyholders'
import { namedOffenders, type Offender } from './model/parts/offenders'
import type { ReportForm } from './model/reportForm'
import type { CommentStep } from './steps/comment.step'
import type { SignatureStep } from './steps/signature.step'
import { ReportWizard, type Wanted } from './wizard'

const RAVI = 'ravi.imlay@example.org'
const TOM = 'tom.brandt@example.org'

const wizards: ReportWizard[] = []
beforeEach(async () => {
  // The outbox gets its way of joining changes from outside. An outbox made without it, as in the
  // test of the sign-in page, leaves such reports waiting.
  outbox.layOver = layOver
  await clear()
  await signIn()
})
afterEach(async () => {
  // Emptying the list while walking through it keeps a wizard from being left again after the next
  // test.
  for (const wizard of wizards.splice(0)) wizard.leave()
  await reconnect()
})

async function open(wanted: Wanted): Promise<ReportForm> {
  const wizard = new ReportWizard(wanted)
  wizards.push(wizard)
  // The form exists only after the opening has finished, so it must be awaited before the form is
  // handed out.
  await wizard.opening.refresh()
  return wizard.form!
}
const theft = { category: '1', outcome: '14', type: '101' }

interface Stored {
  report_title: string
  comment?: { additionalComment: string }
  securityIncident?: { isPoliceInform: string }
  offender: { offenderDetails: Offender[] }
  product: { allProduct: ProductLine[]; totalProductValue: ProductTotals }
  keyholder: KeyholderCalls[]
}

/** What the service has of a report. */
const sentOf = (incident: unknown) =>
  JSON.parse(
    service.store.one<{ sent: string }>('SELECT sent FROM incidents WHERE id = ?', [incident])!.sent,
  ) as Stored

/**
 * Some tests lose the answer that would tell the form its incident number, so they ask the store
 * for the highest one.
 */
const newest = () => service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!.id

/** Another device changes parts of a report, in somebody's name. */
async function elsewhere(
  incidentId: unknown,
  changes: (sent: Stored) => object,
  who?: string,
  insertType = 'submit',
): Promise<void> {
  await signIn(who)
  // A fresh temporary id makes each change count as a writing of its own and not as a repetition
  // of an earlier one.
  const own = { incidentId, incidentTempId: getUniqueId(), insertType }
  const data = [{ ...own, ...changes(sentOf(incidentId)) }]
  await webRequestObject.postRequestJSON('POST', constanObject.INSERT_INCIDENT_REPORT, { data }, 'report')
  // The default user is signed in again afterwards, so a test that runs as somebody else has to
  // sign in anew after calling this.
  await signIn()
}

/**
 * Each line is worth 10.00 with a quantity of 1, so a total can be read as the number of lines
 * times ten.
 */
const line = (id: number, name: string) => ({
  ...{ id, rowType: 'save' as const, incident_name: name, incident_brand: 'Tarn', incident_where: 'Shop' },
  ...{ incident_unitValue: '10.00', incident_quantity: 1 },
})

it('a draft that was written on here keeps what was done to it elsewhere', async () => {
  const form = await open(theft)
  const { report } = form
  Object.assign(report, { report_title: 'At the gate', products: [line(1, 'Coat')] })
  nameIn(namedOffenders, report, { id_usr: 1 }, { id_usr: 2 })
  await form.save()
  const { incidentId } = report

  cutOff()
  report.report_title = 'Behind the gate'
  // The number 2 is given here and again elsewhere, to a hat and to a scarf. Both must stay, so
  // lines cannot be joined by their number alone.
  report.products = [line(2, 'Hat'), ...report.products]
  nameIn(namedOffenders, report, { id_usr: 3 })
  // Offender 1 is taken out here while the other device still sends 1, 2 and 4. The removal has to
  // hold, and the addition too.
  report.offender!.offenderDetails = report.offenders.filter(({ id_usr }) => id_usr !== 1)
  await form.save()
  // Without a network the result is kept, which means the change waits on the device until the
  // flush below.
  expect(form.delivery?.result).toBe('kept')
  await reconnect()
  await elsewhere(incidentId, ({ offender, product }) => ({
    comment: { additionalComment: 'They came back' },
    offender: { ...offender, offenderDetails: [...offender.offenderDetails, { id_usr: 4 }] },
    product: { ...product, allProduct: [line(2, 'Scarf'), ...product.allProduct] },
  }))
  await outbox.flush('resend')

  const { report_title, comment, offender, product } = sentOf(incidentId)
  expect([report_title, comment?.additionalComment]).toEqual(['Behind the gate', 'They came back'])
  // Both sides began with 1 and 2. This device made it 2 and 3, the other 1, 2 and 4, and together
  // that gives 2, 4 and 3.
  expect(offender.offenderDetails.map(({ id_usr }) => id_usr)).toEqual([2, 4, 3])
  const names = product.allProduct.map(({ incident_name }) => incident_name)
  // The names are sorted because their order does not matter here. The total must be worked out
  // again from all three lines: neither side had 30.00 by itself.
  expect([names.sort(), product.totalProductValue.totalItemVal]).toEqual([['Coat', 'Hat', 'Scarf'], '30.00'])
})

it('what is on its way again undoes no correction made since it first arrived', async () => {
  const form = await open(theft)
  const { report } = form
  report.report_title = 'At the gate'
  // The service handles the request but the device does not hear of it, so the form reports a
  // failure although the incident exists.
  const loseAnswer = () => service.loseNextAnswer('insertincident')
  const correct = (title: string) => elsewhere(newest(), () => ({ report_title: title }), RAVI)
  const titles = () => [sentOf(newest()).report_title, sentOf(newest()).comment?.additionalComment]

  // The device has no number for it yet.
  loseAnswer()
  await form.save()
  expect(form.delivery?.result).toBe('failed')
  service.store.run('UPDATE incidents SET status = 1 WHERE id = ?', [newest()])
  await correct('At the north gate')
  // Only the comment is new. The form still holds the old title, which must not replace the
  // correction when everything is sent again.
  report.comment = { additionalComment: 'It was dark' }
  await form.save()
  expect([form.delivery?.result, ...titles()]).toEqual(['saved', 'At the north gate', 'It was dark'])

  // This time the device knows the incident. The title from the south gate arrives unheard and is
  // then corrected elsewhere, so sending it once more must not bring it back.
  loseAnswer()
  report.report_title = 'At the south gate'
  await form.save()
  await correct('At the west gate')
  report.comment = { additionalComment: 'It was very dark' }
  await form.save()
  expect([form.delivery?.result, ...titles()]).toEqual(['saved', 'At the west gate', 'It was very dark'])
})

it('calls to keyholders made elsewhere stay, also where nobody heard that the report had arrived', async () => {
  const form = await open(theft)
  const { report } = form
  const people = [6, 7].map((staff_id) => ({ staff_id, staff_name: 'Dana' }))
  const outcomes = (log: typeof report.keyholder) =>
    listOf(log).map(({ work_mobile }) => work_mobile.call_log_outcome)
  // Nobody has the number 0, so callsTo(0) gives both people empty calls. With 6 the first person
  // gets the outcome Told 6 and the second stays empty, because spreading false adds nothing.
  const callsTo = (called: number) =>
    people.map((one) => ({
      ...noCalls(one),
      ...(one.staff_id === called && { work_mobile: { ...noCall(), call_log_outcome: `Told ${called}` } }),
    }))
  report.chooseVenue({ id: 1 })
  Object.assign(report, { KeyholderData: people, keyholder: callsTo(0) })
  service.loseNextAnswer('insertincident')
  await form.save()
  await elsewhere(newest(), () => ({ keyholder: callsTo(6) }))
  // This device noted a call to 7 alone and knows nothing of the one to 6, so the lists have to be
  // joined person by person and not replaced as a whole.
  report.keyholder = callsTo(7)
  await form.save()
  expect(outcomes(sentOf(newest()).keyholder)).toEqual(['Told 6', 'Told 7'])
})

it('what is shown again after it was taken back goes out again', async () => {
  const form = await open(theft)
  const { report } = form
  report.securityIncident = { isPoliceInform: 'yes' }
  report.products = [line(1, 'Coat')]
  const said = () => {
    const { securityIncident, product } = sentOf(report.incidentId)
    return [securityIncident?.isPoliceInform, product.allProduct.length]
  }
  // The answers remain in the form while type 103 hides them, and the service drops them then.
  // Returning to 101 has to send them again, although they have not changed since the first save.
  for (const [type, expected] of [
    [101, ['yes', 1]],
    [103, [undefined, 0]],
    [101, ['yes', 1]],
  ] as const) {
    report.chooseType(type)
    await form.save()
    expect(said()).toEqual(expected)
  }
})

it('the sign-in page leaves it to the main page to lay changes over a report', async () => {
  const form = await open(theft)
  await form.save()
  cutOff()
  form.report.report_title = 'Changed here'
  await form.save()
  // A second report is opened while the first still waits, so that there is one report without any
  // need of joining and one that needs it.
  const fresh = await open({ ...theft, reopened: true })
  await fresh.save()
  await reconnect()
  const { incidentTempId } = fresh.report
  // An outbox without layOver delivers only the new report. The changed one must remain for the
  // outbox of the main page, which sends it in the next line.
  expect(await new DeviceOutbox().flush('resend')).toMatchObject({ receipts: [{ tmp_id: incidentTempId }] })
  expect(await outbox.flush('resend')).toMatchObject({ receipts: [{ tmp_id: form.report.incidentTempId }] })
  expect(sentOf(form.report.incidentId).report_title).toBe('Changed here')
})

it('nor in the name of somebody who may only add reports, and not open what they submitted', async () => {
  await signIn(TOM)
  const form = await open(theft)
  const { report } = form
  report.report_title = 'At the gate'
  await form.save()
  const { incidentId } = report
  // Saving as a draft keeps the report open to Tom until he submits it himself below.
  await elsewhere(incidentId, () => ({ report_title: 'At the north gate' }), TOM, 'save')
  await signIn(TOM)

  service.loseNextAnswer('insertincident')
  const submit = async (additionalComment: string) => {
    report.comment = { additionalComment }
    await submitUnchecked(form)
    const { report_title, comment } = sentOf(incidentId)
    return [form.delivery?.result, report_title, comment?.additionalComment]
  }
  // The first submission reaches the service but its answer is lost. By the second, the report is
  // submitted and closed to Tom, so it is sent without being laid over, and the corrected title
  // has to stand all the same.
  expect(await submit('It was dark')).toEqual(['failed', 'At the north gate', 'It was dark'])
  expect(await submit('It was very dark')).toEqual(['saved', 'At the north gate', 'It was very dark'])
})

it('a comment page without a word takes no comment from a colleague who has read the report', async () => {
  const form = await open(theft)
  service.loseNextAnswer('insertincident')
  await submitUnchecked(form)
  expect(form.delivery?.result).toBe('failed')
  const incident = newest()
  await elsewhere(incident, () => ({ comment: { additionalComment: 'I know him' } }), RAVI)
  // Saving the empty page may leave an empty comment in the form, and that must not count as a
  // wish to delete what the colleague wrote meanwhile.
  form.stepOf<CommentStep>(fields.comment)!.save()
  await submitUnchecked(form)
  expect([form.delivery?.result, sentOf(incident).comment]).toEqual([
    'saved',
    { additionalComment: 'I know him' },
  ])
})

it('a signature that arrives late stands for no change that whoever signed did not know', async () => {
  await (await open(theft)).save()
  // The wizard is taken off the list as it is left, so the clean-up after the test does not leave
  // it a second time.
  wizards.pop()!.leave()
  const incident = newest()
  service.store.run('UPDATE incidents SET status = 1 WHERE id = ?', [incident])
  const rewrite = (title: string) => elsewhere(incident, () => ({ report_title: title }), RAVI)
  await rewrite('At the north gate')

  // The form is opened after the first rewrite, so whoever signs has seen the north gate but not
  // the title that follows.
  const form = await open({ incident })
  cutOff()
  form.stepOf<SignatureStep>(fields.signature)!.sign('data:image/png;base64,AAAA')
  await form.save()
  await reconnect()
  const changedSince = async () => {
    const url = address(constanObject.INCIDENT_DETAIL, incident)
    const { data } = await webRequestObject.postRequest<{ data: IncidentDetailRecord }>('GET', url)
    return data.incident_details.changed_since!.map(({ name }) => name)
  }
  // This change is made after the signing but before the signature arrives. It must keep its title
  // and be listed as made since, even though the signature reaches the service later.
  await rewrite('At the west gate')
  await outbox.flush('resend')
  expect([sentOf(incident).report_title, await changedSince()]).toEqual(['At the west gate', ['Ravi Imlay']])
})

it('somebody who was written down here and became a record elsewhere stays one person', async () => {
  const form = await open(theft)
  const { report } = form
  // The person has no record yet, so the form gives out a number of its own, and the action taken
  // is filed under it as well.
  const id_usr = report.newPersonId()
  nameIn(namedOffenders, report, { id_usr, firstname_usr: 'Al', lastname_usr: 'Crake' })
  await form.save()
  const { incidentId } = report
  cutOff()
  report.offender!.actionTaken = { [id_usr]: 2 }
  report.offenders[0].offenderStatus = 1
  await form.save()
  await reconnect()
  // Nothing is changed here. Submitting is what turns the written person into a record and gives
  // them a new number.
  await elsewhere(incidentId, () => ({}))
  const [{ id_usr: record }] = sentOf(incidentId).offender.offenderDetails
  expect(Number(record)).toBeGreaterThan(0)

  await outbox.flush('resend')
  // The waiting change still uses the old number, so both the details and the key of the action
  // have to move to the number of the record.
  expect(sentOf(incidentId).offender).toMatchObject({
    offenderDetails: [{ id_usr: record, firstname_usr: 'Al', offenderStatus: 1 }],
    actionTaken: { [String(record)]: 2 },
  })
  expect(service.store.count("offenders WHERE last_name = 'Crake' AND first_name = 'Al'")).toBe(1)
})

it('claims follow goods that were corrected before the device had the rules for them', async () => {
  const { id } = service.store.one<{ id: number }>(
    `SELECT max(id) AS id FROM incidents WHERE org_id = 655 AND sent LIKE '%"hasCivilRec":"yes"%'`,
  )!
  const claims = () => {
    const { offender, product } = sentOf(id)
    return [product?.totalProductValue.totalItemVal, offender.offenderDetails[0].recovery]
  }
  // The stored values are remembered because a send that fails has to leave them untouched.
  const before = claims()
  // The form opens without the rules for claims and then goes offline, so it cannot work out the
  // recovery for the corrected goods itself.
  service.refuseNext('civil-recovery', 503)
  const form = await open({ incident: id })
  cutOff()
  form.report.products = [line(1, 'Coat')]
  form.report.productTotals = { totalItem: 1, totalItemVal: '10.00' }
  form.show(fields.comment)
  await form.submit()
  expect([form.delivery?.result, form.banner]).toEqual(['kept', []])
  await reconnect()
  // The rules are refused once more, so the first send must not deliver the goods with claims that
  // do not fit them.
  service.refuseNext('civil-recovery', 503)
  const send = () => outbox.flush('resend').then(claims)
  expect(await send()).toEqual(before)
  // Each round sends again. Once the rules are available, the total of 10.00 and the recovery of
  // 55 have to arrive together.
  await expect.poll(send).toEqual(['10.00', 55])
})
