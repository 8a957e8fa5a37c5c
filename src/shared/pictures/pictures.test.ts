/*
 * Runs servedPicture against a local HTTP server that logs the path and authorization header of
 * each request. Before each test the log is emptied, a token is set and the API address points at
 * this server, so that its pictures count as ours. Fetched pictures stay known from one test to
 * the next, so each test asks for paths of its own.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { keys } from '@/core/keys'
import { servedPicture } from './pictures'

/** What was asked of a server that is not ours, or is. */
let asked: { url?: string; authorization?: string }[] = []
let answering = true
const server = createServer(({ url, headers: { authorization } }, response) => {
  asked.push({ url, authorization })
  // Cutting the connection makes fetch reject, unlike a 404, which is an answer and stays
  // remembered.
  if (!answering) return response.destroy()
  response.writeHead(url === '/none' ? 404 : 200, { 'Content-Type': 'image/png' }).end('picture')
})

let origin: string
const { apiURL } = APP_CONFIG
beforeAll(async () => {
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
  const [first, second] = await Promise.all([servedPicture(`${origin}/1`), servedPicture(`${origin}/1`)])
  expect(first).toMatch(/^blob:/)
  expect(second).toBe(first)
  // Both calls share one promise, stored before the fetch settles, so the log holds a single
  // request.
  expect(asked).toEqual([{ url: '/1', authorization: 'Bearer mine' }])
  expect(await servedPicture(`${origin}/none`)).toBeUndefined()
})

test('a picture that the network kept back is asked for again', async () => {
  answering = false
  expect(await servedPicture(`${origin}/2`)).toBeUndefined()
  answering = true
  expect(await servedPicture(`${origin}/2`)).toMatch(/^blob:/)
})

test('other servers never hear of the session', async () => {
  // With the configured address back, the local origin counts as foreign: its address comes back
  // unchanged and nothing is fetched.
  APP_CONFIG.apiURL = apiURL
  expect(await servedPicture(`${origin}/3`)).toBe(`${origin}/3`)
  expect(await servedPicture('javascript:alert(1)')).toBeUndefined()
  expect(asked).toEqual([])
})
