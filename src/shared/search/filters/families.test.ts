/*
 * Runs the filters of the list families against the test service, from the choices offered to the
 * values that a list request gets. Signing in comes first, then each test opens filters of its
 * own, chooses by label as a person would and looks at the draft or, after applying it, at the
 * values. The cases centre on filters that depend on one another: reporters on access levels,
 * categories on the type.
 */
import { beforeAll, expect, test } from 'vitest'
import { keys } from '@/core/keys'
import type { Choice } from '@/shared/search/rows/choices'
import type { SearchFamily } from '@/shared/search/searchView'
import { signIn } from '../../../../tests/support/service'
import { familyFilters } from './families'
import type { ListFilters } from './filters'

/**
 * Looks the field up anew on each call, because its options can change with what was chosen in
 * another field.
 */
const field = (filters: ListFilters, name: string) =>
  filters.sections.flatMap(({ fields = [] }) => fields).find((one) => one.name === name)!
const options = async (filters: ListFilters, name: string): Promise<readonly Choice[]> => {
  // Choices are either a fixed list or a function that loads them; of the latter only the first 50
  // for an empty search text are seen here.
  const offered = field(filters, name).options!
  return typeof offered === 'function' ? (await offered('', 0, 50)).rows : offered
}
/**
 * Replaces the choice of a field. Without labels nothing matches, which clears it; a label that is
 * not on offer is passed over silently.
 */
const choose = async (filters: ListFilters, name: string, ...labels: string[]) => {
  const chosen = (await options(filters, name)).filter(({ label }) => labels.includes(label))
  filters.choose(field(filters, name), chosen)
}
const opened = async (family: SearchFamily) => {
  const filters = familyFilters(family)
  await filters.start()
  return filters
}

beforeAll(() => signIn())

test.each<[SearchFamily, dates: object]>([
  ['incident', { by_date_range: 1, by_custom_date_from: '05/03/2024' }],
  ['activitywall', { by_date_range: 1, by_custom_date_from: '05/03/2024' }],
  ['offender', { by_custom_date_from: ['05/03/2024'] }],
])('a list of the family %s is asked for keys, days and places', async (family, dates) => {
  const filters = await opened(family)
  await choose(filters, 'by_category', 'Security', 'Health and safety')
  const day = '05/03/2024'
  filters.choose(field(filters, 'by_custom_date_from'), [{ id: day, label: day }])
  // Choosing nothing must leave by_type out of the values altogether, not send an empty list.
  await choose(filters, 'by_type')
  filters.choosePlaces(
    'venue',
    filters.draft.places.offered.venue.filter(({ venue_name }) => venue_name === 'Harbour Gate Centre'),
  )
  filters.apply()
  expect(filters.values).toEqual({
    by_category: ['1', '2'],
    ...dates,
    sector: 0,
    organisation: 0,
    country: [1],
    region: [1],
    zone: [expect.any(Number)],
    venue: [1],
  })
})

test('only reporters on the chosen access levels are offered, and stay chosen', async () => {
  const filters = await opened('incident')
  const all = await options(filters, 'by_reporter')
  await choose(filters, 'by_access_level', 'Control Room')
  const some = await options(filters, 'by_reporter')
  expect(some.length).toBeGreaterThan(0)
  expect(some.length).toBeLessThan(all.length)

  const reporters = () => filters.draft.fields.by_reporter.map(({ label }) => label)
  // The access level is cleared first so that both reporters are on offer; on Control Room alone
  // only one of them could be chosen.
  await choose(filters, 'by_access_level')
  await choose(filters, 'by_reporter', 'Dana Whitlow', 'Idris Calloway')
  await choose(filters, 'by_access_level', 'Control Room', 'Administrator')
  expect(reporters()).toEqual(['Dana Whitlow', 'Idris Calloway'])
  await choose(filters, 'by_access_level', 'Control Room')
  expect(reporters()).toEqual(['Idris Calloway'])
  // Clearing the level widens the offer again but does not bring back the reporter who was
  // dropped.
  await choose(filters, 'by_access_level')
  expect(reporters()).toEqual(['Idris Calloway'])
})

test('categories of resources follow their type', async () => {
  const filters = await opened('resources')
  expect((await options(filters, 'category')).map(({ label }) => label)).toContain('Floor plans')
  await choose(filters, 'type', 'Faq')
  expect((await options(filters, 'category')).map(({ label }) => label)).toContain('Devices')
  await choose(filters, 'category', 'Devices')
  // Devices is a category of Faq, so changing the type has to drop it. Kinds are numbered from 1,
  // which makes Document 1.
  await choose(filters, 'type', 'Document')
  filters.apply()
  expect(filters.values).toMatchObject({ type: [1] })
  expect(filters.values).not.toHaveProperty('category')
})

test('the kind of people begins with the list that was shown last', async () => {
  // Set before the filters are opened, since the family's configuration reads this key while it
  // builds the field.
  keys.set('listType', 'moveToWitnessList')
  expect(field(await opened('victimwitness'), 'type').begins).toBe(1)
  keys.remove('listType')
  expect(field(await opened('victimwitness'), 'type').begins).toBe(0)
})

/**
 * A new family has to be added here by hand: the type checks the names but not that the list is
 * complete.
 */
const families: SearchFamily[] = [
  ...(['incident', 'activitywall', 'offender', 'victimwitness', 'vehicles'] as const),
  ...(['staffdirectory', 'venuedirectory', 'alertNotificatin', 'resources', 'tasks'] as const),
]
test.each(families)('every filter of %s has choices', async (family) => {
  const filters = await opened(family)
  for (const { name, kind } of filters.sections.flatMap(({ fields = [] }) => fields)) {
    // Fields with a kind, such as days and amounts, have no options to load. The name is passed
    // along to tell which filter came up empty.
    if (!kind) expect((await options(filters, name)).length, name).toBeGreaterThan(0)
  }
})
