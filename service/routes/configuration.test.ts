/*
 * Sends requests to the service in process, against an in-memory store that beforeAll opens once,
 * and checks what the configuration routes answer to people with different rights. The helper get
 * builds on ask, which signs the person in and then fetches with the token received. Changes
 * written straight into the store stay there for the tests that follow, so a test that depends on
 * a state first sets it. The growth test opens a store of its own, and the comparison of languages
 * reads the label tables without any request.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { accounts } from '../data/accounts'
import { createServer, type Service } from '../server'
import { growStore, openStore, type Store } from '../store'
import { labelsIn, languages } from './configuration/labels'
import type { quickAddTypes } from './configuration/quickAdd'

type QuickAddType = ReturnType<typeof quickAddTypes>[number]

let app: Service
let store: Store

beforeAll(async () => {
  store = await openStore(':memory:')
  app = await createServer(store, '')
})

/**
 * Signs in anew for each call, so no session carries over between requests. An email that is not
 * among the accounts fails at the destructuring. The given headers are spread last and could
 * replace the authorization.
 */
async function ask(email: string, path: string, headers = {}) {
  const { password } = accounts.find((account) => account.email === email)!
  const signedIn = await app.inject({ method: 'POST', url: '/api/v1/login', payload: { email, password } })
  return app.inject({
    url: `/api/v1/${path}`,
    headers: { authorization: `Bearer ${signedIn.json().token}`, ...headers },
  })
}

/** What somebody gets from an address under v1/. */
async function get(email: string, path: string) {
  const answer = await ask(email, path)
  // Checking the status here makes a refused request fail at once; tests that need another status
  // or the headers call ask.
  expect(answer.statusCode).toBe(200)
  return answer.json()
}

const DANA = 'dana.whitlow@example.org'
const TOM = 'tom.brandt@example.org'
const ELIN = 'elin.varga@example.org'

/** A time as devices store it: the date in two digits each, the hours without leading zeros. */
function stamp(time: number): string {
  const date = new Date(time)
  const two = (value: number) => String(value).padStart(2, '0')
  // getMonth counts from 0, hence the 1 added. Minutes and seconds are not padded either: 31
  // January 2027, 9:05:07 becomes "2027-01-31 9:5:7".
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-')
  return `${day} ${date.getHours()}:${date.getMinutes()}:${date.getSeconds()}`
}

describe('the full configuration', () => {
  test('comes again only after something changed', async () => {
    const ask = (time: number) => get(DANA, `GetAllConfig?date=${encodeURIComponent(stamp(time))}`)
    // Five seconds ahead, because stamp cuts off the milliseconds and the time must still not lie
    // before the filling of the store.
    const later = Date.now() + 5000
    expect(await ask(later)).toEqual({ data: 1 })
    // Without a date there is nothing to compare, so the whole configuration comes.
    expect((await get(DANA, 'GetAllConfig')).data.ListVenues.data).toHaveLength(60)

    store.run("UPDATE venues SET name = 'Harbour Gate' WHERE name = 'Harbour Gate Centre'")
    // Puts the change five seconds after the time asked with, so the same question now gets
    // everything; asking with ten seconds more lies behind the change and gets 1 again.
    store.run('UPDATE organisations SET changed = ?', [later + 5000])
    const { data } = await ask(later)
    expect(data.ListVenues.data.map(({ venue_name }: { venue_name: string }) => venue_name)).toContain(
      'Harbour Gate',
    )
    expect(await ask(later + 10_000)).toEqual({ data: 1 })
  })

  test('comes to whoever works elsewhere now, and to nobody else', async () => {
    // Takes back the future time that the test before left; otherwise everybody would get
    // everything, whatever happened to their own record.
    store.run('UPDATE organisations SET changed = 0')
    const renewed = async (change: string) => {
      // Zero for everybody before each change, so that a time later than the 2020 date can come
      // from that change alone.
      store.run('UPDATE users SET own_changed = 0')
      store.run(change)
      const answers = [DANA, 'mara.osei@example.org'].map((email) =>
        get(email, 'GetAllConfig?date=2020-01-31%209:05:07'),
      )
      // One boolean for each person, Dana first and then Mara: true where the whole configuration
      // came instead of 1.
      return (await Promise.all(answers)).map(({ data }) => data !== 1)
    }
    const mara = "(SELECT id FROM users WHERE email = 'mara.osei@example.org')"
    const restrict = (value: number) =>
      `UPDATE users SET user_config = json_set(user_config, '$.restrict_accessto_venues', ${value}) WHERE id = ${mara}`
    // The order matters: the DELETE removes the row that the INSERT made, and the restriction goes
    // on before it goes off. The statement stands in both compared arrays so that a failure names
    // it.
    for (const change of [
      `INSERT INTO staff_venues (user_id, venue_id) VALUES (${mara}, 9)`,
      `DELETE FROM staff_venues WHERE user_id = ${mara} AND venue_id = 9`,
      ...[1, 0].map(restrict),
    ])
      expect([change, await renewed(change)]).toEqual([change, [false, true]])
    // This touches every user, but not where anybody works, so neither of the two gets the
    // configuration again.
    expect(await renewed('UPDATE users SET work_mobile = 1')).toEqual([false, false])
  })

  test('speaks the language that the person chose', async () => {
    // The language is read from the user's row with each request, so it works without a restart.
    // It is not set back afterwards.
    store.run("UPDATE users SET language = 'Français' WHERE email = ?", [DANA])
    const texts = await get(DANA, 'GetAllFieldLabels')
    expect(texts.app_common[2157].lable_name).toMatch(/^Pas de connexion/)
    expect(texts.app_common[2868].lable_name).toBe('Accueil')
  })
})

