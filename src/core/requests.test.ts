/*
 * Checks requests from the writing of their parameters to the words in which a failure is told.
 * Most tests send through `webRequestObject` and then look at what reached `fetch`, or at the
 * `FailedRequest` that came back. Answers come from the test service, which can be told to refuse
 * the next request, or from a `Response` put in its place. Keys, position and network state are
 * shared by all tests; only the keys are emptied before each.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { service } from '../../tests/support/service'
import { address, constanObject } from './addresses'
import { isClockWrong } from './clock'
import { keys } from './keys'
import { hostReachable, network } from './network'
import { pages } from './pages'
import { form } from './parameters'
import { position } from './position'
import { FailedRequest, isGone, webRequestObject } from './requests'
import { WebRequestType } from './requestTypes'

/**
 * Replaced so that a lost session moves to no other page; the calls are only recorded.
 */
const opened = vi.spyOn(pages, 'open').mockReturnValue()
/**
 * Only watches: requests go through as usual until a test puts an answer in place for them.
 */
const sent = vi.spyOn(globalThis, 'fetch')

beforeEach(() => {
  keys.clear()
  // Forgets the recorded calls but keeps the replacement of `pages.open`.
  vi.clearAllMocks()
  vi.unstubAllGlobals()
  vi.spyOn(console, 'warn').mockReturnValue()
})

test('nested values travel as the server reads them', () => {
  // Plain items get empty brackets, while records get their index, which keeps the fields of one
  // record together. A missing value and an empty list both go as an empty text.
  const fields = form({
    a: { b: 1 },
    list: [2, 3],
    rows: [{ id: 4 }, { id: 5 }],
    missing: undefined,
    none: [],
  })
  // Brackets are percent-encoded in the fields, so they are decoded to be compared.
  expect(decodeURIComponent(String(fields))).toBe(
    'a[b]=1&list[]=2&list[]=3&rows[0][id]=4&rows[1][id]=5&missing=&none=',
  )
})

test('ids and words enter an address encoded', () => {
  // An encoded slash can't add a segment to the path, and a parameter that is undefined is left
  // out.
  expect(address('v1/a/', 'x/../y', { q: 'p&q=1', left: undefined })).toBe('v1/a/x%2F..%2Fy?q=p%26q%3D1')
  // The address has its question mark already, so the id completes `ref` and further parameters
  // follow with `&`.
  expect(address('v1/a?ref=', '7 8', { page: 2 })).toBe('v1/a?ref=7%208&page=2')
})

test('a request says who asks and where the device is', async () => {
  Object.assign(position, { latitude: 51.5, longitude: -0.1 })
  keys.set('token', 'Bearer x')
  keys.set('SITE_ID', 655)
  await webRequestObject.postRequest('GET', constanObject.getSupportedPlatform, { id: 7 })
  // The position is added to the request's own parameters, and the time comes last so that no
  // cache answers.
  expect(String(sent.mock.lastCall![0])).toMatch(/\?id=7&current_latitude=51.5&current_longitude=-0.1&_=\d+$/)
  expect(sent.mock.lastCall![1]!.headers).toEqual({ Authorization: 'Bearer x' })

  keys.set('x-api-key', 'key')
  // Without parameters the position isn't sent either; only the time is left in the address.
  await webRequestObject.postRequest('GET', constanObject.getSupportedPlatform)
  expect(String(sent.mock.lastCall![0])).toMatch(/getSupportedPlatform\?_=\d+$/)
  // `SITE_ID` was set for the first request, too, but goes along only once there is an API key. As
  // a header the number 655 is a text.
  expect(sent.mock.lastCall![1]!.headers).toEqual({
    Authorization: 'Bearer x',
    'x-api-key': 'key',
    'x-org-id': '655',
  })
})

