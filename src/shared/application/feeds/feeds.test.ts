/*
 * Checks how counts get from an answer to the menus, and which address each kind of message opens.
 * showCounts fills inComimgMsg and the menu additions, and viewMessage reads the messages to
 * confirm from the former. Every test starts signed in and at /start, so that address at the end
 * means that nothing was opened.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { menuAdditions } from '@/shared/application/navigation/additions'
import { router } from '@/shared/application/navigation/router'
import { service, signIn } from '../../../../tests/support/service'
import { getNotificationCount, inComimgMsg, showCounts, type Counts } from './counts'
import { openNotfication, viewAlertDetail2, viewMessage } from './opening'

router.addRoute({ path: '/:anything(.*)*', component: { render: () => null } })

beforeAll(() => signIn())
beforeEach(() => router.push('/start'))

test('counts reach the menus, and stay when there are no newer ones', async () => {
  await getNotificationCount()
  expect(menuAdditions.counts.inMail).toBe(inComimgMsg.value.email_count)
  // The refused request gives no data, so showCounts isn't called and the earlier counts stand.
  service.refuseNext('get-notification-count', 500)
  await getNotificationCount()
  expect(inComimgMsg.value.email_count).toBeGreaterThan(0)
})

test('counts that come as texts are numbers too', () => {
  // Module 203 is inMail and 258 is offender: '12' becomes 12, and 3 stays as it is. The text '0'
  // has to become a number, since as a text it would count as true.
  const sent = { email_count: '0', module_count: { 203: '12', 258: 3 }, mandatory: { count: '0', data: [] } }
  showCounts(sent as unknown as Counts)
  expect(menuAdditions.counts).toEqual({ inMail: 12, offender: 3 })
  expect(inComimgMsg.value).toMatchObject({ email_count: 0, mandatory: { count: 0 } })
})

function viewMandatory(...ids: number[]) {
  const data = ids.map((message_id) => ({ message_id, message_subject: 'Cameras' }))
  showCounts({ mandatory: { count: ids.length, data } })
  return viewMessage()
}

// The openers are functions because the table is built before anybody is signed in; each runs only
// inside its test. The text '203' has to match the module's number.
test.each<[name: string, open: () => Promise<void>, address: string]>([
  ['a mail', () => openNotfication('email', { unique_id: 7 }), '/inboxView?type=inbox&id=7'],
  ['a mail without id', () => openNotfication('email', {}), '/inboxView?type=inbox'],
  [
    'a notification',
    () => openNotfication('alert', { unique_id: 7, title: 'Notification' }),
    '/inboxView?type=notification&id=7',
  ],
  [
    'an alert',
    () => openNotfication('alert', { unique_id: 7, title: 'Alert' }),
    '/inboxView?type=alert&id=7',
  ],
  ['a task', () => openNotfication('task', { unique_id: 7 }), '/taskAndCheckList/view/7'],
  ['a task without id', () => openNotfication('task', {}), '/start'],
  ['an offender', () => viewAlertDetail2({ alert_type: 258, row_id: 7 }), '/offenderView?id=7'],
  [
    'the mail of an alert',
    () => viewAlertDetail2({ alert_type: '203', row_id: 7 }),
    '/inboxView?type=inbox&id=7',
  ],
  ['nothing', () => viewAlertDetail2({ alert_type: 35, row_id: 7 }), '/start'],
  ['the one message to confirm', () => viewMandatory(7), '/inboxView?type=inbox&id=7'],
  ['the list of those to confirm', () => viewMandatory(7, 8), '/inboxView?type=mandatory'],
])('%s opens where it belongs', async (_name, open, address) => {
  await open()
  expect(router.currentRoute.value.fullPath).toBe(address)
})