test.each([
  { email: DANA, modules: 1, categories: [1, 1, 1, 1], security: '1', home: 99999 },
  { email: 'lena.marsh@example.org', modules: 3, categories: [3, 3, 3, 3], security: '1', home: 99999 },
  { email: TOM, modules: 4, categories: [6, 6, 6, 6], security: '1', home: 99999 },
  { email: 'mara.osei@example.org', modules: 3, categories: [2, 2, 3, 2], security: '1', home: 99999 },
  { email: ELIN, modules: 1, categories: [1], security: '1', home: 99998 },
])('menus fit the rights of $email', async ({ email, modules, categories, security, home }) => {
  const { data: menu } = await get(email, 'GetAppMenuConfig')
  expect(menu.module_menue[145].access_permission).toBe(modules)
  // Objects list whole-number keys in ascending order, so the rights come by category id, whatever
  // order the store returned.
  expect(
    Object.values(menu.pseudo_modules[213]).map(
      (entry) => (entry as { access_permission: number }).access_permission,
    ),
  ).toEqual(categories)
  // Sections carry their right as text, unlike modules and categories, which carry numbers.
  expect(menu.section_menue[38].access_permission).toBe(security)
  // The default page comes from the settings of the person's organisation, not from their rights;
  // Elin's differs because her organisation does.
  expect(menu.dash_menue[home].default).toBe(true)
  const { data: user } = await get(email, 'GetUserConfig')
  // The user record must give the same right to the module as the menu does.
  expect(user.app_access_restrictions_user[145]).toBe(modules)
})

test('somebody restricted to assigned venues gets no others, and no telephone numbers', async () => {
  const names = (venues: { venue_name: string }[]) => venues.map(({ venue_name }) => venue_name)
  expect(names((await get(TOM, 'ListVenues/all')).data)).toEqual(['Quayside Car Park'])
  const filters = await get(TOM, 'GenerateFilters')
  expect(names(filters.venues.data)).toEqual(['Quayside Car Park'])
  const [colleague] = (await get(TOM, 'ListStaffMembers/all')).data
  // The field must be absent altogether; an empty value would still fail here.
  expect(Object.keys(colleague)).not.toContain('telephone_usr')
  expect(filters.location_selection).toEqual([expect.objectContaining({ id: filters.venues.data[0].id })])
})

