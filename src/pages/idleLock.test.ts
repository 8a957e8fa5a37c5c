/*
 * Runs the idle lock against a clock that the tests move, with a session from the test service.
 * `enter` signs somebody in and starts a new lock; the tests then let time pass and look at the
 * countdown, the stored keys and the pages that were opened. Opening a page is only recorded.
 * After each test the lock is left first, so that its listeners and its interval don't reach into
 * the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { configuration, type UserRecord } from '@/core/configuration'
import { keys } from '@/core/keys'
import { hostReachable } from '@/core/network'
import { pages } from '@/core/pages'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { IdleLock } from './idleLock'

vi.stubGlobal('location', { hash: '#/vehicle' })
const opened = vi.spyOn(pages, 'open').mockReturnValue()
const SECOND = 1000
let lock: IdleLock

/** Somebody with an idle period of five minutes has just come in. */
async function enter(pin: 0 | 1, user_config: UserRecord['user_config'] = {}): Promise<void> {
  // The sign-in and the settings come before the clock is replaced. `setTimeout` stays real even
  // then, so that requests which rely on it can still finish.
  await signIn()
  keys.set('is_pin_allowed', pin)
  keys.set('deviceImei', 'web')
  await configuration.replace({
    userInfo: { user_config: { idle_time_out: '1', idle_time_out_period: '1', ...user_config } },
  })
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  lock = new IdleLock()
  lock.start()
}

/**
 * Cancelable like a real click, because a touch that comes too late is stopped by the lock.
 */
const touch = () => dispatchEvent(new Event('click', { cancelable: true }))

beforeEach(() => void opened.mockClear())
afterEach(() => {
  lock.leave()
  vi.useRealTimers()
})

test('counts down from 30 and asks for the PIN; the mark and the place stay until a sign-in', async () => {
  await enter(1)
  // After 269 of 300 seconds 31 are left, one more than the warning needs; the next second brings
  // 30, and 18 more bring 12.
  vi.advanceTimersByTime(269 * SECOND)
  expect(lock.countdown).toBeUndefined()
  vi.advanceTimersByTime(SECOND)
  expect(lock.countdown).toBe(30)
  vi.advanceTimersByTime(18 * SECOND)
  expect(lock.countdown).toBe(12)
  touch()
  expect(lock.countdown).toBeUndefined()

  // The touch has started a new period of 300 seconds, so after 299 of them one is left and
  // nothing has been opened.
  vi.advanceTimersByTime(299 * SECOND)
  expect([lock.countdown, opened.mock.calls]).toEqual([1, []])
  vi.advanceTimersByTime(SECOND)
  expect(lock.countdown).toBe(0)
  expect(opened).toHaveBeenCalledExactlyOnceWith('signIn')
  expect([keys.get('locked'), keys.get('token')]).toEqual(['1', expect.stringMatching(/^Bearer ./)])
  expect(keys.get('previousLocation')).toBe('#/vehicle')
})

test('a touch, or opening the page, comes too late after the end', async () => {
  await enter(1)
  // This moves the date without running the interval, as on a device that slept. The touch itself
  // has to notice that the time is over.
  vi.setSystemTime(Date.now() + 3600 * SECOND)
  touch()
  expect([keys.get('locked'), opened.mock.calls]).toEqual(['1', [['signIn']]])

  keys.remove('locked')
  // A second lock stands for the page being opened anew: `start` checks the time before it would
  // count as a touch.
  const next = new IdleLock()
  next.start()
  next.leave()
  expect(keys.get('locked')).toBe('1')
})

test('a clock that is set back keeps nothing open', async () => {
  await enter(1)
  vi.setSystemTime(Date.now() - 3600 * SECOND)
  // The first tick finds the last touch an hour ahead and sets it to the present. From there 300
  // seconds run, which makes 301 altogether.
  vi.advanceTimersByTime(301 * SECOND)
  expect(opened).toHaveBeenCalledExactlyOnceWith('signIn')
})

test('without a PIN it signs out; without a network only the next touch goes on', async () => {
  await enter(0)
  cutOff()
  vi.advanceTimersByTime(300 * SECOND)
  vi.useRealTimers()
  await expect.poll(() => lock.countdown).toBe(0)
  expect(opened).not.toHaveBeenCalled()
  touch()
  expect(lock.countdown).toBeUndefined()

  // Each touch after an hour tries to sign out and fails, but sets the time of the last touch.
  // Twice, because a failed attempt must not keep the next one from happening. The touch after the
  // loop comes within the period and goes on.
  for (let absence = 0; absence < 2; absence++) {
    vi.setSystemTime(Date.now() + 3600 * SECOND)
    touch()
    expect([lock.countdown, await hostReachable()]).toEqual([0, false])
  }
  touch()
  expect(lock.countdown).toBeUndefined()

  lock.leave()
  vi.useRealTimers()
  await reconnect()
  await enter(0)
  // Signing out empties the stored token, so it is remembered here to ask the service whether it
  // still accepts it.
  const Authorization = keys.get('token')
  vi.advanceTimersByTime(300 * SECOND)
  vi.useRealTimers()
  await expect.poll(() => opened.mock.calls).toEqual([['signIn']])
  expect([keys.get('token'), keys.get('previousLocation')]).toEqual(['', '#/vehicle'])
  const { status } = await fetch(`${service.url}api/v1/validateToken`, { headers: { Authorization } })
  expect(status).toBe(401)
})

test.each([{ idle_time_out: 0 }, { idle_time_out_period: 0 }, { idle_time_out_period: 'x' }])(
  'never locks with %j',
  async (settings) => {
    await enter(1, settings)
    vi.advanceTimersByTime(24 * 3600 * SECOND)
    expect([lock.countdown, opened.mock.calls]).toEqual([undefined, []])
  },
)
