/*
 * Runs the classes behind the dashboards against the test service, without their pages. Each test
 * starts with a renewed service, a signed-in user and a loaded list, for which the store makes a
 * default dashboard if there is none. Changes go through one Dashboard or form, and are mostly
 * checked through another that is opened afterwards. Lost answers and rival writes are played by
 * replacing a single call of the item store, or by the service itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { FailedRequest } from '@/core/requests'
import { router } from '@/shared/application/navigation/router'
import { getSharedService } from '@/shared/device/store/itemStore'
import { Sent } from '@/shared/forms/entries/entry'
import { builderQuery } from '@/shared/search/query/builderQuery'
import { incidentSearch } from '@/shared/search/query/kinds'
import { listFilters, removeFilter, saveFilter } from '@/shared/search/query/savedFilters'
import { widgetTypes, type PieContent } from '@/shared/widgets/widget'
import { widgetDashboardService } from '@/shared/widgets/widgetDashboardService'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { DEFAULT_KEY } from './addresses'
import { Dashboard } from './dashboard'
import { dashboardEntries } from './menu'
import { freeTitle, NewDashboard } from './newDashboard'
import { ShareForm } from './shareForm'
import { multiDashboardWidgetService as store } from './store'
import { WidgetForm } from './widgetForm'

const ravi = 'ravi.imlay@example.org'

/**
 * Each call makes a Dashboard of its own, so two of them behave like two windows that know nothing
 * of each other.
 */
async function opened(key?: string, sharedBy?: string) {
  const dashboard = new Dashboard(key, sharedBy)
  await dashboard.item.refresh()
  return dashboard
}
const idsOf = ({ widgets }: Dashboard) => widgets.map(({ id }) => id)

// The spies sit on the item store, which the next test uses too.
afterEach(() => vi.restoreAllMocks())
// The order counts: load() stores the default dashboard for whoever is signed in, in the service
// as it is then. It also replaces the list that the shared store published in an earlier test.
beforeEach(async () => {
  await service.renew()
  await signIn()
  await store.load()
})

// Titles are compared exactly, so "nights" does not take "Nights", nor does a dashboard without a
// title. In the second case (1) and (2) are taken, which leaves (3).
test.each([
  ['Nights', ['nights', null], 'Nights'],
  ['Nights', ['Nights', 'Nights (1)', 'Nights (2)'], 'Nights (3)'],
])('a new dashboard called "%s" beside %j becomes "%s"', (title, taken, expected) => {
  expect(freeTitle(title, taken)).toBe(expected)
})

test('a new dashboard is made once, also after a reload that no answer came before', async () => {
  // Loads first, as loaded() alone would answer with the list published before.
  const own = async () => (await store.load(), (await store.loaded()).items.length)
  const before = await own()
  const items = getSharedService()!
  // Taken before the spy replaces it, so that the item is really stored before the failure is
  // thrown.
  const put = items.putItem
  vi.spyOn(items, 'putItem').mockImplementationOnce(async (item) => {
    await put(item)
    throw new FailedRequest(undefined, 0, 'error', '', {})
  })
  const form = new NewDashboard()
  await form.show()
  expect(await form.save()).toBeUndefined()
  form.leave()
  // The second form arrives at the same store key as the first, finds the dashboard there and
  // reports it as saved. A key of its own would lead to a second dashboard.
  const reloaded = new NewDashboard()
  await reloaded.show()
  await expect.poll(() => reloaded.arrived).toContain('has been saved')
  expect(reloaded.written.title).toBe('')
  expect(await own()).toBe(before + 1)
})

test('whoever has no dashboard gets one of all their widgets, also after deleting it', async () => {
  const listed = (await widgetDashboardService.listDashboardWidgets()).map(({ id }) => id)
  // Keeps the comparisons below from passing with two empty lists.
  expect(listed.length).toBeGreaterThan(2)
  expect(idsOf(await opened(DEFAULT_KEY))).toEqual(listed)
  // Emptied before it is deleted, so that the old dashboard coming back could not pass for a new
  // one. Deleting starts another load, which finds none and stores one with all the widgets.
  await store.edit(DEFAULT_KEY, 'widgets', [])
  await store.delete_dashboard(DEFAULT_KEY)
  expect(idsOf(await opened(DEFAULT_KEY))).toEqual(listed)
})

