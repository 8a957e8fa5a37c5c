/*
 * Sends incident reports and everything around them through injected HTTP requests to one app, and
 * checks the answers or the rows in its store. A request goes out as one of several people with
 * different rights, and a refusal comes back as a pair of status and text, so that both outcomes
 * can be compared as plain values. Reports start from a default theft, and a test adds what
 * matters to it. App and store are shared by all tests, so they look at differences or at their
 * own ids, and a venue or permission that a test changes for somebody is put back at its end.
 */
import { describe, expect, test } from 'vitest'
import type { AnswerRow } from '../../src/shared/registers/incidents/details'
import { answersOf } from '../../src/shared/registers/incidents/told/answers'
import { addressOf } from '../../src/shared/registers/incidents/told/place'
import { everybodySignedIn } from '../../tests/support/everybody'
import { multipart } from '../../tests/support/multipart'
import { assignedVenues } from '../rights'
import type { SignedIn } from '../sessions'
import { sentTime } from '../times'
import { ownAnswers } from './reports/ownAnswers'

/**
 * The accounts differ in rights, and the tests lean on that: Lena and Elin may not report a theft,
 * Mara may but not in category 3, Tom changes just his own reports, and Dana and Ravi also change
 * those of others.
 */
const DANA = 'dana.whitlow@example.org'
const RAVI = 'ravi.imlay@example.org'
const LENA = 'lena.marsh@example.org'
const TOM = 'tom.brandt@example.org'
const MARA = 'mara.osei@example.org'
const ELIN = 'elin.varga@example.org'

/**
 * Built once while the module loads, so rows that one test leaves are there for the next. Don't
 * expect a table to be as it was at the start.
 */
const { app, store, tokens } = await everybodySignedIn()

/** What somebody gets from an address under v1/: the answer, or the status and text of a refusal. */
async function ask(email: string, method: 'GET' | 'POST' | 'DELETE', path: string, payload?: object) {
  const headers = { authorization: `Bearer ${tokens[email]}` }
  const answer = await app.inject({ method, url: `/api/v1/${path}`, payload, headers })
  const { error, ...document } = answer.json()
  // Only 200 counts as success and gives the body without its error, from which callers take data.
  // Everything else becomes a pair such as [403, 'You are not assigned to this venue.'], which has
  // no data property.
  return answer.statusCode === 200 ? document : [answer.statusCode, error]
}

/** Reports are called by when they were begun: here after anybody was moved. */
let last = 4_000_000_000_000
/**
 * With incidentId -1 and a number not used before, a report makes a new incident. A test that
 * changes an existing one passes that incident's id instead.
 */
const theft = { categoryID: 1, outcomeID: 12, typeId: 101, insertType: 'submit', incidentId: -1 }
/** When the writing with this number was made. */
const at = (number: number) => ({ timeOfIncidentCreatae: `2027-01-31 09:05:0${number}` })
/**
 * Each call takes the next incidentTempId, so two plain calls make two incidents. The others are
 * spread last and win: passing the same incidentTempId again is how a test sends one report a
 * second time.
 */
const report = (email: string, others: object = {}) =>
  ask(email, 'POST', 'insertincident', { data: [{ ...theft, incidentTempId: ++last, ...others }] })
/**
 * For reports that must be accepted. A refusal is an array without data, so reading its first
 * entry throws here and the test stops at once.
 */
const reported = async (email: string, others: object = {}): Promise<number> =>
  (await report(email, others)).data[0].inc_id
const incident = (id: number) => store.one('SELECT * FROM incidents WHERE id = ?', [id])!
/**
 * Throws where no venue has this name, so a misspelt name can't slip into a report as undefined.
 */
const venue = (name: string) => store.one<{ id: number }>('SELECT id FROM venues WHERE name = ?', [name])!.id

describe('who may report what', () => {
  // The others are functions, so venues are looked up when a case runs and not while the table is
  // built. The text may be just the part of the message that matters.
  const refusals: [who: string, others: () => object, status: number, text: string][] = [
    [LENA, () => ({}), 403, 'You are not allowed to write reports of this category.'],
    [MARA, () => ({ categoryID: 3, outcomeID: 31, typeId: 301 }), 403, 'You are not allowed to write'],
    [ELIN, () => ({}), 403, 'You are not allowed to write reports of this category.'],
    [TOM, () => ({ venueID: venue('Harbour Gate Centre') }), 403, 'You are not assigned to this venue.'],
    [
      TOM,
      () => ({ locationType: '4', venues: ['Quayside Car Park', 'Northfield Park'].map(venue) }),
      403,
      'You are not assigned to this venue.',
    ],
    [DANA, () => ({ venueID: 999_999 }), 422, 'This venue no longer exists.'],
    [DANA, () => ({ outcomeID: 21 }), 422, 'The report needs a category with one of its outcomes'],
    [DANA, () => ({ incidentId: 999_999 }), 404, 'This incident no longer exists.'],
  ]
  // The index that %# adds tells the cases apart, since the same person heads several of them.
  test.each(refusals)('%s is refused %#', async (who, others, status, text) => {
    expect(await report(who, others())).toEqual([status, expect.stringContaining(text)])
  })

  test('whoever was moved may still send what they had begun before', async () => {
    // Moves today by whole days, 86,400,000 milliseconds each, and writes the result in the form
    // in which devices send times.
    const day = (days: number) => sentTime(new Date(Date.now() + days * 86_400_000))
    const before = (days: number) => ({
      venueID: venue('Harbour Gate Centre'),
      timeOfIncidentCreatae: day(days),
    })
    // Tom doesn't belong to Harbour Gate Centre, so the time of writing decides: tomorrow is
    // refused, yesterday is accepted.
    expect(await report(TOM, before(1))).toEqual([403, 'You are not assigned to this venue.'])
    expect(await report(TOM, before(-1))).toHaveProperty('data')
    // The incidentTempId is a moment in milliseconds too. One from yesterday lets the report
    // through although its time of creation still says tomorrow. The default numbers start at
    // 4,000,000,000,000, which is in the year 2096, and so don't help the refused report above.
    const begun = { incidentTempId: Date.now() - 86_400_000 }
    expect(await report(TOM, { ...before(1), ...begun })).toHaveProperty('data')
  })

  test('the report belongs to whoever sends it, whatever it says', async () => {
    // The userID of 1 has no effect: the row gets 4, the id of Tom, whose token came with the
    // request.
    const id = await reported(TOM, { userID: 1, venueID: venue('Quayside Car Park') })
    expect(incident(id)).toMatchObject({ reporter_id: 4, org_id: 655, status: 1 })
    // A change by the manager takes over the title but leaves the reporter as he was.
    expect(await report(RAVI, { incidentId: id, report_title: 'Read by the manager' })).toHaveProperty('data')
    expect(incident(id)).toMatchObject({ reporter_id: 4, title: 'Read by the manager' })
  })

  test('people who only add reports finish their own and change no others', async () => {
    // Both sendings below share this number, so the second one submits the draft instead of making
    // another report: the status goes from 4 to 1 and the id stays.
    const own = { insertType: 'save', incidentTempId: ++last }
    const draft = await reported(TOM, own)
    expect(incident(draft).status).toBe(4)
    expect(await reported(TOM, { ...own, insertType: 'submit' })).toBe(draft)
    expect(incident(draft).status).toBe(1)
    // He may not have heard yet that it arrived.
    const hurt = { offendar_id: -1, type_id: -1, incdent_id: own.incidentTempId }
    // Both addresses get the device's own number in place of the incident's id, and must find the
    // report by it.
    const injuries = ['addinjury', 'get_injury_details'] as const
    const tell = () => Promise.all(injuries.map((path) => ask(TOM, 'POST', path, hurt)))
    expect(await tell()).toEqual([{ data: true }, { data: [expect.any(Object)] }])
    // Once a colleague has changed the report, it is out of Tom's hands. The same two requests
    // that were answered a moment ago are now refused.
    await report(RAVI, { incidentId: draft, report_title: 'By a colleague' })
    expect((await tell()).map(([status]) => status)).toEqual([403, 403])
    // The first is his own report after Ravi's change, the second was never his. He may change
    // neither.
    for (const incidentId of [draft, await reported(DANA)]) {
      expect(await report(TOM, { incidentId })).toEqual([403, expect.any(String)])
    }
    expect(await ask(TOM, 'GET', `getIncidentDetails/${draft}`)).toEqual([403, expect.any(String)])
  })
})

