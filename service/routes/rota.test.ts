/*
 * Sends requests to the rota routes without a network and compares the answers with the rows in an
 * in-memory store. Each test signs in through session and uses the function it gets back for its
 * requests. One service and one store serve the whole file, so shifts and changed accounts outlast
 * the test that made them. Mind the dates and the clean-up when adding a test.
 */
import { beforeAll, expect, test } from 'vitest'
import { accounts } from '../data/accounts'
import { createServer, type Service } from '../server'
import { openStore, type Store } from '../store'

let app: Service
let store: Store

beforeAll(async () => {
  store = await openStore(':memory:')
  app = await createServer(store, '')
})

async function session(name = 'dana.whitlow') {
  const email = `${name}@example.org`
  const { password } = accounts.find((account) => account.email === email)!
  const { token } = (
    await app.inject({ method: 'POST', url: '/api/v1/login', payload: { email, password, imei: 'web' } })
  ).json()
  // Having a payload makes it a POST, so POST routes that need no content are called with {}. The
  // body is spread after status, and a member of that name in it would win.
  return async (path: string, payload?: object) => {
    const method = payload ? 'POST' : 'GET'
    const answer = await app.inject({
      method,
      url: `/api/v1/${path}`,
      payload,
      headers: { authorization: `Bearer ${token}` },
    })
    return { status: answer.statusCode, ...answer.json() }
  }
}

const MARA = 6
const JOEL = 7
/**
 * Times are sent as day/month/year and clock time. A night shift has the same day at both ends,
 * with the end earlier than the start.
 */
const shift = (staff: number, day: string, start = '09:00:00', end = '17:00:00') => ({
  shift_staff_id: staff,
  shift_start_date_time_ssi: `${day} ${start}`,
  shift_end_date_time_ssi: `${day} ${end}`,
})
/**
 * Days are stored year first, so sorting them as text sorts them by date. A day appears once for
 * each shift on it.
 */
const stored = (where: string) =>
  store.all<{ day: string }>(`SELECT day FROM shifts WHERE ${where} ORDER BY day`).map(({ day }) => day)

test('only those who manage the rota see and change it', async () => {
  for (const [name, status] of [
    ['dana.whitlow', 200],
    ['ravi.imlay', 200],
    ['lena.marsh', 403],
    ['joel.penhale', 403],
    ['tom.brandt', 403],
  ] as const) {
    const ask = await session(name)
    // The name is compared as well, so that a failure tells whose rights were wrong.
    expect([
      name,
      (await ask('listRotaStaff')).status,
      (await ask('getShiftInfoList/1/2027', {})).status,
    ]).toEqual([name, status, status])
  }
})

test('people of one name are told apart by what they do, and where as far as one may know that', async () => {
  // Finds Mara's entry as the given person is shown it.
  const told = async (name: string) => {
    const { data } = await (await session(name))('listRotaStaff')
    return data.find(({ id_usr }: { id_usr: number }) => id_usr === MARA)
  }
  const { job, venues } = store.one<{ job: string; venues: string }>(
    `SELECT job, group_concat(name, ', ') AS venues FROM users JOIN staff_venues ON user_id = users.id
     JOIN venues ON venues.id = venue_id WHERE users.id = ?`,
    [MARA],
  )!
  expect(await told('dana.whitlow')).toMatchObject({ job_profile: job, venue_name: venues })
  const { id: ravi } = store.one<{ id: number }>(
    "SELECT id FROM users WHERE email = 'ravi.imlay@example.org'",
  )!
  store.run(`UPDATE users SET user_config = '{"restrict_accessto_venues":1}' WHERE id = ?`, [ravi])
  // Restricted to his own venues and left without one, Ravi still sees Mara's job but not where
  // she works. This isn't undone afterwards.
  store.run('DELETE FROM staff_venues WHERE user_id = ?', [ravi])
  expect(await told('ravi.imlay')).toMatchObject({ job_profile: job, venue_name: null })
})

test('the week of New Year is one week under both its names', async () => {
  const ask = await session()
  // Days come with and without leading zeros.
  await ask('setShiftInfo', shift(MARA, '31/12/2029'))
  await ask('setShiftInfo', shift(MARA, '2/1/2030'))
  // 31 December 2029 is a Monday. Week 1 of 2030 starts on it, and counting on from the 52 weeks
  // of 2029 makes it week 53.
  for (const week of ['53/2029', '1/2030']) {
    const [{ events }] = (await ask(`getShiftInfoList/${week}`, {})).data
    expect(Object.keys(events[MARA])).toEqual(['31/12/2029', '02/01/2030'])
  }
})

