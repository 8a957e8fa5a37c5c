/*
 * Sends requests to the running service again, late or changed, and checks in the store and the
 * folder of uploads what they left behind. Nearly all go through send, which picks the kind of
 * request by address and fields. One table lists what creates something and drives the main test,
 * and a second test compares it with the addresses that the service really has. All tests share
 * one service and one store, so records stay for the tests that follow, and each test needs form
 * keys of its own.
 */
import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { modules } from '../src/core/modules'
import { addresses } from '../tests/support/addresses'
import { everybodySignedIn } from '../tests/support/everybody'
import { multipart } from '../tests/support/multipart'

const DANA = 'dana.whitlow@example.org'
/**
 * Receipts are looked up by user, so what this second user sends never meets a receipt of the
 * first.
 */
const RAVI = 'ravi.imlay@example.org'
const [DANAS_ID, MARA] = [1, 6]
const { app, store, tokens } = await everybodySignedIn()

type Fields = Record<string, unknown>

/**
 * Takes whatever may follow FROM, with its condition but without a LIMIT. If no row is found,
 * reading the id throws, and the whole file fails while it loads.
 */
const first = (from: string) => store.one<{ id: number }>(`SELECT id FROM ${from} LIMIT 1`)!.id
/**
 * Two different reports, as one is linked to the other below.
 */
const [incident, other] = store
  .all<{ id: number }>(
    'SELECT id FROM incidents WHERE org_id = 655 AND category_id = 1 AND status = 1 LIMIT 2',
  )
  .map(({ id }) => id)
const venue = first(`venues WHERE id IN (SELECT venue_id FROM staff_venues WHERE user_id = ${DANAS_ID})`)

/**
 * Sends as the given user and answers only status and body, so that two answers can be compared as
 * a whole. Addresses with generatePDF are read with GET and a query. All others are posted, as
 * multipart if a File stands directly among the fields, or else as JSON.
 */
async function send(url: string, fields: Fields, email = DANA) {
  const authorization = `Bearer ${tokens[email]}`
  if (url.includes('generatePDF')) {
    const query = fields as Record<string, string>
    const answer = await app.inject({ url, query, headers: { authorization } })
    return { status: answer.statusCode, body: answer.body }
  }
  const isForm = Object.values(fields).some((value) => value instanceof File)
  const { payload, headers } = isForm
    ? await multipart(fields as Record<string, string>)
    : { payload: fields, headers: {} }
  const answer = await app.inject({
    method: 'POST',
    url,
    payload,
    headers: { ...headers, authorization },
  })
  return { status: answer.statusCode, body: answer.body }
}

const picture = { file: new File([Buffer.from('GIF89a picture')], 'gate.gif', { type: 'image/gif' }) }
const file = { file: new File(['Keys'], 'keys.txt', { type: 'text/plain' }) }
const note = { module_id: modules.incidentReport, id_jno_jnt: incident, note_type_jnt: 1, note_jnt: 'Called' }
const shift = {
  shift_staff_id: MARA,
  shift_start_date_time_ssi: '04/03/2030 09:00:00',
  shift_end_date_time_ssi: '04/03/2030 17:00:00',
}
const weeks = { copy_from_week: 10, copy_from_year: 2030, copy_to_week: 11, copy_to_year: 2030 }
const conference = {
  title_task: 'Bomb threat',
  ...{ date_task: '2099-01-31 23:45:00', date_deadline: '2099-02-01 00:15:00' },
  ...{ priority_task: 3, tcl_task_type: 1, template_id: 1, conference_number: '020 7946 0999' },
  assiend_staff: [{ id_usr: 2 }],
}
const dayOff = { userid: MARA, duration: 1, sdate: '2030-05-06', adtional_details: '' }
const report = { categoryID: 1, outcomeID: 12, typeId: 101, insertType: 'submit', incidentId: -1 }
/**
 * The test is put into the SQL as it stands, and '1' lets every row of the organisation pass. The
 * tables below call this while the file loads, so they name records that were there before the
 * first test ran.
 */
const own = (table: string, test = '1') => first(`${table} WHERE org_id = 655 AND ${test}`)

/**
 * All that creates something: its address, what is sent, and what stands in the address. Reports, their files and links
 * are known by ids of their own, all others by the key that goes with them.
 */
