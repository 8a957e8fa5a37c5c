/*
 * Checks the list of incidents and the advanced search by way of the client's own requests,
 * against a service whose store the tests write to directly. One report is saved with known
 * venues, a product and an answer, then sought by conditions of both sorts, read back and changed.
 * Order matters: the last test signs in as other people and ends with an account that is refused
 * the list.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { hvlParameter, type HVLCondition, type HVLConditionList } from '@/shared/search/conditions/conditions'
import { findPage } from '@/shared/search/engine/find'
import type { FoundIncident } from '@/shared/search/engine/incidents'
import { queryOf, type Lists, type SearchClause } from '@/shared/search/engine/query'
import { service, signIn } from '../../tests/support/service'
import { saveIncident, type IncidentRow } from '../data/incidents/save'
import type { IncidentListRow } from './incidents/list'

interface Answer {
  data: (IncidentListRow & Record<string, never>)[]
  totalRowCount: number
  /**
   * Where the next page starts, counted in rows, or null after the last one.
   */
  nextPage: number | null
}

const list = (conditions: HVLConditionList = [], others = {}) =>
  webRequestObject.postRequestJSON<Answer>(
    'GET',
    address(constanObject.GET_LIST_INCIDENTS, { hvl: hvlParameter(conditions), ...others }),
  )

/**
 * What the reports saved here share. The searches below expect a single incident on this day, so
 * others must stay clear of the date.
 */
const plain: IncidentRow = {
  org_id: 655,
  date: '2020-02-03 04:05:00',
  category_id: 1,
  outcome_id: 12,
  type_id: 101,
  status: 1,
  reporter_id: 1,
}

beforeAll(() => signIn())

test('the newest come first, page by page', async () => {
  const first = await list([], { start: 0, limit: 100 })
  const dates = first.data.map(({ date }) => date)
  // The dates are compared as texts, so incidents of the same moment may come in either order
  // without failing this.
  expect(dates).toEqual(dates.toSorted().reverse())
  const rest = await list([], { start: first.nextPage, limit: 1000 })
  // The limit of 1000 has to hold the whole rest; otherwise there would be a next page.
  expect(rest.nextPage).toBeNull()
  expect(first.data.length + rest.data.length).toBe(first.totalRowCount)
})

