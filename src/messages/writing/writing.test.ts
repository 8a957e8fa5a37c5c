/*
 * Puts the mail form through sending, saving drafts, attaching files, resuming and answering,
 * against a service that can be told to fail. Most tests get a form from `opened`, fill
 * `composeMail` and `attachments`, and compare what the form reports with the rows that `written`
 * and `filesOf` read from the store. Two forms on one draft stand for two devices. Forms, store
 * and signed-in user are shared, so `beforeEach` resets them before each test. A failure is
 * ordered with `refuseNext` or `loseNextAnswer` before the call that is to meet it.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { staffUtilService } from '@/shared/directory/staff'
import { Sent } from '@/shared/forms/entries/entry'
import { mediaItem } from '@/shared/media/items'
import { loadPage } from '@/shared/records/pages'
import { questions } from '@/ui/dialogs'
import { sendMail } from '../../../tests/support/mail'
import { reconnect, cutOff, service, signIn } from '../../../tests/support/service'
import type { WritingMode } from '../addresses'
import { readMessage, type Attachment, type MessageDetail } from '../message'
import { MailForm } from './mailForm'
import { allAnswered, answered } from './recipients'
import { compossMail, type SentMail } from './requests'

/**
 * Has to be the id that `signIn()` gives without an address: `written` and the clean-up look for
 * messages with this sender.
 */
const DANA = 1
const [RAVI, LENA, TOM] = [2, 3, 4]
const people = (...ids: number[]) => staffUtilService.getStaffsById(ids)
/**
 * The text defaults to the name, so a test can tell by the content which file it got back. Passing
 * '' makes an empty file, which the form cannot attach.
 */
const file = (name: string, text = name) => mediaItem(new File([text], name, { type: 'text/plain' }))
/**
 * Returns the markup untouched, so that the bodies expected below are exactly what the form put
 * together.
 */
const asItIs = (markup: string) => markup

/**
 * Holds the forms that a test opened until `beforeEach` leaves them, also when the test failed
 * halfway.
 */
const forms: MailForm[] = []
/**
 * Waits until the opening is done, because a draft, an answer or a kept message fills the fields
 * only then. A refused opening does not throw here; it shows in `form.opening.failure`.
 */
async function opened(mode?: WritingMode, id?: number | string) {
  const form = new MailForm(asItIs, mode, id)
  forms.push(form)
  await form.opening.refresh()
  return form
}

/**
 * Sorted by id, so the rows stand in the order in which the messages were made. Tests rely on that
 * when they take the first row or compare whole lists.
 */
const written = () =>
  service.store.all<{ id: number; subject: string; is_draft: number }>(
    "SELECT id, subject, is_draft FROM messages WHERE sender_id = ? AND type = 'inmail' ORDER BY id",
    [DANA],
  )
/**
 * Files that were taken out keep their row with a mark and are left out here. Sorting by id gives
 * the order of arrival, so a file that failed at first stands behind those that got through.
 */
const filesOf = (id: unknown) =>
  service.store
    .all<{ name: string }>(
      'SELECT name FROM message_files WHERE message_id = ? AND NOT taken_out ORDER BY id',
      [id],
    )
    .map(({ name }) => name)

async function subjectsIn(folder: 'COMMS_AND_TASK_INBOX' | 'COMMS_AND_TASK_SENT') {
  const page = await loadPage<{ message_subject: string }>(constanObject[folder], {}, { parameters: {} })
  return page.rows[0].message_subject
}
/**
 * Goes past the form straight to the request, so that a test can send what the form would not,
 * such as a mail that names no form (`sent` as {}). The casts let incomplete mails through.
 */
const sendAsIs = (mail: object, sent: object = Sent.once()) =>
  compossMail.compossMailData(mail as SentMail, sent as Sent)

beforeEach(async () => {
  // `splice(0)` hands over the old forms and empties the list in one step, so no form is left
  // twice.
  for (const form of forms.splice(0)) form.leave()
  service.store.run('DELETE FROM messages WHERE sender_id = ?', [DANA])
  await signIn()
})