const creates: [address: string, fields: Fields, ...named: (string | number)[]][] = [
  ['Add_Equipments', { title_vtk: own('equipment_categories'), type_vtk: 'Radio' }],
  ['insertoffender', { firstname_usr: 'Jon' }],
  ['insertvehicle', { make_vtk: 'Corvane' }],
  ['insertvictims', { firstname_usr: 'Ann' }],
  ['insertwitness', { firstname_usr: 'Ben' }],
  [
    'insertstaff',
    { firstname_usr: 'Iona', lastname_usr: 'Petrie', email_usr: 'iona@example.org', venues_usr: [venue] },
  ],
  ['insert-task-checklist', { title_task: 'Call', tcl_task_group: 1, assigned_to: MARA }],
  ['AddconferenceBridge', conference],
  ['insertComms', note],
  ['UploadCommsFiles/:id', file, own('comms_notes')],
  ['SendMail', { type: 'new', mail_to: [MARA], mail_subject: 'Gate', mail_message: 'Open' }],
  ['AttachMail/:id', file, own('messages', `type = 'inmail' AND sender_id = ${DANAS_ID}`)],
  ['UploadOffenderFiles/:id', picture, own('offenders')],
  ['UploadVehicleFiles/:id', picture, own('vehicles', 'kind = 1')],
  ['UploadVictimFiles/:id', picture, own('people', "kind = 'victim'")],
  ['UploadWitnessFiles/:id', picture, own('people', "kind = 'witness'")],
  ['UploadStaffFiles/:id', picture, DANAS_ID],
  ['UploadVenueFiles/:id', picture, venue],
  [
    'insertincident',
    { data: [{ ...report, incidentTempId: 7, timeOfIncidentCreatae: '2027-01-31 09:05:00' }] },
  ],
  ['UploadAllIncidentFiles/:id', { moduleId: '1', tempId: '7', ...picture }, incident],
  // Asked for as if it were there already.
  ['generatePDF/:module/:id', { doc_id: '1' }, modules.incidentReport, incident],
  ['LinkIncidents/:id', { link_inc_id: other }, incident],
  ['Link_the_events/:report/:event', {}, 7, own('events')],
  ['sosIncidentSubmit', { sos_inc_id: 1, latitude: 50.9, logitude: -1.4 }],
  ['addinjury', { offendar_id: 1, incdent_id: 8, option4: 1, body_arry: '3' }],
  [
    'createworkinghours/:staff/:venue/:start/:end/1',
    {},
    DANAS_ID,
    venue,
    '2030-03-04 09:00',
    '2030-03-04 17:00',
  ],
  ['createdefault', { userid: DANAS_ID, venue_id: venue, date: 'Mon', start: '09:00', end: '17:00' }],
  ['default_week', { userid: DANAS_ID, start: '2030-04-01', end: '2030-04-08' }],
  ['setShiftInfo', shift],
  ['insertDefaultShiftInfoStaff', { ...shift, shift_week_day: 'Monday' }],
  ['insertShiftInfoStaffFromDefault', { staff_id: [MARA], start_date: '01-04-2030', end_date: '07-04-2030' }],
  ['copyStaffWeek', { staff_id: [MARA], ...weeks }],
  ['create_holiday', { ...dayOff, absent_typ: 1, status: 1 }],
  ['create_absence', { ...dayOff, absent_typ: 11, status: 6 }],
  ['saveFilter', { type: modules.incidentReport, name: 'Thefts', query: {}, data: {} }],
  [
    'saveDashboardWidget',
    { widget_type: 1, widget_filter: -1, columns: ['static_incidentDate'], record_count: 10, order: 1 },
  ],
  ['BookmarkIncident', { id: incident }],
  ['BookmarkOffender', { id: own('offenders') }],
  ['BookmarkDocuments', { id: own('resources', "kind = 'document'") }],
  ['BookmarkFaqs', { id: own('resources', "kind = 'faq'") }],
  ['BookmarkNews', { id: own('resources', "kind = 'news'") }],
  ['BookmarkVideos', { id: own('resources', "kind = 'video'") }],
  ['BookmarkLinks', { id: own('resources', "kind = 'link'") }],
]

/**
 * SQLite counts here each row that was inserted, updated or deleted over this connection. The
 * number never falls, so even a row that is written and removed again shows.
 */
const changes = () => store.one<{ count: number }>('SELECT total_changes() AS count')!.count
/**
 * An upload is first written and then dropped if it is known already, so the count is right only
 * once the answer is there.
 */
const files = () => readdirSync(app.files).length