describe('one report', () => {
  let id: number
  beforeAll(() => {
    // The value is in hundredths: three times 15_950 makes the 478.5 expected below, and the one
    // recovered makes 159.5.
    id = saveIncident(
      service.store,
      { ...plain, priority: 3, venue_id: 1, venue_ids: [1, 2] },
      {
        products: [{ kind_id: 6, name: 'Watch', area_id: 4, value: 15_950, quantity: 3, recovered: 1 }],
        answers: [{ question_id: 5003, answer: 'Under the stairs' }],
      },
    )
  })

  const answers = (value: HVLCondition[]) => ({ key: 'custom_questions', op: 'IN', value })
  // Venue 2 is found under both keys although venue_id is 1, because venue_ids holds it.
  test.each<[HVLCondition, found: boolean]>([
    [{ key: 'type', op: 'IN', value: ['101'] }, true],
    [{ key: 'type', op: 'contains', value: 'hef' }, true],
    [{ key: 'status', op: 'IN', value: [2, 3] }, false],
    [{ key: 'priority', op: 'IN', value: ['High'] }, true],
    [{ key: 'venues', op: 'IN', value: [2] }, true],
    [{ key: 'venues', op: 'IN', value: [3] }, false],
    [{ key: 'venue', op: 'IN', value: [2] }, true],
    [{ key: 'country', op: 'IN', value: [1] }, true],
    [{ key: 'country', op: 'IN', value: [2] }, false],
    [{ key: 'access_level', op: 'IN', value: [1] }, true],
    [{ key: 'access_level', op: 'IN', value: [2] }, false],
    [{ key: 'item', op: 'IN', value: [6] }, true],
    [{ key: 'productLocation', op: 'IN', value: [5] }, false],
    [answers([{ key: '5003', op: 'contains', value: 'stairs' }]), true],
    [answers([{ key: '5002', op: 'contains', value: 'stairs' }]), false],
  ])('%j finds it: %s', async (condition, found) => {
    // Bound to the id of the report, so that other incidents that fit the condition don't count:
    // the length is 1 or 0.
    const { data } = await list([{ key: 'inc_id', op: 'in', value: `(${id})`, join: 'and' }, condition])
    expect(data).toHaveLength(Number(found))
  })

  test('chosen venues decide in place of what they lie in', async () => {
    const at = (key: string, id: number) => ({ key, op: 'IN', value: [id], join: 'and' as const })
    const found = async (...places: HVLConditionList) => {
      const { data } = await list([at('inc_id', id), ...places])
      return data.length
    }
    // The venue lies in no such zone.
    const wider = [at('country', 1), at('region', 1), at('zone', 99)]
    // Zone 99 rules the report out until venue 1 is named; from then on the wider places no longer
    // count.
    expect([await found(...wider, at('venue', 1)), await found(...wider)]).toEqual([1, 0])
  })

  const day = {
    range: { incidentDate: { gte: '2020-02-03T00:00:00+01:00', lte: '2020-02-03T23:59:59+01:00' } },
  }
  // Without answers it asks whether the question was answered at all, which is why the report
  // drops out when this stands in must_not.
  const question = (...answers: string[]) => ({
    nested: {
      path: 'customQuestionIncluded',
      query: {
        bool: {
          must: [
            { match: { 'customQuestionIncluded.question_id': 5003 } },
            ...answers.map((answer) => ({ match: { 'customQuestionIncluded.answer': answer } })),
          ],
        },
      },
    },
  })
  const place = { match: { 'products.location.id': 4 } }
  const missing = { match: { incidentReference: 'IR-1' } }
  // An empty clause changes nothing, neither in must nor in must_not. Where should has clauses,
  // one of them has to fit: the missing reference alone finds nothing, although the day in must
  // fits.
  test.each<[Partial<Lists<SearchClause>>, found: boolean]>([
    [{ must: [{ term: { siteId: '2' } }, { term: { incidentCategoryId: '1' } }, {}] }, true],
    [{ must: [{ term: { siteId: 3 } }] }, false],
    [{ must: [{ simple_query_string: { fields: ['siteName'], query: 'harbour' } }] }, true],
    [{ must: [question(), question('Under the stairs')] }, true],
    [{ must: [question('On the roof')] }, false],
    [{ must: [{ nested: { path: 'products.location', query: { bool: { must: [place] } } } }] }, true],
    [{ should: [missing, { term: { incidentTypeId: 101 } }] }, true],
    [{ should: [missing] }, false],
    [{ must_not: [missing, {}] }, true],
    [{ must_not: [question()] }, false],
  ])('a search for %j finds it: %s', async (lists, found) => {
    const { must = [], should = [], must_not = [] } = lists
    // The day joins must in every case, which keeps incidents of other days out of the result.
    const query = queryOf({ must: [day, ...must], should, must_not }, true)
    const { rows } = await findPage<FoundIncident>(constanObject.advancedSearch, query)
    expect(rows.map((row) => row.id)).toEqual(found ? [id] : [])
  })

  test('is shown in words', async () => {
    const { data } = await list([{ key: 'inc_id', op: 'IN', value: [id] }])
    // Ids come back as words, and the reference is derived from the id: 7 would give IR-20007.
    expect(data[0]).toMatchObject({
      incId: id,
      reference: `IR-${20_000 + id}`,
      category: 'Security',
      outcome: 'Goods not recovered',
      status: 'Open',
      reportedBy: 'Dana Whitlow',
      venues: ['Harbour Gate Centre', 'Quayside Car Park'],
      item: ['Jewellery'],
      productTotalValue: 478.5,
      productRecoveredValue: 159.5,
      custom_questions: [{ question_id: 5003, answer: 'Under the stairs' }],
    })
  })

  test('is changed without losing what is not given', async () => {
    // Given an id, this changes the report that has it. The row names neither priority nor
    // products, so both must survive from the first save.
    saveIncident(service.store, { ...plain, id, status: 3 })
    const { data } = await list([{ key: 'inc_id', op: 'IN', value: [id] }])
    expect(data[0]).toMatchObject({ status: 'Closed', priority: 'High', item: ['Jewellery'] })
  })
})

test('people see the categories that are open to them, and drafts of their own only', async () => {
  await signIn('mara.osei@example.org')
  // Read after signing in, because it is the id of whoever is signed in at the moment.
  const me = Number(keys.get('userId'))
  const draft = (reporter_id: number) => saveIncident(service.store, { ...plain, status: 4, reporter_id })
  // Both drafts are saved but only the first id is kept: the one of user 1 must not turn up in the
  // list.
  const [mine] = [draft(me), draft(1)]
  const drafts = await list([
    { key: 'status', op: 'IN', value: [4], join: 'and' },
    { key: 'date', op: 'equals', value: '2020-02-03' },
  ])
  expect(drafts.data.map(({ incId }) => incId)).toEqual([mine])

  await signIn('tom.brandt@example.org')
  // Without the right to see incidents the list is refused; an empty one would fail this.
  await expect(list()).rejects.toMatchObject({ status: 403 })
})
