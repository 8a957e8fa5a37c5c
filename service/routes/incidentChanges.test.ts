/*
 * Drives the service through its HTTP routes and checks the answers, the trail of incidents, the
 * messages sent and the documents listed. One service and one store are set up on loading and
 * shared by the tests, which run in order, so what one test writes is there for the next. Tests
 * therefore pick their incidents by condition, send requests as one user or another, and read the
 * outcome back through a route or straight from the store. Direct SQL sets up states such as old
 * dates, other reporters or narrower rights.
 */
import { expect, test } from 'vitest'
import { modules } from '../../src/core/modules'
import { everybodySignedIn } from '../../tests/support/everybody'
import { recoveryStatuses } from '../data/fixed/choices'
import { notesFor, type StoredNote } from './comms/handOut'
import { SignedIn } from '../sessions'
import { noteFact } from './documents/notes'
import { kinds } from './imports/kinds'

/**
 * These addresses are both the keys of the tokens and the values by which users are found in the
 * store.
 */
const DANA = 'dana.whitlow@example.org'
const LENA = 'lena.marsh@example.org'
const TOM = 'tom.brandt@example.org'
const MARA = 'mara.osei@example.org'
const ELIN = 'elin.varga@example.org'

const { app, store, tokens } = await everybodySignedIn()

/** The answer to somebody, or the status of a refusal. */
async function ask(
  email: string,
  method: 'GET' | 'POST' | 'DELETE' | 'PATCH',
  path: string,
  payload?: object,
) {
  // The token alone decides who is asking, so the same request can be repeated as somebody else.
  const headers = { authorization: `Bearer ${tokens[email]}` }
  const answer = await app.inject({ method, url: `/api/${path}`, payload, headers })
  // Anything but 200 comes back as a bare number, which is why tests compare refusals with 403 or
  // 422 and take an object as proof of success.
  return answer.statusCode === 200 ? answer.json() : answer.statusCode
}

/**
 * The condition is pasted into the SQL, so it has to be fixed text from a test. The newest match
 * is taken, with the id settling ties, and no match at all throws. The answer follows the current
 * state: once the first test has moved its incident to status 2, the same condition finds another
 * in the second.
 */
const some = (test: string) =>
  store.one<{ id: number }>(`SELECT id FROM incidents WHERE org_id = 655 AND ${test} ORDER BY date DESC, id`)!
    .id
/**
 * Reads the trail as DANA, newest entry first, in the form "Endorsed, Dana Whitlow".
 */
const changes = async (id: number) =>
  (await ask(DANA, 'GET', `v1/ListAduitTrail/${id}`)).data.trail.map(
    ({ status, user }: Record<string, string>) => `${status}, ${user}`,
  )

// Five requests should leave three entries: the repeated status finds the value already set, and
// the repeated endorsement falls within the minutes in which the same word from the same user is
// ignored.
test('every change says who made it, and none is written down twice', async () => {
  const id = some('status = 1 AND category_id = 1')
  await ask(DANA, 'POST', `v1/IncidentReportStatusUpdate/${id}`, { id_it: '2' })
  await ask(DANA, 'POST', `v1/IncidentReportStatusUpdate/${id}`, { id_it: '2' })
  await ask(MARA, 'POST', 'v1/updatePriority', { inc_id: id, priority_id: priorityBeside(id) })
  for (const _press of [1, 2]) {
    expect(await ask(DANA, 'POST', `v1/updateIncidentEndorseStatus/${id}`, { status: '1' })).toEqual({
      success: expect.stringMatching(/^Endorsed by Dana Whitlow, /),
    })
  }
  expect(await changes(id)).toEqual([
    'Endorsed, Dana Whitlow',
    expect.stringMatching(/^Priority: \w+, Mara Osei$/),
    'In review, Dana Whitlow',
  ])
  // On success ask would return an object, which fails this comparison too, so the check holds for
  // refusals alone.
  for (const person of [LENA, MARA, ELIN]) {
    expect(await ask(person, 'POST', `v1/updateIncidentEndorseStatus/${id}`, { status: 1 })).toBeGreaterThan(
      400,
    )
  }
})

