/*
 * Tries the wall and one's own activity without a page, against the local service. The tests write
 * rows into its store, then call `renew` or `reload` themselves and compare what the lists hold
 * before and after. Parts that may arrive after `open` has returned are polled. The store, the
 * connection and the device's position are shared, so a test that cuts off or moves the device
 * puts that right again.
 */
import { expect, test } from 'vitest'
import { tellOfReport } from '../../service/data/messages/report'
import { position } from '@/core/position'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { ActivityWall } from './activityWall'
import type { WallItem } from './items'
import { OwnActivity } from './ownActivity'

const { store } = service
const CONTROL_ROOM = 'joel.penhale@example.org'

/** Somebody reports what others have reported before. */
function report(test = '1'): number {
  // The condition goes into the SQL as it stands, and the default holds for every row. Without an
  // order the database decides which match is taken, so repeated calls may report the same
  // incident again. If nothing matches, taking `id` out of the result throws.
  const { id } = store.one<{ id: number }>(
    `SELECT id FROM incidents WHERE org_id = 655 AND category_id = 1 AND status = 1 AND ${test}`,
  )!
  store.run("UPDATE incidents SET created = datetime('now', 'localtime') WHERE id = ?", [id])
  tellOfReport(store, id)
  return id
}
/**
 * A list that isn't there gives NaN, which equals no id; an empty one throws, as it has no first
 * item.
 */
const newest = ({ value }: { value?: WallItem[] }) => Number(value?.[0].inc_id)
const ids = ({ value = [] }: { value?: WallItem[] }) => value.map(({ unique_id }) => unique_id)

test('the wall brings what is new, but nothing to whoever reads further pages', async () => {
  await signIn(CONTROL_ROOM)
  const wall = new ActivityWall()
  await wall.open()
  await expect.poll(() => wall.urgent.state).toBe('there')

  // Takes what is listed so far as seen, so that the next report alone counts as new.
  wall.look()
  const grave = report('priority = 3')
  await wall.renew()
  // One number says two things: the first item is new, and none after it is. [true, false] gives
  // 0, [true, true] gives 1, and nothing new gives -1.
  expect(wall.pages.value!.map((item) => wall.isNew(item)).lastIndexOf(true)).toBe(0)
  wall.look()
  expect(wall.pages.value!.some((item) => wall.isNew(item))).toBe(false)
  expect([newest(wall.urgent), newest(wall.pages)]).toEqual([grave, grave])
  await expect.poll(() => wall.looks.of(wall.pages.value![0])?.icon).toContain('/pictures/')

  const first = ids(wall.pages)
  await wall.pages.next()
  const second = ids(wall.pages)
  expect(second.filter((id) => first.includes(id))).toEqual([])
  // Arrives while the second page is shown. The renewal must leave that page item for item as it
  // was, or the reader would lose their place.
  const usual = report('priority = 1')
  await wall.renew()
  expect([newest(wall.urgent), ids(wall.pages)]).toEqual([grave, second])

  await wall.turnTo('alert')
  // Comparing sets also rules out an empty list, whose set would be empty too.
  expect(new Set(wall.urgent.value!.map(({ type }) => type))).toEqual(new Set(['alert']))
  await wall.renew()
  expect(wall.urgent.value!.length).toBeGreaterThan(0)

  await wall.reload()
  // Reloading leads back to the first page, where the report held back before now comes first.
  expect(newest(wall.pages)).toBe(usual)
  const shown = ids(wall.pages)
  cutOff()
  await wall.renew()
  // Without a connection the renewal neither empties the list nor turns its state into a failure.
  expect([wall.pages.state, ids(wall.pages)]).toEqual(['there', shown])
  await reconnect()
})

test('the wall says once it is no longer brought up to date, and not after a single lost answer', async () => {
  await signIn(CONTROL_ROOM)
  const wall = new ActivityWall()
  await wall.open()
  await expect.poll(() => wall.urgent.state).toBe('there')
  const renewed = async (path?: string) => {
    if (path) service.refuseNext(path, 500)
    await wall.renew()
    return wall.renewals.fail
  }
  // The answers are awaited in order, so the misses in a row go 1, 0, 1 and stay within the one
  // that is tolerated. A refusal of either panel counts.
  expect([await renewed('WallPanel'), await renewed(), await renewed('PriorityPanel')]).toEqual([
    false,
    false,
    false,
  ])
  // No success lies between this refusal and the last one above: the count reaches 2, which is
  // more than 1, and the next good answer sets it back to 0.
  expect([await renewed('WallPanel'), await renewed()]).toEqual([true, false])
})