test('what is changed in one window stays when another, which knows nothing of it, changes something else', async () => {
  // Both are opened before anything changes, so the second still holds the widget that the first
  // drops.
  const [one, other] = [await opened(DEFAULT_KEY), await opened(DEFAULT_KEY)]
  const [a, b, c, ...others] = idsOf(one)
  await one.drop(b)
  await other.resize(other.tiles[0])
  // Both start at once, yet build on each other. With b gone, a, c, d becomes c, a, d and then d,
  // a, c, where d is the first of the others.
  await Promise.all([other.exchange(a, c), other.exchange(c, others[0])])
  const stored = await opened(DEFAULT_KEY)
  expect(idsOf(stored)).toEqual([others[0], a, c, ...others.slice(1)])
  expect(idsOf(other)).toEqual(idsOf(stored))
  expect(stored.widgets[1].width).toBe(100)
})

test('a change stays that another device writes over in the same moment', async () => {
  const dashboard = await opened(DEFAULT_KEY)
  const [a, b, c, ...others] = dashboard.widgets
  const items = getSharedService()!
  // The rival write below goes through this original, so the spy counts only what the dashboard
  // itself sends.
  const write = items.patchItem
  const overwritten = vi.spyOn(items, 'patchItem').mockImplementationOnce(async (mine) => {
    const answer = await write(mine)
    // It has read them before, and drops the third.
    await write({ input: { ...mine.input, data: { value: [a, b, ...others] } } })
    return answer
  })
  await dashboard.exchange(a.id, b.id)
  // The first write puts b before a, and the rival one restores a, b without c. Made again on what
  // is stored then, the exchange gives b, a, and c stays away. That takes two writes.
  expect(idsOf(await opened(DEFAULT_KEY))).toEqual([b, a, ...others].map(({ id }) => id))
  expect(idsOf(dashboard)).not.toContain(c.id)
  expect(overwritten).toHaveBeenCalledTimes(2)
})

test('without a network everything stays in its place, as it is stored', async () => {
  const dashboard = await opened(DEFAULT_KEY)
  const before = idsOf(dashboard)
  cutOff()
  // Neither move may reject without a network, or Promise.all would end the test here.
  await Promise.all([dashboard.move(dashboard.tiles[0], 1), dashboard.move(dashboard.tiles[1], 1)])
  await reconnect()
  expect(idsOf(dashboard)).toEqual(before)
})

test('a shared dashboard tells others how it is arranged, but not what its owner sees there', async () => {
  const own = await opened(DEFAULT_KEY)
  await own.rename('Mornings')
  const seen = own.widgets.map((widget) => ({ ...widget, data: { secret: 1 }, hidden: true }))
  // edit() stores the value as it is given, so the secret and the hidden flag really get into the
  // store, as other clients may put them there.
  await store.edit(DEFAULT_KEY, 'widgets', seen)
  await own.resize(own.tiles[0])
  // Read before the next sign-in, after which it would be the colleague's id.
  const owner = keys.get('userId')
  await own.share(() => ({ users: ['2'], accessLevels: [] }))

  await signIn(ravi)
  await store.load()
  const { items, sharedItems } = await store.loaded()
  // One of his own, which load() has just made for him, and the one shared with him.
  expect([items.length, sharedItems.length]).toEqual([1, 1])
  // Both have the same key; only the owner tells them apart. Without the owner, the same key opens
  // his own further down.
  const shared = await opened(DEFAULT_KEY, owner)
  expect([shared.title, shared.mayChange, shared.leadsOn]).toEqual(['Mornings', false, false])
  expect(JSON.stringify((await store.get(DEFAULT_KEY, owner))!.payload)).not.toContain('secret')
  await shared.tiles[0].refresh()
  expect(shared.tiles[0].content.state).toBe('there')
  expect(idsOf(await opened(DEFAULT_KEY))).not.toEqual(idsOf(shared))

  const { myDashboard, sharedItems: details } = await store.getAllDetails(items, sharedItems)
  const entries = dashboardEntries(myDashboard, details)
  expect(entries.map(({ title, actionPath }) => [title, actionPath])).toEqual([
    ['Dashboards', `#/multidashboard/6/${DEFAULT_KEY}`],
    ['Shared with me', undefined],
    ['Mornings', `#/multidashboard/6/${DEFAULT_KEY}/${owner}`],
  ])
})

