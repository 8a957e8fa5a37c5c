/*
 * Books conferences as several people, answers and corrects them, and checks what each person then
 * sees. The tests go through ask and read the store directly only to learn an id. They share one
 * store, so what one test books is still there for the next; later tests therefore take the newest
 * row by its highest id, or narrow a list with a search word.
 */
import { expect, test } from 'vitest'
import { everybodySignedIn } from '../../tests/support/everybody'

const DANA = 'dana.whitlow@example.org'
const RAVI = 'ravi.imlay@example.org'
const MARA = 'mara.osei@example.org'
const TOM = 'tom.brandt@example.org'
const ELIN = 'elin.varga@example.org'

const { store, ask } = await everybodySignedIn()

/**
 * The conference lasts half an hour across midnight and lies far enough ahead to count as
 * Scheduled. Staff id '2' comes as text and is still found, while 9 is dropped, so the detail
 * lists one person.
 */
const booking = {
  title_task: 'Bomb threat at Station Arcade',
  date_task: '2099-01-31 23:45:00',
  date_deadline: '2099-02-01 00:15:00',
  priority_task: 3,
  tcl_task_type: 1,
  template_id: 1,
  conference_number: '020 7946 0999',
  conference_access_code: '4711',
  record: 'true',
  assiend_staff: [{ id_usr: '2' }, { id_usr: 9 }],
}

test('each tab has its conferences, and a search looks through all of them', async () => {
  const { conference_bridge } = await ask(DANA, 'list_status_tcl')
  const types: Record<string, string[]> = {}
  for (const { id, status_name } of conference_bridge) {
    const { data } = await ask(DANA, `list-conferencebridge/${id}`)
    // A Set keeps the order of first appearance, so the All tab also checks in which order the
    // three types first turn up.
    types[status_name] = [...new Set<string>(data.map(({ type }: { type: string }) => type))]
  }
  expect(types).toEqual({
    Scheduled: ['Scheduled'],
    Overdue: ['Overdue'],
    Completed: ['Completed'],
    All: ['Scheduled', 'Overdue', 'Completed'],
  })
  expect(await ask(DANA, 'list-conferencebridge/completed?task_search=concert')).toMatchObject({ count: 1 })
  // Number 3 is the Scheduled tab, where no concert is found. An empty list is answered with 404
  // and a count of 0.
  expect(await ask(DANA, 'list-conferencebridge/?type=3&task_search=concert')).toMatchObject({
    refused: 404,
    error: 'No Results Found.',
    count: 0,
  })
  for (const person of [TOM, ELIN]) expect((await ask(person, 'list_status_tcl')).refused).toBe(403)
})

test('a conference is booked, its people hear of it, and they write down what came of it', async () => {
  expect((await ask(MARA, 'AddconferenceBridge', booking)).refused).toBe(403)
  // An end equal to the beginning is enough to be refused, since the end must be strictly later.
  const backwards = { ...booking, date_deadline: booking.date_task }
  expect((await ask(DANA, 'AddconferenceBridge', backwards)).error).toMatch(/must end after/)
  const { data: id } = await ask(DANA, 'AddconferenceBridge', booking)

  const { overview, online_form, ...shown } = (await ask(MARA, `conferencebridge-detail/${id}`)).data
  expect(overview).toMatchObject({
    task_id: id,
    type: 'Scheduled',
    date_end: '01-02-2099 00:15',
    staff: [{ id_usr: 2, name: 'Ravi Imlay' }],
  })
  expect(shown).toMatchObject({ display_form: 1, display_signature: 1, signature: '' })
  // Booking sends the invitation at once, so the newest message is that one. A request in between
  // that sends another message would break this lookup.
  const invitation = store.one<{ id: number }>('SELECT max(id) AS id FROM messages')!.id
  expect((await ask(RAVI, `Readmessage/comms/${invitation}`)).data).toMatchObject([
    { linked_conference: [{ task_id: id, title: booking.title_task }] },
  ])

  // Only the first of the four fields is answered. The signature goes along each time and still
  // comes back empty, because answerBridge leaves it out of the answers.
  const answer = (form_status: string, text: string) =>
    ask(MARA, `update-conferencebridge/${id}`, {
      form_status,
      form_response: [{ field_id: online_form.fields[0].field_id, answer: text }],
      signature: 'data:image/png;base64,AAAA',
    })
  await answer('in progress', 'Everybody')
  // This changes the answer and completes the conference in one request, which adds a single
  // Completed entry to the trail and no second 'Answers saved'.
  expect(await answer('completed', 'Nearly everybody')).toMatchObject({
    overview: { is_completed: 1 },
    signature: '',
    online_form: { fields: [{ answer: 'Nearly everybody' }, {}, {}, {}] },
  })
  expect((await answer('completed', 'Nobody')).refused).toBe(409)
  // The trail is asked for by the conference's own number, not by its task_id. It runs from newest
  // to oldest, and the refused answer above left no entry.
  const trail = await ask(DANA, `ListAduitTrail/${overview.conference_id}?module=287`)
  expect(trail.data.trail.map(({ status }: { status: string }) => status)).toEqual([
    'Completed',
    'Answers saved',
    'Added',
  ])
  expect(await ask(DANA, `GetCommsConfig/287/${overview.conference_id}`)).toMatchObject({
    data: { comm_row_title: 'Note about this conference' },
  })
})

