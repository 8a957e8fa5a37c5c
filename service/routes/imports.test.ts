/*
 * Drives the CSV import through a real server on an in-memory store: a file is announced, put at
 * the address given back, and then filed in the background. Since the answer can come before the
 * records are there, the tests poll the store for the outcome. The last tests call the cell
 * readers directly, to compare the strict rules for a new file with the lenient ones for a file
 * already taken.
 */
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../tools/temporary'
import { accounts } from '../data/accounts'
import { createServer } from '../server'
import { openStore } from '../store'
import { moment, venue, type Importer } from './imports/column'

/** A service, with what sends it a file of vehicles that may have a name of its own. */
async function receiving() {
  const store = await openStore(':memory:')
  // Each call builds another server on the same store, which is how a restart is imitated.
  const open = () => createServer(store, temporaryFolder())
  const app = await open()
  const [{ email, password }] = accounts
  const signIn = { method: 'POST', url: '/api/v1/login', payload: { email, password, imei: 'web' } } as const
  const headers = { authorization: (await app.inject(signIn)).json().token }
  const send = async (rows: string[], form_key?: string) => {
    const url = '/storage/V1/vehicle/import/csv'
    const columns = (await app.inject({ url, headers })).json().join()
    // The address is absolute, but inject needs only its path.
    const place = (await app.inject({ method: 'POST', url, headers, payload: { form_key } })).json().url
    const csv = {
      method: 'PUT',
      url: new URL(place).pathname,
      headers: { 'content-type': 'text/csv' },
    } as const
    const put = () => app.inject({ ...csv, payload: [columns, ...rows].join('\n') })
    // Browsers repeat by themselves what got no answer.
    return form_key ? (await Promise.all([put(), put()]))[0] : put()
  }
  const filed = () => store.count("vehicles WHERE make = 'Corvane GT'")
  return { store, app, open, send, filed }
}

test('a long file has arrived before it is filed, and a restart loses none of it', async () => {
  const { store, app, open, send, filed } = await receiving()
  const rows = Array.from({ length: 1000 }, (_, number) => `GT ${number},Corvane GT`)

  // The header is row 1 and the thousand good records are rows 2 to 1001, so the bad one is row
  // 1002. It keeps the good ones from being filed too.
  const refused = await send([...rows, ',Corvane GT'])
  expect([refused.json().error, filed()]).toEqual(['Row 1002, Registration: this is missing.', 0])
  expect((await send(rows)).statusCode).toBe(200)
  await app.close()
  // Closing stops the filing between two portions, so some records must still be waiting here for
  // the next server to resume.
  expect(filed()).toBeLessThan(1000)
  await open()
  await expect.poll(filed).toBe(1000)
  await expect.poll(() => store.count('imports')).toBe(0)
})

test('a file whose first answer got lost is filed once', async () => {
  const { store, send, filed } = await receiving()
  const rows = ['GT 1,Corvane GT', 'GT 2,Corvane GT']
  // Two rounds of two simultaneous puts make four arrivals of one key and one text.
  for (const times of [1, 2]) expect([times, (await send(rows, 'GT')).statusCode]).toEqual([times, 200])
  await expect.poll(() => store.count('imports')).toBe(0)
  expect(filed()).toBe(2)
  // Its writer put something right.
  await send(['GT 3,Corvane GT'], 'GT')
  // The key is the same but the text differs, so it counts as a new file and adds one vehicle to
  // the two.
  await expect.poll(filed).toBe(3)
})

test('of two venues with one name a file says which, and one that was taken before there were two is filed', async () => {
  const { store, send } = await receiving()
  const open = (name: string, code: string, site_number: string) =>
    store.insert('venues', { org_id: 655, name, code, site_number })
  const [old, port] = [open('Quay House', 'QH1', '901'), open('Quay House', 'QH2', '902')]
  // This name equals the first venue's code, and names are looked up before codes. QH1 therefore
  // leads here, and the first venue can only be offered by its site number, 901.
  const named = open('QH1', '', '903')

  const refusal = async (cell: string) => (await send([`GT 1,,,,,${cell}`])).json().error
  // Another venue is called like the code of the first.
  expect(await refusal('quay house')).toBe(
    'Row 2, Venue: "quay house" may be several venues. Please write the code of one: 901, QH2.',
  )
  open('Dock', '', '')
  open('Dock', '', '')
  expect(await refusal('Dock')).toBe(
    'Row 2, Venue: "Dock" may be several venues. A venue without a code of its own needs one first.',
  )
  const cells = ['QH1', 'qh2', '901']
  // One cell for each way to be found: by name, by code in other letter case, and by site number.
  expect((await send(cells.map((cell) => `GT ${cell},Corvane GT,,,,${cell}`))).statusCode).toBe(200)
  const filed = () =>
    store
      .all<{ venue_id: number }>("SELECT venue_id FROM vehicles WHERE make = 'Corvane GT' ORDER BY id")
      .map(({ venue_id }) => venue_id)
  await expect.poll(filed).toEqual([named, port, old])

  const user = { organisation: 655, id: 1, accessLevel: 1 } as Importer['user']
  // With isTaken the lowest id wins instead of a refusal.
  expect(venue('Quay House', { store, user, isTaken: true })).toBe(old)
})

test.each(['01/02/2026 10:00 GMT', '12 OCT', '1767225600', '1767225600000', '2026-01-31T25:42'])(
  '%s is no date',
  (cell) => {
    // An empty importer has no isTaken, so the strict rules apply, and reading a moment needs no
    // store.
    expect(() => moment(cell, {} as Importer)).toThrow('is no date')
  },
)

test('nothing is imported that lies ahead, but what was taken once is filed as it was read then', () => {
  const read = (cell: string, importer: Partial<Importer>) => moment(cell, importer as Importer).getFullYear()
  expect(() => read('31-12-2999 10:00', {})).toThrow('This time is in the future.')
  // Hour 25 runs over into the next day, so the last evening of 2025 is read as 1 January 2026.
  const taken = ['31-12-2999 10:00', '2025-12-31T25:42'].map((cell) => read(cell, { isTaken: true }))
  expect(taken).toEqual([2999, 2026])
})
