/*
 * Checks who may see and do what by sending requests straight into the service, without a network
 * port. One service and its in-memory database are made once and used by the tests in turn, so
 * whatever a test writes to the database is still there for the next. Tests often change a
 * person's rights or a record directly in the database, sign in as that person and compare status
 * codes. Those that read mails or need an empty database make a service of their own, and the
 * mailing ones share the database with the rest.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { modules } from '../src/core/modules'
import { addresses, type Method } from '../tests/support/addresses'
import { accounts } from './data/accounts'
import { NO_ACCESS } from './data/fixed/levels'
import { createServer, type Service } from './server'
import { openStore, type Store } from './store'

/**
 * These must be among the accounts of the test data, as their passwords are looked up there. The
 * tests rely on TOM belonging to one venue and on ELIN belonging to another organisation.
 */
const DANA = 'dana.whitlow@example.org'
const RAVI = 'ravi.imlay@example.org'
const LENA = 'lena.marsh@example.org'
const TOM = 'tom.brandt@example.org'
const ELIN = 'elin.varga@example.org'

let app: Service
/**
 * Kept beside the service so that tests can find fitting records and change rights behind its
 * back.
 */
let store: Store

beforeAll(async () => {
  store = await openStore(':memory:')
  app = await createServer(store, '')
})

/**
 * Gives the whole response rather than a token, so that refused attempts can be examined too.
 */
const signIn = (payload: object, service = app) =>
  service.inject({ method: 'POST', url: '/api/v1/login', payload })

/**
 * Signs in with the password from the test data and returns a function that sends requests with
 * the token it got. Each call opens a session of its own, so one person can have several side by
 * side.
 */
async function session(email: string, service = app) {
  const { password } = accounts.find((account) => account.email === email)!
  const { token } = (await signIn({ email, password, imei: 'web' }, service)).json()
  return (method: Method, url: string, payload?: object) =>
    service.inject({ method, url, payload, headers: { authorization: `Bearer ${token}` } })
}

test('whoever is not signed in is heard at these addresses only', async () => {
  const heard: string[] = []
  for (const [method, path] of addresses(app)) {
    // Fills each parameter with 0, so `/api/v1/getCommsFile/:id` is asked for as
    // `/api/v1/getCommsFile/0`. Whatever is not a 401 counts as heard, a 404 for a missing file
    // included. The list below is in the order of `sort()`, with capitals before small letters,
    // and a new open address has to go in at its place there.
    const { statusCode } = await app.inject({ method, url: path.replace(/:\w+/g, '0') })
    if (statusCode !== 401) heard.push(`${method} ${path}`)
  }
  // The files among them ask for a key that only their readers got.
  expect(heard.sort()).toEqual([
    'GET /api/status',
    'GET /api/v1/getAppIcons',
    'GET /api/v1/getCommsFile/:id',
    'GET /api/v1/getDynamicTheme',
    'GET /api/v1/getIncidentMedia/:incident/:id',
    'GET /api/v1/getMessageFile/:id',
    'GET /api/v1/getPrintCss',
    'GET /api/v1/getSupportedPlatform',
    'GET /api/v1/getsecretQuestions',
    'GET /api/v1/language_pack',
    'GET /api/v1/pictures/:name',
    'GET /flags',
    'GET /identity/login',
    'POST /api/v1/forgotPassword',
    'POST /api/v1/forgotPasswordWithSecurity',
    'POST /api/v1/updateLoginPageLabel',
    'POST /identity/login',
    'POST /identity/oauth2/token',
    'PUT /storage/V1/files/:word',
  ])
})

test('records of another organisation are not there', async () => {
  const ask = await session(ELIN)
  // Sections are the same everywhere, and hers have no pages.
  expect((await ask('GET', '/api/v1/listPages/41/page')).json()).toEqual([])
  // The `\b` keeps out parameters whose names merely begin with id or record. Pages are left out
  // because they answer with an empty list, as checked above, and not with an error.
  const ofRecords = addresses(app).filter(
    ([, path]) => /:(id|record)\b/.test(path) && !/listPages/.test(path),
  )
  for (const [method, path] of ofRecords) {
    // The module has to be filled in first, or the second replacement would make it 1 like the
    // other parameters.
    const url = path.replace(':module', String(modules.incidentReport)).replace(/:\w+/g, '1')
    // Her organisation has no patients at all.
    const status = path.includes('Patient') ? 403 : 404
    // The path is compared along with the status only so that a failure tells which address it
    // was.
    expect([path, (await ask(method, url)).statusCode]).toEqual([path, status])
  }
})

