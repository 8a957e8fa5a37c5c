/*
 * Tests the PIN pane on its own: entering, choosing, retrying, working without a network, giving
 * way when idle, and carrying the language along. Most often a password sign-in first fills the
 * keys, then a new flow stands for the person coming back. Each pane is made by show(), which
 * remembers it so that it can be left after the test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { dataBaseObj } from '@/core/tables'
import {
  changeLanguage,
  languages,
  loadLanguages,
  tellLanguage,
  type Language,
} from '@/shared/application/translation/language'
import { cutOff, reconnect, service } from '../../tests/support/service'
import { sendSignIn } from '../../tests/support/signInPage'
import { SignInFlow } from './flow'
import { Pin } from './pin'

vi.spyOn(pages, 'open').mockReturnValue()

const mara = 'mara.osei@example.org'

let shown: Pin
const show = (flow: SignInFlow) => (shown = new Pin(flow))

async function enter(pin: Pin, digits: string): Promise<string> {
  for (const digit of digits) pin.type(pin.digits + digit)
  await pin.submit()
  return pin.failure
}

beforeEach(async () => {
  await service.renew()
  keys.clear()
})

// A pane that is left has its signal aborted, so its idle check can no longer move the flow while
// later tests run.
afterEach(() => shown.leave())

test('a PIN opens a locked session, but only the right one', async () => {
  await sendSignIn(mara)
  keys.set('locked', 1)
  const flow = new SignInFlow()
  const pin = show(flow)
  expect([flow.pane, pin.title]).toEqual(['pin', 'Mara Enter Passcode'])

  expect(await enter(pin, '24681')).toBe('Please provide 6 digits passcode')
  pin.type('2468109')
  expect([pin.failure, pin.digits]).toEqual(['Only 6 digits are allowed', '24681'])
  // The refused seven digits left '24681' in place, so this sends '246811'.
  expect(await enter(pin, '1')).toBe('Login Error : Invalid Credentials')
  expect([pin.digits, keys.get('locked')]).toEqual(['', '1'])

  const before = keys.get('token')
  expect(await enter(pin, '246810')).toBe('')
  expect(keys.get('locked')).toBe('')
  expect(keys.get('token')).not.toBe(before)
  expect(flow.welcoming).toBe(true)
})

test('a PIN is chosen twice alike, and not one that others would guess', async () => {
  service.store.run('UPDATE users SET pin = NULL WHERE email = ?', [mara])
  // This flow holds the answer of the sign-in, unlike a new one, and only with an answer can a PIN
  // be chosen.
  const flow = await sendSignIn(mara)
  const pin = show(flow)
  for (const weak of ['123456', '112345']) {
    expect(await enter(pin, weak)).toMatch(/^Error : Please enter a different PIN with\n- No sequence/)
    expect(pin.title).toBe('Enter a 6 digit PIN for quick access in the future')
  }
  await enter(pin, '135792')
  expect(pin.title).toBe('Repeat PIN')
  // The first entry survives the mismatch, so the next line has to match '135792' and not
  // '135798'.
  expect(await enter(pin, '135798')).toBe('Sorry. Passcodes do not match.')
  expect(await enter(pin, '135792')).toBe('')
  expect(keys.get('is_pin_available')).toBe('1')
  expect(flow.welcoming).toBe(true)
})

test('a PIN also does for another try at the configuration', async () => {
  await (await sendSignIn(mara)).openMainPage()
  const flow = new SignInFlow()
  const pin = show(flow)
  // The flows of earlier tests may still ask, too.
  for (let times = 0; times < 40; times++) service.refuseNext('GetAllConfig', 503)
  await enter(pin, '246810')
  await flow.openMainPage()
  expect([flow.pane, flow.welcoming, flow.failure]).toEqual(['pin', false, expect.stringMatching(/^Failed/)])

  service.calm()
  // Nothing is typed again: the failed download did not empty the digits, so '246810' is sent a
  // second time.
  await pin.submit()
  await flow.openMainPage()
  expect([flow.welcoming, flow.failure]).toEqual([true, ''])
})

test('without a network the pane says that nothing can be sent, and keeps the digits', async () => {
  await sendSignIn(mara)
  const pin = show(new SignInFlow())
  cutOff()
  await enter(pin, '246810')
  expect([pin.offline, pin.digits]).toEqual([expect.stringMatching(/^No connection/), '246810'])
  await reconnect()
})

test('after one idle period the pane gives way to the password, once there is a network', async () => {
  await (await sendSignIn(mara)).openMainPage()
  await dataBaseObj.replaceTables({
    userInfo: [{ user_config: { time_out: '1', idle_time_out_period: '4' } }],
  })
  // setTimeout stays real, so whatever waits on it goes on while the test moves the clock by hand.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const flow = new SignInFlow()
  show(flow)
  // The interval starts only once userInfo has been read.
  await expect.poll(() => vi.getTimerCount()).toBe(1)
  vi.advanceTimersByTime(29 * 60_000)
  expect(flow.pane).toBe('pin')
  cutOff()
  // 29 minutes and 61 seconds are more than the period, so now only the missing network holds the
  // pane back.
  vi.advanceTimersByTime(61_000)
  expect(flow.pane).toBe('pin')
  await reconnect()
  // No tick has run since the network came back, so nothing is locked yet.
  expect(keys.get('locked')).toBe('')
  // Exactly one tick of the interval. It asks the host before it acts, hence the polling below.
  vi.advanceTimersByTime(1000)
  await expect.poll(() => flow.pane).toBe('sign-in')
  // Back leads nobody past the lock.
  expect(keys.get('locked')).toBe('1')
  vi.useRealTimers()
})

test('a PIN opens the application in the language that somebody had, or chose at the door', async () => {
  await sendSignIn(mara)
  await loadLanguages()
  const [english, french] = languages.value
  await tellLanguage(french)
  // Signs in with the PIN, then returns the language from two places: the service's user record
  // and the device's own keys. Both must agree.
  const open = async (choose?: () => Promise<void>) => {
    await loadLanguages()
    await choose?.()
    await enter(show(new SignInFlow()), '246810')
    const { language } = service.store.one<{ language: string }>(
      'SELECT language FROM users WHERE email = ?',
      [mara],
    )!
    return [language, keys.read<Language>('loginSelectedLanguage')?.name]
  }
  expect(await open()).toEqual([french.name, french.name])
  // A choice made before the PIN is entered wins over the stored French, and reaches the service
  // too.
  expect(await open(() => changeLanguage(english))).toEqual([english.name, english.name])
})