test('a report that comes again, or late, gets its receipt and changes nothing', async () => {
  const own = { incidentTempId: ++last }
  // The number becomes the last digit of the time of writing, so 1 stands for 09:05:01 and a
  // higher number for a later version of the same report.
  const titled = (number: number, report_title: string, who = TOM) =>
    report(who, { ...own, ...at(number), report_title })
  const first = await titled(2, 'Second')
  const [{ inc_id: id, reference_no: reference }] = first.data
  // Version 1 arrives after version 2. The sender gets the very same receipt, id and reference
  // included, while the title stays "Second": an older version never overwrites a newer one.
  expect(await titled(1, 'First')).toEqual(first)
  expect(incident(id)).toMatchObject({ title: 'Second', reference })
  // Its writer never heard that it arrived, and wrote on.
  expect(await titled(3, 'Third')).toEqual(first)
  // Version 3 is newer than what is stored and from the same writer, so it replaces the text
  // without a second incident.
  expect(incident(id).title).toBe('Third')

  // Nor that somebody looked through it.
  await ask(RAVI, 'POST', `updateIncidentStatus/${id}`, { status: 2 })
  // The text is taken over, but the status of 2 that Ravi set survives, although the payload still
  // says "submit".
  expect(await titled(4, 'Fourth')).toEqual(first)
  expect(incident(id)).toMatchObject({ title: 'Fourth', status: 2 })

  // From here on a colleague's words are in the report. Version 4 is one that was received before,
  // so it still gets its receipt; version 5 would overwrite Ravi's title and is refused.
  await report(RAVI, { incidentId: id, report_title: 'By a colleague' })
  expect(await titled(4, 'Fourth')).toEqual(first)
  expect(await titled(5, 'Fifth')).toEqual([403, expect.any(String)])
  expect(incident(id).title).toBe('By a colleague')

  // A number belongs to its writer: Dana's report with Tom's incidentTempId becomes an incident of
  // its own.
  const other = await titled(1, 'Of somebody else', DANA)
  expect(other.data[0].inc_id).not.toBe(id)
  // A draft that its writer deleted and whose device sends it again is answered with the old id,
  // so the device can let go of it, but the row does not come back.
  const draft = await reported(MARA, { ...own, ...at(1), insertType: 'save' })
  await ask(MARA, 'DELETE', `DeleteIncident/${draft}`)
  expect(await reported(MARA, { ...own, ...at(1), insertType: 'save' })).toBe(draft)
  expect(store.one('SELECT id FROM incidents WHERE id = ?', [draft])).toBeUndefined()
})

test('reports that two devices of one account began in the same millisecond are two, with their people', async () => {
  const own = { incidentTempId: ++last, ...at(1) }
  // The two share writer, number and time, and differ in form_key alone, which has to be enough to
  // keep them apart.
  const devices = ['a', 'b'].map((form_key) => ({ ...own, form_key, report_title: form_key }))
  const ids: number[] = []
  // Sent one after the other as a, b, a, b. The second round must find the incidents of the first,
  // so the ids read like 7, 8, 7, 8.
  for (const device of [...devices, ...devices]) ids.push(await reported(DANA, device))
  expect(ids.slice(2)).toEqual(ids.slice(0, 2))
  expect(ids.slice(0, 2).map((id) => incident(id).title)).toEqual(['a', 'b'])
})

test('whoever is written down without a venue is found at that of the report, and else where their writer works', async () => {
  const venueID = venue('Quayside Car Park')
  const other = venue('Harbour Gate Centre')
  // Reports a vehicle whose list of venues holds just an empty text, and gives back the venue that
  // its new row got. The plate serves as the key for finding it, so each call needs another one.
  const plate = async (number: string, place: object) => {
    const vehicle = [{ id_vtk: 0, key: number, licence_plate_vtk: number, venues_usr2: [''] }]
    await reported(DANA, { ...place, vehicle })
    return store.one('SELECT venue_id FROM vehicles WHERE plate = ?', [number])
  }
  expect(await plate('AT ONE', { venueID: other })).toEqual({ venue_id: other })
  // With several venues the last one counts for the vehicle as it does for the report, here
  // Quayside Car Park.
  expect(await plate('AT TWO', { locationType: '4', venues: [other, venueID] })).toEqual({
    venue_id: venueID,
  })
  const added = { licence_plate_vtk: 'AT HOME', venues_usr2: [''] }
  const { data: id } = await ask(RAVI, 'POST', 'insertvehicle', added)
  // Ravi has the id 2, and the lookup is given no more of him than that. Outside a report the
  // vehicle goes to the first of his venues, or to none if he has none.
  const [first] = assignedVenues(store, { id: 2 } as SignedIn)
  expect(store.one('SELECT venue_id FROM vehicles WHERE id = ?', [id])).toEqual({ venue_id: first ?? null })
})

test('the form that changes an incident knows what was said of its people', async () => {
  // Takes whichever offender and person of organisation 655 the store finds first; the test needs
  // their ids and nothing else about them.
  const [offender, victim] = ['offenders', 'people'].map(
    (table) => store.one<{ id: number }>(`SELECT id FROM ${table} WHERE org_id = 655`)!.id,
  )
  const id = await reported(DANA, {
    offender: { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr: offender, offenderStatus: '1' }] },
    victim: { isvictimInvolved: 'yes', victimDetails: [{ id_usr: victim }] },
  })
  // Put in directly, without a form. The report said nothing of an injury, so it is this row that
  // makes the form show is_injury as 1 with a category.
  store.insert('incident_injuries', { incident_id: id, person_id: victim, answers: '{}' })
  const { data } = await ask(DANA, 'GET', `editIncidentDetails/${id}`)
  // The offenderStatus of "1" that was sent comes back to the form under another name,
  // civil_recovery_it, and as a number.
  expect([data.offender.offenderDetails, data.victim.victimDetails]).toMatchObject([
    [{ id_usr: offender, civil_recovery_it: 1 }],
    [{ id_usr: victim, is_injury: 1, categories: [{ id_uct: expect.any(Number) }] }],
  ])
})

test('the form that changes an incident shows people and vehicles as the register has them now', async () => {
  const { newOffenderId } = (await ask(DANA, 'POST', 'insertoffender', { sex_usr: 1 })).data
  const { data: vehicle } = await ask(DANA, 'POST', 'insertvehicle', { licence_plate_vtk: 'ZC12' })
  const id = await reported(DANA, {
    offender: { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr: newOffenderId, firstname_usr: '' }] },
    vehicle: [{ id_vtk: vehicle, licence_plate_vtk: 'ZC12' }],
  })
  // Keeps what the report said before the registers change, for the comparison at the end.
  const { offender, vehicle: vehicles } = JSON.parse(String(incident(id).sent))
  // The registers move on without the report: the offender gets a first name and a hair colour,
  // the vehicle a longer plate and a colour.
  store.update('offenders', newOffenderId, { first_name: 'Al', hair_colour: 2 })
  store.update('vehicles', vehicle, { plate: 'ZC12 XYZ', colour: 'Red' })
  const { data } = await ask(DANA, 'GET', `editIncidentDetails/${id}`)
  // The form gets the current values, "Al" where the report had an empty name, next to what was
  // known from the start, such as sex_usr.
  expect([data.offender.offenderDetails, data.vehicle.vehicleList]).toMatchObject([
    [{ firstname_usr: 'Al', sex_usr: 1, hair_color_usr: 2 }],
    [{ licence_plate_vtk: 'ZC12 XYZ', colour_vtk: 'Red' }],
  ])

  // Nobody has changed that in the report.
  const { offenderDetails } = data.offender
  // Sends back everything as the form got it, with one real change, the offenderStatus of 3.
  const back = {
    offender: { ...data.offender, offenderDetails: [{ ...offenderDetails[0], offenderStatus: 3 }] },
  }
  await report(DANA, { incidentId: id, ...back, vehicle: data.vehicle.vehicleList })
  // Only the status may differ from what was stored before. Were the filled-in values saved too,
  // the report would claim that its writer had said "Al" or "ZC12 XYZ".
  expect(JSON.parse(String(incident(id).sent))).toMatchObject({
    offender: { offenderDetails: [{ ...offender.offenderDetails[0], offenderStatus: 3 }] },
    vehicle: vehicles,
  })
})

test('a place of another kind leaves nothing of the first', async () => {
  const words = { locationType: '5', notes: 'Behind the mill' }
  const id = await reported(DANA, words)
  const venueID = venue('Harbour Gate Centre')
  // Five facts about the place: its words, its venue, whether there are coordinates, and whether
  // the mill is still mentioned in the details and in the stored report.
  const placeOf = () => {
    const { place, venue_id, latitude, details, sent } = incident(id)
    return [place, venue_id, !!latitude, /mill/.test(`${details}`), /mill/.test(`${sent}`)]
  }
  expect(placeOf()).toEqual(['Behind the mill', null, false, true, true])
  await report(DANA, { incidentId: id, locationType: '0', venueID })
  // The venue brings coordinates of its own, and the old notes must be gone from both columns, or
  // they would still be read for a place that no longer applies.
  expect(placeOf()).toEqual([null, venueID, true, false, false])
  await report(DANA, { incidentId: id, ...words })
  expect(placeOf()).toEqual(['Behind the mill', null, false, true, true])
})

