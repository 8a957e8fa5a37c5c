/*
 * Checks the lists that the device keeps: when they are fetched, shared, stored, read again and
 * dropped. Most tests clear the configuration first, because signing in may already have brought
 * the list and get would then ask nobody. The later ones cover the shaping of offender choices and
 * keyholders, which arrive in several forms.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import { label } from '@/core/labels'
import { dataBaseObj } from '@/core/tables'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import { venuesWithKeyholders } from './keyholders'
import { fieldLabels, filterPreselection, linkedStaffList, offenderOptions, venueList } from './lists'
import { getAdvanceSearchConfig } from './offenderOptions'
import { once } from './once'

beforeEach(() => signIn())

describe('a cached list', () => {
  test('is fetched once for all who ask, kept on the device, and there without a network', async () => {
    await configuration.clear()
    service.refuseNext('ListStaffMembers', 500)
    // Both calls share one fetch, so the single refusal rejects both. The failure isn't
    // remembered, and the next get asks again.
    const [first, second] = [linkedStaffList.get(), linkedStaffList.get()]
    await expect(first).rejects.toThrow('The service could not do this.')
    await expect(second).rejects.toThrow()

    const list = await linkedStaffList.get()
    expect(list).toContainEqual(expect.objectContaining({ firstname_usr: 'Dana', lastname_usr: 'Whitlow' }))
    expect(await dataBaseObj.firstRow('linkedStaffList')).toEqual(list)
    cutOff()
    // The very same object comes back, from memory and not read anew from the table. A refresh
    // that fails leaves it in place.
    expect(await linkedStaffList.get()).toBe(list)
    await expect(linkedStaffList.refresh()).rejects.toThrow()
    expect(await linkedStaffList.get()).toBe(list)
    await reconnect()
  })

  test('is there for the page that asked where the device has no room for it', async () => {
    await configuration.clear()
    // Every write fails as on a full device. The list then reaches the page through
    // configuration.show, and the table stays empty, as the last line checks.
    const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('', 'QuotaExceededError')
    })
    expect(await linkedStaffList.get()).not.toHaveLength(0)
    expect((await filterPreselection.get()).regions).not.toHaveLength(0)
    await offenderOptions.get()
    expect(configuration.get('advanceFilter')).toBeTruthy()
    put.mockRestore()
    expect(await dataBaseObj.firstRow('linkedStaffList')).toBeUndefined()
  })

  test('follows a new configuration, and is forgotten with the user', async () => {
    const before = await venueList.get()
    // The copied userInfo has equal content but is a new object, and a cached list compares by
    // identity. So it drops what it holds and reads the table, which now has one venue.
    await configuration.replace({
      userInfo: { ...configuration.get('userInfo')! },
      listVenues: before.slice(0, 1),
    })
    expect(await venueList.get()).toHaveLength(1)
    await configuration.clear()
    expect(await venueList.stored()).toBeUndefined()
  })
})

test('one lost request holds nobody up who asks for the same later', async () => {
  // Only the clock is faked, so promises settle as usual.
  vi.useFakeTimers({ toFake: ['Date'] })
  let asked = 0
  // The first request never settles. Callers join it for a while, but 21 seconds later the next
  // call starts a second one, which gives 2. A further call also gets 2, so it caused no third
  // request.
  const list = once(() => (++asked === 1 ? new Promise<number>(() => {}) : asked))
  void list()
  void list()
  expect(asked).toBe(1)
  vi.setSystemTime(Date.now() + 21_000)
  expect(await list()).toBe(2)
  expect(await list()).toBe(2)
  vi.useRealTimers()
})

test('location filters and labels can be fetched apart from the whole configuration', async () => {
  await configuration.clear()
  expect((await filterPreselection.get()).country).toContainEqual(
    expect.objectContaining({ name_cnt: 'Wales' }),
  )
  // Labels are nested by group and then by id, and label must find the text that was just fetched
  // on its own.
  const [group, texts] = Object.entries(await fieldLabels.get())[0]
  const [id, { lable_name }] = Object.entries(texts)[0]
  expect(label(group, id)).toBe(lable_name)
})

test("an offender's choices are lists, everything beside them stays as it is", async () => {
  // Keys that look like whole numbers are enumerated in ascending order, so 1 comes before 2
  // although it is written second. A choice that wasn't sent, such as titles, becomes an empty
  // list.
  expect(
    getAdvanceSearchConfig({ gender: { 2: 'Female', 1: 'Male' }, date_range: { 1: 'Today' } }),
  ).toMatchObject({
    gender: [
      { keys: '1', val: 'Male' },
      { keys: '2', val: 'Female' },
    ],
    titles: [],
    date_range: { 1: 'Today' },
  })
  expect(getAdvanceSearchConfig(null).gender).toEqual([])
  expect((await offenderOptions.refresh()).gender.length).toBeGreaterThan(0)
})

// Ids come as numbers, texts, lists or one text with commas, and all end as trimmed texts: '3, 12'
// gives '3' and '12'. A holder without venue_id adds nothing.
test.each<[held: unknown, venues: string[]]>([
  [
    [{ venue_id: ['12', 3] }, { venue_id: 112 }, {}],
    ['12', '3', '112'],
  ],
  [{ 7: { venue_id: '3, 12' } }, ['3', '12']],
  [undefined, []],
])('keyholders %j hold the keys of %j', async (held, venues) => {
  // The table's first row is the whole document, hence the extra brackets; no row at all stands
  // for a device that never got keyholders.
  await dataBaseObj.replaceTables({ keyholders: held ? [held] : [] })
  expect(await venuesWithKeyholders()).toEqual(venues)
})
