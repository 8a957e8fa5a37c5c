/*
 * Checks where `remoteFlag` gets its answer: from the flag service, or from `keys` once `ACTest`
 * is on, which is why `keys` and the features are reset before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { connectRemoteFlags, remoteFlag, remoteFlagsAsked } from './features'
import { keys } from './keys'

beforeEach(() => {
  keys.clear()
  APP_CONFIG.feature = {}
})

test('remote flags are off until their service says what this organisation turned on', async () => {
  expect(remoteFlag('poi-location-name')).toBe(false)
  connectRemoteFlags()
  await remoteFlagsAsked
  expect([remoteFlag('poi-location-name'), remoteFlag('info-window-open')]).toEqual([true, false])

  // This id replaces `orgId` in the query. The new answer has to say false outright, since answers
  // are merged over earlier ones.
  keys.set('SITE_ID', 731)
  connectRemoteFlags()
  await remoteFlagsAsked
  expect(remoteFlag('poi-location-name')).toBe(false)
})

test.each([
  ['1', true],
  ['0', false],
  ['on', false],
  ['', false],
])('an acceptance test that stored %j finds the flag on: %s', (stored, on) => {
  APP_CONFIG.feature = { ACTest: true }
  keys.set('poi-location-name', stored)
  expect(remoteFlag('poi-location-name')).toBe(on)
})
