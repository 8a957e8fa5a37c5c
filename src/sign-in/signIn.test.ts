import { beforeEach, describe, expect, test, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { dataBaseObj } from '@/core/tables'
import { hasConfiguration } from '@/shared/download/download'
import { cutOff, reconnect, service } from '../../tests/support/service'
import { openingPane, SignInFlow, type Pane } from './flow'
import { browserDetection, OSDetection, outdated } from './support'

const opened = vi.spyOn(pages, 'open').mockReturnValue()

const dana = ['dana.whitlow@example.org', 'Harbour-Gate-1'] as const

async function signIn(email: string, password: string): Promise<SignInFlow> {
  const flow = new SignInFlow()
  flow.signIn.type(email)
  flow.signIn.password = password
  await flow.signIn.login()
  return flow
}

beforeEach(async () => {
  keys.clear()
  await configuration.clear()
  opened.mockClear()
})

describe('signing in', () => {
  test('stores the session, brings the configuration and opens the main page', async () => {
    const flow = await signIn(' dana.whitlow @example.org', dana[1])
    await flow.openMainPage()

    expect(opened).toHaveBeenCalledExactlyOnceWith('main')
    expect(keys.get('loginUsername')).toBe('Dana')
    expect(keys.get('token')).toMatch(/^Bearer ./)
    expect(configuration.get('appMenuConfig')?.module_menue).toBeDefined()
    expect(await dataBaseObj.countNoOfRow('dynamicQuestion')).toBeGreaterThan(0)
  })

  test.each<[string, string, Pane]>([
    ['sofia.quarrie@example.org', 'Northfield-5', 'change-password'],
    ['mara.osei@example.org', 'Harbour-Gate-6', 'pin'],
    ['joel.penhale@example.org', 'Station-Arcade-7', 'choose-questions'],
  ])('asks %s for what is still due', async (email, password, pane) => {
    expect((await signIn(email, password)).pane).toBe(pane)
  })

  test.each([
    ['', '', 'Please provide valid username'],
    [dana[0], '', 'Please provide valid password'],
    [dana[0], 'wrong', 'Login Error : Invalid Credentials'],
  ])('tells %j with password %j what is wrong', async (email, password, text) => {
    const { signIn: screen } = await signIn(email, password)
    expect(screen.failure).toBe(text)
    expect(screen.email).toBe(email)
    expect(opened).not.toHaveBeenCalled()
  })

  test('says that the server is out of reach, and works again afterwards', async () => {
    cutOff()
    const flow = await signIn(...dana)
    expect(flow.signIn.offline).toMatch(/^No connection/)
    await reconnect()
    await flow.signIn.login()
    expect(flow.signIn.offline).toBe('')
    await flow.openMainPage()
  })
})

describe('the configuration', () => {
  test('is not left half there when the service fails for good; the next sign-in brings it', async () => {
    // Four in a row are too many; each of the three other requests may start the count anew.
    for (let times = 0; times < 13; times++)
      service.refuseNext('GetAllConfig', 503, { error: 'Closed for a moment.' })
    const flow = await signIn(...dana)
    await flow.openMainPage()

    expect(flow.failure).toBe('Failed to download configuration \nClosed for a moment.')
    expect(flow.pane).toBe('sign-in')
    expect(configuration.get('appMenuConfig')).toBeUndefined()
    expect(keys.get('incident_version')).toBe('0')

    service.calm()
    await flow.signIn.login()
    await flow.openMainPage()
    expect(opened).toHaveBeenCalledWith('main')
  })

  test('of one person is never seen by the next, whose unsent reports wait', async () => {
    await (await signIn(...dana)).openMainPage()
    await dataBaseObj.insertData('createIncidentRequest', { temp_id: 1, userId: keys.get('userId') })
    keys.write('recentSearches', ['Harbour Gate'])
    const menu = configuration.get('appMenuConfig')
    expect(hasConfiguration()).toBe(true)
    const next = await signIn('tom.brandt@example.org', 'Quayside-Car-4')
    expect(hasConfiguration()).toBe(false)
    await next.openMainPage()

    expect([hasConfiguration(), keys.get('recentSearches')]).toEqual([true, ''])
    expect(configuration.get('appMenuConfig')).not.toEqual(menu)
    expect(await dataBaseObj.countNoOfRow('createIncidentRequest')).toBe(1)
  })
})

test('the lock lasts eight hours, for those who may use a PIN', () => {
  const hours = 60 * 60 * 1000
  const after = (period: number, allowed = 1, forced = 0) => {
    Object.entries({ loginTimeStamp: 1, lastTouchTimeStamp: 1, is_pin_allowed: allowed }).forEach(
      ([key, value]) => keys.set(key, value),
    )
    keys.set('enabled_change_password', forced)
    return openingPane(1 + period)
  }
  expect(after(7.9 * hours)).toBe('pin')
  expect(after(8.1 * hours)).toBe('sign-in')
  expect(after(hours, 0)).toBe('sign-in')
  expect(after(hours, 1, 1)).toBe('change-password')
})

test('old browsers and phones are recognised', () => {
  const app = { appName: 'Navigator', appVersion: '5.0' }
  const browsers = {
    'Mozilla/5.0 Chrome/120.0 Safari/537.36': ['Chrome', '120'],
    'Mozilla/5.0 Chrome/120.0 Safari/537.36 OPR/106.0': ['Opera', '106'],
    'Mozilla/5.0 AppleWebKit/605 Version/17.2 Safari/605.1': ['Safari', '17'],
    'Mozilla/5.0 Gecko/2010 Firefox/121.0': ['Firefox', '121'],
    'Mozilla/5.0 Trident/7.0; rv:11.0': ['IE', '11'],
    'Something else': ['Navigator', '5.0'],
  }
  for (const [agent, detected] of Object.entries(browsers))
    expect(browserDetection(agent, app)).toEqual(detected)
  expect(OSDetection('(iPhone; CPU)', 'CPU iPhone OS 17_2 like')).toEqual(['iOS', '17'])
  expect(OSDetection('Linux', '')).toBeUndefined()

  const entry = { packagename: 'Chrome', version: '100', icon: '', name: '', message: '', link: '' }
  expect(outdated([entry], ['Chrome', '99'])).toBe(entry)
  expect(outdated([entry], ['Chrome', '100'])).toBeUndefined()
  expect(outdated([entry], ['Firefox', '1'])).toBeUndefined()
})