test('whoever wrote a report that is sent back hears of it each time, in a way that is open to them', async () => {
  const id = some('category_id = 1 AND status = 1')
  // Lists who was told of a report sent back, as type and address, in the order of sending.
  const heard = () =>
    store
      .all<{ told: string }>(
        `SELECT concat_ws(' ', type, email) AS told FROM messages JOIN message_copies ON message_id = messages.id
         JOIN users ON users.id = user_id WHERE role = 'to' AND subject LIKE '% was sent back' ORDER BY messages.id`,
      )
      .map(({ told }) => told)
  // Makes the given user the reporter directly in the store, then sends the report back twice. The
  // second press must not produce a second message.
  const sendBack = async (reporter: string) => {
    store.run(`UPDATE incidents SET reporter_id = users.id FROM users WHERE incidents.id = ? AND email = ?`, [
      id,
      reporter,
    ])
    for (const _press of [1, 2])
      await ask(DANA, 'POST', `v1/updateIncidentEndorseStatus/${id}`, { status: 2 })
  }
  // Moves the whole trail of the incident into the past, so the next endorsement no longer counts
  // as a repeat of the last.
  const later = () =>
    store.run("UPDATE incident_trail SET added = '1999-01-01 09:00:00' WHERE incident_id = ?", [id])
  // The first round gives MARA one alert. The report entry inserted next ends the repeat period
  // early, so sending back again at once gives her a second.
  await sendBack(MARA)
  // Corrected at once, and still not right.
  store.insert('incident_trail', { incident_id: id, user_id: 6, kind: 'report', value: -1 })
  // TOM gets an in-mail. DANA gets nothing for her own report, because the sender is left out when
  // the reporter is looked up.
  for (const reporter of [MARA, TOM, DANA]) {
    await sendBack(reporter)
    later()
  }
  // An inactive reporter is told nothing, so this round adds no line to the list. The account is
  // switched on again because MARA reads her alerts below.
  store.run('UPDATE users SET active = 0 WHERE email = ?', [MARA])
  await sendBack(MARA)
  store.run('UPDATE users SET active = 1 WHERE email = ?', [MARA])
  // Tom may not look at alerts.
  expect(heard()).toEqual([`alert ${MARA}`, `alert ${MARA}`, `inmail ${TOM}`])
  const [alert] = (await ask(MARA, 'GET', 'v1/list-notification-alerts')).data
  expect(alert).toMatchObject({ alert_type: modules.incidentReport, row_id: id })
  const [message] = (await ask(MARA, 'GET', `v1/Readmessage/alert/${alert.unique_id}`)).data
  expect(message.linked_incident).toMatchObject([{ id }])
  // The alert is meant for the reporter, so it must not turn up on the panel that DANA opens.
  const onWall = (await ask(DANA, 'GET', 'v1/PriorityPanel?type=alert')).data as { inmail_id: number }[]
  expect(onWall.some(({ inmail_id }) => inmail_id === alert.unique_id)).toBe(false)
})

/**
 * Gives a priority that differs from the current one within 1 to 3: 1 becomes 2, 2 becomes 3 and 3
 * becomes 1. An equal one would leave no entry in the trail. It may stand below its first use,
 * since tests run after the whole module has loaded.
 */
const priorityBeside = (id: number) =>
  store.one<{ priority: number }>('SELECT priority % 3 + 1 AS priority FROM incidents WHERE id = ?', [id])!
    .priority

test('incidents are linked both ways by those who may change them, and seen by those who may see both', async () => {
  // Different categories guarantee two different incidents.
  const [id, other] = [some('category_id = 2 AND status = 1'), some('category_id = 3 AND status = 1')]
  const linked = async (email: string, one: number) =>
    (await ask(email, 'GET', `v1/getIncidentDetails/${one}`)).data.linked_incident.map(
      ({ linked_inc }: { linked_inc: number }) => linked_inc,
    )
  const link = (email: string, link_inc_id: number) =>
    ask(email, 'POST', `v1/LinkIncidents/${id}`, { link_inc_id })

  expect(await link(LENA, other)).toBe(403)
  expect(await link(DANA, id)).toBe(422)
  // The second press finds the link in place and writes nothing, yet gets the same answer. The
  // trail therefore grows by one entry, not two.
  for (const _press of [1, 2]) {
    expect(await link(DANA, other)).toMatchObject({ data: { linked_incident: [{ linked_inc: other }] } })
  }
  expect([await linked(DANA, id), await linked(DANA, other)]).toEqual([[other], [id]])
  expect(await changes(id)).toHaveLength(1)

  expect(await ask(DANA, 'DELETE', `v2/incidents/link/${id}/${other}`)).toEqual({
    data: { unlinked_inc: other },
  })
  expect([await linked(DANA, id), await linked(DANA, other)]).toEqual([[], []])
})