test('an answer counts on a device that is full, too', async () => {
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  const answer = webRequestObject.postRequest('GET', constanObject.getSupportedPlatform)
  // Storage is restored as soon as the request settles, even if it fails, so that later tests can
  // write again.
  await expect(answer.finally(() => full.mockRestore())).resolves.toBeDefined()
})

test('the session goes with a file of the server, and nowhere else', async () => {
  keys.set('token', 'Bearer x')
  const headersTo = async (url: string) => {
    // Whether the download succeeds doesn't matter here: the headers were recorded when it was
    // sent.
    await webRequestObject.getDownloadedLink('GET', url).catch(() => {})
    return sent.mock.lastCall![1]!.headers
  }
  expect(await headersTo(constanObject.getSupportedPlatform)).toEqual({ Authorization: 'Bearer x' })
  expect(await headersTo('http://127.0.0.1:9/file.pdf')).toEqual({})
})

// Any status below 500 shows that the server is there, even a 404 with a page. Only a page that
// comes with a successful status counts as that of a network in between.
test.each([
  [200, {}, true],
  [404, '<html><h1>Not found</h1></html>', true],
  [500, {}, false],
  [200, '<!doctype html><title>Guest network</title>', false],
])('a status check that gets %d and %j reaches the server: %s', async (status, body, reached) => {
  service.refuseNext('status', status, body)
  // The list is evaluated in order, so `network.online` is read after the check has changed it.
  expect([await hostReachable(), network.online]).toEqual([reached, reached])
})

describe('a failure', () => {
  // Turns the rejection into a value that can be compared. A request that succeeds gives
  // undefined, so an expected failure that doesn't happen is noticed.
  const failed = (url = constanObject.validateToken, requestType?: number) =>
    webRequestObject.postRequest('GET', url, null, requestType).then(
      () => undefined,
      (failure: FailedRequest) => failure,
    )

  // The service's own words win, whatever the status: 503 with an `error` is told as it stands.
  // Several messages by field are joined into one text. Broken JSON or a page with status 500
  // gives only the number, and 502 and 504 without such words count as no answer. A page with
  // status 200 is recognised even behind an XML declaration and a comment, and in capitals.
  test.each([
    [422, { error: 'Please choose a venue.' }, 'Please choose a venue.'],
    [422, { msg: 'Nothing was saved.' }, 'Nothing was saved.'],
    [422, { error: { name: 'A name, please.', city: 'And a city.' } }, 'A name, please. And a city.'],
    [500, '{"trace":["db', 'The server could not do this (500).'],
    [500, '<html><h1>Out of order</h1></html>', 'The server could not do this (500).'],
    [503, { error: 'Closed until noon.' }, 'Closed until noon.'],
    [502, '<html><h1>Bad gateway</h1></html>', expect.stringMatching(/^The server did not answer/)],
    [504, {}, expect.stringMatching(/^The server did not answer/)],
    [
      200,
      '<!doctype html><title>Guest network</title>',
      expect.stringMatching(/network may want you to sign in/),
    ],
    [
      200,
      '<?xml version="1.0"?>\n<!-- Guests --><HTML></HTML>',
      expect.stringMatching(/network may want you to sign in/),
    ],
  ])('with status %i and body %j is told in words for people', async (status, body, message) => {
    const text = typeof body === 'string' ? body : JSON.stringify(body)
    const type = typeof body === 'string' ? 'text/html' : 'application/json'
    sent.mockResolvedValueOnce(new Response(text, { status, headers: { 'Content-Type': type } }))
    expect(await failed()).toMatchObject({ message })
  })

  // Only a 404 with an `error` of the service means that something is gone; a page or a `message`
  // may come from a server on the way. A 400 that asks to sign in isn't final, as the same request
  // may succeed later, while 413 is final even as a page.
  test.each([
    [404, { error: 'This no longer exists.' }, { isFinal: true, gone: true }],
    [404, '<h1>Not found</h1>', { isFinal: false, gone: false }],
    [404, { message: 'No route matched.' }, { isFinal: false, gone: false }],
    [422, { error: 'Please choose a venue.' }, { isFinal: true, gone: false }],
    [403, '<h1>Forbidden</h1>', { isFinal: false, gone: false }],
    [400, { error: 'Please sign in.' }, { isFinal: false, gone: false }],
    [413, '<h1>Request Entity Too Large</h1>', { isFinal: true, gone: false }],
  ])('with status %i and body %j is the last word of the service or not: %j', async (status, body, said) => {
    service.refuseNext('validateToken', status, body)
    const failure = await failed()
    expect({ isFinal: failure?.isFinal, gone: isGone(failure) }).toEqual(said)
  })

  test('that comes from a server in between says nothing of the time', async () => {
    // A date this far off would show in `isClockWrong` if the answer were taken for one of the
    // server.
    const headers = { 'Content-Type': 'text/html', Date: 'Thu, 01 Jan 1970 00:00:00 GMT' }
    sent.mockResolvedValueOnce(new Response('<html></html>', { headers }))
    await failed()
    expect(isClockWrong()).toBe(false)
  })

  test('ends the session when the server no longer knows it, and remembers the first place', async () => {
    vi.stubGlobal('location', { pathname: '/dashboard.html', hash: '#/offenderView' })
    // The keys were emptied before the test, so the request carries no token and is answered with
    // 401.
    expect((await failed())?.status).toBe(401)
    location.hash = '#/vehicle'
    await failed()
    // Both failures open the sign-in page, but the second doesn't overwrite the place that the
    // first one kept.
    expect([opened.mock.calls, keys.get('previousLocation')]).toEqual([
      [['signIn'], ['signIn']],
      '#/offenderView',
    ])
  })

  test('of signing in, of registering for messages and of JSON requests ends none', async () => {
    // Only the last segment of the path names the page, so this is the sign-in page in spite of
    // its folder.
    vi.stubGlobal('location', { pathname: '/dashboard/index.html', hash: '' })
    service.refuseNext('login', 401)
    await failed(constanObject.authenticateUser, WebRequestType.LoginRequest)
    vi.stubGlobal('location', { pathname: '/dashboard.html', hash: '' })
    await failed(constanObject.reRegisterGCM, WebRequestType.reRegisterGCM)
    await webRequestObject.postRequestJSON('POST', constanObject.advancedSearch, {}).catch(() => {})
    expect(opened).not.toHaveBeenCalled()
  })
})