test('a message goes out once, and only files that failed go again', async () => {
  const form = await opened()
  // Without recipients nothing may reach the service; the check for a single message further down
  // covers this attempt too.
  expect(await form.sendMail()).toBe(false)
  expect(form.wrong.mail_to).toBe('Please specify at least one recipient.')

  Object.assign(form.composeMail, {
    ToStaffIds: await people(LENA, RAVI),
    ccStaffIds: await people(RAVI, TOM),
    emailSubject: 'Keys',
    messageBody: '<p>Here they are.</p>',
  })
  form.attachments = [await file('a.txt'), await file('b.txt'), await file('empty.txt', '')]
  // Only the next upload is refused, which hits a.txt. b.txt gets through, and empty.txt fails by
  // itself because it has no content.
  service.refuseNext('AttachMail', 503)
  expect(await form.sendMail()).toBe(false)
  // False from `sendMail` does not mean that nothing went out: the message is sent and only files
  // are missing. The form remembers that, and the next call uploads just what is left.
  expect(form.sent).toBe(true)
  expect(form.failure).toMatch(
    /^Your message has been sent, but without a.txt, empty.txt.\nempty.txt was not/,
  )
  form.attachments = form.attachments.filter(({ title }) => title !== 'empty.txt')
  expect(await form.sendMail()).toBe(true)

  // `others` has to be empty, or the second `sendMail` would have made a second message. The files
  // read b.txt, a.txt because a.txt arrived only in the second round.
  const [{ id }, ...others] = written()
  expect(others).toEqual([])
  expect(filesOf(id)).toEqual(['b.txt', 'a.txt'])
  expect(await readMessage('sent', id)).toMatchObject({
    message_subject: 'Keys',
    message_to_id: `${LENA},${RAVI}`,
    // Who gets it anyway needs no copy.
    message_cc_id: String(TOM),
  })
})

test('a message whose answer got lost is known again, but not with other words', async () => {
  const form = await opened()
  form.composeMail.ToStaffIds = await people(RAVI)
  // A mail with nothing but recipients makes the form ask first. The promise is therefore kept and
  // awaited after the answer; awaiting it at once would never end.
  const empty = form.sendMail()
  questions[0].answer(false)
  expect(await empty).toBe(false)

  // Leaves a form in the state where the service has taken the message but the form heard nothing:
  // `sent` is false although the store has a row that is no draft. What the form does next has to
  // sort that out.
  const lost = async (emailSubject: string) => {
    const form = await opened()
    Object.assign(form.composeMail, { emailSubject, ToStaffIds: await people(RAVI) })
    service.loseNextAnswer('SendMail')
    expect(await form.sendMail()).toBe(false)
    expect([form.offline, form.sent]).toEqual([expect.stringContaining('No connection'), false])
    return form
  }
  const same = await lost('Camera 7')
  // Nothing has changed since the lost answer, so saving must neither make a draft nor a second
  // message; it only finds out that the mail is gone.
  expect([await same.saveMail(), same.success]).toEqual([true, 'Your message has been sent already.'])
  const more = await lost('Camera 6')
  // The words are the same but a file is new. The message that went out stays without it, and a
  // draft with gate.txt is made beside it: the second and third row below.
  more.attachments = [await file('gate.txt')]
  expect([await more.saveMail(), more.success]).toEqual([
    true,
    expect.stringMatching(/^Your message went out .*, without gate.txt\. .* is saved as a draft/),
  ])
  // Other words make it another message: 'Camera 8' stays sent, and 'Camera 9' becomes a draft of
  // its own.
  const changed = await lost('Camera 8')
  changed.composeMail.emailSubject = 'Camera 9'
  expect([await changed.saveMail(), changed.success]).toEqual([
    true,
    expect.stringContaining('is saved as a draft'),
  ])

  // Devices that name no form are known by what they say.
  const mail = { type: 'new', id: 0, mail_to: [RAVI], mail_subject: 'Camera 10', is_draft: 0 }
  // The same mail twice without a form's key gives the same answer twice, and the list below has
  // only one 'Camera 10'.
  expect(await sendAsIs(mail, {})).toEqual(await sendAsIs(mail, {}))
  expect(written()).toMatchObject([
    { subject: 'Camera 7', is_draft: 0 },
    { subject: 'Camera 6', is_draft: 0 },
    { subject: 'Camera 6', is_draft: 1 },
    { subject: 'Camera 8', is_draft: 0 },
    { subject: 'Camera 9', is_draft: 1 },
    { subject: 'Camera 10', is_draft: 0 },
  ])
  // Counted in the order of the rows above, so the single file belongs to the draft of 'Camera 6'.
  expect(written().map(({ id }) => filesOf(id).length)).toEqual([0, 0, 1, 0, 0, 0])
})