test('whoever works elsewhere by now may still change what they reported', async () => {
  const draft = { insertType: 'save', incidentTempId: ++last, venueID: venue('Quayside Car Park') }
  const id = await reported(TOM, draft)
  // Moves Tom, whose id is 4, by changing his rows directly. It runs twice, the second time to
  // bring him back.
  const where = 'UPDATE staff_venues SET venue_id = ? WHERE user_id = 4'
  store.run(where, [venue('Northfield Park')])
  const { data } = await ask(TOM, 'GET', `editIncidentDetails/${id}`)
  // The form still gets the venue of the report, although Tom is no longer assigned to it. Without
  // it, his next sending would lose the place.
  expect(data.venue).toMatchObject({ id: draft.venueID, venue_name: 'Quayside Car Park' })
  expect(await reported(TOM, { ...draft, ...at(2), incidentId: id })).toBe(id)
  // Tom's venues decide what he may see and report in other tests, so they have to be as before.
  store.run(where, [draft.venueID])
})

test('a report joins the incident that it was started from', async () => {
  const first = await reported(RAVI)
  const second = await reported(RAVI, { linked_incident_id: first })
  // The incident to join doesn't exist. The report is accepted all the same, and no link is
  // written.
  await reported(RAVI, { linked_incident_id: 999_999 })
  const links = 'SELECT record_id, other_id FROM record_links WHERE module = 213 AND other_module = 213'
  // A link is stored from both sides, so one pair makes two rows. The query isn't narrowed to
  // these incidents: a link between incidents left by an earlier test would fail this one.
  expect(store.all(links)).toEqual([
    { record_id: first, other_id: second },
    { record_id: second, other_id: first },
  ])
  // Somebody found that they don't belong together after all.
  store.run('DELETE FROM record_links WHERE module = 213 AND other_module = 213')
  // A later change of the report must not bring back a link that somebody has removed.
  await reported(RAVI, { incidentId: second, report_title: 'Corrected' })
  expect(store.all(links)).toEqual([])
})

test('events that somebody links before their report arrives are joined to it then, and only theirs', async () => {
  // Two days without an event give an empty list, not a refusal.
  const { data: events } = await ask(TOM, 'POST', 'getevents/2000-01-01/2000-01-02')
  expect(events).toEqual([])
  // Dana may link the first of these and gets a 404 for the second, as if it didn't exist.
  const [{ id: own }, { id: foreign }] = ['Late opening', 'Guests arrive'].map((title) =>
    store.one<{ id: number }>('SELECT id FROM events WHERE title = ?', [title])!,
  )
  const incidentTempId = ++last
  // No incident has this number yet. The link has to wait under it until the report that carries
  // the same incidentTempId arrives.
  expect(await ask(DANA, 'POST', `Link_the_events/${incidentTempId}/${own}`)).toEqual({ data: true })
  expect(await ask(DANA, 'POST', `Link_the_events/${incidentTempId}/${foreign}`)).toEqual([
    404,
    expect.any(String),
  ])
  // Lena is refused for the very event that Dana could link, so this depends on the person and not
  // on the event.
  expect(await ask(LENA, 'POST', `Link_the_events/${incidentTempId}/${own}`)).toEqual([
    403,
    expect.any(String),
  ])
  // Reads the links as the form gets them, which also opens the incident for Dana.
  const linked = async (id: number) => (await ask(DANA, 'GET', `editIncidentDetails/${id}`)).data.linkedEvents
  const id = await reported(DANA, { incidentTempId })
  expect(await linked(id)).toEqual([own])
  expect(await ask(DANA, 'GET', `getIncidentDetails/${id}`)).toMatchObject({
    data: { linked_events: [{ title_cal: 'Late opening' }] },
  })
  // The link is removed under the device's number too, although the report has an id by now.
  // Sending the report again must not restore it.
  await ask(DANA, 'POST', `unLink_the_events/${incidentTempId}/${own}`)
  await reported(DANA, { incidentTempId, ...at(1), incidentId: id })
  expect(await linked(id)).toEqual([])
})

test('the record of an incident says who deals with it at the police, until nobody there does', async () => {
  const police = {
    police_log_number: '412',
    selectedRespondingOfficer: { id_pat: 1, name_pat: 'Capital Police' },
    selectedOfficerInCharge: { id_pat: 2, name_pat: 'Harbour Police' },
  }
  // The log number and both forces are nested in one part of the report, and come out as separate
  // fields of the incident's page.
  const id = await reported(DANA, { securityIncident: { respondingOfficer: police } })
  const details = async () => (await ask(DANA, 'GET', `getIncidentDetails/${id}`)).data.incident_details
  expect(await details()).toMatchObject({
    police_log_number: '412',
    responding_police_force: 'Capital Police',
    incharge_police_force: 'Harbour Police',
  })
  // An empty text in place of the officer clears the log number and the force in charge, rather
  // than leaving the last known ones.
  await report(DANA, { incidentId: id, securityIncident: { respondingOfficer: '' } })
  expect(await details()).toMatchObject({ police_log_number: '', incharge_police_force: '' })
})

test('a report says where exactly it happened', async () => {
  // Looked up within organisation 655, since areas are stored per organisation and a name alone
  // may not be enough.
  const areas = ['Shop floor', 'Tills'].map(
    (name) => store.one<{ id: number }>('SELECT id FROM areas WHERE name = ? AND org_id = 655', [name])!.id,
  )
  const place = { venueID: venue('Harbour Gate Centre'), swasAreaID: areas[0], swasSubAreaId: areas[1] }
  const id = await reported(DANA, place)
  const { data } = await ask(DANA, 'GET', `getIncidentDetails/${id}`)
  // The area and the area within it follow the venue's name, from the widest to the narrowest.
  expect(data.incident_details.name).toBe('Harbour Gate Centre, Shop floor, Tills')
})

test('a marked place is called by its name, or else by its address', async () => {
  const address_1 = '4 Mill Lane, Southampton'
  // With a name, "The mill" is the place and the address stands beside it. Without one, the
  // address becomes the name, and the separate address must be empty so that the page doesn't show
  // it twice.
  for (const [location_name, name, address] of [
    ['The mill', 'The mill', address_1],
    ['', address_1, ''],
  ]) {
    const addLocationFields = { lat: 50.9, lng: -1.4, location_name, address_1 }
    const id = await reported(DANA, { locationType: '3', addLocationFields })
    const { data } = await ask(DANA, 'GET', `getIncidentDetails/${id}`)
    // The stored place and the name on the page have to agree.
    expect([incident(id).place, data.incident_details.name]).toEqual([name, name])
    expect(addressOf(data.incident_details)[0]).toBe(address)
  }
})

test('of several venues the last one counts, when the report is changed too', async () => {
  const venues = ['Quayside Car Park', 'Northfield Park'].map(venue)
  const id = await reported(DANA, { locationType: '4', venues })
  const { data } = await ask(DANA, 'GET', `editIncidentDetails/${id}`)
  // Checked in the row as well as in the form: if the form offered the first venue, saving it
  // unchanged would move the incident.
  expect([incident(id).venue_id, data.locations.venueId]).toEqual([venues[1], venues[1]])
})

// An empty text, an empty list and an empty object all have to mean that there is no venue.
test.each([[''], [[]], [{}]])(
  'a report loses its venue, whatever its device says for none: %j',
  async (venueID) => {
    const own = { incidentTempId: ++last }
    const id = await reported(DANA, { ...own, ...at(1), venueID: venue('Northfield Park') })
    // The same number with a later time changes the first report. With an earlier time it would be
    // ignored and the venue would stay.
    await reported(DANA, { ...own, ...at(2), venueID, locationType: '0' })
    expect(incident(id).venue_id).toBeNull()
  },
)

test('answers read in the order and the words in which they were given', async () => {
  // Several answers to one question, told apart by their index alone. They must not replace each
  // other.
  const copy = (index: number, answer: string) => ({
    question_id: 5421,
    answer,
    is_array_question: true,
    index,
  })
  // The first question has the higher number, so sorting by question would put it last. Its answer
  // carries a time of day, which is dropped: "15-12-2026 14:07" becomes "15-12-2026".
  const answer = [{ question_id: 5603, answer: '15-12-2026 14:07' }, copy(1, 'First'), copy(2, 'Second')]
  const id = await reported(DANA, { dynamicQues: [{ parentQuestioId: 5603, answer }] })
  const { data } = await ask(DANA, 'GET', `getIncidentDetails/${id}`)
  const told = answersOf(data).groups[0].rows.map((row) => row.answer)
  expect(told).toEqual(['15-12-2026', 'First', 'Second'])
  // The stored answers are read in the order of their insertion and show that the time is already
  // gone there, not just on the page.
  const listed = store.all('SELECT answer FROM incident_answers WHERE incident_id = ? ORDER BY rowid', [id])
  expect(listed[0]).toEqual({ answer: '15-12-2026' })
})