test.each(creates)(
  '%s, sent twice as its first answer got lost, makes one',
  async (address, fields, ...named) => {
    // Each placeholder takes the next of the row's values, so their order must be that of the
    // address: "Link_the_events/:report/:event" gets 7 first and then the event's id. The times
    // hold blanks and colons and have to be encoded.
    const url = `/api/v1/${address.replace(/:\w+/g, () => encodeURIComponent(named.shift()!))}`
    // The address serves as key, so no row meets the receipt of another.
    const sent = { form_key: address, form_sent: '1', ...fields }
    const before = changes()
    const answer = await send(url, sent)
    expect(answer).toMatchObject({ status: 200 })
    // Taken between the two sendings. The first must have changed something, or the comparison at
    // the end would prove nothing.
    const after = [changes(), files()]
    expect(after[0]).toBeGreaterThan(before)
    // The repeat is not quite the same: a position and "_" have come along. Both are among the
    // fields that a fingerprint passes over, so it still counts as the same form.
    expect(await send(url, { ...sent, current_latitude: '50.9', _: '2' })).toEqual(answer)
    expect([changes(), files()]).toEqual(after)
  },
)

/** What reads, or changes only what is there: sent twice, it leaves the same. */
const harmless =
  /^(get|List|search|elasticSearch|status_|Generate|del|clear|edit|remove|restore|update|publish|save\w+Question)/i
/**
 * These are compared whole, placeholders included, unlike the beginnings above. An address outside
 * /api/v1/ keeps its leading slash, so no beginning above fits it, and it has to be listed here.
 */
const others = [
  ...['Absence_type', 'holiday_type', 'default_view/:staff/:start/:end', 'IncidentSearchConfig'],
  ...['IncidentReportStatusUpdate/:id', 'unLink_the_events/:report/:event', 'custom_notification'],
  ...['linkUserToVenue/:id', 'unlinkUserFromVenue/:id', 'incident/web-wendle-tags', '/monitoring/update'],
  ...['setShiftInfo/:id', 'insertDefaultShiftInfoStaff/:id', 'BookmarkMessage', 'verifySecurityQuestion'],
  ...['login', 'logout', 'forgotPassword', 'forgotPasswordWithSecurity', 'reRegisterGCM'],
  ...['/identity/login', '/identity/oauth2/token', '/storage/V1/api/logon'],
  ...['/storage/V1/crossMatch/day', '/storage/V1/query'],
  ...['saveDashboardWidget/:id', 'dashboardWidgetsReOrder', 'dashboardWidgetSliceData'],
  // Its items have keys of their own.
  '/storage/V1/share',
  // Announces a file; see below.
  '/storage/V1/:kind/import/csv',
]

test('whatever else may create something is known', () => {
  const known = [...others, ...creates.map(([address]) => address)]
  // Starts from the addresses that the service has registered, so a new POST address fails here
  // until it is listed or begins with one of the harmless words.
  const unknown = addresses(app)
    .filter(([method]) => method === 'POST')
    .map(([, path]) => path.replace('/api/v1/', ''))
    .filter((path) => !harmless.test(path) && !known.includes(path))
  // New ones belong into the table above.
  expect(unknown).toEqual([])
})

test('a later version changes only what its writer changed, and nothing comes back late', async () => {
  // All versions share the key "Jon" and differ in form_sent, which tells older from newer. Last
  // name and address stay the same unless a caller says otherwise.
  const write = async (
    form_sent: number,
    firstname_usr: string,
    lastname_usr = 'Brook',
    address_usr = 'Quay',
  ) => {
    const fields = { form_key: 'Jon', form_sent, firstname_usr, lastname_usr, address_usr }
    return JSON.parse((await send('/api/v1/insertoffender', fields)).body).data.newOffenderId as number
  }
  // The address is read out of the JSON in the column "record", the names from columns of their
  // own.
  const shown = (id: number) =>
    store.one("SELECT first_name, last_name, record ->> 'address_usr' AS town FROM offenders WHERE id = ?", [
      id,
    ])
  const id = await write(1, 'Jon')
  const corrected = { lastname_usr: 'Brooke', address_usr: 'Mill' }
  // This correction comes from another user and without a form key, so the receipt still remembers
  // "Brook" as what the form last said.
  await send(`/api/v1/updateoffender/${id}`, corrected, RAVI)
  // The same form again has the fingerprint of its receipt, so it gets the old id and the
  // correction stays.
  expect([await write(1, 'Jon'), shown(id)]).toEqual([
    id,
    { first_name: 'Jon', last_name: 'Brooke', town: 'Mill' },
  ])
  const mended = { first_name: 'John', last_name: 'Brooke', town: 'Mill' }
  // Version 3 still says "Brook" and "Quay", as version 1 did. Only the first name differs from
  // what the receipt remembers, so only that is written and the other user's "Brooke" and "Mill"
  // stay.
  expect([await write(3, 'John'), shown(id)]).toEqual([id, mended])
  await write(5, 'John')
  for (const late of [2, 4]) expect([await write(late, 'Johann'), shown(id)]).toEqual([id, mended])

  // The number of a deleted record is given to the next.
  store.run('DELETE FROM offenders WHERE id = ?', [id])
  // Without a form_key no receipt is looked up or left, so this always makes a new record.
  const next = JSON.parse((await send('/api/v1/insertoffender', { firstname_usr: 'Cy' })).body).data
  expect([next.newOffenderId, await write(3, 'John')]).toEqual([id, id + 1])
  expect(shown(id)).toMatchObject({ first_name: 'Cy' })
})