test('a browser that kept the place choices gets them again only when they have changed, or for somebody else', async () => {
  // Uses ask because get returns the body alone, and the tag is in the headers.
  const { headers } = await ask(DANA, 'GenerateFilters')
  const again = async (email: string) =>
    (await ask(email, 'GenerateFilters', { 'if-none-match': headers.etag })).statusCode
  // Dana's document is unchanged, so her tag still fits. Tom is restricted to one venue, so his
  // document is another one and has to be sent in full.
  expect([await again(DANA), await again(TOM)]).toEqual([304, 200])
})

test('quick adds are offered for types with a group of questions, each with the right to write it', async () => {
  const offered = async (email: string) => {
    // The leading ".." leaves v1 when the address is resolved, which lets the same helper reach a
    // v2 route.
    const { data } = await get(email, '../v2/configuration/quick-add')
    // One row for each pair of type and outcome, so a type with several outcomes appears several
    // times.
    return (data as QuickAddType[]).flatMap(({ type_name, outcome }) =>
      outcome.map(({ name, category }) => [type_name, name, category.name, category.access_permission]),
    )
  }
  expect(await offered(DANA)).toEqual([
    ['Vehicle', 'Police informed', 'Security', 1],
    ['Vehicle', 'Clamped', 'Parking and property', 1],
    ['Vehicle', 'Moved on', 'Parking and property', 1],
    ['Vehicle', 'Police informed', 'Parking and property', 1],
    ['Fire door check', 'Completed', 'Checks and patrols', 1],
  ])
  const officer = await offered('mara.osei@example.org')
  // The rows come in the same order as Dana's: 2 for Security and for Checks and patrols, 3 for
  // the three of Parking and property.
  expect(officer.map(([, , , permission]) => permission)).toEqual([2, 3, 3, 3, 2])
})

test('pages get their pictures, texts and switches without a session', async () => {
  const open = async (url: string) => (await app.inject({ url })).json()
  const icons = await open('/api/v1/getAppIcons')
  // The icon's address is a full one; its path alone is requested from the service under test.
  expect((await app.inject({ url: new URL(icons.client).pathname })).headers['content-type']).toBe(
    'image/svg+xml',
  )
  expect(await open('/flags?orgid=655&flags=poi-location-name,info-window-open')).toEqual({
    'poi-location-name': true,
    'info-window-open': false,
  })
  const labels = await app.inject({
    method: 'POST',
    url: '/api/v1/updateLoginPageLabel',
    payload: { name: 'Français' },
  })
  expect(labels.json().app_common[3729].lable_name).toBe('Saisissez votre mot de passe actuel')
})

test('the organisation grows to the sizes asked for, also when it is that large already', async () => {
  // A separate store, so that the added rows do not disturb the counts in other tests.
  const grown = await openStore(':memory:')
  const sizes = {
    venues: 500,
    staff: 300,
    incidents: 0,
    vehicles: 700,
    offenders: 0,
    people: 400,
    tasks: 900,
  }
  // The second round finds every size reached already and must add nothing.
  for (let times = 0; times < 2; times++) await growStore(grown, sizes)
  const count = (table: string) => grown.one(`SELECT count(*) AS count FROM ${table} WHERE org_id = 655`)
  const counts = ['venues', 'users', 'vehicles', 'people', 'tasks'].map(count)
  // The size called staff is counted in the table users; the order follows the list of tables
  // above.
  expect(counts).toEqual([500, 300, 700, 400, 900].map((count) => ({ count })))
})

test('whoever chooses French finds a text for every label, and must say no more than others', () => {
  // Reads the tables as written. labelsIn would fill gaps with English and so hide a missing
  // French text.
  const namesIn = (language: string) =>
    Object.entries(languages[language]).flatMap(([group, texts]) =>
      Object.keys(texts).map((id) => `${group} ${id}`),
    )
  const french = namesIn('Français')
  expect(namesIn('English').filter((name) => !french.includes(name))).toEqual([])

  const requiredIn = (language: string) =>
    Object.entries(labelsIn(language)).flatMap(([group, texts]) =>
      Object.entries(texts).flatMap(([id, label]) =>
        (label as { required_information?: number }).required_information ? `${group} ${id}` : [],
      ),
    )
  // Makes sure that something is required at all; two empty lists would also be equal.
  expect(requiredIn('English')).toContain('incident 97')
  expect(requiredIn('Français')).toEqual(requiredIn('English'))
})
