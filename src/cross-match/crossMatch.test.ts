/*
 * Checks the cross-match model against the test service, mostly by asking the same thing in two
 * ways. `opened` loads the model and picks one question's table, and `listed` asks the incident
 * list how many it finds for the conditions that `incidentsWith` makes of an answer. The numbers
 * must agree, whichever endpoint, spelling or token is involved. Service data and `APP_CONFIG` are
 * shared between tests, so a test that changes settings there puts them back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectRemoteFlags, remoteFlagsAsked } from '@/core/features'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { countTable, detailsTable } from '@/elements/tables/crossMatch'
import { hvlParameter, type HVLConditionList } from '@/shared/search/conditions/conditions'
import { incidentsWith } from '@/shared/widgets/crossMatch/matchedAnswers'
import { dayOf, lastMonths } from '@/shared/widgets/crossMatch/period'
import { matchedDetails } from '@/shared/widgets/crossMatch/requests'
import { canOpen, router } from '@/shared/application/navigation/router'
import { typeIds } from '../../service/data/fixed/classification'
import { saveIncident } from '../../service/data/incidents/save'
import { REGISTRATION } from '../../service/data/questions/parking'
import { sentTime } from '../../service/times'
import { service, signIn } from '../../tests/support/service'
import { CrossMatch } from './crossMatch'
import { routes } from './routes'

beforeEach(() => signIn())
afterEach(() => vi.restoreAllMocks())

async function opened(date?: string) {
  const match = new CrossMatch(date)
  await match.refresh()
  // `refresh` loads the questions first and then their counts, so both are there once it has
  // resolved.
  const table = match.tables.value!.find(({ title }) => title === 'How were the goods taken?')!
  const rows = countTable({
    data: table.counts.value,
    categoryName: [{ id: table.id, catName: 'count' }],
  }).rows
  return { match, table, rows }
}

/** How many incidents the list shows for some conditions. */
async function listed(conditions: HVLConditionList) {
  const url = `${APP_CONFIG.apiURL}v2/incidents`
  const hvl = hvlParameter(conditions)
  return (await webRequestObject.postRequest<{ totalRowCount: number }>('GET', url, { hvl })).totalRowCount
}

test('counts, answers and the list of incidents tell of the same ones', async () => {
  const { match, table, rows } = await opened()
  // With no rows the loop below would check nothing and still pass.
  expect(rows.length).toBeGreaterThan(1)
  for (const { category, count } of rows) {
    match.show(table, String(category))
    await match.answers.details!.refresh()
    const answers = detailsTable(match.answers.details!.value).rows
    const lists = answers.map(({ answer }) => incidentsWith(answer, table.id, match.period))
    // These conditions name no organisation, so `incidentCount` has to cover the incidents of all
    // of them, not just those of the row that was opened.
    expect(await Promise.all(lists.map(listed))).toEqual(answers.map(({ incidentCount }) => incidentCount))
    // Narrowed to the one organisation, the lists of all answers add up to its count in the table.
    // That works as long as no incident gives two different answers to this question.
    const own = lists.map((list) => [
      ...list.map((one) => ({ ...one, join: 'and' as const })),
      { key: 'organisation', op: 'equals', value: String(category) },
    ])
    const counts = await Promise.all(own.map(listed))
    expect(counts.reduce((sum, one) => sum + one)).toBe(count)
  }
})

test('a number plate is one answer, however people wrote its blanks and capitals', async () => {
  const report = (...plates: string[]) =>
    saveIncident(
      service.store,
      {
        ...{ org_id: 655, category_id: 3, outcome_id: 31, type_id: typeIds.vehicle, reporter_id: 1 },
        ...{ status: 1, venue_id: 1, date: sentTime(new Date()) },
      },
      {
        answers: plates.map((answer) => ({ question_id: REGISTRATION, answer })),
        products: [{ kind_id: 6, name: 'Wheel', value: 100, quantity: 1 }],
      },
    )
  // Capitals and blanks don't count, but the place of the hyphen does: three of these are WÜ-Z9
  // and two are W-ÜZ9. The incident reported next has WÜ-Z9 in two spellings and counts once,
  // which makes 4 and 2.
  for (const plate of ['wü-z 9', 'WÜ-Z9', 'WÜ-Z9', 'W-üZ 9', 'W-ÜZ9']) report(plate)
  report('WÜ-Z9', 'WÜ-Z 9')
  const period = lastMonths()
  const details = await matchedDetails(REGISTRATION, 'Pellmoor Centres', period)
  // Keeps only the plates of this test, as the service may hold others for the same question.
  const spelled = detailsTable(details).rows.filter(({ answer }) => /Z ?9$/i.test(String(answer)))
  expect(spelled).toMatchObject([
    { answer: 'WÜ-Z9', incidentCount: 4, totalProductStockValue: 4 },
    { answer: 'W-üZ 9', incidentCount: 2 },
  ])
  const lists = spelled.map(({ answer }) => incidentsWith(answer, REGISTRATION, period))
  expect(await Promise.all(lists.map(listed))).toEqual([4, 2])
  // The start of a plate is compared without hyphens too, so 'wüz' finds both groups, 4 + 2 = 6.
  const typed = { key: String(REGISTRATION), op: 'startsWith', value: 'wüz' }
  expect(await listed([{ key: 'custom_questions', value: [typed] }])).toBe(6)
})

