/*
 * Tests how `authenticateSaml` trades a code for a session and how `setLocalStorage` fills the
 * storage from a token's claims. The first test needs the service at `service.url` to answer for
 * sign-in, exchange and validation; the others make their own tokens with `token`. Each test
 * starts with somebody else's session in the storage, so that leftovers and unwanted changes show.
 */
import { beforeEach, expect, test } from 'vitest'
import { keys } from '@/core/keys'
import { service } from '../../../tests/support/service'
import { authenticateSaml, setLocalStorage } from './session'

const page = `${service.url}auth.html`
const identityService = {
  redirectUrl: page,
  clientId: 'field-reports',
  amazoncognitoUrl: `${service.url}identity/oauth2/token`,
}

beforeEach(() => {
  keys.clear()
  keys.set('token', 'Bearer of somebody else')
  keys.set('locked', 1)
})

/** What the identity service adds to the page's address once somebody has signed in. */
async function code(): Promise<string> {
  const query = new URLSearchParams({ client_id: 'field-reports', redirect_uri: page })
  // The redirect is not followed, because the code is read from its `location` header.
  const { headers } = await fetch(`${service.url}identity/login?${query}`, {
    method: 'POST',
    body: new URLSearchParams({ email: 'dana.whitlow@example.org', password: 'Harbour-Gate-1' }),
    redirect: 'manual',
  })
  return new URL(headers.get('location')!).searchParams.get('code')!
}

/**
 * Only the middle part is read for claims, so the other two can be fillers.
 */
const token = (claims: unknown) =>
  `e30.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.signature`

test('a code becomes a session that the servers know, once', async () => {
  const given = await code()
  expect(await authenticateSaml(identityService, given)).toBe(true)
  const idToken = keys.get('idToken_aws')
  expect(keys.get('token')).toBe(`Bearer ${idToken}`)
  expect([keys.get('SITE_ID'), keys.get('userId'), keys.get('userEmail')]).toEqual([
    '655',
    '1',
    'dana.whitlow@example.org',
  ])
  const { status } = await fetch(`${service.url}api/v1/validateToken`, {
    headers: { Authorization: keys.get('token') },
  })
  expect(status).toBe(200)

  // A marker shows that failed exchanges write nothing: first a code used for the second time,
  // then a fresh one presented under another client id.
  keys.set('token', 'unchanged')
  expect(await authenticateSaml(identityService, given)).toBe(false)
  expect(await authenticateSaml({ ...identityService, clientId: 'another' }, await code())).toBe(false)
  expect(keys.get('token')).toBe('unchanged')
})

test('a session has all that the pages read, and nothing of the one before', () => {
  // The ë takes two bytes in UTF-8, so the name survives only if the payload is decoded as bytes,
  // not character by character.
  const id_token = token({
    'custom:organisation': '655',
    'custom:x-api-key': 'key',
    'custom:userid': 7,
    'custom:user-name': 'Zoë van Dijk',
    'custom:access-level': '2',
    email: 'zoe@example.org',
  })
  setLocalStorage({ id_token, access_token: 'access' })
  // The whole storage is compared, so `locked` from the earlier session must be gone. The numeric
  // user id 7 comes back as text.
  expect({ ...stored() }).toEqual({
    token: `Bearer ${id_token}`,
    loginTimeStamp: expect.any(String),
    'x-access-token': 'access',
    accessToken_aws: 'access',
    idToken_aws: id_token,
    SITE_ID: '655',
    'x-api-key': 'key',
    userId: '7',
    apikey_aws: 'key',
    loginUsername: 'Zoë',
    fullUsername: 'Zoë van Dijk',
    access_level: '2',
    userEmail: 'zoe@example.org',
    userAccessName: 'Vaveradara',
    is_pin_available: '0',
    is_pin_allowed: '0',
  })
})

test('whoever has no name goes by their address', () => {
  // Without a name the address is next in line; it has no space, so the first name and the full
  // name are the same.
  const claims = { 'custom:organisation': '655', 'custom:userid': 7, email: 'zoe@example.org' }
  setLocalStorage({ id_token: token(claims), access_token: 'access' })
  expect([keys.get('loginUsername'), keys.get('fullUsername')]).toEqual([
    'zoe@example.org',
    'zoe@example.org',
  ])
})

// The first four fail while the claims are decoded or parsed, the last at the check for an
// organisation and user id. Both come before the old session is touched.
test.each([
  ['no token', {}],
  ['no claims', { id_token: 'e30' }],
  ['unreadable claims', { id_token: 'e30.%%%.signature' }],
  [
    'claims that are no record',
    { id_token: `e30.${Buffer.from('not JSON').toString('base64url')}.signature` },
  ],
  ['claims that name nobody', { id_token: token({ email: 'zoe@example.org' }) }],
])('%s changes nothing', (_name, tokens) => {
  expect(() => setLocalStorage({ ...tokens, access_token: 'access' })).toThrow()
  expect(stored()).toEqual({ token: 'Bearer of somebody else', locked: '1' })
})

/**
 * Lists the names straight from `localStorage`, so entries that no test expects are seen as well.
 */
const stored = () =>
  Object.fromEntries(
    Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index)!).map((name) => [
      name,
      keys.get(name),
    ]),
  )
