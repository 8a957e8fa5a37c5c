/*
 * Tests reading, folders, search, notes, alerts and confirmations through the request code of the
 * client. Messages are mostly written straight into the store and then read or changed over the
 * API. Each test starts signed in and with no messages, and a later sign-in changes for whom the
 * following requests speak, so the order of those calls matters.
 */
import { beforeEach, expect, test } from 'vitest'
import { webRequestObject } from '@/core/requests'
import { readMessage } from '@/messages/message'
import { sendMail } from '../../tests/support/mail'
import { service, signIn } from '../../tests/support/service'
import { writer } from '../data/messages/write'
import { Chance } from '../invented'

const DANA = 1
/**
 * Goes past the API and returns the new message's id. What the second argument leaves out comes
 * from defaults, such as the subject "Keys".
 */
const send = (to: number[], message: object = {}) => sendMail(service.store, to, message)

// Emptying the table lets the tests compare whole lists exactly.
beforeEach(async () => {
  await signIn()
  service.store.run('DELETE FROM messages')
})

test('whoever got a message reads it, and nobody else does', async () => {
  const id = send([3, DANA])
  expect(await readMessage('inbox', id)).toMatchObject({
    message_type: 'inmail',
    message_subject: 'Keys',
    message_content: '<p>Who has them?</p>',
    message_from_id: 2,
    message_to_id: '3,1',
    message_cc_id: '',
    message_date: '01-01-2027 09:00',
    attachments: '',
  })
  // Opening the message has a side effect: the reader's own copy is marked as read.
  const { read } = service.store.one('SELECT read FROM message_copies WHERE user_id = ? AND message_id = ?', [
    DANA,
    id,
  ])!
  expect(read).toBe(1)
  // The kind belongs to the request: an inmail asked for as an alert is not found.
  await expect(readMessage('alert', id)).rejects.toMatchObject({ status: 404 })
  // A draft already names its recipient, who must not learn of it; it has to look as absent as a
  // message to somebody else.
  const draft = send([DANA], { is_draft: 1 })
  for (const other of [send([3]), draft]) {
    await expect(readMessage('inbox', other)).rejects.toMatchObject({ status: 404 })
    await expect(get(`GetCommsDetails/203/${other}`)).rejects.toMatchObject({ status: 404 })
  }
})

/**
 * Defined below its first use, which works because the tests run only after the module has loaded.
 */
const get = <Answer>(path: string, parameters?: object) =>
  webRequestObject.postRequest<Answer>('GET', `${APP_CONFIG.apiURL}v1/${path}`, parameters)
const post = (path: string, document: object) =>
  webRequestObject.postRequestJSON<{ data: unknown }>('POST', `${APP_CONFIG.apiURL}v1/${path}`, document)
const subjectsIn = async (path: string, parameters?: object) =>
  (await get<{ data: { message_subject: string }[] }>(path, parameters)).data.map(
    (row) => row.message_subject,
  )

test('nobody but its sender learns from a note who had a blind copy', async () => {
  const [RAVI, MARA] = ['ravi.imlay@example.org', 'mara.osei@example.org']
  const id = send([DANA])
  // The blind copy is written directly into the table, beside the open recipient's.
  service.store.run("INSERT INTO message_copies (user_id, message_id, role) VALUES (6, ?, 'bcc')", [id])
  const note = (text: string) => ({ module_id: 203, id_jno_jnt: id, note_type_jnt: 1, note_jnt: text })
  const add = async (email: string, text: string) => {
    await signIn(email)
    return ((await post('insertComms', note(text))).data as { note_id: number }).note_id
  }
  const open = await add('dana.whitlow@example.org', 'Open')
  const secret = await add(MARA, 'Secret')
  // The blind recipient signed in last, so this change to the open note is hers, and her name must
  // not reach the open recipient.
  await post(`UpdateComms/${open}`, note('Open, with a remark'))
  const seen = async (email: string) => {
    await signIn(email)
    const { data } = await get<{ data: { list_data: { message: string; changed_by?: string }[] } }>(
      `GetCommsDetails/203/${id}`,
    )
    // The second handler turns a refusal into false, so being denied the note is a result and not
    // a failed test.
    const isThere = await get(`GetCommDetail/${secret}`).then(
      () => true,
      () => false,
    )
    // Searched as text, so a trace of the change counts wherever it stands in the answer.
    const told = JSON.stringify(await get(`GetCommDetail/${open}`))
    return [
      data.list_data.map(({ message }) => message),
      data.list_data.at(-1)!.changed_by,
      isThere,
      /Changed/.test(told),
    ]
  }
  // The newest note comes first, so the last entry is the open note that was changed.
  const both = [['Secret', 'Open, with a remark'], 'Mara Osei', true, true]
  expect([await seen(MARA), await seen(RAVI)]).toEqual([both, both])
  // The open recipient sees the new wording, but neither who changed it nor that it was changed.
  expect(await seen('dana.whitlow@example.org')).toEqual([['Open, with a remark'], undefined, false, false])
})