test('a widget that is opened and saved is the same as before, whatever its type', async () => {
  const dashboard = await opened(DEFAULT_KEY)
  for (const widget of dashboard.widgets) {
    const before = await widgetDashboardService.getDashboardWidgetsDetails(widget.id)
    const form = new WidgetForm(dashboard, widget)
    await form.show()
    await form.offered.refresh()
    expect(form.ready).toBe(true)
    expect(await form.save()).toBe(true)
    // Saving keeps the number format of bars alone; for the other types it ends as null.
    const widget_format_id = widget.type_id === widgetTypes.bars ? before.widget_format_id : null
    const after = await widgetDashboardService.getDashboardWidgetsDetails(widget.id)
    expect(after).toEqual({ ...before, widget_format_id })
    form.leave()
  }
  // Makes sure that the loop has met five different types.
  expect(new Set(dashboard.widgets.map(({ type_id }) => type_id)).size).toBe(5)
})

test('what a widget counts by stays while it is still asked, and comes back with the kind of widget', async () => {
  const dashboard = await opened(DEFAULT_KEY)
  const form = new WidgetForm(
    dashboard,
    dashboard.widgets.find(({ title }) => title === 'Incidents by status'),
  )
  await form.show()
  const { category, specific } = form.written
  expect(specific.length).toBeGreaterThan(1)
  // The steps build on each other in one form: a list counts by nothing and empties both fields,
  // and the pie after it must get back what the bars had.
  const after = [widgetTypes.bars, widgetTypes.list, widgetTypes.pie].map((type) => {
    form.choose('type', type)
    return [form.written.category, form.written.specific]
  })
  expect(after).toEqual([
    [category, specific],
    [undefined, []],
    [category, specific],
  ])
})

test('a change of a widget whose answer got lost can be taken back', async () => {
  const dashboard = await opened(DEFAULT_KEY)
  const widget = dashboard.widgets.find(({ type_id }) => type_id === widgetTypes.bars)!
  const form = new WidgetForm(dashboard, widget)
  await form.show()
  await form.offered.refresh()
  const { name } = form.written
  form.written.name = 'A slip'
  service.loseNextAnswer('saveDashboardWidget')
  expect(await form.save()).toBe(false)
  // The form is now as it was opened, but the service may have kept "A slip". Comparing with the
  // opened state alone would find nothing to send and leave the slip there.
  form.written.name = name
  expect(await form.save()).toBe(true)
  expect((await widgetDashboardService.getDashboardWidgetsDetails(widget.id)).widget_name).toBe(name)
  form.leave()
})

test('a widget keeps what another device changed since its form was opened, and a search that was deleted', async () => {
  await saveFilter(incidentSearch, 'Open ones', builderQuery(), Sent.once())
  const [search] = await listFilters(incidentSearch)
  const dashboard = await opened(DEFAULT_KEY)
  const widget = dashboard.widgets.find(({ type_id }) => type_id === widgetTypes.bars)!
  const open = async () => {
    const form = new WidgetForm(dashboard, widget)
    await form.show()
    await form.offered.refresh()
    return form
  }
  const detail = () => widgetDashboardService.getDashboardWidgetsDetails(widget.id)
  const { widget_specific } = await detail()

  const first = await open()
  first.written.filter = Number(search.id)
  expect(await first.save()).toBe(true)
  // Both are opened before either is saved, so the second knows neither the new date nor the
  // shorter choice.
  const [one, other] = [await open(), await open()]
  await removeFilter(search)
  one.written.to = '2031-12-31'
  one.written.specific = one.written.specific.slice(1)
  expect(await one.save()).toBe(true)
  other.written.name = 'Mornings'
  // Only the differences may count: from 1, 2, 3, 4 the first form takes 1 and this one takes 4,
  // which leaves 2, 3. Stored as a whole, this choice would bring 1 back.
  other.written.specific = other.written.specific.slice(0, -1)
  expect(await other.save()).toBe(true)
  expect(await detail()).toMatchObject({
    widget_name: 'Mornings',
    widget_dateTo: '31/12/2031',
    widget_filter: Number(search.id),
    widget_specific: widget_specific.slice(1, -1),
  })
  const later = await open()
  // The deleted search is reported as lacking, but does not keep the form from being saved.
  expect([later.lacksFilter, later.ready]).toEqual([true, true])
})

