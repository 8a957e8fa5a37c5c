/*
 * Checks the classic list of incidents, whose filters come with the address and the body. One
 * incident and two drafts are saved on the same day, and a table of filters then tells whether the
 * list of that day has the incident. Further tests walk through the pages and look at drafts. The
 * last one signs in as somebody who is refused the list, so it has to stay last.
 */
import { beforeAll, expect, test } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { service, signIn } from '../../../tests/support/service'
import { saveIncident, type IncidentRow } from '../../data/incidents/save'

interface Answer {
  data: { inc_id: number; venue: string }[]
  count: number
  last_page: number
  list_type: string
}

const [DANA, MARA] = [1, 6]

/**
 * The part goes into both the address and the body. Zeros stand for places that nobody chose, and
 * category 0 for any category.
 */
const list = (part: object, search = {}, { category = 0, page = 1 } = {}) =>
  webRequestObject.postRequestJSON<Answer>(
    'POST',
    address(constanObject.INCIDENT_REPORT_LIST_BY_CATEGORY, category, { ...part, page }),
    { search: { country: 0, region: 0, zone: 0, venue: 0, ...search }, ...part },
  )

let id: number
let draft: number
beforeAll(async () => {
  await signIn()
  const theft = { org_id: 655, category_id: 1, outcome_id: 12, type_id: 101 }
  const plain: IncidentRow = { ...theft, date: '2020-02-03 04:05:00', status: 2, reporter_id: MARA }
  id = saveIncident(service.store, {
    ...plain,
    priority: 3,
    severity: 2,
    venue_id: 1,
    venue_ids: [1, 2],
    area_id: 4,
  })
  // Belongs to the user who is signed in, who does see it; the table below sets it aside by its
  // id.
  draft = saveIncident(service.store, { ...plain, status: 4, reporter_id: DANA })
  // Its id isn't kept: if this draft of somebody else were listed, the comparison of ids below
  // would fail.
  saveIncident(service.store, { ...plain, status: 4 })
})

// An undefined category falls back to the 0 in list. The narrowest place decides: region 1 over
// country 99, zone 99 over region 1, and chosen venues over them all.
test.each<[part: object, search: object, category: number | undefined, found: boolean]>([
  [{}, {}, 1, true],
  [{}, {}, 2, false],
  [{ staff: MARA }, {}, undefined, true],
  [{ staff: DANA }, {}, undefined, false],
  [{ venue: 2 }, {}, undefined, true],
  [{ venue: 3 }, {}, undefined, false],
  [{ myincident: 1 }, {}, undefined, false],
  [{}, { venue: [2, 3] }, undefined, true],
  [{}, { venue: [3] }, undefined, false],
  // Both lie in region 1, and neither in zone 99.
  [{}, { country: [1], region: [1], zone: [99], venue: [1, 2] }, undefined, true],
  [{}, { country: [1], region: [1], zone: [99] }, undefined, false],
  [{}, { country: [99], region: [1] }, undefined, true],
  [
    {},
    { by_status: ['2'], by_category: ['1'], by_type: ['101', '102'], by_outcome: ['12'] },
    undefined,
    true,
  ],
  [{}, { by_priority: ['3'], by_severity: ['1'] }, undefined, false],
  [{}, { by_access_level: ['5'], by_reporter: [MARA], by_venu_details: ['4'] }, undefined, true],
  [{}, { by_access_level: ['1'] }, undefined, false],
  [{}, { by_custom_date_from: '04/02/2020' }, undefined, false],
  [{}, { reference: '03-02-2020' }, undefined, true],
  [{}, { category: 'theft recovered' }, undefined, true],
  [{}, { category: 'harbour' }, undefined, false],
  [{}, { reported_by: 'osei harbour' }, undefined, true],
  [{}, { reported_by: 'quayside' }, undefined, true],
  [{}, { name: 'quayside' }, undefined, true],
  [{}, { status: 'review high' }, undefined, true],
  [{}, { status: 'closed' }, undefined, false],
])('a list of %j that fits %j has the incident of category %s: %s', async (part, search, category, found) => {
  // The day comes before the month: 03/02/2020 is the date of the incident, 3 February. The search
  // is spread over these, so a start of 04/02/2020 lies after the incident and finds nothing.
  const day = { by_date_range: 1, by_custom_date_from: '03/02/2020', by_custom_date_to: '03/02/2020' }
  const { data, count } = await list(part, { ...day, ...search }, { category })
  const ids = data.map(({ inc_id }) => inc_id).filter((one) => one !== draft)
  expect(ids).toEqual(found ? [id] : [])
  // Both include the user's own draft, and they agree only while the whole day fits on one page.
  expect(count).toBe(data.length)
  if (found) expect(data[0].venue).toBe('Harbour Gate Centre, Quayside Car Park')
})

test('all pages belong to the list that was asked for, and each draft to its writer', async () => {
  const whole = await list({}, { by_status: ['3'] })
  const ids = whole.data.map(({ inc_id }) => inc_id)
  for (let page = 2; page <= whole.last_page; page++) {
    const { data } = await list({}, { by_status: ['3'] }, { page })
    ids.push(...data.map(({ inc_id }) => inc_id))
  }
  // As a set, a row that came on two pages counts once, so repeated and lost rows both show as a
  // difference.
  expect(new Set(ids).size).toBe(whole.count)
  expect(whole.count).toBe(service.store.count('incidents WHERE org_id = 655 AND status = 3'))

  const drafts = await list({ mydraft: 1 })
  expect(drafts.list_type).toBe('draft')
  expect(drafts.data.some(({ inc_id }) => inc_id === draft)).toBe(true)
  expect(drafts.count).toBe(service.store.count('incidents WHERE status = 4 AND reporter_id = ?', [DANA]))
})

test('people who may only add see no incidents, but what they began themselves', async () => {
  await signIn('tom.brandt@example.org')
  await expect(list({})).rejects.toMatchObject({ status: 403 })
  await expect(list({ staff: MARA })).rejects.toMatchObject({ status: 403 })
  // The account that was refused above gets an empty list here, as it has begun no drafts.
  expect(await list({ mydraft: 1 })).toMatchObject({ data: [], count: 0 })
})
