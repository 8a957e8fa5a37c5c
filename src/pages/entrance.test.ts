/*
 * Checks at which address the page opens after a sign-in, against the real key store. Each test
 * starts with an empty store and builds its situation from keys alone: a user name and a token
 * make a session, `userId` says whose it is. `firstAddress` removes what it has read, so a
 * situation has to be set up again before each further question about it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { isSignedIn, rememberPlace } from '@/core/session'
import { firstAddress, keepLink } from './entrance'

const signIn = () => ['loginUsername', 'token'].forEach((name) => keys.set(name, 'x'))

beforeEach(() => keys.clear())

test.each(['locked', 'stepsLeft'])('only somebody who is signed in comes in, and nobody while %s', (shut) => {
  expect(isSignedIn()).toBe(false)
  signIn()
  expect(isSignedIn()).toBe(true)
  keys.set(shut, 1)
  expect(isSignedIn()).toBe(false)
})

// `#/` has only two characters and counts as no address. A page below the dashboard is kept just
// for those who are signed out, the bare dashboard for nobody.
test.each([
  [false, '#/incidentView/5', '#/incidentView/5'],
  [true, '#/incidentView/5', '#/incidentView/5'],
  [false, '#/dashboard/213/77', '#/dashboard/213/77'],
  [true, '#/dashboard/213/77', ''],
  [false, '#/dashboard', ''],
  [false, '#/', ''],
  [false, '', ''],
])('signed in: %s, opened at %j: keeps %j', (signedIn, fragment, kept) => {
  if (signedIn) signIn()
  keepLink(fragment)
  expect(keys.get('previousLocation')).toBe(kept)
})

test('only the person who was thrown out gets back to their place', () => {
  const throwOut = () => {
    keys.set('userId', 1)
    rememberPlace()
  }
  vi.stubGlobal('location', { hash: '#/vehicle' })
  throwOut()
  expect(firstAddress('')).toBe('/vehicle')
  throwOut()
  keys.set('userId', 2)
  expect(firstAddress('')).toBe('/')

  // Nobody is signed in at this point, as `userId` alone makes no session. The link therefore gets
  // no owner, replaces the place of user 1 and is open to user 2.
  throwOut()
  keepLink('#/offenderView')
  keys.set('userId', 2)
  expect(firstAddress('')).toBe('/offenderView')

  // Now there is a session, so the link belongs to user 1 and user 3 starts at home.
  signIn()
  keepLink('#/incident/7/edit')
  keys.set('userId', 3)
  expect(firstAddress('')).toBe('/')
})

test('a kept link goes before where the sign-in sends somebody, and either is followed once', () => {
  const send = () => {
    keys.set('loginRedirectPath', '/inboxView')
    keys.write('loginRedirectParams', [
      { key: 'listType', value: 'mydraft' },
      { key: 'token', value: 'Bearer of somebody else' },
    ])
  }
  signIn()
  send()
  keys.set('previousLocation', '#/inboxView?5')
  expect(firstAddress('')).toBe('/inboxView?5')
  // The first call shows that the redirect went together with the kept link, although it was not
  // used.
  expect([firstAddress('#/dashboard/2'), firstAddress('')]).toEqual(['/dashboard/2', '/'])

  send()
  expect(firstAddress('#/dashboard')).toBe('/inboxView?type=mydraft')
  // The parameters held another token; names that belong to the session are passed over when the
  // others are stored.
  expect(keys.get('token')).toBe('x')
})