test('sharing adds and takes away what somebody chose, and gives back no access that was taken meanwhile', async () => {
  const own = await opened(DEFAULT_KEY)
  await own.rename('Mornings')
  await own.share(() => ({ users: ['2', '3'], accessLevels: ['1', '7'] }))
  const form = new ShareForm(own)
  await form.show()
  expect(form.levels.value!.map(({ level_ulv }) => level_ulv)).not.toContain('Contract Guard')
  // Done through another Dashboard, so the open form still believes in users 2 and 3 and levels 1
  // and 7.
  await (await opened(DEFAULT_KEY)).share(() => ({ users: ['3', '6'], accessLevels: ['1'] }))
  form.written.users.push(4)
  form.written.levels = ['2']
  expect(await form.save()).toBe(true)
  const { share } = (await store.get(DEFAULT_KEY))!
  // The form adds 4 to the 3 and 6 stored now, and 2 does not return. Of the levels it takes away
  // 1 and adds 2. The number 4 is stored as text like the others.
  expect([share.users.toSorted(), share.accessLevels]).toEqual([['3', '4', '6'], ['2']])
})

test('a pressed count leads to its list, but calls nobody back who has gone elsewhere meanwhile', async () => {
  // Empty components are enough, as only the path is checked.
  for (const path of ['/dashboard/6', '/incidentView', '/vehicle']) router.addRoute({ path, component: {} })
  await router.push('/dashboard/6')
  const dashboard = await opened()
  const tile = dashboard.tiles.find(({ widget }) => widget.type_id === widgetTypes.pie)!
  await tile.refresh()
  const [[name, , category]] = (tile.content.value as PieContent).data
  // Not awaited, so that the next navigation overtakes it.
  const led = dashboard.follow(tile, category, name)
  expect(dashboard.pressed).toBe(tile)
  await router.push('/vehicle')
  await led
  expect([router.currentRoute.value.path, dashboard.pressed]).toEqual(['/vehicle', undefined])
  await dashboard.follow(tile, category, name)
  expect(router.currentRoute.value.path).toBe('/incidentView')
})

test('the tile of a widget that was deleted elsewhere can be taken away', async () => {
  const dashboard = await opened(DEFAULT_KEY)
  const [tile, next] = dashboard.tiles
  // Deleted past the dashboard, whose stored list still names the widget.
  await widgetDashboardService.deleteWidget(tile.widget.id)
  await tile.refresh()
  expect([tile.content.state, tile.isGone]).toEqual(['failed', true])
  await dashboard.remove(tile)
  expect((await opened(DEFAULT_KEY)).widgets[0].id).toBe(next.widget.id)
})

test('a new widget whose way onto the dashboard was cut off is offered again, and there once', async () => {
  const dashboard = await opened(DEFAULT_KEY)
  const before = idsOf(dashboard).length
  const written = { type: widgetTypes.list, filter: -1, columns: ['static_incidentType'], records: 5 }
  const form = new WidgetForm(dashboard)
  await form.show()
  Object.assign(form.written, written)
  await form.offered.refresh()
  const patched = vi.spyOn(getSharedService()!, 'patchItem')
  // Only the write to the dashboard fails; the widget itself is saved by another service.
  patched.mockClear().mockRejectedValueOnce(new FailedRequest(undefined, 0, 'error', '', {}))
  expect(await form.save()).toBe(false)
  form.leave()

  const reloaded = new WidgetForm(await opened(DEFAULT_KEY))
  await reloaded.show()
  expect(reloaded.written).toMatchObject(written)
  await reloaded.offered.refresh()
  expect(await reloaded.save()).toBe(true)
  reloaded.leave()
  // The refused write and the one that succeeded. The last check shows that saving again made no
  // second widget.
  expect(patched).toHaveBeenCalledTimes(2)
  expect(idsOf(await opened(DEFAULT_KEY))).toHaveLength(before + 1)
  expect(await widgetDashboardService.listDashboardWidgets()).toHaveLength(before + 1)
})
