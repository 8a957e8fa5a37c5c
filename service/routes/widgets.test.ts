/*
 * Tests widgets from the client's service down to the store: widgets are saved and read as the app
 * does it, and the results are compared with searches or with SQL run directly on the test store.
 * The main check is that a count equals the length of the list it leads to, which `behind` finds
 * out. Signing in happens once before all tests and not before each, and several tests change
 * users or incidents in the store. A test that becomes somebody else therefore has to sign in
 * again before it goes on as the first user.
 */
import { beforeAll, expect, test } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import { keys } from '@/core/keys'
import { modules } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { getSharedService } from '@/shared/device/store/itemStore'
import { Sent } from '@/shared/forms/entries/entry'
import { findPage } from '@/shared/search/engine/find'
import { blankOperand, builderQuery, type Operand } from '@/shared/search/query/builderQuery'
import { incidentSearch } from '@/shared/search/query/kinds'
import { listFilters, saveFilter } from '@/shared/search/query/savedFilters'
import {
  widgetTypes,
  type BarContent,
  type CountContent,
  type DashboardWidget,
  type ListContent,
  type WidgetFields,
} from '@/shared/widgets/widget'
import { widgetDashboardService as widgets } from '@/shared/widgets/widgetDashboardService'
import { service, signIn } from '../../tests/support/service'

const ALL_INCIDENTS = -1
const ALL_TASKS = -2
/**
 * Wide enough that the dates leave out no incident that a test is about.
 */
const period = { widget_dateFrom: '01/01/2020', widget_dateTo: '31/12/2099' }

/**
 * The given fields come last and so replace the defaults; a category has no default and must be
 * given.
 */
const counts = (fields: Partial<WidgetFields>): WidgetFields => ({
  widget_type: widgetTypes.counts,
  widget_filter: ALL_INCIDENTS,
  widget_category_type: 'static',
  widget_name: 'How many',
  widget_refresh: 5,
  order: 9,
  ...period,
  ...fields,
})
const list = (widget_filter: number): WidgetFields => ({
  widget_type: widgetTypes.list,
  widget_filter,
  columns: ['static_incidentReference'],
  record_count: 5,
  order: 9,
})

/**
 * Gives the id of the new widget. Each call makes a new `Sent`, so two saves are never taken for
 * one.
 */
const save = (fields: WidgetFields) => widgets.saveDashboardWidget(fields, Sent.once())
/**
 * The `!` only quiets the compiler: for a deleted widget this is undefined, which a test below
 * relies on.
 */
const listed = async (id: number) => (await widgets.listDashboardWidgets()).find((one) => one.id === id)!
/**
 * An id is enough to ask for the counts, hence the cast.
 */
const countsOf = async (widget: Pick<DashboardWidget, 'id'>) =>
  (await widgets.getDashboardWidgetData<CountContent>(widget as DashboardWidget)).data

/** How many records the list has that a count leads to. */
async function behind(widget: DashboardWidget, category: string | number): Promise<number> {
  // Tasks and incidents are searched at different addresses, so the family of the widget decides.
  const url =
    widget.filter_type === modules.taskCheckLists
      ? constanObject.advancedSearchTask
      : constanObject.advancedSearch
  // Takes the query that the service gives for this one count and runs it as an ordinary search.
  // One record is enough, as only the total matters.
  const { query } = await widgets.dashboardWidgetSliceData(widget.id, category)
  return (await findPage(url, query, {}, { count: 1 })).total
}

beforeAll(() => signIn())