test('a draft that was sent from another device goes on as a new message', async () => {
  const first = await opened()
  first.composeMail.ToStaffIds = await people(RAVI)
  first.composeMail.emailSubject = 'Camera 7'
  first.attachments = [await file('gate.txt')]
  await first.saveMail()
  // Opened before the other device sends, so this form still takes the message for a draft when it
  // is sent itself.
  const here = await opened('draft', first.messageId)
  here.composeMail.emailSubject = 'Camera 8'
  const there = await opened('draft', first.messageId)
  expect(await there.sendMail()).toBe(true)
  expect(await here.sendMail()).toBe(true)
  expect(written()).toMatchObject([
    { subject: 'Camera 7', is_draft: 0 },
    { subject: 'Camera 8', is_draft: 0 },
  ])
  // `here.messageId` now names the new message. It has gate.txt although this form never uploaded
  // it but got it with the draft.
  expect(filesOf(here.messageId)).toEqual(['gate.txt'])
})

test('a draft that two devices change is kept twice, and one that goes on alone is not', async () => {
  const first = await opened()
  first.composeMail.emailSubject = 'Camera 7'
  first.attachments = [await file('gate.txt')]
  await first.saveMail()
  // Both forms start from the same state of the draft; whichever saves second finds it changed.
  const [here, there] = [await opened('draft', first.messageId), await opened('draft', first.messageId)]
  there.composeMail.emailSubject = 'Camera 8'
  // The service stores 'Camera 8' but the form does not hear of it. The next save must recognise
  // that change as its own and go on with the same draft, not make a copy.
  service.loseNextAnswer('SendMail')
  expect(await there.saveMail()).toBe(false)
  there.composeMail.emailSubject = 'Camera 9'
  expect([await there.saveMail(), there.success]).toEqual([true, 'Your message has been saved.'])
  // This form last saw the draft as 'Camera 7', so its save may not replace 'Camera 9'. It goes
  // into a second draft, which keeps the old subject.
  here.composeMail.messageBody = 'Who has the key?'
  expect([await here.saveMail(), here.success]).toEqual([
    true,
    expect.stringMatching(/changed elsewhere.* saved as another/),
  ])
  // From here on the form works on its own copy, which nobody else has touched, so the save is an
  // ordinary one and the rows stay at two.
  here.composeMail.messageBody = 'Who has the keys?'
  expect([await here.saveMail(), here.success]).toEqual([true, 'Your message has been saved.'])
  expect(written()).toMatchObject([
    { subject: 'Camera 9', is_draft: 1 },
    { subject: 'Camera 7', is_draft: 1 },
  ])
  expect(filesOf(here.messageId)).toEqual(['gate.txt'])
})