test('whoever only adds reports sees their own drafts, with all that was done about them', async () => {
  // TOM is refused while the report is somebody else's; the update then makes it his own draft,
  // and the same page opens to him.
  const id = some('status = 1 AND latitude IS NOT NULL')
  expect(await ask(TOM, 'GET', `v1/getIncidentDetails/${id}`)).toBe(403)
  store.run(
    'UPDATE incidents SET status = 4, reporter_id = (SELECT id FROM users WHERE email = ?) WHERE id = ?',
    [TOM, id],
  )
  for (const path of ['getIncidentDetails/', 'ListAduitTrail/', 'getAllPDFDocument/213/']) {
    expect(await ask(TOM, 'GET', `v1/${path}${id}`)).toBeTypeOf('object')
  }
})

test('a new status of a claim is a change of the incident, which no other writing of it undoes', async () => {
  const id = some("sent ->> '$.civilRecovery.hasCivilRec' = 'yes'")
  const record = () =>
    store.one<{ sent: string; updated: string }>('SELECT sent, updated FROM incidents WHERE id = ?', [id])!
  // The offender has to be one for whom this report already claims, so the id is taken from the
  // report itself.
  const [offenderId] = JSON.parse(record().sent).civilRecovery.civilRecOffender
  // A fixed earlier time, written in a form that sorts as text, so a later update can be told by
  // comparing strings.
  const before = '2026-01-31 10:00:00'
  store.run('UPDATE incidents SET updated = ? WHERE id = ?', [before, id])
  const choose = () => ask(DANA, 'PATCH', `v2/incident/${id}`, { offenderId, CRStatusId: 'null' })
  // A colleague would save the report without it.
  await ask(MARA, 'GET', `v1/editIncidentDetails/${id}`)
  // MARA has the report open, so the choice is refused until the rows of open reports are deleted.
  expect(await choose()).toBe(409)
  store.run('DELETE FROM open_incidents')
  expect(await choose()).toEqual({ data: true })
  expect(record().updated > before).toBe(true)

  // The form that changes the incident may say so too, or claim more.
  store.run('DELETE FROM incident_trail WHERE incident_id = ?', [id])
  // Sends the stored offenders back through the report form as MARA, each with the given change,
  // and returns the first claim as DANA then sees it.
  const claim = async (change: object) => {
    const { offender } = JSON.parse(record().sent)
    const offenderDetails = offender.offenderDetails.map((one: object) => ({ ...one, ...change }))
    const data = [{ incidentId: id, insertType: 'submit', incidentTempId: 7, offender: { offenderDetails } }]
    await ask(MARA, 'POST', 'v1/insertincident', { data })
    return (await ask(DANA, 'GET', `v1/getIncidentDetails/${id}`)).data.Civil_recovery_offenders[0]
  }
  const [status] = recoveryStatuses
  const { civil_recovery_status_updated: since } = await claim({ civilRecoveryStatusValue: status })
  expect(since > before).toBe(true)
  await claim({ civilRecoveryStatusValue: [status] })
  await claim({ recovery: '999.00' })
  const told = expect.stringMatching(`^Civil recovery from .*: ${status.name_it}, Mara Osei$`)
  // The newest entry is the plain one, after a claim that altered the amount and not the status.
  expect(await changes(id)).toEqual(['Report changed, Mara Osei', told, told])
})

test('what else changes what a report says is in its trail too, once', async () => {
  const { id, reference, hurt } = store.one<{ id: number; reference: string; hurt: number }>(
    `SELECT incidents.id, reference, person_id AS hurt FROM incidents JOIN incident_injuries ON incident_id = incidents.id
     WHERE org_id = 655 AND status = 1 ORDER BY incidents.id DESC`,
  )!
  const before = await changes(id)
  // The same injury sent twice must count as one change.
  for (const _press of [1, 2]) {
    await ask(MARA, 'POST', 'v1/addinjury', { offendar_id: hurt, incdent_id: id, option_des4: 'Bruised' })
  }
  // Stands in for an import under way. Both products share one set of changed incidents, so the
  // second row adds no entry of its own.
  const file = { store, user: userOf(DANA), isTaken: true, changed: new Set<number>() }
  for (const name of ['Razors', 'Perfume']) {
    kinds.stock!.save(file, { reference, name, kind_id: 1, value: 500, quantity: 2 })
  }
  expect(await changes(id)).toEqual(['Report changed, Dana Whitlow', 'Report changed, Mara Osei', ...before])
})

/**
 * Builds the user from the stored row without signing in. Permissions are read at the moment of
 * the call, so later changes to them need a new object.
 */
function userOf(email: string): SignedIn {
  const { id, access_level, permissions } = store.one<Record<string, string>>(
    'SELECT id, access_level, permissions FROM users WHERE email = ?',
    [email],
  )!
  return new SignedIn(Number(id), 655, email, Number(access_level), JSON.parse(permissions))
}