test('a service that knows no more than its accounts answers too', async () => {
  // Only accounts exist in this database, so signing in works while lookups find nothing. Refusals
  // such as 403 or 404 are fine here; a status of 500 or more is not.
  const ask = await session(DANA, await createServer(await openStore(':memory:', { empty: true }), ''))
  for (const [method, path] of addresses(app).filter(([method]) => method === 'GET')) {
    const { statusCode } = await ask(method, path.replace(/:\w+/g, '1'))
    expect([path, statusCode < 500]).toEqual([path, true])
  }
})

test('people of one venue find no other', async () => {
  const ask = await session(TOM)
  for (const path of [
    'v2/venue',
    'v2/incidents/venues',
    'v1/ListVenues/all',
    'v1/GenerateFilters',
    'v1/places/search?q=park',
  ]) {
    const { body } = await ask('GET', `/api/${path}`)
    // Looks through the raw text, wherever in the answer a name may stand. That the person's own
    // venue must be there keeps an empty answer or an error from passing, and the search for
    // "park" would fit both names.
    expect([path, /Quayside Car Park/.test(body), /Northfield Park/.test(body)]).toEqual([path, true, false])
  }
})

test('people of one venue see what happened there, also where it is one of several', async () => {
  // Takes the switch, 1 or 0, and then the address. The test turns the limit on for LENA and off
  // again at its end, because later tests use her as well.
  const limit =
    "UPDATE users SET user_config = json_set(user_config, '$.restrict_accessto_venues', ?) WHERE email = ?"
  store.run(limit, [1, LENA])
  // Finds an incident that she did not report, at a venue that is not hers, together with a venue
  // that is. Incidents without a venue drop out, since NULL NOT IN (…) is not true in SQL. So
  // nothing but the list of venues set below can open the incident to her.
  const { id, venue } = store.one<{ id: number; venue: number }>(
    `SELECT incidents.id, staff_venues.venue_id AS venue FROM incidents, staff_venues JOIN users ON users.id = user_id
     WHERE email = ? AND incidents.org_id = users.org_id AND status = 1 AND reporter_id <> users.id
       AND incidents.venue_id NOT IN (SELECT venue_id FROM staff_venues WHERE user_id = users.id)`,
    [LENA],
  )!
  const ask = await session(LENA)
  const seen = async () => (await ask('GET', `/api/v1/getIncidentDetails/${id}`)).statusCode
  const before = await seen()
  // `venue_id` stays as it was and her venue is added only to the list, so the step from 403 to
  // 200 comes from the list alone. The same session sees the change.
  store.run('UPDATE incidents SET venue_ids = json_array(venue_id, ?) WHERE id = ?', [venue, id])
  expect([before, await seen()]).toEqual([403, 200])
  store.run(limit, [0, LENA])
})

test('whoever may see no category of incidents still finds and counts everything else', async () => {
  const known = store.one<{ id: number; permissions: string }>(
    'SELECT id, permissions FROM users WHERE email = ?',
    [DANA],
  )!
  // Pairs of a key, made of the module and a category's id, and the level that shuts it. Spread
  // after her known permissions, they replace any entry for the same category and leave the other
  // modules alone.
  const closed = store
    .all<{ id: number }>('SELECT id FROM categories')
    .map(({ id }) => [`${modules.incidentReport}.${id}`, NO_ACCESS])
  const permissions = { ...JSON.parse(known.permissions), ...Object.fromEntries(closed) }
  store.update('users', known.id, { permissions })
  const ask = await session(DANA)
  // In seconds, whereas Date.now() counts milliseconds. It serves as both start and end of the
  // time asked for.
  const day = Date.now() / 1000
  const asked: [Method, string, object?][] = [
    ['POST', 'v1/searchall', { search: { name: 'park' } }],
    ['GET', 'v1/get-notification-count'],
    ['GET', 'v1/GetOffenderDetails/1'],
    ['GET', 'v1/GetVehicleDetails/1'],
    ['POST', 'v1/getallevents', { userid: known.id, starttime: day, endtime: day, incident_report: 1 }],
    ['GET', 'v2/incidents'],
  ]
  const answers: number[] = []
  for (const [method, path, input] of asked)
    answers.push((await ask(method, `/api/${path}`, input)).statusCode)
  // Put back before the comparison, so that a failure does not leave her without categories in
  // later tests. `permissions` was read as JSON text and goes back as that same text.
  store.update('users', known.id, { permissions: known.permissions })
  // Only the last request, for the list of incidents itself, is refused. The search, the counts,
  // the details and the calendar have to answer even though no category is left to look in.
  expect(answers).toEqual([200, 200, 200, 200, 200, 403])
})