test('a draft without a category waits for its writer, who alone may delete it', async () => {
  // With -1 for category, outcome and type a draft is accepted, while a submitted report needs a
  // category with one of its outcomes.
  const nothing = { insertType: 'save', categoryID: -1, outcomeID: -1, typeId: -1 }
  const id = await reported(MARA, nothing)
  expect(await ask(MARA, 'GET', `editIncidentDetails/${id}`)).toMatchObject({
    data: { incidentId: id, isDraft: 1, categoryID: -1, reported_by: 'Mara Osei' },
  })
  // Dana may change reports of others, but that right doesn't reach to deleting a colleague's
  // draft.
  expect(await ask(DANA, 'DELETE', `DeleteIncident/${id}`)).toEqual([403, expect.any(String)])
  expect(await ask(MARA, 'DELETE', `DeleteIncident/${id}`)).toEqual({ data: true })
  const next = await reported(DANA)
  // Whatever still names the draft must not lead to somebody else's report.
  expect(next).toBeGreaterThan(id)
  // Dana wrote this one herself, but it was submitted and is no draft any more.
  expect(await ask(DANA, 'DELETE', `DeleteIncident/${next}`)).toEqual([
    403,
    'Only your own drafts can be deleted.',
  ])
})

test('one person at a time changes an incident', async () => {
  const id = await reported(DANA, { comment: { additionalComment: 'Seen by two' } })
  // Asking for the form is what takes hold of the incident: from here on it is Ravi's, and Dana
  // gets a 409 although she wrote the report.
  expect(await ask(RAVI, 'GET', `editIncidentDetails/${id}`)).toMatchObject({
    data: { comment: { additionalComment: 'Seen by two' } },
  })
  expect(await ask(DANA, 'GET', `editIncidentDetails/${id}`)).toEqual([
    409,
    'Ravi Imlay is editing this report.',
  ])
  // The page for reading stays open to her and says who is busy with it. The is_editable of 1
  // speaks of her right, not of this moment.
  expect(await ask(DANA, 'GET', `getIncidentDetails/${id}`)).toMatchObject({
    data: { incident_details: { edit_mode: 1, currently_editing_user: 'Ravi Imlay', is_editable: 1 } },
  })
  // Sending the changed report lets go of it. Dana's next request succeeds and takes hold in turn,
  // so now Ravi is turned away.
  await reported(RAVI, { incidentId: id })
  expect(await ask(DANA, 'GET', `editIncidentDetails/${id}`)).toHaveProperty('data')
  expect(await ask(RAVI, 'GET', `editIncidentDetails/${id}`)).toEqual([409, expect.any(String)])
  // Makes Dana's hold ten minutes older, 600,000 milliseconds, which is long enough for it to
  // lapse and lets Ravi in below.
  store.run('UPDATE open_incidents SET last = last - 600000')
  const edited = `Incident_edit_in_progress/${id}`
  // A refusal is an array and a success an object, so this tells whether Dana would be let in.
  const isFree = async () => Array.isArray(await ask(DANA, 'GET', edited)) === false
  // A page that is left lets others in, but not while its user has another one open.
  for (const page of ['', '?page=a', '?page=b'])
    expect(await ask(RAVI, 'GET', edited + page)).toEqual({ data: true })
  expect(await isFree()).toBe(false)
  // Ravi has three pages open, one without a name. Leaving two of them isn't enough; the incident
  // is free once the last one, b, is left.
  await ask(RAVI, 'GET', `${edited}?page=a&left=1`)
  await ask(RAVI, 'GET', `${edited}?left=1`)
  expect(await isFree()).toBe(false)
  await ask(RAVI, 'GET', `${edited}?page=b&left=1`)
  expect(await isFree()).toBe(true)
  // The clock was an hour ahead when they opened it.
  store.run('UPDATE open_incidents SET last = last + 3600000')
  // A stored time that lies in the future must not lock people out until the clock has caught up
  // with it.
  expect(await ask(RAVI, 'GET', edited)).toEqual({ data: true })
  // Lena gets a 403 and not a 409: she may not change this incident, whoever has it open.
  expect(await ask(LENA, 'GET', `editIncidentDetails/${id}`)).toEqual([403, expect.any(String)])
})

test('a signature stands under the name of whoever drew it', async () => {
  const signed = (drawing: string) => ({
    signature: { image: `data:image/png;base64,${drawing}`, date: '05/07/2026 13:50' },
  })
  const id = await reported(DANA, signed('AAAA'))
  // Ravi sends the report twice. The first drawing is the one that is there already, so it remains
  // Dana's; the second differs and becomes his.
  for (const [drawing, name] of [
    ['AAAA', 'Dana Whitlow'],
    ['BBBB', 'Ravi Imlay'],
  ]) {
    await reported(RAVI, { incidentId: id, ...signed(drawing) })
    // The reporter stays Dana in both rounds: signing a report doesn't take it over.
    expect(await ask(RAVI, 'GET', `getIncidentDetails/${id}`)).toMatchObject({
      data: { incident_details: { reported_by: 'Dana Whitlow', signed_by: name } },
    })
    expect(await ask(RAVI, 'GET', `editIncidentDetails/${id}`)).toMatchObject({
      data: { signature: { name } },
    })
  }
})

test('a signature stands for what was signed, and names who has changed it since', async () => {
  // The date is what the device says of the signing. What comes as seen is the value that the form
  // had for the signature, and tells which changes the signer knew of.
  const drawn = (drawing: string, date: string, seen?: number) => ({
    signature: { image: `data:image/png;base64,${drawing}`, date, seen },
  })
  const said = (additionalComment: string) => ({ comment: { additionalComment } })
  const own = { incidentTempId: ++last, ...drawn('AAAA', '05/07/2026 12:01') }
  const id = await reported(TOM, { ...own, ...at(1), ...said('I did touch him') })
  // He hasn't heard yet that it arrived.
  await reported(TOM, { ...own, ...at(2), ...said('I did NOT touch him') })
  // Sums up an incident in three parts: who signed it and when, the names of those who changed it
  // since, and its trail with the newest entry first.
  const told = async (incident = id) => {
    const { data } = await ask(DANA, 'GET', `getIncidentDetails/${incident}`)
    const { signed_by, signature_time, changed_since } = data.incident_details
    const { trail } = (await ask(DANA, 'GET', `ListAduitTrail/${incident}`)).data
    return [
      `${signed_by}, ${signature_time}`,
      changed_since.map(({ name }: { name: string }) => name),
      trail.map(({ status, user }: Record<string, string>) => `${status}, ${user}`),
    ]
  }
  const signed = 'Tom Brandt, 05/07/2026 12:01'
  // Ravi changes Tom's incident under a number of his own, which stays the same for all his
  // versions below.
  const change = { incidentId: id, incidentTempId: ++last }
  // These are the words that stand there already, so nothing counts as a change: no name and no
  // entry in the trail. Tom's second version left no entry either.
  await reported(RAVI, { ...change, ...at(1), ...said('I did NOT touch him') })
  expect(await told()).toEqual([signed, [], []])
  const rewritten = { ...change, ...said('I pushed him first') }
  // Three sendings of one rewritten text: with the old drawing under a new date, without any
  // signature, and with an empty one. None of them is a new signature.
  for (const [time, signature] of [
    [2, drawn('AAAA', '06/07/2026 09:00')],
    [2, {}],
    [3, { signature: {} }],
  ] as const)
    await reported(RAVI, { ...rewritten, ...signature, ...at(time) })
  const first = ['Report changed, Ravi Imlay']
  // Ravi is named once and the trail has one entry for all three. Tom's signature keeps its own
  // time, 12:01, as the later date came with a drawing that was not new.
  expect(await told()).toEqual([signed, ['Ravi Imlay'], first])

  // Fetched after Ravi's change, so Dana signs in knowledge of it and his name goes from the list.
  const { seen } = (await ask(DANA, 'GET', `editIncidentDetails/${id}`)).data.signature
  const anew = drawn('BBBB', '07/07/2026 10:00', seen)
  await reported(DANA, { incidentId: id, ...said('He was pushed'), ...anew })
  const second = ['Report changed and signed, Dana Whitlow', ...first]
  expect(await told()).toEqual(['Dana Whitlow, 07/07/2026 10:00', [], second])
  // Somebody signed without a network, before there was any change.
  await reported(RAVI, { incidentId: id, ...drawn('CCCC', '05/07/2026 15:00', 0) })
  const third = ['Report changed and signed, Ravi Imlay', ...second]
  expect(await told()).toEqual(['Ravi Imlay, 05/07/2026 15:00', ['Dana Whitlow'], third])

  // Nor has she seen any who hasn't heard yet that her report arrived.
  const unheard = { incidentTempId: ++last, ...said('He fell') }
  const incidentId = await reported(MARA, { ...unheard, ...at(1) })
  await reported(RAVI, { incidentId, ...said('I pushed him') })
  await reported(MARA, { ...unheard, ...at(2), ...drawn('DDDD', '05/07/2026 16:00') })
  // Mara signed her second version without knowing of Ravi's change, so he is named. The trail is
  // left out, as this case is about the first two parts.
  expect((await told(incidentId)).slice(0, 2)).toEqual(['Mara Osei, 05/07/2026 16:00', ['Ravi Imlay']])

  // Nobody has endorsed what she writes after that, and no paper tells it.
  for (const [use, noted] of [
    [
      (id: number) => ask(RAVI, 'POST', `updateIncidentEndorseStatus/${id}`, { status: '1' }),
      ['Endorsed, Ravi Imlay'],
    ],
    [(id: number) => ask(RAVI, 'GET', `generatePDF/213/${id}?doc_id=2`), []],
  ] as const) {
    const begun = { incidentTempId: ++last, ...said('He fell') }
    const used = await reported(MARA, { ...begun, ...at(1) })
    await use(used)
    await reported(MARA, { ...begun, ...said('He was pushed'), ...at(2) })
    // Compare Tom at the start, whose second version went unrecorded. Once the report has been
    // used, the same kind of rewriting has to appear in the trail.
    expect((await told(used))[2]).toEqual(['Report changed, Mara Osei', ...noted])
  }
})

