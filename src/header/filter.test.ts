/*
 * Works the header's filter as a person would, and looks at what the shown screen is then asked
 * for. `setSearchView` names the kind of list and hands over a fake screen, which records its
 * searches in `asked`. Filter, view and keys are shared by the tests, so they are set anew before
 * each.
 */
import { beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { keys } from '@/core/keys'
import type { Choice } from '@/shared/rows/choices'
import { setSearchView, type SearchFamily, type SearchParams } from '@/shared/search/searchView'
import { signIn } from '../../tests/support/service'
import { searchConfig } from './families'
import { headerFilter as filter } from './filter'
import { headerSearch } from './search'

const asked: SearchParams[] = []
const screen = { mobileSearch: (search: SearchParams) => asked.push(search) }

const field = (name: string) => filter.fields.find((one) => one.name === name)!
/**
 * Choices may be a ready list or a function; a function is asked for at most 50 rows from the
 * start, without a text.
 */
const options = async (name: string): Promise<readonly Choice[]> => {
  const offered = field(name).options!
  return typeof offered === 'function' ? (await offered('', 0, 50)).rows : offered
}
/**
 * Without labels this chooses nothing, which is a case of its own below. A label that isn't
 * offered is passed over silently.
 */
const choose = async (name: string, ...labels: string[]) => {
  const chosen = (await options(name)).filter(({ label }) => labels.includes(label))
  filter.choose(field(name), chosen)
}

beforeAll(() => signIn())
beforeEach(() => {
  // Emptied in place, since `screen` keeps adding to this same array.
  asked.length = 0
  // One test sets this key, and it changes which choice a filter begins with.
  keys.remove('listType')
  setSearchView(true, 'incident', screen)
})

test('a list is asked for what was chosen, in lists of keys, and for nothing else', async () => {
  await choose('by_status', 'Open', 'In review')
  await choose('venue', 'Harbour Gate Centre')
  await choose('organisation', 'Pellmoor Centres')
  const day = '05/03/2024'
  filter.choose(field('by_custom_date_from'), [{ id: day, label: day }])
  await choose('by_type')
  filter.mobileFilterData()
  expect(asked).toEqual([
    {
      by_status: ['1', '2'],
      organisation: [expect.any(Number)],
      venue: [1],
      by_custom_date_from: [day],
    },
  ])
  // `toEqual` overlooks the order of keys and those that are undefined, so the names are compared
  // apart. The organisation comes before the venue, though it was chosen later, and `by_type` is
  // missing because nothing was chosen for it.
  expect(Object.keys(asked[0])).toEqual(['by_status', 'organisation', 'venue', 'by_custom_date_from'])
})

// 'Open' is applied and asked for. 'Closed' is chosen but the filter is shut without applying, so
// the second search has '1' again. Removing the chip asks at once, now for nothing.
test('choices stay until another list comes; unapplied ones are forgotten', async () => {
  await choose('by_status', 'Open')
  filter.mobileFilterData()
  filter.updateFilterView(true)
  await choose('by_status', 'Closed')
  filter.updateFilterView(false)
  filter.updateFilterView(true)
  filter.mobileFilterData()
  filter.remove(filter.chips[0])
  expect(asked).toEqual([{ by_status: ['1'] }, { by_status: ['1'] }, {}])

  await choose('by_status', 'Open')
  filter.mobileFilterData()
  setSearchView(true, 'vehicles', screen)
  expect([filter.chips, field('by_status')]).toEqual([[], undefined])
})

test('the list that was filtered is seen again, whatever a search had put in its place', () => {
  headerSearch.showSearchResults = true
  filter.mobileFilterData()
  expect([asked, headerSearch.showSearchResults]).toEqual([[{}], false])
})

// The stored list type moves the first choice for victims and witnesses; the last row shows that
// tasks ignore it.
test.each<[SearchFamily, listType: string, first: string]>([
  ['victimwitness', '', 'Victims'],
  ['victimwitness', 'moveToWitnessList', 'Witness'],
  ['tasks', 'moveToWitnessList', 'Assigned'],
])('a filter of %s with one choice begins with one (%s)', (family, listType, first) => {
  setSearchView(true, family, screen)
  keys.set('listType', listType)
  filter.selectFilter(field('type'))
  expect(filter.chosen.type).toMatchObject([{ label: first }])
})

// 'Devices' is a category of the type Faq, so going back to Document must drop it: the search
// holds the type alone.
test('categories of resources follow their type', async () => {
  setSearchView(true, 'resources', screen)
  expect((await options('category')).map(({ label }) => label)).toContain('Floor plans')
  await choose('type', 'Faq')
  expect((await options('category')).map(({ label }) => label)).toContain('Devices')
  await choose('category', 'Devices')
  await choose('type', 'Document')
  filter.mobileFilterData()
  expect(asked).toEqual([{ type: [1] }])
})

// The screen gives the name of a level and the search needs its id, here 3.
test('the levels that a list of staff is filtered by are chosen already', () => {
  setSearchView(true, 'staffdirectory', { ...screen, staff_level_mobile_filter: ['Control Room'] })
  filter.updateFilterView(true)
  filter.mobileFilterData()
  expect(asked).toEqual([{ access_level: [3] }])
})

describe('a screen without filters of its own', () => {
  test.each([['comms_dash' as const], ['home' as const]])('is never asked (%s)', (family) => {
    setSearchView(true, family, screen)
    filter.mobileFilterData()
    expect([filter.groups, asked]).toEqual([[], []])
  })
})

test.each(Object.keys(searchConfig) as SearchFamily[])('every filter of %s has choices', async (family) => {
  setSearchView(true, family, screen)
  for (const { name, kind } of filter.fields) {
    // Fields with a `kind` have no list to check. The name is passed along so that a failure tells
    // which filter was empty.
    if (!kind) expect((await options(name)).length, name).toBeGreaterThan(0)
  }
})
