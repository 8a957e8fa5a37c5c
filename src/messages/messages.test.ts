/*
 * Checks the rules for messages in two ways. Plain functions for file names, alert areas, links
 * and folders are given values and compared with what they return. MessageList is run against the
 * test service, where each test sends its own mail to an emptied store and then reads, answers or
 * deletes. Work that the list starts without waiting for it is polled for, and the service can be
 * told to refuse or lose its next reply.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { sendMail } from '../../tests/support/mail'
import { service, signIn } from '../../tests/support/service'
import { branding } from '@/shared/application/branding/branding'
import { notices } from '@/ui/notices'
import { areasOf } from './alertArea'
import { ownScreen } from '@/shared/application/navigation/ownLinks'
import { fileName } from './files'
import { folderAt, openFolders } from './folders'
import type { MessageDetail } from './message'
import { MessageList } from './messageList'

// An ending is added only where the name has none, "Report.PDF" keeps its capitals, and of a path
// just the last part stays: "../../secret" as image/png becomes "secret.png".
test.each([
  ['report', 'application/pdf', 'report.pdf'],
  ['Report.PDF', 'application/pdf', 'Report.PDF'],
  ['notes', 'text/plain; charset=utf-8', 'notes.txt'],
  ['gate.jpeg', 'image/jpeg', 'gate.jpeg'],
  ['rota.xlsx', 'application/octet-stream', 'rota.xlsx'],
  ['../../secret', 'image/png', 'secret.png'],
])('an attachment "%s" of type %s is saved as "%s"', (attachment_name, fileType, name) => {
  expect(fileName({ attachment_name, fileType, attachment_url: '' })).toBe(name)
})

test('an alert shows its areas, whichever corners of them it names', () => {
  const data = [{ lat1: '51', lng1: '-1.2', lat2: '50.9', lng2: '-1.4' }]
  const circle = { objectType: 'circle', data: [{ center: { lat: '50.9', lng: '-1.4' }, radius: '800' }] }
  // Three shapes give two areas, as the polygon has no points. The rectangle names its north-east
  // corner first, yet its points come with the south-west one, 50.9 and -1.4, in front, and texts
  // become numbers.
  const shapes = [{ objectType: 'rectangle', data }, circle, { objectType: 'polygon', data: [] }]
  const areas = areasOf({ map: { polygon_value: [shapes] } } as unknown as MessageDetail)
  expect(areas).toMatchObject([
    {
      kind: 'rectangle',
      points: [
        { lat: 50.9, lng: -1.4 },
        { lat: 51, lng: -1.2 },
      ],
    },
    { kind: 'circle', center: { lat: 50.9, lng: -1.4 }, radius: 800 },
  ])
  expect(areasOf({ map: '' } as MessageDetail)).toEqual([])
})

// Both the address of the organisation and that of the page count as its own, whatever the path.
// An own address without "#" leads to the dashboard, while "//example.org" is another host
// although it names no scheme.
test.each([
  ['https://one.example.org/dashboard.html#/incident/7/detail', '/incident/7/detail'],
  ['dashboard.html#/incident/7/detail', '/incident/7/detail'],
  ['#/faqs', '/faqs'],
  ['https://one.example.org/', '/dashboard'],
  ['https://two.example.org/app/dashboard.html#/faqs', '/faqs'],
  ['https://example.org/#/faqs', undefined],
  ['//example.org/#/faqs', undefined],
  ['mailto:desk@example.org', undefined],
])('a link to %s leads to the screen %s', (link, screen) => {
  branding.appUrl = 'https://one.example.org/'
  vi.stubGlobal('document', { baseURI: 'https://two.example.org/app/dashboard.html' })
  expect(ownScreen(link)).toBe(screen)
  vi.unstubAllGlobals()
})

// A type in the query goes before the path, so "/comms" with "trash" opens the trash. "toString"
// exists on every object but is no folder, which is why folderAt asks for own keys.
test.each([
  ['/inboxView', {}, 'inbox'],
  ['/inboxView', { type: 'mandatory' }, 'mandatory'],
  ['/inboxView', { type: 'toString' }, 'inbox'],
  ['/alerts', {}, 'alert'],
  ['/comms', {}, 'comms'],
  ['/comms', { type: 'trash' }, 'trash'],
])('%s with %o opens the folder "%s"', (path, query, folder) => {
  expect(folderAt({ path, query })).toBe(folder)
})

// One right is enough for "unread" and "all", which list several modules, so they appear although
// alerts and comms don't. The order is that of the folders object.
test('people find the folders that they may look into', async () => {
  await signIn('tom.brandt@example.org')
  expect(openFolders()).toEqual(['inbox', 'unread', 'mandatory', 'all', 'sent', 'drafts', 'trash'])
})

describe('a list of messages', () => {
  let list: MessageList
  const subjects = () => list.pages.value!.map(({ message_subject }) => message_subject)
  // Answers the id of the new message. The newest is listed first, so the last one sent is row 0.
  const send = (subject: string, message: object = {}) =>
    sendMail(service.store, [1], { subject, ...message })

  beforeEach(async () => {
    await signIn()
    service.store.run('DELETE FROM messages')
  })

  test('looks for words everywhere, and shows the folder again without them', async () => {
    for (let number = 0; number < 25; number++)
      send(`Radio ${number}`, { type: number % 2 ? 'alert' : 'inmail' })
    send('Keys', { content: '<p>Lock&nbsp;&amp; key</p>' })
    list = new MessageList('inbox')
    await list.begin()
    // The even numbers from 0 to 24 make 13 in-mails, and "Keys" is the 14th. The search finds all
    // 25 "Radio" messages of both kinds, 20 on the first page and 5 on the second, where row 1 is
    // "Radio 3", an alert.
    expect(subjects()).toHaveLength(14)
    expect(list.pages.value![0].message_preview).toBe('Lock & key')
    await list.search('radio')
    await list.pages.next()
    expect(subjects()).toEqual(['Radio 4', 'Radio 3', 'Radio 2', 'Radio 1', 'Radio 0'])
    expect(list.placeOf(list.pages.value![1])).toBe('alert')
    await list.search('')
    expect(subjects()).toHaveLength(14)
  })

  test('shows each message once to somebody who reads on while others come', async () => {
    for (let number = 0; number < 25; number++) send(`Radio ${number}`)
    list = new MessageList('inbox')
    await list.begin()
    const first = subjects()
    // The first page ends with "Radio 5". Three new messages push the others down, so a second
    // page counted simply from the 21st would begin with "Radio 7" and repeat three.
    for (let number = 0; number < 3; number++) send(`Gate ${number}`)
    await list.pages.next()
    const seen = [...first, ...subjects()].filter((subject) => subject.startsWith('Radio'))
    expect([seen.length, new Set(seen).size]).toEqual([25, 25])
  })

  test('turns to the folder that the filter names', async () => {
    send('Fire', { type: 'alert' })
    list = new MessageList('inbox')
    await list.begin()
    const [{ fields }] = list.filters.sections
    list.filters.choose(fields![0], [{ id: 1, label: 'Alerts' }])
    list.filters.apply()
    // Applying the filter isn't awaited, hence the poll. Kind 1 stands for the folder "alert";
    // turning back to the inbox also drops the filter, and finds nothing there since the one
    // message is an alert.
    await expect.poll(() => list.pages.value?.length).toBe(1)
    expect([list.folder, subjects()]).toEqual(['alert', ['Fire']])
    await list.turnTo('inbox')
    expect([subjects(), list.filters.chips]).toEqual([[], []])
  })

  test('leaves messages unread that somebody only passed', async () => {
    const ids = ['Radio', 'Keys', 'Gate'].map((subject) => send(subject))
    list = new MessageList('inbox')
    await list.begin()
    // Nothing is awaited between these, so each read stops the one before it through close. Only
    // "Gate", the last, arrives and is marked as read.
    for (const id of ids) list.read('inbox', id)
    await expect.poll(() => list.open!.record.value?.message_subject).toBe('Gate')
    expect(list.pages.value!.map(({ message_read }) => message_read)).toEqual([1, 0, 0])
  })

  test('shows as read what came only at a second attempt', async () => {
    const id = send('Radio')
    list = new MessageList('inbox')
    await list.begin()
    // The row may change only once the message has really come, so it stays at 0 after the refusal
    // and turns to 1 with the refresh.
    service.refuseNext('Readmessage', 500)
    list.read('inbox', id)
    await expect.poll(() => list.open!.record.state).toBe('failed')
    expect(list.pages.value![0].message_read).toBe(0)
    await list.open!.record.refresh()
    expect(list.pages.value![0].message_read).toBe(1)
  })

  test.each(['unread', 'mandatory'] as const)(
    'leads through all that is in "%s", also while it empties',
    async (folder) => {
      const all = Array.from({ length: 45 }, (_, number) => `Radio ${number}`)
      for (const subject of all) send(subject, { is_confirm_mandatory: 1 })
      list = new MessageList(folder)
      await list.begin()
      const seen = new Set(subjects())
      // The five answered messages leave the folder and those behind move up by five. The list
      // therefore asks for the same place again instead of the next one, or five would never be
      // seen.
      for (const { message_id } of list.pages.value!.slice(0, 5)) {
        list.read('inbox', message_id)
        await expect.poll(() => list.open!.record.state).toBe('there')
        await list.open!.answer({ button_title: 'I have read this' })
      }
      // The limit of nine turns ends the loop should there always be a next page. The 40 messages
      // left fill two pages, hence page 2 at the end.
      for (let turns = 0; list.pages.shown.next && turns < 9; turns++) {
        await list.pages.next()
        subjects().forEach((subject) => seen.add(subject))
      }
      expect([seen.size, list.pages.shown.page]).toEqual([45, 2])
    },
  )

  test('keeps the message that is read in its place when new ones come', async () => {
    const [, id] = ['Radio', 'Keys', 'Gate'].map((subject) => send(subject))
    list = new MessageList('unread')
    await list.begin()
    list.read('inbox', id)
    await expect.poll(() => list.pages.value![1].message_read).toBe(1)
    send('Fire')
    await list.renew()
    // The service no longer lists "Keys" as unread, but keepOpen puts it back before "Radio", the
    // first row that followed it. Once closed, it goes with the next renewal.
    expect(subjects()).toEqual(['Fire', 'Gate', 'Keys', 'Radio'])
    list.close()
    await list.renew()
    expect(subjects()).toEqual(['Fire', 'Gate', 'Radio'])
  })

  test('holds an answer that was given, also when the message can not be read again', async () => {
    const id = send('Cameras', { is_confirm_mandatory: 1 })
    list = new MessageList('inbox')
    await list.begin()
    list.read('inbox', id)
    const open = list.open!
    await expect.poll(() => open.record.state).toBe('there')
    // The refusal is meant for the reading that follows the answer, so it is set only after the
    // message is there.
    service.refuseNext('Readmessage', 500)
    await open.answer({ button_title: 'I have read this' })
    await expect.poll(() => open.record.state).toBe('there')
    expect(open.record.value).toMatchObject({ is_confirm_mandatory: 0, custom_answer: 'I have read this' })
    expect([list.pages.value![0].is_confirm_mandatory, open.answering]).toEqual([0, undefined])
  })

  test('shows an answer that was given also where nobody heard of it', async () => {
    list = new MessageList('inbox')
    // The list was never begun and has no rows, so the answer has to show on the open message
    // itself.
    list.read('inbox', send('Cameras', { is_confirm_mandatory: 1 }))
    const open = list.open!
    await expect.poll(() => open.record.state).toBe('there')
    service.loseNextAnswer('custom_notification')
    await open.answer({ button_title: 'I have read this' })
    await expect.poll(() => open.record.value).toMatchObject({ custom_answer: 'I have read this' })
  })

  test('keeps what could not be deleted, and says why', async () => {
    const id = send('Cameras', { is_confirm_mandatory: 1 })
    list = new MessageList('inbox')
    await list.begin()
    // Remove doesn't ask mayChoose; the service refuses, and its reason follows the text of the
    // list in the notice.
    expect(await list.remove([id])).toBe(false)
    expect(notices.at(-1)!.text).toBe(
      'The conversation cannot be moved to the Trash. "Cameras" has to be confirmed before it can be deleted.',
    )
    expect(subjects()).toEqual(['Cameras'])
  })

  test('lists no message that was deleted, also where nobody heard of it', async () => {
    const id = send('Cameras')
    list = new MessageList('inbox')
    await list.begin()
    service.loseNextAnswer('deletemessages')
    expect(await list.remove([id])).toBe(false)
    expect(notices.at(-1)!.text).toContain('may have been deleted')
    // A lost reply counts as a failure, so the row isn't taken out directly. It goes when the
    // renewal, which remove doesn't wait for, brings the list without it.
    await expect.poll(subjects).toEqual([])
  })
})