test('a signature among the answers names who has answered otherwise since in its part of the form', async () => {
  // The statement and the signature belong to one part of the form, the hidden thing to another. A
  // change there doesn't touch what was signed.
  const [STATEMENT, SIGNATURE, HIDDEN] = [5421, 5422, 5101]
  // Builds all three answers at once. Object keys come back as texts, hence the Number around the
  // question's id.
  const answers = (statement: string, drawing = 'AAAA', other = 'Hidden') => ({
    dynamicQues: Object.entries({
      [STATEMENT]: statement,
      [SIGNATURE]: `data:image/png;base64,${drawing}`,
      [HIDDEN]: other,
    }).map(([id, answer]) => ({ parentQuestioId: id, answer: [{ question_id: Number(id), answer }] })),
  })
  const id = await reported(MARA, answers('I did NOT touch him'))
  // Each case builds on the one before. Another part of the form names nobody; a new statement
  // names Ravi; a change of the title alone leaves him there; Mara joins the list although the
  // signature is hers; a new drawing empties it.
  const cases: [who: string, said: object, names: string[]][] = [
    [RAVI, answers('I did NOT touch him', 'AAAA', 'Grabbed'), []],
    [RAVI, answers('I pushed him first'), ['Ravi Imlay']],
    [RAVI, { report_title: 'Another title' }, ['Ravi Imlay']],
    [MARA, answers('I pushed him'), ['Ravi Imlay', 'Mara Osei']],
    [RAVI, answers('He fell', 'BBBB'), []],
  ]
  for (const [who, said, names] of cases) {
    await reported(who, { incidentId: id, ...said })
    const { data } = await ask(DANA, 'GET', `getIncidentDetails/${id}`)
    const rows = data.dyn_question_answer.flatMap((part: { answer: AnswerRow[] }) => part.answer)
    // The signature's row is found by its drawing. A row without changed_since counts as one with
    // no names, while a missing row would throw.
    const { changed_since = [] } = rows.find((row: AnswerRow) => /^data:/.test(String(row.answer)))
    expect(changed_since.map(({ name }: { name: string }) => name)).toEqual(names)
  }
})

test('status, priority and severity change where the category has them', async () => {
  const id = await reported(DANA)
  expect(await ask(DANA, 'POST', `updateIncidentStatus/${id}`, { status: 2 })).toHaveProperty('Success')
  // Another address for the same change, which takes the status as a text under id_it and stores
  // it as the number 3.
  expect(await ask(DANA, 'POST', `IncidentReportStatusUpdate/${id}`, { id_it: '3' })).toHaveProperty(
    'Success',
  )
  expect(await ask(DANA, 'POST', 'updatePriority', { inc_id: id, priority_id: 3 })).toHaveProperty('Success')
  expect(await ask(DANA, 'POST', 'updateSeverity', { inc_id: id, severity_id: 9 })).toEqual([
    422,
    "This severity can't be chosen here.",
  ])
  expect(await ask(LENA, 'POST', 'updatePriority', { inc_id: id, priority_id: 1 })).toEqual([
    403,
    expect.any(String),
  ])
  // The two refused requests have left nothing behind: the severity is still 1 and the priority
  // still the 3 that Dana chose.
  expect(incident(id)).toMatchObject({ status: 3, priority: 3, severity: 1 })
  const [checks, security] = [{ categoryID: 4, outcomeID: 41, typeId: 402 }, {}]
  // Staying in the category keeps the chosen priority of 3. The category of the checks has no
  // ratings and empties both columns. On the way back the 3 is gone for good and the incident gets
  // 2 and 1.
  for (const [change, rating] of [
    [security, { priority: 3, severity: 1 }],
    [checks, { priority: null, severity: null }],
    [security, { priority: 2, severity: 1 }],
  ]) {
    await report(DANA, { incidentId: id, ...change })
    expect(incident(id)).toMatchObject(rating)
  }
})

test('goods that a file brought into a reported incident stay when somebody changes it', async () => {
  const product = {
    allProduct: [{ id: 3, incident_name: 'Perfume', incident_unitValue: '10.00', incident_quantity: 1 }],
    totalProductValue: { stockLoad: 1 },
  }
  const id = await reported(DANA, { product })
  const edited = async () => (await ask(DANA, 'GET', `editIncidentDetails/${id}`)).data.product
  expect(await edited()).toMatchObject(product)
  // Stands in for goods that came from a file: a row of the table that the stored report knows
  // nothing of. Its value is in pence, so 500 is shown as "5.00".
  store.insert('incident_products', { incident_id: id, kind_id: 1, name: 'Razors', value: 500, quantity: 2 })
  const both = await edited()
  // The added row needs an id for the form and gets 4, next to the 3 that the report uses. The
  // totals cover both: 1 at 10.00 and 2 at 5.00 make 3 items worth 20.00, while stockLoad stays as
  // it was sent.
  expect(both).toMatchObject({
    allProduct: [{ id: 4, incident_name: 'Razors', incident_unitValue: '5.00' }, product.allProduct[0]],
    totalProductValue: { stockLoad: 1, totalItem: 3, totalItemVal: '20.00' },
  })
  await report(DANA, { incidentId: id, product: both })
  // The form sends back both goods. Still two rows means that the one from the file was recognised
  // and not added again.
  expect(store.count('incident_products WHERE incident_id = ?', [id])).toBe(2)
  expect((await edited()).allProduct).toEqual(both.allProduct)
})

test('a draft counts as soon as it is kept, also without a category', async () => {
  // Dana and Tom have different rights, and for both the count must go up by one. It is compared
  // with the count before, as other tests leave drafts too.
  for (const who of [DANA, TOM]) {
    const drafts = async () => (await ask(who, 'GET', 'MyDraftIncidentsCount')).count
    const before = await drafts()
    await report(who, { insertType: 'save', categoryID: -1, outcomeID: -1, typeId: -1 })
    expect(await drafts()).toBe(before + 1)
  }
})