test('notes about a message are for those who got it', async () => {
  // Finds a message of which RAVI has a copy and DANA has none, so that the two requests differ
  // only in who asks.
  const { id } = store.one<{ id: number }>(
    `SELECT message_id AS id FROM message_copies JOIN users ON users.id = user_id
     WHERE email = ? AND message_id NOT IN
       (SELECT message_id FROM message_copies JOIN users ON users.id = user_id WHERE email = ?)`,
    [RAVI, DANA],
  )!
  const notes = async (email: string) =>
    (await (await session(email))('GET', `/api/v1/GetCommsDetails/${modules.inMail}/${id}`)).statusCode
  // The answer is 404 rather than 403, just as for a message that does not exist.
  expect([await notes(RAVI), await notes(DANA)]).toEqual([200, 404])
})

test('what is known of victims is not for people who may only add them', async () => {
  const { id } = store.one<{ id: number }>("SELECT id FROM people WHERE kind = 'victim' AND org_id = 655")!
  const { id: incident } = store.one<{ id: number }>(
    'SELECT id FROM incidents WHERE org_id = 655 AND status = 1 AND category_id = 1',
  )!
  const hurt = { type_id: id, incdent_id: incident }
  // Sets the level for victims and witnesses, signs in anew and asks for the same victim in two
  // ways. The quotes in the JSON path make the module's number a key of the object.
  const learn = async (victims: number) => {
    store.run('UPDATE users SET permissions = json_set(permissions, ?, ?) WHERE email = ?', [
      `$."${modules.victimWitness}"`,
      victims,
      LENA,
    ])
    const ask = await session(LENA)
    const answers = [
      await ask('GET', `/api/v1/GetCommsDetails/${modules.victimWitness}/${id}`),
      await ask('POST', '/api/v1/get_injury_details', hurt),
    ]
    return answers.map(({ statusCode }) => statusCode)
  }
  // Level 6 lets somebody add and not read, level 3 lets them read. A higher number is thus not a
  // wider right.
  const [adds, reads] = [6, 3]
  expect(await learn(adds)).toEqual([403, 403])
  expect(await learn(reads)).toEqual([200, 200])
})