test('nobody waits for more than a minute of silence, however long an answer takes to come in', async () => {
  vi.useFakeTimers()
  // Answers in the given number of parts, 50 s apart; with 0 parts nothing comes until the request
  // is aborted.
  const begun = (parts: number) => {
    const body = new ReadableStream({
      async start(stream) {
        for (let part = 0; part < parts; part++) {
          await new Promise((next) => setTimeout(next, 50_000))
          stream.enqueue(new TextEncoder().encode('part '))
        }
        if (parts) stream.close()
      },
    })
    sent.mockImplementationOnce(async (_url, options) => {
      // The abort signal has to reject this promise, as a real `fetch` would; otherwise the silent
      // request would never end.
      if (!parts) await new Promise((_answer, end) => options!.signal!.addEventListener('abort', end))
      return new Response(body)
    })
    const ending = webRequestObject.postRequest('GET', constanObject.getSupportedPlatform, null, 1, {
      progress: true,
    })
    // Gives the text of an answer or the `statusText` of a failure, so both endings can be
    // compared in one list.
    return ending.catch(({ statusText }: FailedRequest) => statusText)
  }
  // Both begin before the clock moves and so share the same 150 s. Three parts take 3 × 50 s, more
  // than a minute in all but never a minute without a sign.
  const [slow, silent] = [begun(3), begun(0)]
  await vi.advanceTimersByTimeAsync(150_000)
  vi.useRealTimers()
  expect([await slow, await silent]).toEqual(['part part part ', 'timeout'])
})