test('files are kept once, and shown to whoever has their address or may see the incident', async () => {
  // The report lists the numbers of the files that belong to it; the files themselves follow one
  // by one under the same numbers.
  const id = await reported(DANA, { fileid: [77] })
  const upload = async (name: string, text: string, tempId = '77') => {
    const body = new FormData()
    body.append('tempId', tempId)
    body.append('moduleId', '1')
    body.append('file', new File([text], name))
    // Used just to encode the form: it yields the body and a content type with the matching
    // boundary. Nothing is sent to its address.
    const request = new Request('http://localhost', { method: 'POST', body })
    const headers = {
      authorization: `Bearer ${tokens[DANA]}`,
      'content-type': request.headers.get('content-type')!,
    }
    const payload = Buffer.from(await request.arrayBuffer())
    return app.inject({ method: 'POST', url: `/api/v1/UploadAllIncidentFiles/${id}`, payload, headers })
  }
  // The report doesn't name the number 76. The upload is accepted anyway, but the form below shows
  // no such file.
  expect((await upload('filmed.MOV', 'With a phone', '76')).statusCode).toBe(200)
  // The path before the name is dropped and the quotation marks are kept: the file is listed as
  // photo "2".JPG.
  expect((await upload('../photo "2".JPG', 'First')).statusCode).toBe(200)
  // The number 77 has a file already. The repetition gets a 200 so that the device stops sending,
  // but the first contents stay.
  expect((await upload('photo.jpg', 'Again')).statusCode).toBe(200)
  expect((await upload('tool.exe', 'No')).json().error).toBe(`Files of the type "exe" can't be added.`)
  expect((await upload('photo.jpg', '', '78')).json().error).toBe('The file is empty.')

  const { data } = await ask(DANA, 'GET', `editIncidentDetails/${id}`)
  expect(data.attachment).toEqual([expect.objectContaining({ tempId: 77, title: 'photo "2".JPG' })])
  const [{ id: file, dSrc }] = data.attachment
  // Leaves the path and what follows it. The request goes out without a token, so the address
  // alone has to open the file, as it must where a page shows a picture.
  const url = dSrc.replace(/^.*?\/api/, '/api')
  const shown = await app.inject({ url })
  expect([shown.body, shown.headers['content-type']]).toEqual(['First', 'image/jpeg'])
  // The file has five bytes, "First". From byte 2, counted from 0, there remain "rst", the bytes 2
  // to 4 of 5.
  const part = await app.inject({ url, headers: { range: 'bytes=2-' } })
  expect([part.statusCode, part.body, part.headers['content-range']]).toEqual([206, 'rst', 'bytes 2-4/5'])
  // The same picture by its bare path, without a token, is refused.
  const withoutKey = `/api/v1/getIncidentMedia/${id}/${file}`
  expect((await app.inject({ url: withoutKey })).statusCode).toBe(401)
  const get = (email: string) =>
    app.inject({
      url: `/api/v1/getFile?module=213&item=${file}`,
      headers: { authorization: `Bearer ${tokens[email]}` },
    })
  // Lena may see the incident though she may not change it. Elin may not, and gets a 404, which
  // doesn't tell her that the file exists.
  expect([(await get(LENA)).body, (await get(ELIN)).statusCode]).toEqual(['First', 404])

  const shownFiles = async () => (await ask(DANA, 'GET', `getIncidentDetails/${id}`)).data.incident_files
  expect(await shownFiles()).toMatchObject([{ incident_file_id: file, file_name: 'photo "2".JPG' }])
  await upload('chosen first.pdf', 'Arrived last', '9')
  // The order of the numbers in the report decides, not the order of arrival: 9 came last and is
  // shown first.
  await report(DANA, { incidentId: id, fileid: [9, 77] })
  expect(await shownFiles()).toMatchObject([{ file_name: 'chosen first.pdf' }, { incident_file_id: file }])
  await report(DANA, { incidentId: id, fileid: [] })
  expect(await shownFiles()).toEqual([])
  // Once the report no longer names the file, its address stops working too, also for those who
  // could open it before.
  expect([(await app.inject({ url })).statusCode, (await get(DANA)).statusCode]).toEqual([404, 404])
})

/**
 * The tests below look at the names and numbers of photos, not at what is in them.
 */
const photo = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk', 'base64')

/** Sends a photo that was taken for somebody or something that a report names. */
async function sendPhoto(incident: number, moduleId: string, tempId: number) {
  const file = new File([photo], 'photo.png', { type: 'image/png' })
  const { payload, headers } = await multipart({ moduleId, tempId: String(tempId), file })
  const answer = await app.inject({
    method: 'POST',
    url: `/api/v1/UploadAllIncidentFiles/${incident}`,
    payload,
    headers: { ...headers, authorization: `Bearer ${tokens[DANA]}` },
  })
  // Checked here, so that a refused upload fails at its own place and not later as a missing
  // photo.
  expect(answer.json()).toEqual({ data: true })
}

/**
 * Each case has the table of the register, the moduleId under which photos are sent, the address
 * that shows the record, the part of the report, and a function that gathers every id by which the
 * changed form refers to it. For the offender these are three: the 0 in the details, in the action
 * taken and in the civil recovery all have to become the same new id.
 */
const writtenDown: [
  what: string,
  table: string,
  module: string,
  pictures: string,
  part: () => object,
  ids: (report: Record<string, any>) => number[], // eslint-disable-line @typescript-eslint/no-explicit-any -- as devices read it
][] = [
  [
    'a vehicle',
    'vehicles',
    '6',
    'GetVehicleDetails',
    () => ({ vehicle: [{ id_vtk: 0, key: 'new-1', licence_plate_vtk: 'NEW 1', fileid: [71, 72] }] }),
    ({ vehicle }) => vehicle.vehicleList.map((one: { id_vtk: number }) => one.id_vtk),
  ],
  [
    'an offender',
    'offenders',
    '3',
    'GetOffenderDetails',
    () => ({
      offender: {
        isOffenderInvolved: 'yes',
        // Their venue has gone since they were written down.
        offenderDetails: [{ id_usr: 0, firstname_usr: 'Jon', venues_usr: ['999999'], fileid: [71, 72] }],
        actionTaken: { 0: 3 },
      },
      civilRecovery: { hasCivilRec: 'yes', civilRecOffender: [0] },
    }),
    ({ offender, civilRecovery }) => [
      offender.offenderDetails[0].id_usr,
      ...Object.keys(offender.actionTaken).map(Number),
      ...civilRecovery.civilRecOffender,
    ],
  ],
  [
    'a victim',
    'people',
    '4',
    'GetVictimsDetails',
    () => ({
      victim: {
        isvictimInvolved: 'yes',
        victimDetails: [{ id_usr: 0, firstname_usr: 'Una', fileid: [71, 72] }],
      },
    }),
    ({ victim }) => [victim.victimDetails[0].id_usr],
  ],
  [
    'a witness',
    'people',
    '5',
    'GetWitnessDetails',
    () => ({
      Witness: {
        isWitnessInvolves: 'yes',
        witnesses: [{ id_usr: 0, firstname_usr: 'Wes', fileid: [71, 72] }],
      },
    }),
    ({ witness }) => [witness.witnesses[0].id_usr],
  ],
]
test.each(writtenDown)(
  '%s that was written down without a network becomes one record, with its photos, once the report is submitted',
  async (_what, table, module, details, part, idsOf) => {
    const count = () => store.count(table)
    // Victims and witnesses share a table with earlier tests, so the difference is what counts.
    const before = count()
    const own = { incidentTempId: ++last, ...part() }
    const draft = await reported(DANA, { ...own, ...at(1), insertType: 'save' })
    // This photo arrives while its owner has no record yet. It has to be kept with the draft until
    // the report is submitted.
    await sendPhoto(draft, module, 71)
    // Of somebody who is no longer named when it is submitted.
    await sendPhoto(draft, module, 79)
    // A draft adds nobody to the registers, whatever it names.
    expect(count()).toBe(before)

    await reported(DANA, { ...own, ...at(2) })
    // Its device heard no answer, and its writer went on.
    await reported(DANA, { ...own, ...at(3), report_title: 'Written on' })
    // One photo comes after the record was made, and the one from before comes again. The first
    // must be added and the second must not.
    await sendPhoto(draft, module, 72)
    await sendPhoto(draft, module, 71)
    expect(count()).toBe(before + 1)

    const ids = idsOf((await ask(DANA, 'GET', `editIncidentDetails/${draft}`)).data)
    const [id] = ids
    // All places that refer to the person or vehicle give the same id, so none was left at its
    // placeholder or pointed at a second record.
    expect(new Set(ids).size).toBe(1)
    const { data } = await ask(DANA, 'GET', `${details}/${id}`)
    expect(data.incident).toMatchObject([{ id: draft }])
    // Two photos: the repeated 71 counts once and 79 has no owner. Both came as photo.png, so the
    // later one is numbered to tell them apart.
    expect(data.linked_images.map(({ imagename }: { imagename: string }) => imagename)).toEqual([
      'photo.png',
      'photo (2).png',
    ])
    // The photos belong to the record and must not be listed again among the files of the
    // incident.
    expect((await ask(DANA, 'GET', `getIncidentDetails/${draft}`)).data.incident_files).toEqual([])
  },
)