test('a copied week and default shifts add what is missing, and nobody is meant by nobody', async () => {
  const ask = await session()
  await ask('setShiftInfo', shift(MARA, '04/03/2030'))
  await ask('setShiftInfo', shift(MARA, '05/03/2030'))
  await ask('setShiftInfo', shift(JOEL, '05/03/2030'))
  await ask('setShiftInfo', shift(MARA, '12/03/2030'))
  const paste = { copy_from_week: 10, copy_from_year: 2030, copy_to_week: 11, copy_to_year: 2030 }
  // Without staff_id nothing is copied, so only the shift planned for 12 March is there.
  await ask('copyStaffWeek', paste)
  const next = `day BETWEEN '2030-03-11' AND '2030-03-17'`
  expect(stored(next)).toEqual(['2030-03-12'])
  await ask('copyStaffWeek', { ...paste, staff_id: [MARA] })
  // Week 10 starts on 4 March and week 11 on 11 March. Mara's Monday shift is added, her Tuesday
  // one exists already, and Joel isn't named. The second run must add nothing.
  await ask('copyStaffWeek', { ...paste, staff_id: [MARA] })
  expect(stored(next)).toEqual(['2030-03-11', '2030-03-12'])

  await ask('deleteShiftFromCurrentWeek/11/2030', {})
  expect(stored(next)).toHaveLength(2)
  await ask('deleteShiftFromCurrentWeek/11/2030', { staff_id: [MARA] })
  expect(stored(next)).toEqual([])

  store.run('DELETE FROM default_shifts WHERE staff_id = ?', [MARA])
  const usual = {
    ...shift(MARA, ''),
    shift_start_date_time_ssi: '10:00:00',
    shift_end_date_time_ssi: '12:00:00',
  }
  await ask('insertDefaultShiftInfoStaff', { ...usual, shift_week_day: 'Sunday' })
  // The Sundays from 11 to 24 March are the 17th and the 24th, hence the two days expected below.
  // These dates come with dashes, unlike those of shifts.
  const range = { staff_id: [MARA], start_date: '11-03-2030', end_date: '24-03-2030' }
  expect((await ask('insertShiftInfoStaffFromDefault', range)).status).toBe(200)
  await ask('insertShiftInfoStaffFromDefault', range)
  expect(stored(`staff_id = ${MARA} AND day > '2030-03-10'`)).toEqual(['2030-03-17', '2030-03-24'])
  expect((await ask('insertShiftInfoStaffFromDefault', { ...range, end_date: '10-03-2030' })).status).toBe(
    422,
  )
})

// The last column has the positions of the shifts that are left: 0 and 1 are Mara's, 2 is Joel's.
// The first row names 0 and 2, but only Mara is in staff_id, so just 0 goes.
test.each([
  ['shifts that are named', (ids: number[]) => JSON.stringify([ids[0], ids[2]]), 200, [1, 2]],
  ['none', () => '[]', 200, [0, 1, 2]],
  ['all, where nobody names any', () => undefined, 200, [2]],
  ['nothing where the names can’t be read', () => '', 422, [0, 1, 2]],
])('clearing a week deletes %s, and only of its staff', async (_, named, status, left) => {
  const ask = await session()
  // Clears what the previous row left. As text, '2031-03-03' sorts after '2031', so this takes in
  // the whole year.
  store.run("DELETE FROM shifts WHERE day > '2031'")
  const ids: number[] = []
  for (const planned of [shift(MARA, '03/03/2031'), shift(MARA, '04/03/2031'), shift(JOEL, '05/03/2031')])
    ids.push((await ask('setShiftInfo', planned)).data.id_ssi)
  const body = { staff_id: [MARA], shift_ids: named(ids) }
  expect((await ask('deleteShiftFromCurrentWeek/10/2031', body)).status).toBe(status)
  const there = store.all<{ id: number }>("SELECT id FROM shifts WHERE day > '2031' ORDER BY id")
  expect(there.map(({ id }) => ids.indexOf(id))).toEqual(left)
})