test('each folder holds what belongs there', async () => {
  send([DANA], { subject: 'mail' })
  send([DANA], { subject: 'confirm', is_confirm_mandatory: 1 })
  send([2], { subject: 'sent', sender_id: DANA })
  send([2], { subject: 'draft', sender_id: DANA, is_draft: 1 })
  send([DANA], { subject: 'unfinished', is_draft: 1 })
  send([DANA], { subject: 'alert', type: 'alert' })
  send([DANA], { subject: 'notification', type: 'notification' })
  send([DANA], { subject: 'comms', type: 'comms' })
  send([DANA], { subject: 'tomorrow', date: '2099-01-01 09:00:00' })
  await post('deletemessages', { id: [send([DANA], { subject: 'deleted' })] })
  // Lists run in reverse order of sending. The draft of another sender and the message dated 2099
  // appear in none of them, and the sent one is only in its own folder and among all messages.
  const held = {
    listallmessages: ['comms', 'notification', 'alert', 'sent', 'confirm', 'mail'],
    listmessages: ['comms', 'notification', 'alert', 'confirm', 'mail'],
    listInmail: ['confirm', 'mail'],
    listsent: ['sent'],
    listdraft: ['draft'],
    listtrash: ['deleted'],
    listalerts: ['alert'],
    listnotifications: ['notification'],
    listcomms: ['comms'],
  }
  for (const [path, subjects] of Object.entries(held)) expect(await subjectsIn(path)).toEqual(subjects)
  expect(await subjectsIn('listInmail', { type: 'mandatory' })).toEqual(['confirm'])
  // The words may stand in different parts: "has" comes from the default content and "alert" from
  // the subject.
  expect(await subjectsIn('listallmessages', { search: 'has alert' })).toEqual(['alert'])
  const { data } = await get<{ data: Record<string, number> }>('get-notification-count')
  const { unread_inmail_count, unread_notification_count, unread_alert_count } = data
  // Nothing has been opened yet, so the three counts together must equal the five messages
  // received.
  expect(unread_inmail_count + unread_notification_count + unread_alert_count).toBe(held.listmessages.length)
})

test('messages are found by what people read in them', async () => {
  send([DANA], { subject: 'shops', content: '<p>H&amp;M and <b>Élan</b></p>' })
  // "amp" and "<b>" occur in the stored markup but not in what a reader sees, so they find
  // nothing. Case does not matter, even for accented letters.
  const found = ['h&m', 'ÉLAN', 'amp', '<b>'].map((search) => subjectsIn('listInmail', { search }))
  expect(await Promise.all(found)).toEqual([['shops'], ['shops'], [], []])
})

test('an alert leads to the person or vehicle that it warns of', async () => {
  service.store.run('DELETE FROM record_links')
  writer(service.store, 655, new Chance('alert')).alert('2027-01-01 09:00:00', DANA)
  // The table was emptied beforehand, so the alert is the only row and needs no condition.
  const { id } = service.store.one<{ id: number }>('SELECT id FROM messages')!
  const { linked_offender, linked_vehicle } = (await readMessage('alert', id))!
  // Both fields are flattened into one list and empty entries dropped; exactly one link must
  // remain.
  expect([linked_offender, linked_vehicle].flat().filter(Boolean)).toHaveLength(1)
})

test('a message that must be confirmed is there until it is, with one of its buttons', async () => {
  // The message brings no buttons of its own, yet one is read from it below, so reading has to
  // supply them.
  const id = send([DANA], { is_confirm_mandatory: 1, details: { custom_data: { options: [] } } })
  // One unconfirmed message stops the whole batch: the trash later holds a single "Keys", so the
  // other one was not deleted either.
  await expect(post('deletemessages', { id: [send([DANA]), id] })).rejects.toThrow(
    /"Keys" has to be confirmed/,
  )
  const button = (await readMessage('inbox', id))!.custom_data!.options[0].button_title
  // An answer that is not among the buttons is refused and leaves the message unconfirmed.
  await expect(post('custom_notification', { row_id: id, id: 'No' })).rejects.toMatchObject({ status: 422 })
  await post('custom_notification', { row_id: id, id: button, type: 'inMail' })
  // Confirming clears the flag and keeps the chosen button, and only then does the same deletion
  // succeed.
  expect(await readMessage('inbox', id)).toMatchObject({ is_confirm_mandatory: 0, custom_answer: button })
  await post('deletemessages', { id: [id] })
  expect(await subjectsIn('listtrash')).toEqual(['Keys'])
  await post('restoremessages', { id: [id] })
  expect(await subjectsIn('listtrash')).toEqual([])
})
