/*
 * Tests the sign-in on a phone, above all what it may still open without a network. The shared
 * phone object plays the finger and the notifications, and the keychain holds one person's
 * credentials before each test. The offline tests first work online, so that the device has a
 * session and a PIN to go by, then lock it, cut the network and try again with a new flow.
 */
import { phone } from '../../tests/support/phone'
import { del } from 'idb-keyval'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { constanObject } from '@/core/addresses'
import { secureStorage } from '@/core/device/secureStorage'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { webRequestObject } from '@/core/requests'
import { isSignedIn } from '@/core/session'
import { signOut } from '@/shared/application/session/signOut'
import { cutOff, reconnect, service } from '../../tests/support/service'
import { sendSignIn } from '../../tests/support/signInPage'
import { SignInFlow } from './flow'
import { Pin } from './pin'

vi.spyOn(pages, 'open').mockReturnValue()

const mara = { email: 'mara.osei@example.org', password: 'Harbour-Gate-6' }

// The credentials are written anew each time, as some tests cost the kept password.
beforeEach(async () => {
  keys.clear()
  phone.finger = true
  await secureStorage.set('email', mara.email)
  await secureStorage.set('password', mara.password)
})

test.each([
  ['', mara.password],
  ['1', ''],
])('with %j as its lock a phone fills in the e-mail and the password %j', async (locked, password) => {
  keys.set('locked', locked)
  const { signIn } = new SignInFlow()
  await signIn.recall()
  expect([signIn.email, signIn.password]).toEqual([mara.email, password])
})

test('a finger signs in without a PIN; without one the PIN is asked', async () => {
  keys.set('is_fingerprint_allowed', 1)
  const flow = new SignInFlow()
  await flow.signIn.recall()
  expect([flow.pane, flow.welcoming, keys.get('loginUsername')]).toEqual(['sign-in', true, 'Mara'])

  phone.finger = false
  const refused = new SignInFlow()
  await refused.signIn.recall()
  expect([refused.pane, refused.signIn.password]).toEqual(['pin', ''])
})

test('only a refused sign-in costs the kept password', async () => {
  // A service that is down has not judged the password, so it is kept; only the refusal of 'wrong'
  // deletes it.
  service.refuseNext('login', 503)
  await sendSignIn(mara.email)
  expect(await secureStorage.get('password')).toBe(mara.password)
  await sendSignIn(mara.email, 'wrong')
  expect([await secureStorage.get('password'), await secureStorage.get('email')]).toEqual(['', mara.email])
})

test('whoever signs out leaves no password behind for the next person', async () => {
  await sendSignIn(mara.email)
  await signOut()
  expect([await secureStorage.get('password'), await secureStorage.get('email')]).toEqual(['', mara.email])
})

test('the next person finds no notifications of the last one, who keeps them when they sign in again', async () => {
  // Marks both kinds of notifications as present, so that a test can see whether they get cleared.
  const notify = () => ['PushNotifications', 'LocalNotifications'].forEach((one) => phone.notifying.add(one))
  await sendSignIn(mara.email)
  notify()
  await sendSignIn(mara.email)
  expect(phone.notifying.size).toBe(2)
  // Another user id ends the session of the last person. The sign-in does not wait for the
  // clearing, hence the polling, whereas signOut() has it done when it resolves.
  await sendSignIn('dana.whitlow@example.org')
  await expect.poll(() => phone.notifying.size).toBe(0)
  notify()
  await signOut()
  expect(phone.notifying.size).toBe(0)
})

describe('without a network', () => {
  const opened = vi.mocked(pages.open)

  /** Somebody has worked here with their PIN, and the device was locked since. */
  async function lock(): Promise<void> {
    // The PIN has to be taken by the server once, since only then does the device keep what it
    // needs to check it later. The spy is cleared at the end, so that only pages opened after the
    // lock count.
    const flow = await sendSignIn(mara.email)
    await enter(flow, '246810')
    await flow.openMainPage()
    keys.set('locked', 1)
    opened.mockClear()
  }
  async function enter(flow: SignInFlow, digits: string): Promise<Pin> {
    const pin = new Pin(flow)
    pin.type(digits)
    await pin.submit()
    // Left only after submit() is done: a pane that was left lifts no lock. Its messages can still
    // be read.
    pin.leave()
    return pin
  }
  afterEach(reconnect)

  test('the right PIN lifts the lock, and no other, also after a mistyped password', async () => {
    await lock()
    await refuse()
    // The next sign-in begins another session.
    await lock()
    await sendSignIn(mara.email, 'wrong')
    // Seven hours, just short of the eight after which the next test expects the lock to stay.
    keys.set('lastTouchTimeStamp', Date.now() - 7 * 3600_000)
    cutOff()
    const wrong = await enter(new SignInFlow(), '246801')
    expect([wrong.failure, keys.get('locked')]).toEqual(['Please provide valid passcode!', '1'])
    expect(opened).not.toHaveBeenCalled()

    await enter(new SignInFlow(), '246810')
    expect(opened).toHaveBeenCalledExactlyOnceWith('main')
    // The touch from seven hours ago is replaced by the present time, as if the person had just
    // signed in.
    expect([isSignedIn(), Date.now() - Number(keys.get('lastTouchTimeStamp')) < 10_000]).toEqual([true, true])
  })

  // The PIN is right in each case, and one changed circumstance has to keep the lock. A refusal is
  // noted both in the keys and in IndexedDB: the last two cases delete one note each, and the
  // other must be enough.
  test.each<[string, () => unknown]>([
    ['eight hours have passed', () => keys.set('lastTouchTimeStamp', Date.now() - 8 * 3600_000)],
    ['the person signed out', () => keys.remove('token')],
    ['a crash lost the last sign-in', () => keys.set('loginTimeStamp', 1)],
    ['the device has the configuration of somebody else', () => keys.set('configurationOf', '655/1')],
    ['the server refused the session', refuse],
    ['its page closed too soon to write that down', () => refuse().then(() => del('refusedSession'))],
    ['a crash made it forget that', () => refuse().then(() => keys.remove('refusedSession'))],
  ])('it stays locked when %s', async (_what, change) => {
    await lock()
    const flow = new SignInFlow()
    // Comes before the network is cut, because a refusal needs the server's answer.
    await change()
    cutOff()
    const pin = await enter(flow, '246810')
    expect([pin.offline, keys.get('locked')]).toEqual([expect.stringMatching(/^No connection/), '1'])
    expect(opened).not.toHaveBeenCalled()
  })

  test('a finger leads back to the PIN', async () => {
    await lock()
    keys.set('is_fingerprint_allowed', 1)
    cutOff()
    const flow = new SignInFlow()
    // The finger is recognised, but the sign-in behind it cannot be sent. The flow turns to the
    // PIN, with the reason left in signIn.offline for the pane to take over.
    await flow.signIn.recall()
    expect([flow.pane, flow.signIn.offline]).toEqual(['pin', expect.stringMatching(/^No connection/)])
  })
})

/** The server no longer takes the session for a request of the sign-in page. */
async function refuse(): Promise<void> {
  service.refuseNext('validateToken', 401)
  // The error is swallowed because only what the refusal leaves on the device matters to the
  // tests.
  await webRequestObject.postRequest('GET', constanObject.validateToken).catch(() => {})
}
