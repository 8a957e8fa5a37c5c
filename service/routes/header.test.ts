/*
 * Tests the search, the alerts with their counts, calls for help and push messages, mostly through
 * the same requests that a device sends. Where a state is hard to reach that way, a test writes
 * into the service's store or calls arrived() with times of its own. What a test stores can matter
 * to later ones: the test of push messages expects a call for help that an earlier test made, so
 * their order counts.
 */
import { beforeEach, expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { service, signIn } from '../../tests/support/service'
import { sendMessage } from '../data/messages/send'
import { sessionOf } from '../sessions'
import { sentTime } from '../times'
import { arrived } from './header/ahead'

interface Found {
  module: string
  name: string
}

/**
 * Unwraps the answer, so that tests see only its data. An answer with more beside the data, like
 * that of pushMessages, is requested directly.
 */
const get = async <Data>(path: string, parameters?: object) =>
  (await webRequestObject.postRequest<{ data: Data }>('GET', `${APP_CONFIG.apiURL}v1/${path}`, parameters))
    .data

// Each test starts with the default account, even if the one before ended as somebody else.
beforeEach(() => signIn())

test.each([
  ['frayne', 'offender', /Frayne$/],
  ['CQ25', 'vehicle', /^CQ25 /],
  ['harbour centre', 'venue', /^Harbour Gate Centre$/],
  ['theft harbour', 'incident', /^IR-/],
  ['evacuation', 'document', /^Evacuation plan$/],
  ['Broken bottle of olive oil', 'incident', /olive oil$/],
  ['100%_', undefined, undefined],
])('"%s" finds a record of %s', async (name, module, expected) => {
  const found = await get<Found[]>('searchall', { search: { name } })
  // Compares the first hit of the expected module; hits of other modules may stand beside it.
  expect(found.find((one) => one.module === module)?.name).toEqual(
    expected && expect.stringMatching(expected),
  )
})

test('whoever is banned by a report is found as such', async () => {
  // The report needs an offender with a last name, because the test searches for that name
  // afterwards.
  const { id, sent } = service.store.one<{ id: number; sent: string }>(
    `SELECT id, sent FROM incidents WHERE org_id = 655 AND status = 1
       AND sent ->> '$.offender.offenderDetails[0].lastname_usr' <> ''`,
  )!
  const { offender } = JSON.parse(sent) as { offender: { offenderDetails: Record<string, unknown>[] } }
  const [one] = offender.offenderDetails
  // The object changed here is still part of "offender", so the update below stores the ban with
  // it. The date is written day first: 01-02-2026 is found again as 1 Feb 2026.
  Object.assign(one, { ban_for: { id: 2 }, ban_from: '01-02-2026' })
  service.store.update('incidents', id, { sent: { offender } })
  const found = await get<(Found & { id: number; description: string })[]>('searchall', {
    search: { name: `${String(one.firstname_usr)} ${String(one.lastname_usr)}` },
  })
  const row = found.find((row) => row.module === 'offender' && row.id === one.id_usr)
  expect(row?.description).toContain('Banned since 1 Feb 2026 at all our venues')
})

test('whoever searches from a list finds its records first', async () => {
  // This word also fits incidents, so only the module of the list that is open makes a venue come
  // first.
  const found = await get<Found[]>('searchall', { search: { name: 'harbour' }, module: 'venuedirectory' })
  expect(found[0].module).toBe('venue')
})

test('nobody hears of modules that are closed to them', async () => {
  await signIn('tom.brandt@example.org')
  expect(await get('list-notification-alerts')).toEqual([])
  const counts = await get<{ unread_alert_count: number; module_count: object }>('get-notification-count')
  // Keys of a JSON object are strings, hence '258' and not the number.
  expect([counts.unread_alert_count, Object.keys(counts.module_count)]).toEqual([
    0,
    expect.not.arrayContaining(['258']),
  ])
  // A single letter fits records of many kinds, so the set of modules shows which of them this
  // account may find at all.
  const found = await get<Found[]>('searchall', { search: { name: 'a' } })
  expect(new Set(found.map(({ module }) => module))).toEqual(new Set(['In-Mail', 'faq']))
})

// The rows cover the ways a distance is written: 364 m in metres, 6.3 km with a decimal and 113 km
// without. Each text starts with a space because it follows "needs help" directly. The last row
// has a longitude of 0, which is falsy in JavaScript but still a place.
test.each([
  [50.9, -1.4, ' 364 m south of <b>Quayside Car Park</b>, Southampton, at 50.90000, -1.40000'],
  [50, -3, ' 113 km south-west of <b>Old Mill Outlet</b>, Bournemouth, at 50.00000, -3.00000'],
  // The meridian of Greenwich.
  [51.48, 0, ' 6.3 km south of <b>Lockside Centre</b>, Stratford, at 51.48000, 0.00000'],
])(
  'anybody may call for help from %d, %d, and colleagues hear where that is',
  async (latitude, logitude, where) => {
    await signIn('lena.marsh@example.org')
    const { data } = await webRequestObject.postRequest<{ data: { inc_id: number; inci_title: string } }>(
      'POST',
      constanObject.sosIncidentSubmit,
      { sos_inc_id: 1, latitude, logitude },
    )
    expect(data.inci_title).toBe('SOS: Lena Marsh')
    // Back to the default account, since it is a colleague and not the caller who has to read the
    // alert.
    await signIn()
    expect(await get('list-notification-alerts')).toContainEqual(
      expect.objectContaining({
        name: data.inci_title,
        description: `<b>Lena Marsh</b> needs help${where}.`,
        alert_type: 213,
        row_id: data.inc_id,
      }),
    )
  },
)

interface Alert {
  unique_id: number
  sent: string
  name: string
  description: string
  row_id: number | null
}

/**
 * The fields of the form come last, so a test can add to the usual ones or replace them.
 */
const callFor = (form: object, latitude: number, logitude: number) =>
  webRequestObject.postRequest<{ data: { inc_id: number } }>('POST', constanObject.sosIncidentSubmit, {
    ...{ sos_inc_id: 1, latitude, logitude },
    ...form,
  })
const unread = async () =>
  (await get<{ unread_alert_count: number }>('get-notification-count')).unread_alert_count

test('a call for help reaches people without alerts, whatever comes later, until they have closed it', async () => {
  await callFor({}, 50, -3)
  const date = sentTime(new Date())
  // Sixty later alerts to both readers push the call far down by date, and it has to be in their
  // lists all the same.
  for (let number = 0; number < 60; number++) {
    const other = { org_id: 655, type: 'alert', sender_id: 1, date, subject: 'Rain', content: '' } as const
    sendMessage(service.store, other, [2, 4])
  }
  await signIn('ravi.imlay@example.org')
  expect(await get('list-notification-alerts')).toContainEqual(
    expect.objectContaining({ name: 'SOS: Dana Whitlow', row_id: expect.any(Number) }),
  )
  await signIn('tom.brandt@example.org')
  const calls = await get<(Alert & { type: string })[]>('list-notification-alerts')
  const [call] = calls
  // Tom may not look at incidents, so nothing leads there.
  expect(call).toMatchObject({ description: expect.stringContaining('50.00000, -3.00000'), row_id: null })
  // This account sees no ordinary alerts: everything listed is of the type "error", and the sixty
  // others don't raise the count of unread ones either.
  expect([calls.every(({ type }) => type === 'error'), await unread()]).toEqual([true, calls.length])
  // An alert is closed together with the time at which it was sent. With another time it stays
  // unread; with its own the count drops by one.
  const close = (sent: string) =>
    webRequestObject.postRequest('POST', `${APP_CONFIG.apiURL}v1/clear-notification-alert`, { ...call, sent })
  // It said something else then.
  await close('2027-01-01 09:00:00')
  expect(await unread()).toBe(calls.length)
  await close(call.sent)
  expect(await unread()).toBe(calls.length - 1)
})

test('whoever was called reads at any venue what it is and where, and hears where its caller has gone', async () => {
  const { store } = service
  // Limits the second user to certain venues, so that the test can show a call for help reaching
  // him regardless.
  const restrict = (restricted: number) =>
    store.run(
      "UPDATE users SET user_config = json_set(user_config, '$.restrict_accessto_venues', ?) WHERE id = 2",
      [restricted],
    )
  restrict(1)
  // Both calls below carry this key and differ in form_sent. The second therefore moves the first
  // incident instead of opening another, and inc_id stays valid to the end.
  const form = { form_key: 'Moving' }
  const { inc_id } = (await callFor({ ...form, form_sent: 1 }, 50, -3)).data
  // Stored only so that place() can check that it is not handed to somebody who was merely called.
  store.update('incidents', inc_id, { details: { police_log_number: 'PM-7' } })
  // Checks on each use that the answer holds nothing beyond the place, then returns the four
  // values that the test compares.
  const place = async () => {
    const { incident_details: told, ...others } = await get<{ incident_details: Record<string, unknown> }>(
      `getIncidentDetails/${inc_id}`,
    )
    // Nothing of people, files or other incidents.
    expect([Object.keys(others), told.police_log_number]).toEqual([
      ['multiple_location', 'linked_locations'],
      undefined,
    ])
    return [told.location_type, told.name, told.Outcome, told.is_editable]
  }
  const calls = async () =>
    (await get<Alert[]>('list-notification-alerts')).filter(({ row_id }) => row_id === inc_id)

  await signIn('ravi.imlay@example.org')
  const [call] = await calls()
  // Coordinates far from any venue have the location type '3' and serve as the name. After the
  // move to a venue the type is '0' and the name is the venue's.
  expect(await place()).toEqual(['3', '50.00000, -3.00000', 'Not known yet', 0])
  // Its answer may have got lost on the way, so the device says when somebody has read it.
  expect(await calls()).toEqual([call])
  const change = (path: string, fields: object) =>
    webRequestObject.postRequest('POST', `${APP_CONFIG.apiURL}v1/${path}`, fields)
  await expect(change(`updateIncidentStatus/${inc_id}`, { status: 2 })).rejects.toMatchObject({ status: 403 })
  // Being called opens the incident's place and nothing more: its PDFs, notes, history and editing
  // all stay closed with a 403.
  for (const path of [
    'generatePDF/213',
    'getAllPDFDocument/213',
    'GetCommsDetails/213',
    'ListAduitTrail',
    'editIncidentDetails',
  ]) {
    await expect(get(`${path}/${inc_id}`, { doc_id: 1 })).rejects.toMatchObject({ status: 403 })
  }
  const note = { module_id: 213, id_jno_jnt: inc_id, note_type_jnt: 1, note_jnt: 'Seen' }
  await expect(change('insertComms', note)).rejects.toMatchObject({ status: 403 })

  // A colleague had said in which part of a venue that was.
  store.run("UPDATE incidents SET sent = json_set(sent, '$.swasSubAreaId', 2) WHERE id = ?", [inc_id])
  await signIn()
  await callFor({ ...form, form_sent: 2 }, 50.9, -1.4)
  await signIn('ravi.imlay@example.org')
  // The list must hold exactly one entry, equal to the first but for its times and description:
  // the move renews the alert and doesn't add a second.
  expect(await calls()).toEqual([
    {
      ...call,
      sent: expect.any(String),
      time: expect.any(String),
      description: expect.stringMatching(/Quayside/),
    },
  ])
  expect(await place()).toEqual(['0', 'Quayside Car Park', 'Not known yet', 0])
  // The right to its category still counts.
  const permit = (code: number) =>
    store.run('UPDATE users SET permissions = json_set(permissions, \'$."213.1"\', ?) WHERE id = 2', [code])
  // With this code the same request is refused, although the user was called.
  permit(6)
  await expect(place()).rejects.toMatchObject({ status: 403 })
  permit(2)
  // Lifts the limit from the start of the test, so that later tests meet this user without it.
  restrict(0)
})

test('something happens while somebody is there, and each thing is told once', async () => {
  const ask = (since?: string) =>
    webRequestObject.postRequest<{ data: { modid: string; message: string }[]; since: string }>(
      'GET',
      `${APP_CONFIG.apiURL}v1/pushMessages`,
      since ? { since } : null,
    )
  // The first request has no starting time. It brings no news, only the time from which to ask
  // next.
  const { data, since } = await ask()
  expect(data).toEqual([])
  // An hour goes by.
  service.store.run('UPDATE messages SET date = ? WHERE date > ?', [since, since])
  service.store.run('UPDATE tasks SET created = ? WHERE created > ?', [since, since])
  // A date without a time sorts before every time of that day, so this asks for everything since
  // midnight.
  const news = await ask(since.slice(0, 10))
  // Earlier hours of the day may have brought more.
  expect(news.data.map(({ modid }) => modid)).toEqual(
    expect.arrayContaining(['203', '35', '204', '36', '213']),
  )
  // The earlier calls for help are told with their place.
  expect(news.data.find(({ modid }) => modid === '213')!.message).toMatch(/^Lena Marsh needs help \d+ k?m ./)
  // Asking from the time that the last answer gave must not bring the same news again.
  expect((await ask(news.since)).data).toEqual([])
  // What comes in the second of an answer comes with a later one.
  const date = sentTime(new Date())
  sendMessage(
    service.store,
    { type: 'alert', org_id: 655, sender_id: 2, date, subject: 'Fire', content: '' },
    [1],
  )
  // Repeats the request from the same starting time until the message appears, since one dated in
  // the current second is held back at first.
  await expect.poll(async () => (await ask(news.since)).data).toHaveLength(1)
})

test('a device that slept tells nothing that was read or deleted elsewhere', () => {
  const { store } = service
  const user = sessionOf(store, keys.get('token'))!
  // A night far in the future keeps the messages of other tests out of the period that is asked
  // for.
  const night = {
    type: 'alert',
    org_id: 655,
    sender_id: 2,
    date: '2037-10-20 03:00:00',
    content: '',
  } as const
  // sendMessage() returns the id of the message, by which two of the three are then marked as read
  // and as deleted. The first needs no change and is skipped.
  const [, read, deleted] = ['New', 'Read', 'Deleted'].map((subject) =>
    sendMessage(store, { ...night, subject }, [1]),
  )
  store.run('UPDATE message_copies SET read = 1 WHERE message_id = ?', [read])
  store.run('UPDATE message_copies SET deleted = 1 WHERE message_id = ?', [deleted])
  // Called directly, because a request would use the real time as the end of the period.
  const { data } = arrived(store, user, '2037-10-20 00:00:00', '2037-10-20 07:00:00')
  expect(data.map(({ message }) => message)).toEqual(['New'])
})

// On 25 October 2037 clocks in Britain go back from 02:00 to 01:00, so a later moment can show an
// earlier time.
test('what came in the hour that a clock shows twice is told once', () => {
  const { store } = service
  const user = sessionOf(store, keys.get('token'))!
  const send = (time: string, subject: string) =>
    sendMessage(
      store,
      { type: 'alert', org_id: 655, sender_id: 2, date: `2037-10-25 ${time}`, subject, content: '' },
      [1],
    )
  send('01:30:00', 'Before')
  let since = '2037-10-25 01:00:00'
  // Hands the time of each answer to the next request, as a device does, so the order of the calls
  // matters.
  const told = (time: string) => {
    const answer = arrived(store, user, since, `2037-10-25 ${time}`)
    since = answer.since
    return answer.data.map(({ message }) => message)
  }
  // The second time is earlier than the first because the clock went back in between. "Before" was
  // told at 01:59:50 and must not come again in the repeated hour.
  expect([told('01:59:50'), told('01:00:05'), told('01:20:00')]).toEqual([['Before'], [], []])
  send('01:25:00', 'Again')
  // "Before" is dated 01:30, also ahead of 01:40, yet only "Again" may be told now. From here the
  // time to ask from follows the clock as usual.
  expect([told('01:40:00'), since]).toEqual([['Again'], '2037-10-25 01:40:00'])
})
