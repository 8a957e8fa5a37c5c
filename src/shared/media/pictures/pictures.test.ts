/*
 * Runs `servedPicture` against a small local server that notes each request's path and session
 * header. Pointing `apiURL` at that server makes its addresses count as ours; putting the
 * configured one back makes them foreign. What is kept of pictures outlives a single test, so the
 * tests use different paths.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { servedPicture } from './pictures'

/** What was asked of a server that is not ours, or is. */
let asked: { url?: string; authorization?: string }[] = []
/**
 * What the server answers next; 0 cuts the connection without any answer.
 */
let status = 200
const server = createServer(({ url, headers: { authorization } }, response) => {
  asked.push({ url, authorization })
  if (!status) return response.destroy()
  response.writeHead(url === '/none' ? 404 : status, { 'Content-Type': 'image/png' }).end('picture')
})

let origin: string
const { apiURL } = APP_CONFIG
beforeAll(async () => {
  // Port 0 lets the system choose a free one, so the origin is known only after listening has
  // begun.
  await once(server.listen(0, '127.0.0.1'), 'listening')
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => server.close())
beforeEach(() => {
  asked = []
  APP_CONFIG.apiURL = `${origin}/api/`
  keys.set('token', 'Bearer mine')
})

test('a picture of our server is fetched once, with the session', async () => {
  // Both calls come before any answer and must share one request, which the single entry in
  // `asked` shows.
  const [first, second] = await Promise.all([servedPicture(`${origin}/1`), servedPicture(`${origin}/1`)])
  expect(first).toMatch(/^blob:/)
  expect(second).toBe(first)
  expect(asked).toEqual([{ url: '/1', authorization: 'Bearer mine' }])
  expect(await servedPicture(`${origin}/none`)).toBeUndefined()
})

// The status in the query gives each run an address of its own, and a failure must not be kept
// under it.
test.each([0, 503])('a picture that could not be had, with status %i, is asked for again', async (failed) => {
  status = failed
  expect(await servedPicture(`${origin}/2?${failed}`)).toBeUndefined()
  status = 200
  expect(await servedPicture(`${origin}/2?${failed}`)).toMatch(/^blob:/)
})

test('an old picture is fetched anew, and given up where there are too many', async () => {
  const revoked = vi.spyOn(URL, 'revokeObjectURL')
  // Only these two are faked, so the real requests to the server still get through.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] })
  const old = await servedPicture(`${origin}/old`)
  vi.advanceTimersByTime(11 * 60_000)
  expect(await servedPicture(`${origin}/old`)).not.toBe(old)
  // With 101 further addresses the limit of 100 is passed, so the earliest are given up as well.
  // Their object URLs are revoked only after the minute that is advanced below.
  await Promise.all(Array.from({ length: 101 }, (_, place) => servedPicture(`${origin}/many/${place}`)))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(revoked).toHaveBeenCalledWith(old)
  expect(revoked.mock.calls.length).toBeGreaterThan(1)
  vi.useRealTimers()
})

test('other servers never hear of the session', async () => {
  APP_CONFIG.apiURL = apiURL
  // A foreign address comes back unchanged and the page itself requests nothing, so no header can
  // leave with it.
  expect(await servedPicture(`${origin}/3`)).toBe(`${origin}/3`)
  expect(await servedPicture('javascript:alert(1)')).toBeUndefined()
  expect(asked).toEqual([])
})