test('what somebody corrects about people and vehicles before they hear that these have arrived is corrected in the registers', async () => {
  // Nobody here has an id yet: the entries are known by 0, by -1 and by the vehicle's key, which
  // stay the same in both versions of the report.
  const parts = (name: string, venues_usr?: number[]) => ({
    offender: { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr: 0, firstname_usr: name }] },
    victim: { isvictimInvolved: 'yes', victimDetails: [{ id_usr: -1, firstname_usr: name, venues_usr }] },
    vehicle: [{ id_vtk: 0, key: 'new-1', licence_plate_vtk: name }],
  })
  const own = { incidentTempId: ++last }
  const id = await reported(DANA, { ...own, ...at(1), ...parts('WRONG') })
  // A venue that has gone since holds up no report.
  await reported(DANA, { ...own, ...at(2), ...parts('RIGHT', [999_999]) })
  const { data } = await ask(DANA, 'GET', `getIncidentDetails/${id}`)
  const { linked_offenders, linked_victim, linked_vehicles } = data
  // Each list has exactly one entry. A second record with the corrected name next to the wrong one
  // would fail here as well.
  expect([linked_offenders, linked_victim, linked_vehicles]).toMatchObject([
    [{ name: 'RIGHT' }],
    [{ Name: 'RIGHT' }],
    [expect.objectContaining({ licence_plate_vtk: 'RIGHT' })],
  ])
})

test('a photo that a record got at once does not come to it again with the report', async () => {
  const { id } = store.one<{ id: number }>('SELECT max(id) AS id FROM offenders')!
  const pictures = () => store.count("record_pictures WHERE kind = 'Offender' AND record_id = ?", [id])
  const before = pictures()
  const file = new File([photo], 'photo.png', { type: 'image/png' })
  // Goes straight to the offender's own address, before there is a report, under the number 91
  // that the report will use too.
  const { payload, headers } = await multipart({ id: '91', form_key: 'abc 91', file })
  const url = `/api/v1/UploadOffenderFiles/${id}`
  const authorization = `Bearer ${tokens[DANA]}`
  await app.inject({ method: 'POST', url, payload, headers: { ...headers, authorization } })
  expect(pictures()).toBe(before + 1)
  // The report names both photos, the one that is there already and one that follows.
  const offender = { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr: id, fileid: [91, 92] }] }
  const incident = await reported(DANA, { incidentTempId: ++last, ...at(1), offender })
  // Number 91 reached the offender before, so it is accepted but not stored twice. Number 92 is
  // new and adds one.
  await sendPhoto(incident, '3', 91)
  expect(pictures()).toBe(before + 1)
  await sendPhoto(incident, '3', 92)
  expect(pictures()).toBe(before + 2)
})

test('a photo that comes with a report takes the place of one that the report sent before it', async () => {
  const { id } = store.one<{ id: number }>('SELECT min(id) AS id FROM offenders')!
  // Uploads a profile picture whose file is named after its key, so that the names alone show
  // which photos are left.
  const upload = async (key: string, fields: object) => {
    const file = new File([photo], `${key}.png`, { type: 'image/png' })
    const { payload, headers } = await multipart({ form_key: key, isProfileImage: 'true', ...fields, file })
    const url = `/api/v1/UploadOffenderFiles/${id}`
    const authorization = `Bearer ${tokens[DANA]}`
    await app.inject({ method: 'POST', url, payload, headers: { ...headers, authorization } })
  }
  // The profile picture comes first and then the newest, and two are enough to see what was
  // replaced and what lies beneath it.
  const names = () =>
    store
      .all<{ name: string }>(
        "SELECT name FROM record_pictures WHERE kind = 'Offender' AND record_id = ? ORDER BY is_profile DESC, id DESC LIMIT 2",
        [id],
      )
      .map(({ name }) => name)
  await upload('known 1', {})
  await upload('abc 93', {})
  // The keys tell the history of one photo: "abc 93" was sent earlier, and "def 94" is the one
  // that comes with the report as number 94.
  const named = { id_usr: id, fileid: [94], photo_keys: ['abc 93', 'def 94'] }
  const offender = { isOffenderInvolved: 'yes', offenderDetails: [named] }
  const incident = await reported(DANA, { incidentTempId: ++last, ...at(1), offender })
  await sendPhoto(incident, '3', 94)
  // The new photo has taken the place of "abc 93", which is gone, while "known 1", which no key
  // mentions, stays.
  expect(names()).toEqual(['photo.png', 'known 1.png'])
  // This one replaces everything listed as taken out, also "def 96", which has not arrived yet.
  await upload('ghi 95', { taken_out: JSON.stringify(['abc 93', 'def 94', 'def 96']) })
  expect(names()).toEqual(['ghi 95.png', 'known 1.png'])
  // One that was still on its way comes too late.
  const offenderDetails = [{ ...named, fileid: [96], photo_keys: ['def 96'] }]
  const other = { incidentTempId: ++last, ...at(1), offender: { ...offender, offenderDetails } }
  await sendPhoto(await reported(DANA, other), '3', 96)
  // A photo that was replaced long ago is sent once more. It has to stay out like the late "def
  // 96", or an old picture would return.
  await upload('abc 93', {})
  expect(names()).toEqual(['ghi 95.png', 'known 1.png'])
})

test('an incident that no device reported names its people when it is changed, and lets go of them', async () => {
  // Finds an incident that is no draft and has no stored report, but is linked with an offender:
  // its people are known from the links alone.
  const { id, offender } = store.one<{ id: number; offender: number }>(
    `SELECT incidents.id, other_id AS offender FROM incidents JOIN record_links ON module = 213 AND record_id = incidents.id
     WHERE other_module = 258 AND sent IS NULL AND org_id = 655 AND status <> 4`,
  )!
  const named = async () => (await ask(DANA, 'GET', `editIncidentDetails/${id}`)).data.offender
  // The form is filled from the link, as if a report had named the offender.
  expect(await named()).toMatchObject({ isOffenderInvolved: 'yes', offenderDetails: [{ id_usr: offender }] })
  const nobody = { isOffenderInvolved: 'no', whyNot: 'A mistake', offenderDetails: '' }
  await reported(DANA, { incidentTempId: ++last, incidentId: id, ...at(1), offender: nobody })
  expect(await named()).toMatchObject(nobody)
  const { data } = await ask(DANA, 'GET', `GetOffenderDetails/${offender}`)
  // The answer no has to remove the link too, or the offender's page would go on listing the
  // incident.
  expect(data.incident.map((one: { id: number }) => one.id)).not.toContain(id)
})

test('the photo of a vehicle that only its incident describes comes back with it', async () => {
  // This vehicle is described in the incident only and gets no record in the register, so its
  // photo can't be kept there.
  const linked_vehicle_incident = [{ key: 'new-1', status: 'Clamped', img: 'car.png', fileid: [81] }]
  const incident = await reported(DANA, { incidentTempId: ++last, ...at(1), linked_vehicle_incident })
  await sendPhoto(incident, '6', 81)
  const { data } = await ask(DANA, 'GET', `editIncidentDetails/${incident}`)
  expect(data.linked_vehicle_incident).toMatchObject([{ status: 'Clamped', fileid: [81] }])
  // The device sent a mere file name; the form gets an address from which the photo can be shown.
  expect(data.linked_vehicle_incident[0].img).toContain('/getIncidentMedia/')
})

test.each([
  ['insertoffender', 'offenders', 'firstname_usr', 'first_name'],
  ['insertvehicle', 'vehicles', 'make_vtk', 'make'],
  ['insertvictims', 'people', 'firstname_usr', 'first_name'],
])(
  'a form that is sent again because no answer came makes one record: %s',
  async (insert, table, name, column) => {
    // The address is part of the key, so the three cases don't share one.
    const form_key = `${insert} 7`
    // The two newest rows are enough: the new record has to be followed by the one that was newest
    // before, which leaves no room for a second.
    const named = () => store.all(`SELECT ${column} AS name FROM ${table} ORDER BY id DESC LIMIT 2`)
    const [before] = named()
    await ask(DANA, 'POST', insert, { [name]: 'Jon', form_key })
    // The same key with another name: the record is corrected to "John", not made again.
    await ask(DANA, 'POST', insert, { [name]: 'John', form_key })
    expect(named()).toEqual([{ name: 'John' }, before])
    // Without a network it goes into the report in the end.
    const entry = { [name]: 'John', form_key }
    // The part for each register holds the same entry with the same key, and only the one that
    // fits the table is sent.
    const parts = {
      offender: { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr: 0, ...entry }] },
      vehicle: [{ id_vtk: 0, key: 'new-7', ...entry }],
      victim: { isvictimInvolved: 'yes', victimDetails: [{ id_usr: 0, ...entry }] },
    }
    const part = { offenders: 'offender', vehicles: 'vehicle', people: 'victim' }[table] as keyof typeof parts
    await reported(DANA, { incidentTempId: ++last, ...at(1), [part]: parts[part] })
    // The report recognised the key and used the record that was there, although its entry has the
    // id 0 like somebody new.
    expect(named()).toEqual([{ name: 'John' }, before])
  },
)

