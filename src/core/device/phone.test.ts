/*
 * Runs the credential, PIN, fingerprint and push modules against a simulated phone, whose keychain
 * the tests read and alter directly. `phone.finger` decides whether a fingerprint is confirmed,
 * and `phone.tell` delivers plugin events to the listeners that `startPush` added. A kept PIN
 * belongs to the user id in `keys`, so the PIN tests set that first.
 */
import { expect, test, vi } from 'vitest'
import { phone } from '../../../tests/support/phone'
import { signIn } from '../../../tests/support/service'
import { keys } from '../keys'
import { fingerprint } from './fingerprint'
import { comparePin, forgetPin, forgiveTries, keepPin } from './lastPin'
import { startPush } from './push'
import { secureStorage } from './secureStorage'

test('keeps credentials in the keychain, and of the PIN only a hash', async () => {
  keys.set('userId', 1)
  await secureStorage.set('email', 'dana.whitlow@example.org')
  await keepPin('246810')
  expect(await secureStorage.get('email')).toBe('dana.whitlow@example.org')
  expect([await comparePin('246810'), await comparePin('246811')]).toEqual(['right', 'wrong'])
  // Looks at the raw entry, because `comparePin` would answer the same if the PIN itself were
  // stored.
  expect(phone.keychain.get('LoginPin')).not.toContain('246810')
  await secureStorage.clear()
  expect(phone.keychain.size).toBe(0)
  expect([await secureStorage.get('email'), await comparePin('')]).toEqual(['', undefined])
})

test('five wrong PINs are the last, until the right one or the server begins anew', async () => {
  keys.set('userId', 1)
  const tryAll = async (...pins: string[]) => {
    let compared
    for (const pin of pins) compared = await comparePin(pin)
    return compared
  }
  const wrong = ['1', '2', '3', '4']
  await keepPin('246810')
  expect(await tryAll(...wrong, '246810')).toBe('right')
  // The right PIN above set the count back to zero, so '5' is the fifth wrong one in a row: it is
  // still answered, but after it even the right PIN is refused.
  expect(await tryAll(...wrong, '5')).toBe('wrong')
  expect(await tryAll('246810')).toBe('tried too often')
  await forgiveTries()
  expect(await tryAll('246810')).toBe('right')
})

test('a PIN is compared only where that can be counted, for its owner, and until the server refuses it', async () => {
  keys.set('userId', 1)
  await keepPin('246810')
  const { keychain } = phone
  const kept = keychain.get('LoginPin')!
  // Swallows one write: the keychain stays as it was, the try can't be counted, and so even the
  // right PIN gets no answer.
  vi.spyOn(keychain, 'set').mockReturnValueOnce(keychain)
  expect(await comparePin('246810')).toBeUndefined()

  keys.set('userId', 2)
  expect(await comparePin('246810')).toBeUndefined()
  keys.set('userId', 1)
  // As it was kept until 2.0.
  const { salt, hash } = JSON.parse(kept)
  keychain.set('LoginPin', `${salt} ${hash}`)
  expect(await comparePin('246810')).toBeUndefined()

  keychain.set('LoginPin', kept)
  // A PIN other than the kept one removes nothing.
  await forgetPin('1')
  expect(await comparePin('246810')).toBe('right')
  await forgetPin('246810')
  expect(await comparePin('246810')).toBeUndefined()
})

test('registers a fingerprint only when a finger confirms it', async () => {
  phone.finger = false
  expect(await fingerprint.register()).toBe(false)
  expect(phone.keychain.size).toBe(0)
  phone.finger = true
  expect(await fingerprint.register()).toBe(true)
  expect([...phone.keychain.keys()]).toEqual(['base64encodedUserCredentials'])
})

test('parks messages on the sign-in page and opens the last one on the main page', async () => {
  const arrive = (id: string) =>
    phone.tell('pushNotificationReceived', { title: 'New', body: 'Theft', data: { modid: '213', id } })

  await startPush()
  arrive('1')
  arrive('2')
  const opened: unknown[] = []
  // Message 2 has replaced message 1 and is handed over as tapped, though it arrived in front,
  // since parking sets those fields.
  await startPush((message) => opened.push(message))
  expect(opened).toEqual([
    { modid: '213', id: '2', title: 'New', message: 'Theft', foreground: false, tap: true },
  ])
  expect(keys.get('onNoticationData')).toBe('')

  arrive('3')
  phone.tell('localNotificationActionPerformed', {
    notification: { extra: { modid: '213', id: '3', foreground: true } },
  })
  expect(opened.slice(1)).toMatchObject([
    { id: '3', foreground: true },
    { id: '3', foreground: false },
  ])
})

test('tells the server a new push token and remembers what it accepted', async () => {
  await signIn()
  keys.set('old_gcm_token', 'token-1')
  await startPush()
  // `startPush` doesn't wait for the server's answer, after which the token is stored, hence the
  // polling.
  await expect.poll(() => keys.get('old_gcm_token')).toBe('token-2')
})