test('the wall stays filtered as it was at the search, whatever somebody chooses since', async () => {
  await signIn(CONTROL_ROOM)
  const wall = new ActivityWall()
  await wall.open()
  await expect.poll(() => wall.filters.record.state).toBe('there')
  const all = wall.pages.value!.length
  const fields = wall.filters.sections.flatMap(({ fields = [] }) => fields)
  const choose = (name: string, label: string) => {
    const field = fields.find((one) => one.name === name)!
    const choices = field.options as { id: string; label: string }[]
    wall.filters.choose(
      field,
      choices.filter((one) => one.label === label),
    )
  }
  choose('by_priority', 'High')
  wall.filters.apply()
  await expect.poll(() => wall.pages.value?.every(({ priority }) => priority === 'High')).toBe(true)
  const high = wall.pages.value!.length
  expect(high).toBeLessThan(all)

  // Chosen but not applied. Had the renewal gone by it, the report of high priority would not have
  // been added to the list.
  choose('by_priority', 'Low')
  const id = report('priority = 3')
  await wall.renew()
  expect([newest(wall.pages), wall.pages.value!.length]).toEqual([id, high + 1])
  await wall.reload()
  expect(wall.pages.value!.every(({ priority }) => priority === 'High')).toBe(true)

  const [item] = wall.pages.value!
  await wall.bookmark(item)
  expect(wall.pages.value![0].message_starred).toBe(1)
  await wall.remove(item)
  // Both lists may hold the same item, so removing it has to reach the two of them.
  for (const list of [wall.urgent, wall.pages]) expect(ids(list)).not.toContain(item.unique_id)
})

test('nobody takes everything for what is near them, where the device does not say where it is', async () => {
  await signIn(CONTROL_ROOM)
  const wall = new ActivityWall()
  await wall.open()
  const all = ids(wall.pages)
  const within = wall.filters.sections
    .flatMap(({ fields = [] }) => fields)
    .find(({ name }) => name === 'by_radius')!
  wall.filters.choose(within, [{ id: '1', label: '1 mile' }])
  wall.filters.apply()
  await expect.poll(() => wall.pages.failure).toMatch('doesn’t say where it is')
  // The list has to be gone, not merely marked as failed: unfiltered items left standing would
  // pass for what is near.
  await expect.poll(() => wall.pages.value).toBeUndefined()
  // An item's `unique_id` is here the id of its message, whose `record_id` leads to the incident.
  // The device is then put exactly where that happened.
  const { latitude, longitude } = store.one<Record<'latitude' | 'longitude', number>>(
    'SELECT latitude, longitude FROM incidents WHERE id = ?',
    [store.one<{ record_id: number }>('SELECT record_id FROM messages WHERE id = ?', [all[0]])!.record_id],
  )!
  // Where they were an hour ago, and where they are.
  Object.assign(position, { latitude: 1, longitude: 1 })
  // The newest item can be near only if this place counts; the one left in `position` is far from
  // it.
  APP_CONFIG.staticApp = { deviceId: '', latitude, longitude }
  await wall.pages.refresh()
  const near = ids(wall.pages)
  // Both outlast the test, so they are put back before the expectation, which may throw.
  delete APP_CONFIG.staticApp
  Object.assign(position, { latitude: '', longitude: '' })
  expect([near[0], near.length < all.length]).toEqual([all[0], true])
})

test('one’s own activity grows while somebody reads on, and stays sorted and searched', async () => {
  await signIn('mara.osei@example.org')
  const { id } = store.one<{ id: number }>("SELECT id FROM users WHERE email = 'mara.osei@example.org'")!
  const say = (text: string, time: string) =>
    store.run(
      "INSERT INTO messages (org_id, type, sender_id, date, subject) VALUES (655, 'inmail', ?, ?, ?)",
      [id, time, text],
    )
  // Twenty days with four messages each make 80, enough to go beyond the first 50 that the list
  // brings.
  for (let day = 10; day < 30; day++)
    for (let hour = 10; hour < 14; hour++) say('Old', `2020-01-${day} ${hour}:00:00`)

  const own = new OwnActivity()
  await own.open()
  expect(own.list.value).toHaveLength(50)
  await own.more()
  const { length } = own.list.value!
  expect(length).toBeGreaterThan(50)
  // Where two portions overlapped, a key would come twice and the set would be smaller than the
  // list.
  expect(new Set(own.list.value!.map(({ key }) => key)).size).toBe(length)
  await own.renew()
  expect(own.list.value).toHaveLength(length)

  own.list.sortBy({ name: 'time', sorts: ['moment'] })
  await own.reload()
  say('Just now', '2026-12-31 10:00:00')
  await own.renew()
  const moments = own.list.value!.map(({ moment }) => moment!)
  // `toSorted` gives a copy, so the list is compared with its own ascending order. The new message
  // has to find its place there instead of simply going on top.
  expect(moments).toEqual(moments.toSorted((a, b) => a - b))
  expect(own.list.value!.map(({ text }) => text)).toContain('Sent: Just now')

  await expect.poll(() => own.filters.record.state).toBe('there')
  own.filters.reset()
  own.filters.choose(own.filters.sections[0].fields![0], [{ id: 213, label: 'Incident' }])
  own.filters.apply()
  await expect.poll(() => own.list.value?.every(({ module_id }) => module_id === 213)).toBe(true)
  await own.renew()
  // A second instance that starts from the saved filters must come to the same restriction as the
  // one where they were chosen.
  const reloaded = new OwnActivity()
  await reloaded.open(own.filters.saved)
  for (const { list } of [own, reloaded])
    expect(new Set(list.value!.map(({ module_id }) => module_id))).toEqual(new Set([213]))
})
