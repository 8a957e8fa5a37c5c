import { expect, test } from 'vitest'
import { temporaryFolder } from '../../tools/temporary'
import { accounts } from '../data/accounts'
import { createServer } from '../server'
import { openStore } from '../store'

test('a long file has arrived before it is filed, and a restart loses none of it', async () => {
  const store = await openStore(':memory:')
  const open = () => createServer(store, temporaryFolder())
  const app = await open()
  const [{ email, password }] = accounts
  const signIn = { method: 'POST', url: '/api/v1/login', payload: { email, password, imei: 'web' } } as const
  const headers = { authorization: (await app.inject(signIn)).json().token }
  const send = async (rows: string[]) => {
    const url = '/storage/V1/vehicle/import/csv'
    const columns = (await app.inject({ url, headers })).json().join()
    const place = (await app.inject({ method: 'POST', url, headers, payload: {} })).json().url
    const csv = {
      method: 'PUT',
      url: new URL(place).pathname,
      headers: { 'content-type': 'text/csv' },
    } as const
    return app.inject({ ...csv, payload: [columns, ...rows].join('\n') })
  }
  const filed = () => store.count("vehicles WHERE make = 'Corvane GT'")
  const rows = Array.from({ length: 1000 }, (_, number) => `GT ${number},Corvane GT`)

  const refused = await send([...rows, ',Corvane GT'])
  expect([refused.json().error, filed()]).toEqual(['Row 1002, Registration: this is missing.', 0])
  expect((await send(rows)).statusCode).toBe(200)
  await app.close()
  expect(filed()).toBeLessThan(1000)
  await open()
  await expect.poll(filed).toBe(1000)
  await expect.poll(() => store.count('imports')).toBe(0)
})
