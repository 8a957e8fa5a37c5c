import { expect, test, vi } from 'vitest'
import { signIn } from '../../../tests/support/service'
import { keys } from '../keys'

/** The phone's side of the bridge, as the shell puts it before the page's scripts. */
const phone = vi.hoisted(() => {
  const listeners = new Map<string, (data: unknown) => void>()
  const keychain = new Map<string, string>()
  const state = { finger: true }
  const answers: Record<string, (options: Record<string, string>) => unknown> = {
    'Device.getId': () => ({ identifier: 'phone-1' }),
    'PushNotifications.requestPermissions': () => ({ receive: 'granted' }),
    'PushNotifications.register': () => listeners.get('registration')?.({ value: 'token-2' }),
    'PushNotifications.createChannel': () => undefined,
    'NativeBiometric.setData': ({ key, value }) => void keychain.set(key, value),
    'NativeBiometric.getData': ({ key }) => {
      if (!keychain.has(key)) throw new Error('No data')
      return { value: keychain.get(key) }
    },
    'NativeBiometric.deleteData': ({ key }) => void keychain.delete(key),
    'NativeBiometric.verifyIdentity': () => {
      if (!state.finger) throw new Error('Not recognised')
    },
  }
  const methods = (plugin: string) => [
    { name: 'addListener', rtype: 'callback' },
    ...Object.keys(answers)
      .filter((name) => name.startsWith(`${plugin}.`))
      .map((name) => ({ name: name.split('.')[1], rtype: 'promise' })),
  ]
  Object.assign(globalThis, {
    androidBridge: {},
    Capacitor: {
      getPlatform: () => 'android',
      PluginHeaders: ['Device', 'PushNotifications', 'LocalNotifications', 'NativeBiometric'].map((name) => ({
        name,
        methods: methods(name),
      })),
      nativePromise: async (plugin: string, method: string, options: Record<string, string>) =>
        answers[`${plugin}.${method}`](options),
      nativeCallback: async (
        _plugin: string,
        _method: string,
        options: { eventName: string },
        listener: () => void,
      ) => void listeners.set(options.eventName, listener),
    },
  })
  return { listeners, keychain, state }
})

const { fingerprint } = await import('./fingerprint')
const { isLastPin, keepPin } = await import('./lastPin')
const { startPush } = await import('./push')
const { secureStorage } = await import('./secureStorage')

test('keeps credentials in the keychain, and of the PIN only a hash', async () => {
  await secureStorage.set('email', 'dana.whitlow@example.org')
  await keepPin('246810')
  expect(await secureStorage.get('email')).toBe('dana.whitlow@example.org')
  expect([await isLastPin('246810'), await isLastPin('246811')]).toEqual([true, false])
  expect(phone.keychain.get('LoginPin')).not.toContain('246810')
  await secureStorage.clear()
  expect(phone.keychain.size).toBe(0)
  expect([await secureStorage.get('email'), await isLastPin('')]).toEqual(['', false])
})

test('registers a fingerprint only when a finger confirms it', async () => {
  phone.state.finger = false
  expect(await fingerprint.register()).toBe(false)
  expect(phone.keychain.size).toBe(0)
  phone.state.finger = true
  expect(await fingerprint.register()).toBe(true)
  expect([...phone.keychain.keys()]).toEqual(['base64encodedUserCredentials'])
})

test('parks messages on the sign-in page and opens the last one on the main page', async () => {
  const arrive = (id: string) =>
    phone.listeners.get('pushNotificationReceived')!({
      title: 'New',
      body: 'Theft',
      data: { modid: '213', id },
    })

  await startPush()
  arrive('1')
  arrive('2')
  const opened: unknown[] = []
  await startPush((message) => opened.push(message))
  expect(opened).toEqual([{ modid: '213', id: '2', title: 'New', message: 'Theft', foreground: true }])
  expect(keys.get('onNoticationData')).toBe('')

  arrive('3')
  const { listeners } = phone
  listeners.get('localNotificationActionPerformed')!({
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
  await vi.waitFor(() => expect(keys.get('old_gcm_token')).toBe('token-2'))
})