// Thirteen cases: eight static categories of incidents, one question, and four categories of
// tasks. The title shows the name and the filter; the third value is left out of it.
test.each<[name: string, filter: number, type: 'static' | 'dynamic']>([
  ...['Type', 'Status', 'Category', 'Outcome', 'Priority', 'Severity', 'Reported by', 'Venue'].map(
    (name): [string, number, 'static'] => [name, ALL_INCIDENTS, 'static'],
  ),
  ['What did they do?', ALL_INCIDENTS, 'dynamic'],
  ...['Status', 'Group', 'Assigned to', 'Venue'].map((name): [string, number, 'static'] => [
    name,
    ALL_TASKS,
    'static',
  ]),
])('each count by "%s" of the filter %s has a list as long', async (name, filter, type) => {
  // Categories belong to a family, so the filter is first traced to its family and the category
  // then found by name, without fixed ids.
  const { type: family } = (await widgets.listDashboardWidgetsFilters()).find(({ id }) => id === filter)!
  const categories = await widgets.listDashboardWidgetsColumns(family, 0, widgetTypes.counts)
  const category = categories.find((one) => one.type === type && one.name === name)!
  const options =
    type === 'static'
      ? (await widgets.listDashboardWidgetsOptions(category.id)).map(({ id }) => id)
      : ['0', '1', '2']
  const id = await save(
    counts({
      widget_filter: filter,
      widget_category: category.id,
      widget_category_type: type,
      widget_specific: options,
    }),
  )
  const widget = await listed(id)
  const counted = await countsOf(widget)
  // Without this, a widget that counts nothing at all would pass, as empty lists match counts of
  // zero.
  expect(counted.map(({ count }) => count).reduce((sum, one) => sum + one, 0)).toBeGreaterThan(0)
  // The category is given as the message, so that a failure tells which count is wrong.
  for (const { cat_id, count } of counted) expect(await behind(widget, cat_id), String(cat_id)).toBe(count)
})

test('picked days are counted by themselves', async () => {
  // Reads the three latest days that have incidents straight from the store, leaving out those
  // with status 4. The day is written as the widget expects it, but grouped by the first ten
  // characters of the date.
  const rows = service.store.all<{ day: string; count: number }>(
    `SELECT strftime('%d/%m/%Y', date) AS day, count(*) AS count FROM incidents WHERE org_id = 655 AND status <> 4
     GROUP BY substr(date, 1, 10) ORDER BY date DESC LIMIT 3`,
  )
  const days = rows.map(({ day }) => day)
  const widget = await listed(await save(counts({ widget_category: 47, widget_specific: days })))
  const counted = await countsOf(widget)
  // The days were sent latest first and are expected earliest first. `reverse` turns `rows` round
  // in place, but `days` was made before, so `days[0]` is still the latest and belongs to the last
  // count.
  expect(counted).toEqual(rows.reverse().map(({ day, count }) => ({ cat_id: day, name: day, count })))
  expect(await behind(widget, days[0])).toBe(counted.at(-1)!.count)
})

test('a widget keeps the search that it was saved with, whatever the tile asks', async () => {
  // Builds a search for a single status, so that the same filter can be saved with 3 first and
  // with 1 later.
  const searchFor = (value: number) => {
    const operand: Operand = {
      ...blankOperand(),
      colName: 'incidentStatusId',
      fieldtype: 2,
      operation: '==',
      value,
    }
    return builderQuery([{ operand, join: 'AND' }])
  }
  await saveFilter(incidentSearch, 'Closed ones', searchFor(3), Sent.once())
  const [filter] = await listFilters(incidentSearch)
  const widget = await listed(await save(list(Number(filter.id))))
  // Counts statuses 1 and 3 within a filter that lets only 3 through.
  const statuses = counts({ widget_filter: Number(filter.id), widget_category: 2, widget_specific: [1, 3] })
  const counted = await listed(await save(statuses))
  // Changes the saved filter under the same id, after both widgets were saved; neither may follow
  // it.
  await saveFilter(incidentSearch, 'Open ones', searchFor(1), filter)

  expect(widget).toMatchObject({
    title: 'Closed ones',
    columns: [{ id: 'incidentReference', name: 'Reference' }],
  })
  // An empty query from the tile would find every incident if the service heeded it.
  const asked = { ...widget, filter_query: '{}' }
  const { hits } = await widgets.getDashboardWidgetData<ListContent>(asked, 2)
  // Page 2 is full with five and a page 3 follows, so there must be at least eleven closed
  // incidents.
  expect([hits.current_page, hits.prev_page_id, hits.next_page_id, hits.hits.length]).toEqual([2, 1, 3, 5])
  expect(new Set(hits.hits.map(({ _source }) => _source.incidentStatus))).toEqual(new Set(['Closed']))
  // The counts come in the order of `widget_specific`. None are open, since the kept search
  // excludes them, and the closed ones are as many as the list has in total.
  const [open, closed] = await countsOf(counted)
  expect([open.count, closed.count]).toEqual([0, hits.total])
})