describe('a message has the files that its writer saw', () => {
  // The upload is stored but its answer is lost, so the service has a file that the form believes
  // to be missing.
  const lose = () => service.loseNextAnswer('AttachMail')
  async function draft(...names: string[]) {
    const form = await opened()
    Object.assign(form.composeMail, { ToStaffIds: await people(RAVI), emailSubject: 'Camera 7' })
    form.attachments = await Promise.all(names.map((name) => file(name)))
    return form
  }

  test.each<[string, 'saveMail' | 'sendMail']>([
    ['a draft', 'saveMail'],
    ['a message that had gone out', 'sendMail'],
  ])('and not one that they took out of %s after its answer got lost', async (_what, first) => {
    const form = await draft('a.txt', 'b.txt')
    lose()
    expect(await form[first]()).toBe(false)
    // a.txt is there although the form was told of a failure; b.txt has not arrived yet.
    expect(filesOf(form.messageId)).toEqual(['a.txt'])
    // Drops a.txt from the form only. The next send has to take it out on the service as well, or
    // the message would go on with a file that its writer removed.
    form.attachments = form.attachments.slice(1)
    expect(await form.sendMail()).toBe(true)
    expect([written().length, filesOf(form.messageId)]).toEqual([1, ['b.txt']])
  })

  test('with one that they add while another is missing', async () => {
    const form = await draft('a.txt')
    service.refuseNext('AttachMail', 503)
    expect(await form.sendMail()).toBe(false)
    // The message is already out without a.txt. Both files must still join that same message,
    // which the count of one row proves.
    form.attachments = [...form.attachments, await file('b.txt')]
    expect(await form.sendMail()).toBe(true)
    expect([written().length, filesOf(form.messageId)]).toEqual([1, ['a.txt', 'b.txt']])
  })

  test('nor one that they left out when they closed it', async () => {
    const form = await draft('a.txt')
    lose()
    await form.sendMail()
    // Closing asks first, so the answer is given before the promise is awaited. After it, the file
    // that arrived unheard has to be gone too, since the form showed it as missing.
    const closing = form.cancelComposeMail()
    questions[0].answer(true)
    expect([await closing, form.begun, filesOf(form.messageId)]).toEqual([true, false, []])
  })

  test('and not those that another device gave the draft', async () => {
    const first = await draft('a.txt')
    await first.saveMail()
    const [here, there] = [await opened('draft', first.messageId), await opened('draft', first.messageId)]
    there.attachments = [await file('b.txt')]
    expect(await there.saveMail()).toBe(true)
    // The other device has swapped a.txt for b.txt, but this writer still sees a.txt. Sending
    // therefore makes a message of its own with a.txt, and the shared draft keeps b.txt.
    expect([await here.sendMail(), here.success]).toEqual([
      true,
      expect.stringContaining('changed elsewhere'),
    ])
    expect([first, here].map(({ messageId }) => filesOf(messageId))).toEqual([['b.txt'], ['a.txt']])
  })

  test('once, also where the draft went out from another device', async () => {
    const here = await draft('a.txt')
    lose()
    await here.saveMail()
    const there = await opened('draft', here.messageId)
    expect(await there.sendMail()).toBe(true)
    here.composeMail.emailSubject = 'Camera 8'
    expect(await here.sendMail()).toBe(true)
    // Two messages, each with a.txt once: neither the unheard upload nor the copy for the new
    // message may double it.
    expect(written().map(({ id }) => filesOf(id))).toEqual([['a.txt'], ['a.txt']])
  })

  test('without an upload that comes when it had been taken out', async () => {
    const form = await draft('a.txt')
    // Taken before the list is emptied, because the late upload below has to carry the key of this
    // form and the id of this very file.
    const { key } = form
    const [{ id, src }] = form.attachments
    service.refuseNext('AttachMail', 503)
    await form.saveMail()
    form.attachments = []
    await form.saveMail()
    // Repeats by hand the upload that failed, as if it had been under way all the time. The file
    // was taken out in between, so the service must not attach it any more.
    await compossMail.sendAttachmentToServer(form.messageId, src as File, new Sent(key, 1).part(id), () => {})
    expect(filesOf(form.messageId)).toEqual([])
  })
})

test('a draft whose answer got lost does not take the place of what was written elsewhere since', async () => {
  const here = await opened()
  here.composeMail.emailSubject = 'Camera 7'
  service.loseNextAnswer('SendMail')
  expect(await here.saveMail()).toBe(false)
  // The id comes from the store, because the first form never heard the answer that would have
  // told it.
  const there = await opened('draft', written()[0].id)
  // As the service gave it before it counted files.
  there.seen = there.seen!.split('.')[0]
  there.composeMail.emailSubject = 'Camera 8'
  expect([await there.saveMail(), there.success]).toEqual([true, 'Your message has been saved.'])
  // The retry may count as the first form's own save only while the draft is as that save left it.
  // It reads 'Camera 8' by now, so 'Camera 9' becomes a second draft.
  here.composeMail.emailSubject = 'Camera 9'
  expect([await here.saveMail(), here.success]).toEqual([true, expect.stringContaining('changed elsewhere')])
  expect(written().map(({ subject }) => subject)).toEqual(['Camera 8', 'Camera 9'])
})

test('files that fail after their writer has gone on wait for the next message', async () => {
  // The first round shows that a complete sending leaves nothing behind, the second that a failed
  // file is kept for the next form.
  for (const fails of [false, true]) {
    const form = await opened()
    form.composeMail.ToStaffIds = await people(RAVI)
    form.composeMail.emailSubject = 'Gate'
    form.attachments = [await file('a.txt')]
    if (fails) service.refuseNext('AttachMail', 503)
    const sending = form.sendMail()
    // Leaves while the sending is still running; the outcome is known only after that.
    form.leave()
    expect(await sending).toBe(!fails)
    const next = await opened()
    expect([next.resumed, next.sent, next.waiting.length]).toEqual([fails, fails, Number(fails)])
    if (fails) expect([await next.sendMail(), next.success]).toEqual([true, 'Your message has been sent.'])
    // Throws away what is kept, so that the next round starts with an empty form.
    await next.discard()
    next.leave()
  }
})