test('a ban holds where it was given', async () => {
  const ask = await session(RAVI)
  // Finds an offender linked to at least five incidents that are not in status 4, because the test
  // needs five with different parts to play. Their ids come as the text of a JSON array.
  const { offender, incidents } = store.one<{ offender: number; incidents: string }>(
    `SELECT other_id AS offender, json_group_array(record_id) AS incidents FROM record_links
     JOIN incidents ON id = record_id WHERE module = ? AND other_module = ? AND org_id = 655 AND status <> 4
     GROUP BY other_id HAVING count(*) >= 5`,
    [modules.incidentReport, modules.offender],
  )!
  const [given, same, among, other, nowhere, ...others] = JSON.parse(incidents) as number[]
  // Puts the five incidents at set venues, gives the ban in the first only, and returns for each
  // whether the offender counts as banned there. Any further incidents of the offender get no
  // venue and ban 0, so they cannot add a ban of their own.
  const bannedIn = async (venues: number[], ban: number, ban_from?: string) => {
    const places = { [same]: [1], [among]: [3, 1], [other]: [2], [nowhere]: [], [given]: venues }
    for (const id of [given, same, among, other, nowhere, ...others]) {
      const at = places[id] ?? []
      const offenderDetails = [{ id_usr: offender, ban_for: { id: id === given ? ban : 0 }, ban_from }]
      // `venue_id` gets the last venue and `venue_ids` is filled only if there are several. For
      // [3, 1] that means 1 and [3, 1], for [2] it means 2 and null, and for none both are null.
      store.update('incidents', id, {
        ...{ venue_id: at.at(-1) ?? null, venue_ids: at.length > 1 ? at : null },
        sent: { offender: { offenderDetails } },
      })
    }
    const told = [given, same, among, other, nowhere].map(async (id) => {
      const { data } = (await ask('GET', `/api/v1/getIncidentDetails/${id}`)).json()
      const people = data.linked_offenders as { ofndr_id: number; is_currently_banned: number }[]
      return people.find(({ ofndr_id }) => ofndr_id === offender)!.is_currently_banned
    })
    return Promise.all(told)
  }
  // The results stand in the order given, same, among, other, nowhere. A ban at venues 2 and 3
  // gives [1, 0, 1, 1, 0]: `same` is at 1 only, `among` shares 3, `other` shares 2. Without a
  // venue, a ban of kind 1 holds in its own incident alone, while kind 2 holds everywhere, even
  // where no venue is known. One that starts in 2999 does not hold yet.
  const [none, here, everywhere] = [0, 1, 2]
  expect(await bannedIn([1], none)).toEqual([0, 0, 0, 0, 0])
  expect(await bannedIn([1], here)).toEqual([1, 1, 1, 0, 0])
  expect(await bannedIn([2, 3], here)).toEqual([1, 0, 1, 1, 0])
  expect(await bannedIn([], here)).toEqual([1, 0, 0, 0, 0])
  expect(await bannedIn([], everywhere)).toEqual([1, 1, 1, 1, 1])
  expect(await bannedIn([], everywhere, '31-12-2999')).toEqual([0, 0, 0, 0, 0])

  // Whoever may see the offender hears of it there, but of no venue that they may not see.
  const told = async () => (await ask('GET', `/api/v1/GetOffenderDetails/${offender}`)).json().data.bans
  expect(await told()).toEqual([])
  await bannedIn([], everywhere, '01-02-2026')
  // The day comes first in `ban_from`: 01-02-2026 is read as 1 February.
  expect(await told()).toEqual(['Banned since 1 Feb 2026 at all our venues'])
  await bannedIn([], here)
  expect(await told()).toEqual(['Banned at a place outside our venues'])
  const { venue_id, name, user_id } = store.one<{ venue_id: number; name: string; user_id: number }>(
    `SELECT venue_id, venues.name, user_id FROM staff_venues JOIN venues ON venues.id = venue_id
     JOIN users ON users.id = user_id WHERE users.email = ?`,
    [RAVI],
  )!
  // A venue of the organisation to which this person is not assigned; its name must not appear in
  // what they are told.
  const { id: unseen } = store.one<{ id: number }>(
    'SELECT id FROM venues WHERE org_id = 655 AND id NOT IN (SELECT venue_id FROM staff_venues WHERE user_id = ?)',
    [user_id],
  )!
  const restrict = `UPDATE users SET user_config = json_set(user_config, '$.restrict_accessto_venues', ?) WHERE id = ?`
  // Has to come before the limit is set, because it reads all five incidents as the same person,
  // who could then be refused those at other venues.
  await bannedIn([venue_id, unseen], here)
  store.run(restrict, [1, user_id])
  expect(await told()).toEqual([`Banned at ${name}, another venue`])
  store.run(restrict, [0, user_id])
})

test('titles that the web is searched for follow the right to incidents', async () => {
  const path = '/monitoring'
  // Sets the level for incidents, signs in anew and tries reading, creating, changing and two ways
  // of deleting, in that order.
  const of = async (incidents: number) => {
    store.run('UPDATE users SET permissions = json_set(permissions, ?, ?) WHERE email = ?', [
      `$."${modules.incidentReport}"`,
      incidents,
      LENA,
    ])
    const ask = await session(LENA)
    const title = { searchTerm: 'Quay race', type: 13 }
    const answers = [
      await ask('GET', `${path}/getSearchTerm`),
      await ask('PUT', `${path}/create`, title),
      await ask('POST', `${path}/update`, { ...title, id: 1 }),
      await ask('DELETE', `${path}/delete?id=2`),
      await ask('DELETE', '/api/v1/incident/web-wendle-tags', { tag_ids: 2 }),
    ]
    return answers.map(({ statusCode }) => statusCode)
  }
  // Reading the titles is open even to level 4, and adding allows only creating. The level that
  // manages is tried last, as it is the one whose deletions go through.
  const [manages, reads, nothing, adds] = [2, 3, 4, 6]
  expect(await of(nothing)).toEqual([200, 403, 403, 403, 403])
  expect(await of(reads)).toEqual([200, 403, 403, 403, 403])
  expect(await of(adds)).toEqual([200, 200, 403, 403, 403])
  expect(await of(manages)).toEqual([200, 200, 200, 200, 200])
})

