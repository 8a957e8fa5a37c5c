import { phone } from '../../tests/support/phone'
import { beforeEach, expect, test, vi } from 'vitest'
import { secureStorage } from '@/core/device/secureStorage'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { signOut } from '@/shared/application/session/signOut'
import { service } from '../../tests/support/service'
import { sendSignIn } from '../../tests/support/signInPage'
import { SignInFlow } from './flow'

vi.spyOn(pages, 'open').mockReturnValue()

const mara = { email: 'mara.osei@example.org', password: 'Harbour-Gate-6' }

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
