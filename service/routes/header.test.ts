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

const get = async <Data>(path: string, parameters?: object) =>
  (await webRequestObject.postRequest<{ data: Data }>('GET', `${APP_CONFIG.apiURL}v1/${path}`, parameters))
    .data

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
  expect(found.find((one) => one.module === module)?.name).toEqual(
    expected && expect.stringMatching(expected),
  )
})

test('whoever searches from a list finds its records first', async () => {
  const found = await get<Found[]>('searchall', { search: { name: 'harbour' }, module: 'venuedirectory' })
  expect(found[0].module).toBe('venue')
})

test('nobody hears of modules that are closed to them', async () => {
  await signIn('tom.brandt@example.org')
  await expect(get('list-notification-alerts')).rejects.toMatchObject({ status: 403 })
  const counts = await get<{ unread_alert_count: number; module_count: object }>('get-notification-count')
  expect([counts.unread_alert_count, Object.keys(counts.module_count)]).toEqual([
    0,
    expect.not.arrayContaining(['258']),
  ])
  const found = await get<Found[]>('searchall', { search: { name: 'a' } })
  expect(new Set(found.map(({ module }) => module))).toEqual(new Set(['In-Mail', 'faq']))
})

test.each([
  [50.9, -1.4, ' near <b>Quayside Car Park</b>'],
  [50, -3, ' 113 km south-west of <b>Old Mill Outlet</b>, at 50.00000, -3.00000'],
])(
  'anybody may call for help from %d, %d, and colleagues hear where that is',
  async (latitude, logitude, near) => {
    await signIn('lena.marsh@example.org')
    const { data } = await webRequestObject.postRequest<{ data: { inc_id: number; inci_title: string } }>(
      'POST',
      constanObject.sosIncidentSubmit,
      { sos_inc_id: 1, latitude, logitude },
    )
    expect(data.inci_title).toBe('SOS: Lena Marsh')
    await signIn()
    expect(await get('list-notification-alerts')).toContainEqual(
      expect.objectContaining({
        name: data.inci_title,
        description: `<b>Lena Marsh</b> needs help${near}.`,
        alert_type: 213,
        row_id: data.inc_id,
      }),
    )
  },
)

test('something happens while somebody is there, and each thing is told once', async () => {
  const ask = (since?: string) =>
    webRequestObject.postRequest<{ data: { modid: string; message: string }[]; since: string }>(
      'GET',
      `${APP_CONFIG.apiURL}v1/pushMessages`,
      since ? { since } : null,
    )
  const { data, since } = await ask()
  expect(data).toEqual([])
  // An hour goes by.
  service.store.run('UPDATE messages SET date = ? WHERE date > ?', [since, since])
  service.store.run('UPDATE tasks SET created = ? WHERE created > ?', [since, since])
  const news = await ask(since.slice(0, 10))
  // Earlier hours of the day may have brought more.
  expect(news.data.map(({ modid }) => modid)).toEqual(
    expect.arrayContaining(['203', '35', '204', '36', '213']),
  )
  // The earlier calls for help are told with their place.
  expect(news.data.find(({ modid }) => modid === '213')!.message).toMatch(
    /^Lena Marsh needs help (near|\d+ km) ./,
  )
  expect((await ask(news.since)).data).toEqual([])
  // What comes in the second of an answer comes with a later one.
  const date = sentTime(new Date())
  sendMessage(
    service.store,
    { type: 'alert', org_id: 655, sender_id: 2, date, subject: 'Fire', content: '' },
    [1],
  )
  await expect.poll(async () => (await ask(news.since)).data).toHaveLength(1)
})

test('what came in the hour that a clock shows twice is told once', () => {
  const { store } = service
  const user = sessionOf(store, keys.get('token'))!
  const send = (time: string, subject: string) =>
    sendMessage(
      store,
      { type: 'alert', org_id: 655, sender_id: 2, date: `2027-10-31 ${time}`, subject, content: '' },
      [1],
    )
  send('01:30:00', 'Before')
  let since = '2027-10-31 01:00:00'
  const told = (time: string) => {
    const answer = arrived(store, user, since, `2027-10-31 ${time}`)
    since = answer.since
    return answer.data.map(({ message }) => message)
  }
  expect([told('01:59:50'), told('01:00:05'), told('01:20:00')]).toEqual([['Before'], [], []])
  send('01:25:00', 'Again')
  expect([told('01:40:00'), since]).toEqual([['Again'], '2027-10-31 01:40:00'])
})
