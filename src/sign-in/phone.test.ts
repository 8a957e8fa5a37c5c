/*
 * Tests what a phone adds to the sign-in: credentials kept in its keychain, and a finger in place
 * of typing. A small Android bridge is put on globalThis by vi.hoisted, before the imports load.
 * The tests then steer it through one flag for the finger and look at the result through
 * secureStorage and new flows.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { service } from '../../tests/support/setup'

/** The phone's keychain and finger, as the shell puts them before the page's scripts. */
const phone = vi.hoisted(() => {
  const keychain = new Map<string, string>()
  const state = { finger: true }
  const answers: Record<string, (options: Record<string, string>) => unknown> = {
    getId: () => ({ identifier: 'phone-1' }),
    setData: ({ key, value }) => void keychain.set(key!, value!),
    getData: ({ key }) => {
      if (!keychain.has(key!)) throw new Error('No data')
      return { value: keychain.get(key!) }
    },
    deleteData: ({ key }) => void keychain.delete(key!),
    verifyIdentity: () => {
      if (!state.finger) throw new Error('Not recognised')
    },
  }
  // Both plugins get the same list of methods, since the answers are looked up by method name
  // alone.
  const methods = Object.keys(answers).map((name) => ({ name, rtype: 'promise' }))
  Object.assign(globalThis, {
    androidBridge: {},
    Capacitor: {
      getPlatform: () => 'android',
      PluginHeaders: ['Device', 'NativeBiometric'].map((name) => ({ name, methods })),
      // Being async, it turns a throw into a rejected promise: a missing entry or an unknown
      // finger reaches the caller as a failed call.
      nativePromise: async (_plugin: string, method: string, options: Record<string, string>) =>
        answers[method]!(options),
    },
  })
  return { keychain, state }
})

const { secureStorage } = await import('@/core/device/secureStorage')
const { SignInFlow } = await import('./flow')

const mara = ['mara.osei@example.org', 'Harbour-Gate-6'] as const

beforeEach(async () => {
  await service.open()
  keys.clear()
  phone.state.finger = true
  await secureStorage.set('email', mara[0])
  await secureStorage.set('password', mara[1])
})

test('the kept credentials are filled in, but no password behind a lock', async () => {
  const open = async () => {
    const { signIn } = new SignInFlow()
    await signIn.recall()
    return [signIn.email, signIn.password]
  }
  expect(await open()).toEqual(mara)
  keys.set('locked', 1)
  expect(await open()).toEqual([mara[0], ''])
})

test('a finger signs in without a PIN; without one the PIN is asked', async () => {
  keys.set('is_fingerprint_allowed', 1)
  const flow = new SignInFlow()
  await flow.signIn.recall()
  expect([flow.pane, flow.welcoming, keys.get('loginUsername')]).toEqual(['sign-in', true, 'Mara'])

  phone.state.finger = false
  // This flow starts from the keys that the first sign-in stored, so there is a PIN to fall back
  // on.
  const refused = new SignInFlow()
  await refused.signIn.recall()
  expect([refused.pane, refused.signIn.password]).toEqual(['pin', ''])
})

test('only a refused sign-in costs the kept password', async () => {
  const flow = new SignInFlow()
  Object.assign(flow.signIn, { email: mara[0], password: mara[1] })
  // A 503 says nothing about the password, so it stays; the refusal of 'wrong' removes it but
  // leaves the e-mail.
  service.refuseNext('login', 503)
  await flow.signIn.login()
  expect(await secureStorage.get('password')).toBe(mara[1])
  flow.signIn.password = 'wrong'
  await flow.signIn.login()
  expect([await secureStorage.get('password'), await secureStorage.get('email')]).toEqual(['', mara[0]])
})
