/*
 * Plays through a session against the test service: getting storage credentials, signing out with
 * and without clearing the cache, and starting again after a crash. Every test begins with empty
 * keys and a fresh sign-in, but configuration and the storage state live in their modules, so
 * steps within a test build on one another.
 */
import { set } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { constanObject } from '@/core/addresses'
import { configuration } from '@/core/configuration'
import { connectRemoteFlags } from '@/core/features'
import { keys } from '@/core/keys'
import { forgetEarlierSession } from '@/core/lastSession'
import { pages } from '@/core/pages'
import { dataBaseObj } from '@/core/tables'
import { keptForms, newReports } from '@/shared/device/outbox/keptForms'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import { signOut } from './signOut'
import { logOnToStorage, storage } from './storageLogon'

/**
 * Signing out ends by opening the sign-in page; the stub records that without leaving the test.
 */
const opened = vi.spyOn(pages, 'open').mockReturnValue()

beforeEach(async () => {
  keys.clear()
  opened.mockClear()
  await signIn()
})

test('imports and web monitoring need the credentials of the storage service', async () => {
  const incidentConfig = configuration.get<object>('incidentConfig')
  // With imports off and no flag for web monitoring, the logon returns before it asks for
  // credentials.
  await configuration.replace({ incidentConfig: { ...incidentConfig, bulkIncidentImport: 0 } })
  await logOnToStorage()
  expect([storage.bulkIncidentImport, keys.get('idToken_aws')]).toEqual([false, ''])

  // Despite the helper's name this is an answer with status 200, which turns the flag on.
  // Credentials are then fetched, yet imports stay off.
  service.refuseNext('flags', 200, { 'web-monitoring': true })
  connectRemoteFlags()
  await logOnToStorage()
  expect([storage.bulkIncidentImport, keys.get('idToken_aws')]).toEqual([false, expect.stringMatching(/./)])

  // This case has to come last: once imports are on, the logon returns early.
  await configuration.replace({ incidentConfig })
  await logOnToStorage()
  expect([storage.bulkIncidentImport, `Bearer ${keys.get('jwt-token')}`]).toEqual([true, keys.get('token')])
})

test('signing out needs the server; clearing the cache leaves what waits to be sent', async () => {
  await dataBaseObj.insertData('createIncidentRequest', { temp_id: 1 })
  // The failure is no 401, so it is thrown on before anything local is removed.
  cutOff()
  await expect(signOut({ clearCache: true })).rejects.toThrow()
  expect([keys.get('token') !== '', configuration.get('appMenuConfig') !== undefined]).toEqual([true, true])
  expect(opened).not.toHaveBeenCalled()

  await reconnect()
  const form = { changed: Date.now(), state: '{}' }
  await set(`${newReports()}1`, form)
  // A copy goes at sign-out, whereas the form without that mark stays.
  await set(`${newReports()}2`, { ...form, isCopy: true })
  await signOut()
  expect([keys.get('token'), keys.get('loginUsername')]).toEqual(['', 'Dana'])
  // The server has the other one.
  expect(await keptForms()).toEqual([{ ...form, name: `${newReports()}1` }])
  await signIn()
  await signOut({ clearCache: true })
  expect([keys.get('loginUsername'), configuration.get('appMenuConfig')]).toEqual(['', undefined])
  expect(await dataBaseObj.countNoOfRow('createIncidentRequest')).toBe(1)
})

test('after a crash the device knows who signed in or out last, though its browser forgot', async () => {
  const names = ['token', 'userId', 'SITE_ID', 'loginTimeStamp', 'configurationOf']
  const written = () => names.map((name) => [name, keys.get(name)])
  // Stands for a browser that comes back with older keys than the device last recorded: they
  // replace the current ones, then the start-up check decides whether they survive.
  const crash = async (left: string[][]) => {
    keys.clear()
    for (const [name, value] of left) keys.set(name, value)
    await forgetEarlierSession()
    return written()
  }
  const dana = written()
  const token = keys.get('token')
  const forgotten = expect.arrayContaining([
    ['token', ''],
    ['userId', ''],
    ['configurationOf', ''],
  ])
  expect(await crash(dana)).toEqual(dana)

  await signIn('mara.osei@example.org')
  const mara = written()
  // The earlier session has ended with its own token.
  const answer = () =>
    fetch(constanObject.validateToken, { headers: { Authorization: token } }).then(({ status }) => status)
  // Polled because the earlier session may end a little after the new sign-in is done.
  await expect.poll(answer).toBe(401)
  // Dana's keys are no longer those of the last session, so they are dropped, while Mara's stay
  // until she signs out.
  expect(await crash(dana)).toEqual(forgotten)
  expect(await crash(mara)).toEqual(mara)

  await signOut()
  expect(await crash(mara)).toEqual(forgotten)
})

test('a link outlives the sign-in on a device that a new build has emptied', async () => {
  keys.clear()
  await forgetEarlierSession()
  // Set after the first check, the link must survive the second, although nobody is signed in.
  keys.set('previousLocation', '#/offenderView')
  // The sign-in page opens.
  await forgetEarlierSession()
  expect(keys.get('previousLocation')).toBe('#/offenderView')
})