test('whoever leaves without a network finds on the device what they wrote', async () => {
  const form = await opened()
  form.composeMail.emailSubject = 'Camera 7'
  form.attachments = [await file('a.txt')]
  // Cut off before closing, so 'keep' cannot reach the service. Closing must succeed all the same,
  // with words and file kept on the device.
  cutOff()
  const leaving = form.cancelComposeMail()
  questions[0].answer('keep')
  expect(await leaving).toBe(true)
  form.leave()
  await reconnect()
  const again = await opened()
  expect([again.composeMail.emailSubject, again.waiting.length]).toEqual(['Camera 7', 1])

  // With the network back, the same answer stores a draft on the service and leaves an empty form
  // that no longer counts as resumed.
  const starting = again.startAnew()
  questions[0].answer('keep')
  await starting
  expect([again.composeMail.emailSubject, again.resumed]).toEqual(['', false])
  expect(written()).toMatchObject([{ subject: 'Camera 7', is_draft: 1 }])
  again.leave()
})

test('a draft comes back with all that it had, and goes out as the same message', async () => {
  const form = await opened()
  // Even an empty form can be saved. The id of that draft is the one under which the message goes
  // out at the end.
  expect(await form.saveMail()).toBe(true)
  const [{ id }] = written()
  form.composeMail.ToStaffIds = await people(LENA, DANA)
  form.composeMail.bccStaffIds = await people(TOM)
  Object.assign(form.composeMail, { emailSubject: 'Saturday', messageBody: '<b>Cover?</b>' })
  form.attachments = [await file('a.txt'), await file('b.txt')]
  expect(form.begun).toBe(true)
  const leaving = form.cancelComposeMail()
  questions[0].answer('keep')
  expect(await leaving).toBe(true)

  const again = await opened('draft', id)
  const names = (staff: { id_usr: unknown }[]) => staff.map(({ id_usr }) => id_usr)
  const { ToStaffIds, bccStaffIds, ...words } = again.composeMail
  // The recipients come back in another order than they were picked, and the field for hidden
  // copies opens by itself because it is filled.
  expect([names(ToStaffIds), names(bccStaffIds), again.showBcc]).toEqual([[DANA, LENA], [TOM], true])
  expect(words).toMatchObject({ emailSubject: 'Saturday', messageBody: '<b>Cover?</b>' })
  expect(again.attachments.map(({ title }) => title)).toEqual(['a.txt', 'b.txt'])
  // Loading a draft is no change by its writer, so closing now would lose nothing.
  expect(again.begun).toBe(false)
  // Keeps b.txt, drops a.txt and adds c.txt in one go; the send has to take out one file and
  // upload another.
  again.attachments = [again.attachments[1], await file('c.txt')]
  expect(await again.sendMail()).toBe(true)
  expect(written()).toEqual([{ id, subject: 'Saturday', is_draft: 0 }])
  expect(filesOf(id)).toEqual(['b.txt', 'c.txt'])

  const late = await opened('draft', id)
  expect(late.opening.failure).toBe('This message has been sent already.')
  // Whoever writes to themselves has it in both places.
  expect([await subjectsIn('COMMS_AND_TASK_INBOX'), await subjectsIn('COMMS_AND_TASK_SENT')]).toEqual([
    'Saturday',
    'Saturday',
  ])
})

test('a draft that went out unheard stays as it was sent when its writer goes on with it', async () => {
  const first = await opened()
  first.composeMail.ToStaffIds = await people(RAVI)
  first.composeMail.emailSubject = 'Camera 7'
  first.attachments = [await file('gate.txt'), await file('door.txt')]
  await first.saveMail()

  const draft = await opened('draft', first.messageId)
  // The draft goes out, but the form still takes it for a draft. What is changed afterwards
  // belongs to a new one, and the message as sent keeps its subject and both files.
  service.loseNextAnswer('SendMail')
  expect(await draft.sendMail()).toBe(false)
  draft.composeMail.emailSubject = 'Camera 8'
  draft.attachments = draft.attachments.slice(1)
  expect(await draft.saveMail()).toBe(true)
  expect(filesOf(draft.messageId)).toEqual(['door.txt'])

  const last = await opened('draft', draft.messageId)
  // Emptying the copy must not reach the files of the message that it was made from.
  last.attachments = []
  expect(await last.sendMail()).toBe(true)
  expect(written()).toMatchObject([
    { subject: 'Camera 7', is_draft: 0 },
    { subject: 'Camera 8', is_draft: 0 },
  ])
  expect(filesOf(last.messageId)).toEqual([])
  // Fetches the contents as well, since a row could still name a file whose data had gone. Each
  // text equals its file's name because `file` fills it in that way.
  const { attachments } = (await readMessage('sent', first.messageId))!
  const texts = (attachments as Attachment[]).map(async ({ attachment_url }) =>
    (await fetch(attachment_url)).text(),
  )
  expect(await Promise.all(texts)).toEqual(['gate.txt', 'door.txt'])
})