test('a forgotten password goes when the mailed one is first used, not when somebody asks for it', async () => {
  const mails: string[] = []
  // The third argument receives each mail's address and text, which lets the test read passwords
  // out of them.
  const mailing = await createServer(store, '', (_address, text) => mails.push(text))
  const email = 'joel.penhale@example.org'
  const signInWith = async (password: string) => {
    const answer = await signIn({ email, password }, mailing)
    return [answer.statusCode, answer.json().enabled_change_password]
  }
  // Asks twice, so that the second mail replaces the password of the first before either is used.
  for (let times = 0; times < 2; times++) {
    await mailing.inject({ method: 'POST', url: '/api/v1/forgotPassword', payload: { email } })
  }
  const [replaced, mailed] = mails.map((text) => /password (\S+)/.exec(text)![1])
  expect(await signInWith('Station-Arcade-7')).toEqual([200, 0])
  // Opened with the old password, so it has to come before the mailed one is used, which ends both
  // that password and this session. The sign-in just above shows that asking for a mail alone
  // changes nothing.
  const earlier = await session(email, mailing)
  expect(await signInWith(replaced)).toEqual([401, undefined])
  expect(await signInWith(mailed)).toEqual([200, 1])
  expect((await earlier('GET', '/api/v1/validateToken')).statusCode).toBe(401)
  expect(await signInWith('Station-Arcade-7')).toEqual([401, undefined])
  // Whoever puts off changing it is asked again.
  expect(await signInWith(mailed)).toEqual([200, 1])
})

test('whoever is added gets a first password at the address that counts', async () => {
  const mails: [address: string, password: string][] = []
  const mailing = await createServer(store, '', (address, text) =>
    mails.push([address, /password (\S+)/.exec(text)![1]]),
  )
  const ask = await session(DANA, mailing)
  // `form_key` stays the same for one opened form, while `form_sent` tells its sendings apart.
  const add = (email_usr: string, form_sent: number, lastname_usr = 'Petrie') =>
    ask('POST', '/api/v1/insertstaff', {
      ...{ firstname_usr: 'Iona', lastname_usr, email_usr },
      ...{ form_key: 'Iona', form_sent },
    })
  const [wrong, other, right] = ['iona', 'petrie', 'iona.petrie'].map((name) => `${name}@example.org`)
  // Sending 1 is repeated as it was, and sending 2 corrects only the surname; neither mails again.
  // Sending 3 has a new address and does. The two changes to the right address after that bring
  // one mail, which makes three in all.
  const { data: id } = (await add(wrong, 1)).json()
  await add(wrong, 1)
  await add(wrong, 2, 'Petry')
  await add(other, 3)
  // Her pictures didn't arrive, so the form that added her changes her now.
  const change = (email_usr: string) => ask('POST', `/api/v1/updatestaff/${id}`, { email_usr })
  await change(right)
  await change(right)
  expect(mails.map(([address]) => address)).toEqual([wrong, other, right])
  // Tries one mailed password at all three addresses at once. The result has 1 where it opens a
  // session in which the password should be changed, and undefined where it is refused. Only the
  // third mail's password may work, and only at the last address.
  const signInWith = async ([, password]: (typeof mails)[0]) => {
    const answers = [wrong, other, right].map((email) => signIn({ email, password }, mailing))
    return (await Promise.all(answers)).map((answer) => answer.json().enabled_change_password)
  }
  const none = [undefined, undefined]
  expect([await signInWith(mails[0]), await signInWith(mails[1])]).toEqual([
    [...none, undefined],
    [...none, undefined],
  ])
  expect(await signInWith(mails[2])).toEqual([...none, 1])
  // Who was there before keeps theirs, though they never signed in.
  const before = store.one<{ id: number }>('SELECT id FROM users WHERE password IS NULL AND org_id = 655')!
  // A separate form key, so that this form is tied to somebody who existed before it and not to
  // the person added above.
  const theirs = {
    form_key: 'before',
    email_usr: 'i@example.org',
    firstname_usr: 'Iona',
    lastname_usr: 'Petrie',
  }
  await ask('POST', `/api/v1/updatestaff/${before.id}`, { ...theirs, form_sent: 1 })
  expect((await ask('POST', '/api/v1/insertstaff', { ...theirs, form_sent: 2 })).statusCode).toBe(409)
  // Her mailed password has been used by now, and the form that could correct her address before
  // gets a 409. No refusal may send a mail, so the count stays at three.
  for (const later of [await change(other), await add('i@example.org', 4)]) expect(later.statusCode).toBe(409)
  expect(mails).toHaveLength(3)

  // Until 2.0 nothing was mailed.
  store.run('UPDATE users SET password = NULL WHERE email = ?', [right])
  await mailing.inject({ method: 'POST', url: '/api/v1/forgotPassword', payload: { email: right } })
  // The fourth mail is the one just asked for, which works though there was no password left to
  // replace.
  expect(await signInWith(mails[3])).toEqual([...none, 1])
})