test('a widget is its owner’s; whoever shares a dashboard with it counts by their own rights', async () => {
  const fields = counts({ widget_category: 3, widget_specific: [1, 2, 3, 4] })
  const id = await save(fields)
  // The owner's second count is what the other user's is measured against, before and after that
  // user's rights are narrowed.
  const [, second] = await countsOf({ id })
  // The dashboard has an empty place before the widget, so looking for the widget has to get past
  // a null.
  const input = { key: 'shared', type: 'webAppWidgetDashboards', payload: { widgets: [null, { id }] } }
  await getSharedService()!.putItem({ input })

  await signIn('ravi.imlay@example.org')
  // The id is known only while this user is signed in, and sharing needs it afterwards.
  const ravi = keys.get('userId')
  // Before the dashboard is shared, the widget is answered as if it did not exist.
  await expect(countsOf({ id })).rejects.toMatchObject({ status: 404 })
  await signIn()
  await getSharedService()!.share({ input: { key: 'shared', users: [ravi], accessLevels: [] } })

  await signIn('ravi.imlay@example.org')
  expect((await countsOf({ id })).find(({ cat_id }) => cat_id === second.cat_id)).toEqual(second)
  // Changed directly in the store without signing in again, so the next count has to go by the
  // rights as they are now.
  service.store.run('UPDATE users SET user_config = \'{"restrict_accessto_venues":1}\' WHERE id = ?', [ravi])
  const own = (await countsOf({ id })).find(({ cat_id }) => cat_id === second.cat_id)!
  expect(own.count).toBeLessThan(second.count)

  // Sharing lets somebody see the counts but not save, open or delete the widget itself.
  await expect(widgets.saveDashboardWidget(fields, Sent.once(), id)).rejects.toMatchObject({ status: 404 })
  await expect(widgets.getDashboardWidgetsDetails(id)).rejects.toMatchObject({ status: 404 })
  await expect(widgets.deleteWidget(id)).rejects.toMatchObject({ status: 404 })
  // This user may not see the page of widgets at all, which is a 403 rather than a 404.
  await signIn('tom.brandt@example.org')
  await expect(widgets.listDashboardWidgets()).rejects.toMatchObject({ status: 403 })

  await signIn()
  await widgets.saveDashboardWidget({ ...fields, widget_name: 'By category' }, Sent.once(), id)
  // The options were saved as numbers and come back as records with their ids as text.
  expect(await widgets.getDashboardWidgetsDetails(id)).toMatchObject({
    widget_name: 'By category',
    widget_category: 3,
    widget_specific: [{ id: '1' }, { id: '2' }, { id: '3' }, { id: '4' }],
  })
  await widgets.deleteWidget(id)
  expect(await listed(id)).toBeUndefined()
})

test('a widget is exported as a table, a list with all of its pages', async () => {
  // Taken by their places in the list: the first, the second and the fourth.
  const [chart, status, , latest] = await widgets.listDashboardWidgets()
  const exported = async ({ id }: DashboardWidget, format = 1) => {
    const url = address(constanObject.DASHBOARD_WIDGETS_EXPORT, id, format)
    const file = await webRequestObject.getDownloadedLink('GET', url, 'export')
    // By default a decoder drops the byte order mark; `ignoreBOM` keeps it, so that the test below
    // can see that the file begins with one.
    return new TextDecoder('utf-8', { ignoreBOM: true }).decode(await file.arrayBuffer())
  }
  const { data } = await widgets.getDashboardWidgetData<BarContent>(chart)
  // The first row of the data holds headings, so the first bar is the second row.
  const [, [name, count]] = data
  const lines = (await exported(chart)).split('\r\n')
  expect(lines.slice(0, 2)).toEqual(['\ufeffType,Incidents', `${name},${count}`])
  expect(await exported(status, 2)).toContain('<value name="Status">Open</value>')
  const { hits } = await widgets.getDashboardWidgetData<ListContent>(latest)
  const columns = ['static_incidentType', 'static_incidentDate']
  // Saved without a name and with the filter unchanged, so the title must stay; the width is not
  // sent either and must stay too.
  await widgets.saveDashboardWidget({ ...list(ALL_INCIDENTS), columns }, Sent.once(), latest.id)
  expect(await listed(latest.id)).toMatchObject({
    title: 'Latest incidents',
    columns: [{ name: 'Type' }, { name: 'Date' }],
    width: 50,
  })
  // `trim` also removes the byte order mark, which is why the first name is compared without it.
  // There must be a row for each record found, not just the five of one page.
  const [names, ...rows] = (await exported(latest)).trim().split('\r\n')
  expect([names, rows.length]).toEqual(['Type,Date', hits.total])
})

