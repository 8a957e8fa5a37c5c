/*
 * Runs the register of incidents and the deletion of drafts against a test service, without a
 * browser. Totals are compared with counts taken straight from the store, so they hold whatever
 * data it begins with. The tests cover the plain list, a category, a query that takes the place of
 * the list, the text of scores, and a draft whose deletion is refused, fails, goes unanswered and
 * succeeds.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { keys } from '@/core/keys'
import type { ListPart } from '@/shared/application/navigation/modules'
import { outbox } from '@/shared/device/outbox/outbox'
import { RegisterList } from '@/shared/records/register'
import type { SearchQuery } from '@/shared/search/engine/query'
import { questions } from '@/ui/dialogs'
import { answer } from '../../../tests/support/answer'
import { cutOff, reconnect, service, signIn } from '../../../tests/support/service'
import { saveIncident } from '../../../service/data/incidents/save'
import { deleteDraft } from './drafts'
import { incidentRegister } from './register'
import { scoreText, type IncidentRow } from './rows'

const theft = { org_id: 655, category_id: 1, outcome_id: 12, type_id: 101, date: '2026-12-30 10:00:00' }

async function open(
  part: ListPart = {},
  { category, query }: { category?: string; query?: SearchQuery } = {},
) {
  // The register takes the query as a function, because it asks for it again at each load; here it
  // stays the same throughout.
  const list = new RegisterList(
    incidentRegister(category, () => query),
    part,
  )
  await list.open()
  return list
}
const rowsOf = ({ pages }: RegisterList<IncidentRow>) => pages.value ?? []
const titles = ({ register }: RegisterList<IncidentRow>) => register.columns.map((column) => column.label)

beforeEach(() => signIn())

test('every page belongs to what was searched for, and is sorted as the last one', async () => {
  const list = await open()
  await list.searchColumn('status', 'closed')
  const { total } = list.pages.shown
  expect(total).toBe(service.store.count('incidents WHERE org_id = 655 AND status = 3'))
  expect(list.pages.shown.previous).toBeUndefined()
  // The third column is the one of reporters, which sorts by reporter first and venue second.
  list.pages.sortBy(list.register.columns[2])
  await list.pages.next()
  expect(list.pages.shown).toMatchObject({ total, page: 2, previous: { page: 1 }, next: { page: 3 } })
  expect(rowsOf(list)).toHaveLength(20)
  expect(new Set(rowsOf(list).map(({ status }) => status))).toEqual(new Set(['Closed']))
  const reporters = rowsOf(list).map((row) => row.reported_by!)
  // Holds for the second page only if the order chosen on the first went along with the request.
  expect(reporters).toEqual(reporters.toSorted())
  expect(rowsOf(list)[0]).toMatchObject({ color: '#17734a', isDraft: false })
})

test('a category has its own title, and only its own incidents', async () => {
  const parking = await open({}, { category: '3' })
  expect(parking.register.title).toBe('Parking and property')
  expect(titles(parking)).toContain('Status & Severity')
  // Status 4 is that of drafts, which the list of a category leaves out.
  expect(parking.pages.shown.total).toBe(
    service.store.count('incidents WHERE category_id = 3 AND status < 4'),
  )
  expect(titles(await open({}, { category: '4' }))).toContain('Status')
})

test('a search in force takes the place of the list', async () => {
  // Status 3 is closed, the same incidents that the column search for 'closed' finds above.
  const closed = { term: { incidentStatusId: 3 } }
  const bool = { must: [closed], should: [], must_not: [] }
  const query = { query: { constant_score: { filter: { bool: { must: { bool } } } } } }
  const list = await open({}, { query })
  const { total } = list.pages.shown
  expect(total).toBe(service.store.count('incidents WHERE org_id = 655 AND status = 3'))
  await list.pages.next()
  expect(list.pages.shown).toMatchObject({ total, page: 2 })
  expect(rowsOf(list)[0]).toMatchObject({
    status: 'Closed',
    date: expect.stringMatching(/^\d\d-\d\d-\d{4} /),
  })
  expect(rowsOf(list)[0].bookmark).toBeUndefined()

  const mine = await open({ type: 'myincident' }, { query })
  const own = 'incidents WHERE reporter_id = 1 AND status = 3'
  expect(mine.pages.shown.total).toBe(service.store.count(own))
  // The query wants status 3 and the part adds the status of drafts; no incident has both, so
  // nothing is found.
  expect((await open({ type: 'mydraft' }, { query })).pages.shown.total).toBe(0)

  // Only the statuses tell which of somebody's reports are drafts.
  service.refuseNext('ListIncidentReportStatuses', 500, '')
  // A plain list gets by without the statuses and merely loses its colours, but a part with a
  // query needs them to narrow the search, so here the refusal fails the page.
  expect((await open({ type: 'mydraft' }, { query: { query: {} } })).pages.state).toBe('failed')
})

// A score of 0 reads as N/A while null leaves the cell empty; without a maximum the number stands
// alone.
test.each([
  [{ incidentScore: 0 }, 'N/A'],
  [{ incidentScore: 7, incidentScoreOutOff: 10, incidentScorePercentage: 70 }, '7/10 (70%)'],
  [{ incidentScore: 7 }, '7'],
  [{ incidentScore: null }, ''],
])('the score of %j reads "%s"', (found, text) => expect(scoreText(found)).toBe(text))

describe('a draft', () => {
  test('is found wherever its writer works, and goes for good once they are sure and the service agrees', async () => {
    service.store.run('UPDATE users SET user_config = \'{"restrict_accessto_venues":1}\' WHERE id = 6')
    await signIn('mara.osei@example.org')
    const mine = { ...theft, status: 4, reporter_id: Number(keys.get('userId')) }
    const id = saveIncident(service.store, mine)
    // A twin with the same content, so the draft has to be found by its id.
    saveIncident(service.store, mine)
    const list = await open({ type: 'mydraft' })
    const draft = rowsOf(list).find(({ inc_id }) => inc_id === id)!
    expect(list.register.address!(draft)).toBe(`/incident/${id}/edit`)
    // The service marks the answer as drafts, and the register then takes the sorting from all
    // columns.
    expect(list.register.columns.some(({ sorts }) => sorts)).toBe(false)

    // Not awaited yet: the promise waits for the question, which has to be answered first.
    const refused = deleteDraft(draft)
    await answer(false)
    expect(await refused).toBe(false)

    cutOff()
    const failed = deleteDraft(draft)
    await answer(true)
    await expect.poll(() => questions[0]?.title).toBe('Not deleted')
    // The second answer closes the notice of the failure; until then `deleteDraft` doesn't return.
    await answer(true)
    expect(await failed).toBe(false)
    await reconnect()

    // Here the request may have got through, so the text must not claim that the draft is still
    // there.
    service.loseNextAnswer('DeleteIncident')
    const unheard = deleteDraft(draft)
    await answer(true)
    await expect.poll(() => questions[0]?.text).toContain('may have been deleted')
    await answer(true)
    expect(await unheard).toBe(false)

    // A save of this draft still waits on the device; deleting the draft has to remove it as well.
    await outbox.enqueue({ incidentTempId: 7, incidentId: id, insertType: 'save' }, [])
    const deleted = deleteDraft(draft)
    await answer(true)
    expect(await deleted).toBe(true)
    expect(await outbox.waiting(7)).toBeUndefined()
    await list.pages.refresh()
    expect(rowsOf(list).map(({ inc_id }) => inc_id)).not.toContain(id)
  })
})