test('nobody but who may write sends anything', async () => {
  await signIn('lena.marsh@example.org')
  await expect(sendAsIs({ mail_to: [RAVI], is_draft: 0 })).rejects.toMatchObject({ status: 403 })
  await signIn('ravi.imlay@example.org')
  // Put straight into the store with another sender than the account signed in. Being a recipient
  // gives no right to attach files, and the answer is 404 as if the message did not exist.
  const foreign = sendMail(service.store, [RAVI], { sender_id: DANA })
  const { src } = await file('a.txt')
  const attached = compossMail.sendAttachmentToServer(foreign, src as File, Sent.once(), () => {})
  await expect(attached).rejects.toMatchObject({ status: 404 })
})

/**
 * By default user 7 wrote to user 1, and the tests below answer as user 1.
 */
const message = (fields: Partial<MessageDetail>) =>
  ({
    message_from_id: 7,
    message_to_id: '1',
    message_cc_id: '',
    message_bcc_id: '',
    ...fields,
  }) as MessageDetail

// The columns are the fields that differ, whom a plain answer goes to, and the recipients and
// copies of an answer to all. In the last row 7 wrote to 8, 7 and 8 with copies to 8 and 9: the
// answer to all goes to 8 and 7, and the copies keep only 9. The reader's own id leaves the
// recipients but stays among the copies.
test.each([
  ['to who wrote', {}, ['7'], ['7'], []],
  ['of one’s own', { message_from_id: 1, message_to_id: '4,5,6' }, ['4'], ['4', '5', '6'], []],
  ['of one’s own to nobody', { message_from_id: 1, message_to_id: '' }, [], [], []],
  ['with oneself as a copy', { message_to_id: '1,8', message_cc_id: '1,9' }, ['7'], ['8', '7'], ['1', '9']],
  ['that names people twice', { message_to_id: '8,7,8', message_cc_id: '8,9' }, ['7'], ['8', '7'], ['9']],
])('an answer %s adds nobody twice', (_, fields, one, all, copies) => {
  const texts = (ids: (string | number)[]) => ids.map(String)
  expect(texts(answered(message(fields), '1').to)).toEqual(one)
  const { to, cc } = allAnswered(message(fields), '1')
  expect([texts(to), texts(cc)]).toEqual([all, copies])
})

test('answers quote the message, whose fields are texts', async () => {
  const id = sendMail(service.store, [DANA, LENA], { subject: '<i>Keys</i> & locks' })
  const reply = await opened('reply', id)
  expect(reply.composeMail).toMatchObject({
    ToStaffIds: [{ id_usr: RAVI }],
    emailSubject: 'Re: <i>Keys</i> & locks',
    messageBody: expect.stringMatching(/<b>On 01-01-2027 09:00, [\w ]+ wrote:<\/b>.*<p>Who has them\?<\/p>/),
  })
  const forward = await opened('forward', id)
  expect(forward.composeMail.ToStaffIds).toEqual([])
  // A subject is plain text and stays as it is in its field, but inside the quoted body it has to
  // be escaped, or its <i> would turn into markup.
  expect(forward.composeMail.emailSubject).toBe('Fwd: <i>Keys</i> & locks')
  expect(forward.composeMail.messageBody).toContain(
    '<b>Subject: </b>&lt;i&gt;Keys&lt;/i&gt; &amp; locks</div>',
  )
  // Nothing reaches somebody who has left.
  service.store.update('users', RAVI, { active: 0 })
  expect((await opened('reply', id)).composeMail.ToStaffIds).toEqual([])
  // `beforeEach` does not restore users, so this has to be undone here for whatever runs next.
  service.store.update('users', RAVI, { active: 1 })
})