test('a shift at the same time as another is saved with a warning', async () => {
  const ask = await session()
  const day = '06/05/2030'
  expect((await ask('setShiftInfo', shift(MARA, day, '22:00:00', '06:00:00'))).warning).toBeUndefined()
  // Ends at 22:00, just as the night shift begins, and touching isn't overlapping.
  expect((await ask('setShiftInfo', shift(MARA, day, '14:00:00', '22:00:00'))).warning).toBeUndefined()
  expect((await ask('setShiftInfo', shift(JOEL, day, '14:00:00', '22:00:00'))).warning).toBeUndefined()
  // From 21:00 to 23:00 runs into both of Mara's shifts.
  const { data, warning } = await ask('setShiftInfo', shift(MARA, day, '21:00:00', '23:00:00'))
  expect(warning).toMatch(/^Mara Osei has another shift/)
  // Moved to 09:00 the next day, the shift starts after the night shift has ended at 06:00.
  expect((await ask(`setShiftInfo/${data.id_ssi}`, shift(MARA, '07/05/2030'))).warning).toBeUndefined()
})

test('approved holidays and all absences stand in the week, and speak against shifts', async () => {
  const ask = await session()
  const [approved, pending, open] = [2, 1, 6]
  for (const [kind, status, first_day, last_day] of [
    ['holiday', approved, '2030-08-03', '2030-08-06'],
    ['holiday', pending, '2030-08-08', '2030-08-08'],
    ['absence', open, '2030-08-09', '2030-08-20'],
  ]) {
    store.insert('time_off', { org_id: 655, user_id: MARA, type_id: 1, kind, status, first_day, last_day })
  }
  // Week 32 runs from 5 to 11 August, so the holiday shows on its last two days and the absence on
  // its first three. The pending holiday on the 8th is left out.
  const [{ events }] = (await ask('getShiftInfoList/32/2030', {})).data
  const days = Object.entries<Record<string, unknown[]>>(events[MARA])
  expect(days.map(([day, { holiday, absence }]) => [day, holiday.length, absence.length])).toEqual([
    ['05/08/2030', 1, 0],
    ['06/08/2030', 1, 0],
    ['09/08/2030', 0, 1],
    ['10/08/2030', 0, 1],
    ['11/08/2030', 0, 1],
  ])
  expect((await ask('setShiftInfo', shift(MARA, '06/08/2030'))).warning).toBe(
    'Mara Osei is on holiday that day.',
  )
  await ask('setShiftInfo', shift(MARA, '29/07/2030'))
  await ask('setShiftInfo', shift(MARA, '30/07/2030'))
  await ask('setShiftInfo', shift(JOEL, '30/07/2030'))
  const week = { copy_from_week: 31, copy_from_year: 2030, copy_to_week: 32, copy_to_year: 2030 }
  // Mara's copies fall on 5 and 6 August. She has the same shift on the 6th already, so only the
  // 5th is new and only that day is named.
  expect((await ask('copyStaffWeek', { ...week, staff_id: [MARA, JOEL] })).warning).toBe(
    'Mara Osei is on holiday (5 Aug 2030).',
  )
  expect((await ask('setShiftInfo', shift(MARA, '08/08/2030'))).warning).toBeUndefined()
})

// Each row spoils one member of a shift that would otherwise be accepted.
test.each([
  ['nobody', { shift_staff_id: '' }],
  ['a manager, who has no shifts', { shift_staff_id: 2 }],
  ['no time', { shift_end_date_time_ssi: '06/05/2030 ' }],
  ['no day', { shift_start_date_time_ssi: '31/02/2030 09:00:00' }],
  ['a venue of others', { shift_location_ssi: 999_999 }],
])('a shift of %s is refused', async (_what, wrong) => {
  const ask = await session()
  expect((await ask('setShiftInfo', { ...shift(MARA, '06/05/2030'), ...wrong })).status).toBe(422)
})

test('a shift of somebody who has left since is changed, but nobody gives them another', async () => {
  const ask = await session()
  const planned = shift(JOEL, '06/05/2030')
  const { data } = await ask('setShiftInfo', planned)
  store.run('UPDATE users SET active = 0 WHERE id = ?', [JOEL])
  expect((await ask('setShiftInfo', planned)).status).toBe(422)
  // The same content passes as a change, because the shift was Joel's before he left.
  expect((await ask(`setShiftInfo/${data.id_ssi}`, { ...planned, shift_notes_ssi: 'Late' })).status).toBe(200)
  // Other tests on this store need Joel active again.
  store.run('UPDATE users SET active = 1 WHERE id = ?', [JOEL])
})