test('a first widget counts what is most frequent now, until its owner saves it', async () => {
  const byType = (await widgets.listDashboardWidgets()).find(({ title }) => title === 'Incidents by type')!
  // The names of the bars in their order, without the row of headings.
  const shown = async () => {
    const { data } = await widgets.getDashboardWidgetData<BarContent>(byType)
    return data.slice(1).map(([name]) => name)
  }
  const [most, ...others] = await shown()
  const idOf = (name: string) =>
    service.store.one<{ id: number }>('SELECT id FROM types WHERE name = ?', [name])!.id
  // Moves all incidents of one type to another, which leaves the first with none.
  const turn = (from: string, to: string) =>
    service.store.run('UPDATE incidents SET type_id = ? WHERE type_id = ?', [idOf(to), idOf(from)])
  // A type that the widget does not show yet, so its appearance proves that the choice is made
  // anew.
  const { name: rare } = service.store.one<{ name: string }>(
    'SELECT name FROM types WHERE org_id = 655 AND name NOT IN (SELECT value FROM json_each(?))',
    [JSON.stringify([most, ...others])],
  )!
  // The new type takes over all incidents of the leading one and so takes its place; the other
  // five stay as they were.
  turn(most, rare)
  expect((await shown()).slice(0, 6)).toEqual([rare, ...others])

  const detail = await widgets.getDashboardWidgetsDetails(byType.id)
  expect(detail.widget_specific).toHaveLength(6)
  // Sends no options but names the field as unchanged, so the six shown now are to be kept. From
  // here on the choice is fixed.
  const fields = { ...detail, widget_specific: [], unchanged: 'widget_specific', order: 1 } as never
  await widgets.saveDashboardWidget(fields, Sent.once(), byType.id)
  // Moves the incidents back. The rare type now counts none, yet stays as the last bar, and the
  // one that leads again does not return.
  turn(rare, most)
  expect(await shown()).toEqual([...others, rare])
})

test('a first widget counts incidents at each of their venues', async () => {
  const byVenue = (await widgets.listDashboardWidgets()).find(({ title }) => title === 'Incidents by venue')!
  // Picks the venue with the fewest incidents, which could not lead the chart by itself.
  const { id, name } = service.store.one<{ id: number; name: string }>(
    `SELECT id, name FROM venues WHERE org_id = 655
     ORDER BY (SELECT count(*) FROM incidents WHERE venue_id = venues.id) LIMIT 1`,
  )!
  // Adds that venue to each incident elsewhere, beside its own. Counted at every venue it now has
  // them all, and so must come first.
  service.store.run('UPDATE incidents SET venue_ids = json_array(?, venue_id) WHERE venue_id <> ?', [id, id])
  const { data } = await widgets.getDashboardWidgetData<BarContent>(byVenue)
  expect(data[1]).toEqual([name, await behind(byVenue, id), '', id])
})

test('whoever may not see what a widget is about is told so', async () => {
  await signIn('lena.marsh@example.org')
  const tasks = (await widgets.listDashboardWidgets()).find(
    ({ filter_type }) => filter_type === modules.taskCheckLists,
  )!
  // The key is quoted in the path because it is a name made of digits and not a place in a list.
  service.store.run(`UPDATE users SET permissions = json_set(permissions, '$."204"', 4) WHERE id = 3`)
  const no_data_message = 'You are not allowed to see tasks.'
  // The request succeeds: the refusal is part of the content, so the tile can show the reason.
  expect(await widgets.getDashboardWidgetData(tasks)).toMatchObject({ show: false, no_data_message })
})