test('one day is told by the usual endpoint or by its own, and any text that is no day is ignored', async () => {
  // Takes the latest day with an answer to the question, so that the tables of that day have
  // something to count.
  const { date } = service.store.one<{ date: string }>(
    `SELECT date(max(date)) AS date FROM incidents JOIN incident_answers ON incident_id = incidents.id AND question_id = 5101
     WHERE status <> 4`,
  )!
  const { match, rows } = await opened(date)
  // One day alone is not enough for the daily endpoint: the remote flag has to be on as well, and
  // here it isn't yet.
  expect([match.isOneDay, match.period.daily]).toEqual([true, false])
  expect(incidentsWith('a "b"', 7, match.period)).toMatchObject([
    { key: 'custom_questions', join: 'and', value: [{ key: '7', value: ['a "b"'] }] },
    { key: 'date', value: `${date} | ${date}` },
  ])

  // The stub answers every request with the flags, so it has to go before the model asks for its
  // counts, and not before the flags have arrived.
  vi.stubGlobal('fetch', async () => Response.json({ 'daily-cross-match': true }))
  connectRemoteFlags()
  await remoteFlagsAsked
  vi.unstubAllGlobals()
  const daily = await opened(date)
  expect([daily.match.period.daily, daily.rows]).toEqual([true, rows])
  daily.match.show(daily.table, String(rows[0].category))
  await daily.match.answers.details!.refresh()
  expect(detailsTable(daily.match.answers.details!.value).rows[0]).toHaveProperty('answer')
  // For the daily endpoint one condition is enough, against the two above.
  expect(incidentsWith('a', 7, daily.match.period)).toHaveLength(1)

  const { cross_match_daily_dashboard } = APP_CONFIG
  // Without an address for the daily endpoint the flag has no effect, and the usual one gives the
  // same rows.
  APP_CONFIG.cross_match_daily_dashboard = undefined
  expect((await opened(date)).rows).toEqual(rows)
  Object.assign(APP_CONFIG, { cross_match_daily_dashboard })

  // A thirteenth month, a 29 February outside a leap year and a leading blank are no days.
  // 1824-01-01 is in the calendar, but is refused too.
  expect(['2024-13-01', '2023-02-29', '1824-01-01', ' 2024-01-01', null].map(dayOf)).toEqual(
    Array(5).fill(undefined),
  )
})

test('organisations whose venues somebody may not see are counted without a name, and tell no answers', async () => {
  await signIn('ravi.imlay@example.org')
  // Kept so that the last line can put the user's settings back for the tests that follow.
  const { user_config } = service.store.one('SELECT user_config FROM users WHERE id = 2')!
  service.store.update('users', 2, { user_config: { restrict_accessto_venues: 1 } })
  const { match, table, rows } = await opened()
  expect(rows.map(({ category }) => category)).toContain('Restricted')
  match.show(table, 'Restricted')
  expect([table.refusal, match.answers.isOpen]).toEqual([expect.stringContaining('restricted'), false])
  // The request refuses by itself as well, so nobody gets the answers by going past `show`.
  await expect(matchedDetails(table.id, 'Restricted', match.period)).rejects.toThrow('restricted')
  service.store.update('users', 2, { user_config })
})

test('a query that is refused gets one new token, whichever others wait for it', async () => {
  // All tables ask for their counts at the same time and are refused with this token, yet they
  // must share one logon and then succeed.
  keys.set('idToken_aws', 'run out')
  const logon = vi.spyOn(webRequestObject, 'postAWSLoginRequest')
  const { match } = await opened()
  expect(match.tables.value!.map(({ counts }) => counts.state)).not.toContain('failed')
  expect(logon).toHaveBeenCalledTimes(1)

  const [{ counts }] = match.tables.value!
  // The first refusal leads to a new token, the second meets the repeated query. Only then is it a
  // failure, with the second logon in all.
  for (const _ of [1, 2]) service.refuseNext('storage/V1/query', 503, { error: 'Closed for today.' })
  await counts.refresh()
  expect([counts.failure, logon.mock.calls.length]).toEqual(['Closed for today.', 2])
})

test('an answer that lacks what was asked for is a failure, not an empty table', async () => {
  const { table } = await opened()
  // The status is 200, so only the missing `getCrossMatch` shows that something went wrong; the
  // first error's message becomes the failure.
  const errors = [{ message: 'Too many answers to count.' }]
  service.refuseNext('storage/V1/query', 200, { data: { getCrossMatch: null }, errors })
  await table.counts.refresh()
  expect([table.counts.state, table.counts.failure]).toEqual(['failed', errors[0].message])
})

test.each([
  ['lena.marsh@example.org', true],
  ['tom.brandt@example.org', false],
  ['elin.varga@example.org', false],
])('%s may open it: %s', async (email, expected) => {
  router.addRoute(routes[0])
  // `isOffered` reads the rights at the time it is asked, so the sign-in has to come before
  // `canOpen`.
  await signIn(email)
  expect(canOpen(routes[0].path)).toBe(expected)
})
