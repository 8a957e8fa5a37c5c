import { beforeEach, expect, test } from 'vitest'
import { readMessage } from '@/messages/message'
import { service, signIn } from '../../tests/support/service'
import { sendMessage } from '../data/messages/send'

const DANA = 1
const send = (to: number[], message: object = {}) =>
  sendMessage(
    service.store,
    {
      org_id: 655,
      type: 'inmail',
      sender_id: 2,
      date: '2027-01-01 09:00:00',
      subject: 'Keys',
      content: '<p>Who has them?</p>',
      ...message,
    },
    to,
  )

beforeEach(() => signIn())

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
  const { read } = service.store.one('SELECT read FROM message_copies WHERE user_id = ? AND message_id = ?', [
    DANA,
    id,
  ])!
  expect(read).toBe(1)
  await expect(readMessage('alert', id)).rejects.toMatchObject({ status: 404 })
  await expect(readMessage('inbox', send([3]))).rejects.toMatchObject({ status: 404 })
})