test('what somebody wants anew is done anew, but not what comes late', async () => {
  const place = { user_id: DANAS_ID, venue_id: venue, start: '2031-03-03 09:00', end: '2031-03-03 17:00' }
  // Puts one row into the week, asks for the week to be cleared, and answers how many rows are
  // left: 0 if it was done, 1 if it was passed over.
  const clear = async (form_sent: number, form_opened: number) => {
    store.insert('working_hours', place)
    const week = { userid: DANAS_ID, start: '2031-03-03', end: '2031-03-10' }
    await send('/api/v1/clearworkinghours', { ...week, form_key: 'Clear', form_sent, form_opened })
    return store.count('working_hours WHERE start = ?', [place.start])
  }
  // The form sent at 3 was opened at 1, before the clearing of 2, so its row is expected to stay.
  // The one opened at 4 came after that and clears both rows. The last is the second once more,
  // now older than 5, and leaves its row.
  expect([await clear(2, 1), await clear(3, 1), await clear(5, 4), await clear(3, 1)]).toEqual([0, 1, 0, 1])
})

test('a victim who is sent again as a witness keeps number and picture', async () => {
  const write = (path: string, form_sent: number) =>
    send(`/api/v1/${path}`, { form_key: 'Ann', form_sent, firstname_usr: 'Ann' })
  const { body: id } = await write('insertvictims', 1)
  // The key of a file is joined with the id of its record, whatever the address. So the upload to
  // the witness finds the receipt of the upload to the victim, and the second copy is dropped.
  const pictured = { form_key: 'Ann 1', ...picture }
  await send(`/api/v1/UploadVictimFiles/${id}`, pictured)
  // The address is part of the fingerprint, so this is no mere repeat although the name is the
  // same. It is a later version under the same key, and changes the record instead of making
  // another.
  expect((await write('insertwitness', 2)).body).toBe(id)
  await send(`/api/v1/UploadWitnessFiles/${id}`, pictured)
  expect(store.one('SELECT kind FROM people WHERE id = ?', [id])).toEqual({ kind: 'witness' })
  // One row, and no longer one of a victim: the picture has followed its person without being
  // stored twice.
  expect(store.all('SELECT kind FROM record_pictures WHERE record_id = ?', [id])).toEqual([
    { kind: 'Witness' },
  ])
})

test('a photo whose answer got lost before an update is kept once', async () => {
  const id = own('vehicles', 'kind = 1')
  const front = { form_key: 'Front', ...picture }
  // Counts rows and files, as a second copy could stay in either place without the other.
  const kept = () => [store.count('record_pictures'), files()]
  await send(`/api/v1/UploadVehicleFiles/${id}`, front)
  // Empties every answer kept in this table, so the repeat can't be answered from there. What is
  // left to recognise it is the form's key.
  store.run('UPDATE receipts SET answer = NULL')
  const before = kept()
  expect((await send(`/api/v1/UploadVehicleFiles/${id}`, front)).status).toBe(200)
  expect(kept()).toEqual(before)
})