test('contract guards get their invitation as in-mail, with the access code, and what corrects it', async () => {
  const [GUARD, OFFICER] = [4, 6]
  // The three bookings share this form_key, and with form_sent rising from 1 to 3 each one takes
  // the place of the one before. The signs in the number and the code must arrive unchanged in the
  // text.
  const form = {
    ...booking,
    form_key: 'guards',
    conference_access_code: '<7>&1',
    conference_number: '+44 20 1#',
  }
  const book = (form_sent: number, ...people: number[]) =>
    ask(DANA, 'AddconferenceBridge', {
      ...{ ...form, form_sent, title_task: `Briefing ${form_sent}` },
      assiend_staff: people.map((id_usr) => ({ id_usr })),
    })
  // A search that finds nothing may bring no data, hence the empty default. The preview is cut up
  // to ' dial ', which leaves the number and, for guards, the access code.
  const mails = async (person: string, folder: string) => {
    const { data = [] } = await ask(person, `${folder}?search=Briefing`)
    return data.map(
      ({ message_subject, message_preview }: Record<string, string>) =>
        `${message_subject}: ${message_preview.replace(/.* dial /, '')}`,
    )
  }
  const received = async () => [
    await mails(TOM, 'listInmail'),
    await mails(MARA, 'listInmail'),
    await mails(MARA, 'listcomms'),
  ]
  await book(1, GUARD, OFFICER)
  expect(await received()).toEqual([
    ['Conference: Briefing 1: +44 20 1#. The access code is <7>&1.'],
    [],
    ['Conference: Briefing 1: +44 20 1#.'],
  ])
  // The officer is no longer invited, so the message they got from the first booking has to
  // disappear.
  await book(2, GUARD)
  expect(await received()).toEqual([['Conference: Briefing 2: +44 20 1#. The access code is <7>&1.'], [], []])
  await book(3, OFFICER)
  expect(await received()).toEqual([[], [], ['Conference: Briefing 3: +44 20 1#.']])
})

test('whoever corrects an invitation keeps what they wanted to be reminded of', async () => {
  const [GUARD, OFFICER] = [4, 6]
  const book = (form_sent: number, id_usr: number) =>
    ask(DANA, 'AddconferenceBridge', {
      ...booking,
      ...{ form_key: 'reminded', form_sent, assiend_staff: [{ id_usr }] },
    })
  await book(1, GUARD)
  const { id } = store.one<{ id: number }>('SELECT max(id) AS id FROM bridges')!
  // The date is long past, so the reminder is due as soon as it is written and shows among the
  // alerts.
  const note = { note_type_jnt: 1, note_jnt: 'Ring the caterer', remind_me_date: '01-01-2020' }
  await ask(DANA, 'insertComms', { module_id: 287, id_jno_jnt: id, ...note })
  // The same form_key makes this a correction of the first booking, not a second conference. The
  // invited person changes, but the note must stay, and must be there once.
  await book(2, OFFICER)
  expect((await ask(DANA, 'listalerts?search=caterer')).data).toHaveLength(1)
})
