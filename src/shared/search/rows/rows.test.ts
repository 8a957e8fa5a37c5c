/*
 * Checks the row sources, choice lists and columns against the test service, comparing what comes
 * back with its store, with answers prepared beforehand or with plain literals. A source takes a
 * start, a limit, grid filters and a sort, and gives rows with a total, whether it reads a REST
 * list, the search engine or memory. Answers prepared with service.refuseNext are used up in the
 * order of the requests, so each must be queued before the call that is to get it. The column
 * tests set switches, questions or rights first, because incidentColumns reads them when called.
 */
import dayjs from 'dayjs'
import { beforeAll, describe, expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { configuration } from '@/core/configuration'
import { dataBaseObj } from '@/core/tables'
import { PagedList, type RowPage } from '@/core/loaded'
import type { GridRow } from '@/elements/grid/column'
import { allRows } from '@/elements/grid/exportCsv'
import { packed } from '@/elements/grid/filters'
import { blankOperand, builderQuery } from '@/shared/search/query/builderQuery'
import { incidentSearch } from '@/shared/search/query/kinds'
import { saveIncident } from '../../../../service/data/incidents/save'
import { sentTime } from '../../../../service/times'
import { service, signIn } from '../../../../tests/support/service'
import { organisationChoices, venueChoices } from './choices'
import { incidentColumns, staffFilteredBy, venueColumns, type IncidentColumnDefinition } from './columns'
import { fetchAllPages } from './requests'
import { elasticDataSource, memorySource, restDataSource, type RowSource } from './source'

beforeAll(() => signIn())

const text = (filter: string) => ({ filterType: 'text', type: 'contains', filter })

describe('rows of the server', () => {
  const venues = { url: constanObject.GET_LIST_VENUES }

  test('end where the service says, or else where one row more is missing', async () => {
    const source = restDataSource(venues)
    const { rows, total } = await source(0, 10)
    expect(rows).toHaveLength(10)
    expect(total).toBeGreaterThan(10)

    // These answers carry no totalRowCount, so the source has to infer the end from the number of
    // rows. Empty objects will do, as only lengths are compared.
    const uncounted = (length: number) =>
      service.refuseNext('venue', 200, { data: Array.from({ length }, () => ({})) })
    // Eleven rows for a limit of 10 prove that more follow: the extra one is cut off and the total
    // stays unknown.
    uncounted(11)
    expect(await source(0, 10)).toMatchObject({ rows: { length: 10 }, total: undefined })
    // Four rows from start 20 are fewer than asked for, so the list ends at 20 + 4 = 24.
    uncounted(4)
    expect(await source(20, 10)).toMatchObject({ rows: { length: 4 }, total: 24 })
  })

  test('are filtered by the grid and by the screen, and sorted', async () => {
    const source = restDataSource<{ name: string }>(venues, { city: text('Leeds') })
    // The city comes from the screen and the name from the grid, and both must hold. Descending
    // order puts "Car Park" before "Arcade".
    const { rows } = await source(0, 9, { name: text('aireside') }, [{ colId: 'name', sort: 'desc' }])
    expect(rows.map(({ name }) => name)).toEqual(['Aireside Car Park', 'Aireside Arcade'])
  })

  test('are filtered by the id behind a shown name', async () => {
    const [venue] = (await venueChoices('Harbour Gate', 0, 1)).rows
    const source = restDataSource<{ linked_venues: number[] }>({
      url: constanObject.GET_LIST_STAFF,
      counted: true,
      filteredBy: staffFilteredBy,
    })
    const { rows } = await source(0, 100, { venue_name: { filterType: 'set', values: [packed(venue)] } })
    // An empty result would pass the check with every() below, so it is ruled out first.
    expect(rows.length).toBeGreaterThan(0)
    expect(rows.every(({ linked_venues }) => linked_venues.includes(venue.id as number))).toBe(true)
  })

  test('fail with a reason', async () => {
    service.refuseNext('venue', 500)
    await expect(restDataSource(venues)(0, 50)).rejects.toThrow('The service could not do this.')
    // A status of 200 is not enough: without an array in data, fetchRestBlock throws instead of
    // passing on an empty list.
    service.refuseNext('venue', 200, { message: 'nothing' })
    await expect(restDataSource(venues)(0, 50)).rejects.toThrow('The server sent no list.')
  })
})

test('a list in pages becomes one, with one entry for all that is restricted', async () => {
  const page = (data: object[], next_page_url = '') =>
    service.refuseNext('ListOrganisations', 200, { data, next_page_url })
  // The next page is named at a foreign host. fetchAllPages keeps only the path and query of that
  // address and asks our own server, which is where the second prepared answer waits.
  page(
    [
      { name: 'A', id: 1 },
      { name: 'Restricted', id: 2 },
    ],
    'https://elsewhere.example/api/v1/ListOrganisations?page=2',
  )
  page([
    { name: 'Restricted', id: 3 },
    { name: 'B', id: 4 },
  ])
  // The merged entry goes to the end, behind B, although a restricted one was read before it; its
  // ids keep the order of reading.
  expect(await fetchAllPages(`${APP_CONFIG.apiURL}v1/ListOrganisations/`)).toEqual([
    { name: 'A', id: 1 },
    { name: 'B', id: 4 },
    { name: 'Restricted', id: [2, 3] },
  ])
  // Both prepared answers are spent by now, so this loads the service's own organisations. The
  // search text matches whatever its case.
  expect((await organisationChoices('pell', 0, 10)).rows.map(({ label }) => label)).toEqual([
    'Pellmoor Centres',
    'Pellmoor Parking',
  ])
})

test('what the search engine finds looks like the list', async () => {
  const found = {
    id: 7,
    incidentReference: 'INC-7',
    venueLatitude: 51,
    products: [{ location: { name: 'Till' } }, {}],
  }
  // The total is that of the engine, 60, and is not worked out from the single row that came for
  // start 50. The product without a location leaves no gap in productLocation.
  const answer = { hits: { total: 60, hits: [{ _source: found }] } }
  const row = { incId: 7, reference: 'INC-7', latitude: 51, productLocation: ['Till'] }
  service.refuseNext('elasticSearch', 200, answer)
  const source = elasticDataSource({ elasticSearchUrl: constanObject.advancedSearch, category: 4 }, {})
  expect(await source(50, 50)).toMatchObject({ rows: [row], total: 60 })
})

describe('whoever reads the open incidents while others close some and report more', () => {
  const list = {
    url: constanObject.GET_LIST_INCIDENTS,
    elasticSearchUrl: constanObject.advancedSearch,
    key: 'incId',
  }
  // Field type 2 with "==" becomes a term clause, and with no "OR" beside it, it must hold. The
  // search thus asks for the same status as the condition of the plain list below.
  const open = { ...blankOperand(), colName: 'incidentStatusId', fieldtype: 2, operation: '==', value: 1 }
  const query = incidentSearch.translate(builderQuery([{ operand: open, join: 'AND' }]))
  const theft = { org_id: 655, category_id: 1, outcome_id: 12, type_id: 101, status: 1, reporter_id: 1 }
  const ids = () =>
    service.store
      .all<{ id: number }>(
        'SELECT id FROM incidents WHERE org_id = 655 AND status = 1 ORDER BY date DESC, id',
      )
      .map(({ id }) => id)
  /** Four of those that were read go, and one comes. */
  const change = (read: readonly object[]) => {
    // Of the last seven rows read, the first four are closed and the last three stay open. With
    // the newcomer, whatever is still unread moves up by three places, so counting on from the old
    // offset would skip three incidents.
    const gone = read.slice(-7, -3).map((row) => (row as { incId: number }).incId)
    service.store.run(`UPDATE incidents SET status = 3 WHERE id IN (${gone.join()})`)
    // Tomorrow's date sorts the new incident to the very front, before everything already read.
    saveIncident(service.store, { ...theft, date: sentTime(dayjs().add(1, 'day')) })
  }

  test.each<[string, RowSource<object>]>([
    ['the list', restDataSource(list, {}, [{ key: 'status', op: 'in', value: [1] }])],
    ['a search', elasticDataSource(list, query)],
  ])('sees each of them once in %s, and has each once in a file', async (_, source) => {
    const before = ids()
    const cards = new PagedList((start, limit, signal) => source(start, limit, {}, undefined, signal))
    while (!cards.ended) {
      await cards.more()
      change(cards.rows)
    }
    const seen = cards.rows.map((row) => (row as { incId: number }).incId)
    // Rows closed after they were read still count as seen, and newcomers at the front don't
    // appear, so the result is the list as it stood at the start.
    expect(seen).toEqual(before)

    // Read again, because the paging above has already changed the store.
    const all = ids()
    let changed = false
    const exported = await allRows(
      async (start, limit, ...others) => {
        // The cap of 60 may give the export fewer rows than it asked for, and it must still carry
        // on to the end.
        const page = await source(start, Math.min(limit, 60), ...others)
        // Changes the list once only, between the first block and the next.
        if (!changed) change(page.rows)
        changed = true
        return page as RowPage<GridRow>
      },
      { filters: {}, sort: [] },
      new AbortController().signal,
    )
    expect(exported.map(({ incId }) => incId)).toEqual(all)
  })
})

test('rows in memory are filtered, sorted and paged alike', async () => {
  const source = memorySource(() => [{ name: 'b 10' }, { name: 'b 9' }, { name: 'a' }, { name: 'c' }])
  // "b 9" comes before "b 10", so digits are compared as numbers. The total counts the rows that
  // pass the filter, not all four.
  expect(await source(0, 2, { name: text('b') }, [{ colId: 'name', sort: 'asc' }])).toEqual({
    rows: [{ name: 'b 9' }, { name: 'b 10' }],
    total: 2,
  })
  const titles = memorySource(() => ['b 2', 'a 1', 'b 1'].map((text) => ({ name: text[0], term: text })))
  // The second sort only decides between equal names: both "b" rows come first, then "b 1" goes
  // before "b 2".
  const { rows } = await titles(0, 3, {}, [
    { colId: 'name', sort: 'desc' },
    { colId: 'term', sort: 'asc' },
  ])
  expect(rows.map(({ term }) => term)).toEqual(['b 1', 'b 2', 'a 1'])
})

test('columns of venues have the names of the labels that a page gives, or else those of the organisation', () => {
  // Label 2162 is there but has no display_name, so its title comes from label(). The small "c" in
  // "Site code" shows that it isn't the fallback text "Site Code" written in venueColumns.
  const titles = venueColumns({ 1: { display_name: 'Shop' }, 2162: {} }).map(({ title }) => title)
  expect(titles.slice(0, 2)).toEqual(['Shop', 'Site code'])
})

describe('columns of incidents', () => {
  const column = (path: string): IncidentColumnDefinition => ({
    title: path,
    field: { type: 'static', path },
    dataType: 'string',
  })
  const question = (question_id: number, question_type: number, others = {}) => ({
    question_id,
    question_type,
    question_title: 'Who_s there?',
    ...others,
  })

  test('can include questions whose answers fit into a cell', async () => {
    APP_CONFIG.feature = { 'custom-question-as-columns-in-list': true }
    // Type 7 has no entry in dataTypes, so question 18 must drop out; otherwise it would take the
    // place of the last column below. The options of 19 are no JSON and become an empty list.
    await dataBaseObj.replaceTables({
      dynamicQuestion: [
        question(17, 3, { questionoptions: '["Yes","Don_t know"]', questionIncidentCategory: ',1,4,' }),
        question(18, 7),
        question(19, 10, { questionoptions: 'none' }),
      ],
    })
    const [reference, choice, last] = await incidentColumns([column('reference')])
    expect(reference.title).toBe('reference')
    // The blanks around ",1,4," are filtered out of the categories. An option keeps its stored
    // text as id, and only its label gets the apostrophe.
    expect(choice).toMatchObject({
      title: "17 - Who's there?",
      field: { path: 'custom_questions_17', category: ['1', '4'] },
      dataType: 'set',
      options: [
        { id: 'Yes', label: 'Yes' },
        { id: 'Don_t know', label: "Don't know" },
      ],
    })
    expect(last).toMatchObject({ title: "19 - Who's there?", dataType: 'string', options: [] })
  })

  test.each([
    [true, 2, ['comments']],
    [true, 4, []],
    [true, undefined, []],
    [false, 1, []],
  ])('the switch %s with permission %s for notes shows %j', async (on, code, paths) => {
    // Replaces all switches, so the one for question columns is off as well and no questions join
    // the result.
    APP_CONFIG.feature = { 'comment-column-in-grid': on }
    const user = configuration.get('userInfo')!
    await configuration.replace({
      userInfo: { ...user, app_access_restrictions_user: { 249: code } },
      appMenuConfig: {},
    })
    expect((await incidentColumns([column('comments')])).map(({ field }) => field.path)).toEqual(paths)
  })
})