describe('sessions', () => {
  // Gives the status for each session. Asking counts as using it, which can bring somebody back
  // online.
  const answers = async (asks: Awaited<ReturnType<typeof session>>[]) =>
    Promise.all(asks.map(async (ask) => (await ask('GET', '/api/v1/validateToken')).statusCode))

  test('used in the last eight hours make somebody online, and none ends by itself', async () => {
    const MARA = 6
    const [mara, dana] = [await session('mara.osei@example.org'), await session(DANA)]
    const hvl = encodeURIComponent(JSON.stringify([{ key: 'staff_id', op: '=', value: MARA }]))
    // Looks in four places that have to agree: the staff card, the filtered staff list, the search
    // among members and its count. Each gives 1 if she is online and 0 if not.
    const isShown = async () => {
      const [card] = (await dana('GET', `/api/v1/StaffDetail/${MARA}`)).json()
      const [row] = (await dana('GET', `/api/v2/staff?hvl=${hvl}`)).json().data
      const search = { network_type: 1, name: 'Mara Osei' }
      const { data, count } = (await dana('POST', '/api/v1/ListStaffMembers', { search })).json()
      return [card.is_online, row.is_online, data.length, count[1].count]
    }
    expect(await isShown()).toEqual([1, 1, 1, 1])
    // `used` is in milliseconds, so this moves the last use back by 28,800,000, just out of the
    // eight hours. The session still answers 200, and that very request makes her online again.
    store.run('UPDATE sessions SET used = used - 8 * 3600000 WHERE user_id = ?', [MARA])
    expect(await isShown()).toEqual([0, 0, 0, 0])
    expect(await answers([mara])).toEqual([200])
    expect(await isShown()).toEqual([1, 1, 1, 1])
  })

  test('signing out ends one, a new password all others', async () => {
    const [first, second, third] = [await session(RAVI), await session(RAVI), await session(RAVI)]
    // All three sessions were opened with the same `imei`, yet only the one whose token is sent
    // may end.
    await first('POST', '/api/v1/logout', { imei: 'web' })
    expect(await answers([first, second, third])).toEqual([401, 200, 200])
    // The old password must match the test data. Once changed it no longer does, so
    // `session(RAVI)` cannot be used in tests after this one.
    const passwords = { old_password: 'Station-Arcade-2', new_password: 'Another-Arcade-2' }
    expect((await second('POST', '/api/v1/updatepassword', passwords)).statusCode).toBe(200)
    expect(await answers([second, third])).toEqual([200, 401])
  })

  // Values of the wrong type have to end in an ordinary refusal, not in an error of the service.
  test.each([
    [{ uid: true, pin: true }, 403],
    [{ uid: [6], pin: ['246810'] }, 403],
    [{ email: DANA, password: { toString: 1 } }, 401],
    [{ email: DANA, password: 7, imei: true }, 401],
  ])('%j opens none', async (payload, status) => {
    expect((await signIn(payload)).statusCode).toBe(status)
  })
})