test('somebody who was written down has the same birthday wherever the service runs', async () => {
  const { TZ } = process.env
  // Midnight UTC on 1 May is still the evening of 30 April in New York, so a birthday read in
  // local time would be a day early.
  process.env.TZ = 'America/New_York'
  const person = { id_usr: 0, firstname_usr: 'Jon', dob_usr: '1990-05-01T00:00:00.000Z' }
  const offender = { isOffenderInvolved: 'yes', offenderDetails: [person] }
  await reported(DANA, { incidentTempId: ++last, ...at(1), offender }).finally(() => (process.env.TZ = TZ))
  const { born } = store.one<{ born: string }>(
    "SELECT record ->> 'dob_usr' AS born FROM offenders ORDER BY id DESC LIMIT 1",
  )!
  expect(born).toBe('1990-05-01')
})

test('how people were hurt belongs to the incident once its report is here, and goes with a no', async () => {
  const [one, other, neither] = store.all<{ id_usr: number }>('SELECT id AS id_usr FROM people LIMIT 3')
  const own = { incidentTempId: ++last }
  const hurt = (person: object, is_injury: number) => ({ ...person, is_injury })
  // Takes any number of people, so that a later version of the report can leave somebody out.
  const victim = (...victimDetails: object[]) => ({ victim: { isvictimInvolved: 'yes', victimDetails } })
  // Asks for one person's answers, either by the incident's id or by the number that the device
  // gave it.
  const answersOf = async ({ id_usr }: { id_usr: number }, incident: number) =>
    (await ask(DANA, 'POST', 'get_injury_details', { type_id: id_usr, incdent_id: incident })).data
  // All three are sent under the device's number before there is a report, so they can't belong to
  // an incident yet.
  for (const { id_usr } of [one, other, neither]) {
    const answers = { option4: 1, body_arry: '3,1', option_des4: 'Bruised' }
    await ask(DANA, 'POST', 'addinjury', { offendar_id: id_usr, incdent_id: own.incidentTempId, ...answers })
  }

  // Only two of the three are named as hurt. The answers about them move to the incident, with
  // "3,1" read as the list [3, 1].
  const incident = await reported(DANA, { ...own, ...at(1), ...victim(hurt(one, 1), hurt(other, 1)) })
  expect(await answersOf(one, incident)).toMatchObject([
    { option_4: 1, options_4: [3, 1], details_4: 'Bruised' },
  ])
  // Taken out again before the report went out.
  expect(await answersOf(neither, incident)).toEqual([])
  // Its device may not have heard yet that it arrived.
  expect(await answersOf(other, own.incidentTempId)).toHaveLength(1)
  // One is now said to be unhurt and the other is no longer named. Both ways the answers have to
  // go.
  await reported(DANA, { ...own, ...at(2), ...victim(hurt(one, 0)) })
  expect([await answersOf(one, incident), await answersOf(other, incident)]).toEqual([[], []])
})

test('all that a form was told stands on the page of its incident, for those who may know it', async () => {
  // Changes one module in Mara's stored permissions and leaves the rest. It takes effect with her
  // next request, without signing in again.
  const permit = (module: number, code: number) =>
    store.run(`UPDATE users SET permissions = json_set(permissions, '$.${module}', ?) WHERE email = ?`, [
      code,
      MARA,
    ])
  const [READ_ONLY, FULL, NONE] = [3, 2, 4]
  // Whoever may not add vehicles to the register has them in the report alone.
  permit(265, READ_ONLY)
  // Used as the number of a photo here; the counter just makes sure that no other upload has it.
  const photo = ++last
  const id = await reported(MARA, {
    venueID: venue('Harbour Gate Centre'),
    swasAreaID: store.one<{ id: number }>("SELECT id FROM areas WHERE name = 'Entrance' AND org_id = 655")!
      .id,
    dynamicQues: [{ parentQuestioId: 5101, answer: [{ question_id: 5101, answer: 'Hidden' }] }],
    offender: { isOffenderInvolved: 'no', whyNot: 'Found in the morning', offenderDetails: '' },
    securityIncident: { isPoliceInform: 'yes', police_attending: 'no' },
    linkedStaff: { isSet: true, linkedStaff: [{ caption: 'Tom Brandt', value: 4 }] },
    vehicle: [{ id_vtk: 0, key: 'new-1', licence_plate_vtk: 'AB12', licence_plate_type: 2, fileid: [photo] }],
    linked_vehicle_incident: [{ licence_plate_vtk: 'CD34 EFG', colour_vtk: 'Red', status: 'Clamped' }],
  })
  await sendPhoto(id, '6', photo)
  // Reduces the page to what is compared: the place, the questions with their answers in one list,
  // the vehicles and the number of files.
  const page = async () => {
    const { data } = await ask(MARA, 'GET', `getIncidentDetails/${id}`)
    const groups = data.dyn_question_answer as { group_title: string; answer: { answer: string }[] }[]
    return {
      place: data.incident_details.name,
      answers: groups.flatMap(({ group_title, answer }) => [group_title, ...answer.map((row) => row.answer)]),
      vehicles: data.linked_vehicles.map((one: object) => Object.values(one).slice(1, 3)),
      files: data.incident_files.length,
    }
  }
  // Headings and answers in the order of the page. The vehicle that is merely described stands
  // here as one line of text, not among the vehicles.
  const told = [
    ...['What was seen', 'Hidden', 'Offenders', 'No: Found in the morning'],
    ...['Police', 'Yes', 'No', 'Colleagues', 'Tom Brandt', 'Vehicle incident', 'CD34 EFG, Red, Clamped'],
  ]
  const known = { place: 'Harbour Gate Centre, Entrance', answers: told, vehicles: [], files: 0 }
  // With the right to look at vehicles, Mara also sees the one that her report alone holds, and
  // its photo among the files.
  expect(await page()).toEqual({
    ...known,
    vehicles: [['AB12', 'Partial plate']],
    files: 1,
  })
  permit(265, NONE)
  // Without that right the vehicle and its photo are both gone, while the answers stay the same.
  expect(await page()).toEqual(known)
  // Mara reports in other tests too, and the store is the same for all.
  permit(265, FULL)
})

// What was sent decides between a no and silence: an empty text for the people gives "No", an
// empty list gives nothing. For colleagues it takes isDenied, as isSet is false in both cases.
test.each([
  ['victim', { isvictimInvolved: 'no', victimDetails: '' }, 'No'],
  ['victim', { isvictimInvolved: 'no', victimDetails: '', whyNot: 'Nobody stayed' }, 'No: Nobody stayed'],
  // Somebody said yes, and could name nobody.
  ['victim', { isvictimInvolved: 'no', victimDetails: [] }, undefined],
  ['Witness', { isWitnessInvolves: 'no', witnesses: '' }, 'No'],
  ['civilRecovery', { hasCivilRec: 'no', civilRecOffender: '' }, 'No'],
  ['linkedStaff', { isSet: false, linkedStaff: {}, isDenied: true }, 'No'],
  // A call for help went on without an answer.
  ['linkedStaff', { isSet: false, linkedStaff: {} }, undefined],
  ['vehicle', [], undefined],
  ['areVehicleInvolved', 'no', 'No'],
])('a no is told where somebody said it: %s %j', (part, said, told) => {
  // Called directly, without a request. Where nobody said no there is no first answer, and the
  // comparison is with undefined.
  expect(ownAnswers({ [part]: said })[0]?.answer).toBe(told)
})

test('a report is linked only with what its writer may see', async () => {
  // An incident that is neither Tom's own nor at one of his venues, so he has no way to see it.
  const { id: unseen } = store.one<{ id: number }>(
    `SELECT id FROM incidents WHERE org_id = 655 AND status = 1 AND reporter_id <> 4
       AND venue_id NOT IN (SELECT venue_id FROM staff_venues WHERE user_id = 4)`,
  )!
  const { id: id_usr } = store.one<{ id: number }>('SELECT id FROM offenders WHERE org_id = 655')!
  const parts = {
    linked_incident_id: unseen,
    offender: { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr }] },
  }
  // Counts links of every kind from the report, to incidents as well as to offenders.
  const links = (id: number) => store.count('record_links WHERE module = 213 AND record_id = ?', [id])
  const linked = async (email: string) => links(await reported(email, parts))
  // The same report from both. Tom's is accepted but gets neither link, Dana's gets both, the
  // incident and the offender.
  expect([await linked(TOM), await linked(DANA)]).toEqual([0, 2])
})

test('whatever a device calls its questions, incidents are searched as ever', async () => {
  // The question's id is a text with brackets and a condition where a number would be expected. It
  // is stored with the report, and the search over all incidents afterwards still has to answer
  // with a total.
  await reported(DANA, { dynamicQues: [{ answer: [{ question_id: '1) OR (1', answer: 'Yes' }] }] })
  expect(await ask(DANA, 'POST', 'elasticSearch', { data: {} })).toHaveProperty('hits.total')
})
