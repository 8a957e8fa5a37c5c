/*
 * Follows push messages from their arrival to what somebody gets to see: a notice, the screen that
 * it opens, the header's notification or a message kept for later. onNotificationGCM takes single
 * messages, receivePushMessages a whole answer of the service. Notices, stored keys and the route
 * are shared by the tests and put back before each. An answer planned with refuseNext has to stand
 * before the request that it is for.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startPush } from '@/core/device/push'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { alerts } from '@/shared/application/feeds/feeds'
import { router } from '@/shared/application/navigation/router'
import { notices } from '@/ui/notices'
import { service, signIn } from '../../../../tests/support/service'
import { receivePushMessages } from './browserPush'
import { customNotification, updateCustomNotification } from './customNotification'
import { onNotificationGCM } from './receive'

vi.spyOn(pages, 'open').mockReturnValue()
router.addRoute({ path: '/:anything(.*)*', component: { render: () => null } })

beforeEach(async () => {
  keys.clear()
  notices.length = 0
  await signIn()
  await router.push('/')
})

test('shows what comes while somebody works, and opens it when they tap it', async () => {
  await onNotificationGCM({ modid: '258', id: '7', title: 'Seen', message: 'North gate', foreground: true })
  expect([notices[0], router.currentRoute.value.path]).toMatchObject([
    { title: 'Seen', text: 'North gate' },
    '/',
  ])
  notices[0].open!()
  await expect.poll(() => router.currentRoute.value.path).toBe('/offenderView')
})

test('tells what a tapped message says where it leads nowhere', async () => {
  // No screen belongs to 999, so even without foreground the message ends as a notice that has
  // nothing to open.
  await onNotificationGCM({ modid: '999', id: '7', title: 'Seen', message: 'North gate' })
  expect([notices.length, notices[0].open, router.currentRoute.value.path]).toEqual([1, undefined, '/'])
})

test('shows the latest of many that come at once', async () => {
  for (const title of ['a', 'b', 'c', 'd']) await onNotificationGCM({ modid: '999', title, foreground: true })
  expect(notices.map(({ title }) => title)).toEqual(['d', 'c', 'b'])
})

test('a device that slept is not held up by all that came meanwhile', async () => {
  const many = Array.from({ length: 50 }, (_, place) => ({ modid: '999', title: `${place}` }))
  const data = [{ modid: '0', title: 'Answer me', custom_data: {} }, ...many]
  service.refuseNext('pushMessages', 200, { since: '2026-12-01 16:42:00', data })
  const requests = vi.spyOn(globalThis, 'fetch')
  APP_CONFIG.pushURL = `${APP_CONFIG.apiURL}v1/pushMessages`
  // Calling the returned function at once stops the timer, but the first question is already on
  // its way and its answer is still handled.
  receivePushMessages()()
  await expect.poll(() => notices.map(({ title }) => title).sort()).toEqual(['47', '48', '49'])
  await expect.poll(() => customNotification.value?.title).toBe('Answer me')
  // Of 51 messages only four get as far as being checked: the last three, 47 to 49, and the one
  // with modid 0, which is let through wherever it stands.
  expect(requests.mock.calls.filter(([url]) => String(url).includes('validateToken'))).toHaveLength(4)
  updateCustomNotification()
})

test('shows a call for help among many that came later, also while nobody can say whether it is for them', async () => {
  const mails = Array.from({ length: 9 }, (_, place) => ({ modid: '999', title: `${place}` }))
  // Sorting by urgency moves SOS behind 0 to 8, so the last three of the ten are 7, 8 and SOS.
  // They are still handed on in the order in which they came, SOS first.
  const data = [{ modid: '999', type: 'error', title: 'SOS' }, ...mails]
  service.refuseNext('pushMessages', 200, { since: '2026-12-01 16:42:00', data })
  service.refuseNext('validateToken', 503)
  APP_CONFIG.pushURL = `${APP_CONFIG.apiURL}v1/pushMessages`
  receivePushMessages()()
  await expect.poll(() => notices.map(({ title }) => title).sort()).toEqual(['7', '8', 'SOS'])
  await onNotificationGCM({ modid: '999', title: '9', foreground: true })
  expect(notices.map(({ title }) => title)).toContain('SOS')
})

test('tells of a call for help at once, also where its count asks for the list again', async () => {
  // Only setTimeout is replaced and nothing moves it on, so the test would hang if telling waited
  // for such a timer.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const told = onNotificationGCM({ modid: '999', type: 'error', title: 'SOS', foreground: true })
  void alerts.refresh()
  await told
  vi.useRealTimers()
  expect(notices).toMatchObject([{ title: 'SOS' }])
})

test('keeps a notification of its own for the header until it is answered', async () => {
  // An empty text holds no record and is dropped, while a record without buttons is kept:
  // answersOf then gives Close alone.
  await onNotificationGCM({ modid: '0', custom_data: '' })
  expect(customNotification.value).toBeUndefined()
  await onNotificationGCM({ modid: '0', custom_data: { options: [] } })
  expect(customNotification.value).toMatchObject({ modid: '0' })
  expect(keys.get('Custom_notification')).toBe('true')
  updateCustomNotification()
  expect([customNotification.value, keys.get('Custom_notification_data')]).toEqual([undefined, ''])
})

// With 401 the message is kept but not offered, tapped or not. With 502 it is kept only if it was
// tapped, and then as an offer. None of the four cases opens a screen.
test.each([
  ['a press within the application', 401, {}, { modid: '258', id: '7', offered: false }],
  ['a press within the application', 502, {}, undefined],
  ['a tapped push message', 401, { tap: true }, { offered: false }],
  ['a tapped push message', 502, { tap: true }, { offered: true }],
])('of %s that can not be checked (%i) no more is kept than needed', async (_what, status, more, kept) => {
  service.refuseNext('validateToken', status)
  await onNotificationGCM({ modid: '258', id: '7', ...more })
  expect(router.currentRoute.value.path).toBe('/')
  const parked = keys.read('onNoticationData')
  if (kept) expect(parked).toMatchObject(kept)
  else expect(parked).toBeUndefined()
})

test('a message that was tapped without a network is offered, and opens only when somebody says so', async () => {
  const offers = () => notices.filter(({ stays }) => stays)
  service.refuseNext('validateToken', 502)
  await onNotificationGCM({ modid: '258', id: '7', title: 'Seen', tap: true })
  expect(offers()).toMatchObject([{ title: 'Seen' }])
  // Only the notices go and the stored keys stay, as when a page is loaded anew.
  notices.length = 0
  // The page opens again, much later.
  await startPush((message) => void onNotificationGCM(message))
  await expect.poll(offers).toMatchObject([{ title: 'Seen' }])
  expect(router.currentRoute.value.path).toBe('/')
  offers()[0].open!()
  await expect.poll(() => router.currentRoute.value.path).toBe('/offenderView')
  expect(keys.get('onNoticationData')).toBe('')
})