test('a document also tells notes that are nothing but a form', async () => {
  const answers = [
    ['Log number', '214'],
    // The note itself has fields of these names.
    ['Type', 'Robbery'],
    ['Duration', '2 weeks'],
  ]
  // The position in the list serves as field id, so the answers keep their order and have distinct
  // ids.
  const form_response = answers.map(([label, answer], field_id) => ({
    ...{ field_id, field_type: 'input' },
    ...{ label, answer },
  }))
  const note = { module_id: 213, id_jno_jnt: some('category_id = 1'), note_type_jnt: 5, form_response }
  const { note_id } = (await ask(DANA, 'POST', 'v1/insertComms', note)).data
  // The query from notesFor already has its conditions, so one more can be appended with AND.
  const kept = store.one<StoredNote>(`${notesFor(userOf(DANA))} AND comms_notes.id = ?`, [note_id])!
  expect(noteFact(store, kept, '')).toMatchObject({
    label: expect.stringMatching(/^Police contact · Dana Whitlow · /),
    value: 'Log number: 214\nType: Robbery\nDuration: 2 weeks',
  })
})

test('a document is for those alone who may see all that it tells of', async () => {
  // The incident must have a note, or closing the notes to LENA would make no difference to the
  // document.
  const id = some(`category_id = 1 AND id IN (SELECT record_id FROM comms_notes WHERE module = 213)`)
  const own = `213/${id}`
  const listed = async (email: string) => (await ask(email, 'GET', `v1/getAllPDFDocument/${own}`)).pdfFileList
  expect(await ask(DANA, 'GET', `v1/generatePDF/${own}?doc_id=9`)).toBe(422)
  await ask(DANA, 'GET', `v1/generatePDF/${own}?doc_id=1`)
  const [document] = await listed(DANA)
  expect(document).toMatchObject({ documentId: 1, generatedByFirstName: 'Dana' })

  // Goes around ask because the body is a PDF and not JSON.
  const file = (email: string) =>
    app.inject({
      url: `/api/v1/getFile?pdf_id=${document.generatedPdfId}&module=213&item=${id}&doc_id=1`,
      headers: { authorization: `Bearer ${tokens[email]}` },
    })
  expect((await file(DANA)).body).toMatch(/^%PDF/)
  // Overwrites LENA's code for one module. The module number is quoted in the JSON path because it
  // is a key of an object.
  const permit = (module: number, code: number) =>
    store.run(`UPDATE users SET permissions = json_set(permissions, ?, ?) WHERE email = ?`, [
      `$."${module}"`,
      code,
      LENA,
    ])
  expect(await listed(LENA)).toHaveLength(1)
  // It says how to reach who reported it, and what colleagues noted.
  for (const module of [modules.staff, modules.comms]) {
    permit(module, 4)
    expect(await listed(LENA)).toEqual([])
    // Staff is opened again so that the second round tests notes alone. Notes stay closed
    // afterwards, which is why the file itself answers 404 to LENA below.
    if (module === modules.staff) permit(module, 3)
  }
  expect((await file(LENA)).statusCode).toBe(404)
  expect((await file(ELIN)).statusCode).toBe(404)
})

test('nor does it tell people of one venue of incidents elsewhere', async () => {
  const [id, other] = [some('category_id = 3 AND status = 1'), some('category_id = 2 AND status = 1')]
  // Without a venue the other incident can't belong to the one LENA is about to be restricted to.
  store.run('UPDATE incidents SET venue_id = NULL WHERE id = ?', [other])
  store.run(`UPDATE users SET user_config = '{"restrict_accessto_venues":1}' WHERE email = ?`, [LENA])
  store.run(
    `INSERT OR IGNORE INTO staff_venues (user_id, venue_id)
     SELECT users.id, venue_id FROM users JOIN incidents ON incidents.id = ? WHERE email = ?`,
    [id, LENA],
  )
  // Called once before the link and once after it, so the second document also tells of the other
  // incident.
  const make = () => ask(DANA, 'GET', `v1/generatePDF/213/${id}?doc_id=2`)
  await make()
  await ask(DANA, 'POST', `v1/LinkIncidents/${id}`, { link_inc_id: other })
  await make()
  expect(await ask(LENA, 'GET', `v1/getIncidentDetails/${other}`)).toBe(403)
  // Two documents were made, but just one may be listed for LENA, who has no access to the linked
  // incident.
  expect((await ask(LENA, 'GET', `v1/getAllPDFDocument/213/${id}`)).pdfFileList).toHaveLength(1)
})