test('what was refused is heard when it comes again', async () => {
  // A map that can't draw one note would show no other.
  const pinned = { ...note, form_key: 'Place', overlayType: 'polygon' }
  expect((await send('/api/v1/insertComms', { ...pinned, polygonPaths: [null] })).status).toBe(422)
  expect((await send('/api/v1/insertComms', { ...pinned, polygonPaths: [{ lat: 51, lng: 1 }] })).status).toBe(
    200,
  )
  const mail = { form_key: 'Keys', form_sent: 1, type: 'new', mail_subject: 'Keys' }
  expect((await send('/api/v1/SendMail', mail)).status).toBe(422)
  // With the only receiver inactive the mail is refused. Afterwards the very same form passes,
  // with the same key and form_sent, because a refusal leaves receiveForm before the receipt is
  // written.
  store.run('UPDATE users SET active = 0 WHERE id = ?', [MARA])
  expect((await send('/api/v1/SendMail', { ...mail, mail_to: [MARA] })).status).toBe(422)
  // The store is shared, so later tests need this user active again too.
  store.run('UPDATE users SET active = 1 WHERE id = ?', [MARA])
  expect((await send('/api/v1/SendMail', { ...mail, mail_to: [MARA] })).status).toBe(200)
})

test('whoever calls for help again, because no answer came, says where they are now', async () => {
  // Lists the alerts about reports newer than "last". That is declared only below, which works
  // because nothing calls this before it is set.
  const alarms = () =>
    store.all<{ id: number; latitude: number; content: string }>(
      `SELECT incidents.id, latitude, content FROM messages JOIN incidents ON incidents.id = record_id
       WHERE type = 'alert' AND module = ? AND record_id > ?`,
      [modules.incidentReport, last],
    )
  const { last } = store.one<{ last: number }>('SELECT max(id) AS last FROM incidents')!
  const call = { form_key: 'Help', sos_inc_id: 1 }
  await send('/api/v1/sosIncidentSubmit', { ...call, form_sent: 1 })
  // The same key with a later form_sent is a new version of the first call, not a second one. The
  // field is spelt "logitude" in the requests to this address.
  await send('/api/v1/sosIncidentSubmit', { ...call, form_sent: 2, latitude: 50.9, logitude: -1.4 })
  // The lists must be equally long, so a second alert would fail here. The one that is there must
  // have taken on the position and the name of the place.
  expect(alarms()).toMatchObject([{ latitude: 50.9, content: expect.stringContaining('Quayside Car Park') }])
})

/**
 * Wraps the value from the inside outwards, 2,000 times.
 */
const deep = () => {
  let value: unknown = 'end'
  for (let level = 0; level < 2000; level++) value = [value]
  return value
}

// Each row says what is sent and which status must come back. "constructor" is found on every
// plain object, so a lookup by that name alone would seem to succeed. Numbers and empty choices
// are accepted, and so is the queued report with 600 characters in left_at, half of them "\0",
// although a name with that character is refused.
test.each<[what: string, address: string, fields: Fields, status: number]>([
  ['a record that is no text', 'insertvictims', { firstname_usr: { toString: 1 } }, 422],
  ['a list', 'insertvictims', { firstname_usr: ['Ann', 'Bea'] }, 422],
  ['a character that ends texts', 'insertvictims', { firstname_usr: 'Ann\0' }, 422],
  ['a name of 2 MB', 'insertvictims', { firstname_usr: 'A'.repeat(2_000_000) }, 422],
  ['2,000 lists within each other', 'insertvictims', { firstname_usr: 'Ann', other: deep() }, 422],
  ['what every object has', 'ListVehicles/constructor/1', {}, 422],
  ['no list of changes', `updateoffender/${own('offenders')}`, { list_changes: 'x' }, 422],
  ['a number', 'insertvictims', { firstname_usr: 7 }, 200],
  ['no choice', 'insertoffender', { sex_usr: [], ethnicity: {} }, 200],
  ['no choice', 'insertvehicle', { licence_plate_type: [], possible_false_plate: {} }, 200],
  [
    'a long title from a queue',
    'insertincident',
    {
      data: [
        {
          ...report,
          incidentTempId: 8,
          timeOfIncidentCreatae: '2027-01-31 09:05:00',
          left_at: 'A\0'.repeat(300),
        },
      ],
    },
    200,
  ],
])('%s where a text belongs is answered with what is wrong', async (_, address, fields, status) => {
  // A key drawn at random makes each row a form of its own, although several go to the same
  // address.
  const sent = { form_key: String(Math.random()), form_sent: '1', ...fields }
  expect(await send(`/api/v1/${address}`, sent)).toMatchObject({ status })
})
