/*
 * Exercises `ListFilters` without a panel: choices go into the draft, `apply` makes them count,
 * and `values` and `chips` show the outcome. The later tests begin from the signed-in user's
 * places, from saved ones, or from places that fail to come or come late. For these they replace
 * methods of the shared `filterPreselection`, which have to be restored so that other tests get
 * the real ones.
 */
import { expect, test, vi } from 'vitest'
import { filterPreselection } from '@/shared/device/lists/lists'
import type { LocationRecord } from '@/shared/search/location/locations'
import { signIn } from '../../../../tests/support/service'
import { periodFields } from './fields'
import { ListFilters, type FilterSection } from './filters'

const places: FilterSection = { levels: ['country', 'region', 'zone', 'venue'] }
const [range, from] = periodFields([{ id: '3', label: 'Last 7 days' }])
const type = { name: 'by_type', label: 'Type' }
const types = ['Theft', 'Fraud', 'Injury', 'Fire'].map((label, id) => ({ id, label }))

const labels = (filters: ListFilters) => filters.chips.map(({ label }) => label)

test('a list is filtered by what was applied, not by what is being chosen', async () => {
  await signIn()
  let loads = 0
  const filters = new ListFilters([places, { fields: [type, range, from] }], () => loads++)
  await filters.start()
  // The section offers four levels, yet a request names all six, with 0 for each level without a
  // choice.
  const nothing = { sector: 0, organisation: 0, country: 0, region: 0, zone: 0, venue: 0 }
  expect(filters.values).toEqual(nothing)

  const [south, east] = filters.draft.places.offered.region
  filters.choosePlaces('region', [south, east])
  filters.choose(type, types.slice(0, 2))
  expect(filters.values).toEqual(nothing)
  filters.cancel()
  expect(filters.draft.places.chosen.region).toEqual([])

  filters.choosePlaces('region', [south, east])
  filters.choose(type, types.slice(0, 2))
  filters.apply()
  // The country comes with its regions, and type 0 is sent like any other id, because the length
  // of the list decides and not the id.
  expect(filters.values).toEqual({ ...nothing, country: [1], region: [1, 2], by_type: [0, 1] })
  expect(labels(filters)).toEqual(['South', 'London and East', 'Type: Theft', 'Type: Fraud'])

  filters.remove(filters.chips[0])
  // The chips are made anew after each removal: without South, place 1 is Theft, so London and
  // East and Fraud remain.
  filters.remove(filters.chips[1])
  expect(filters.values).toMatchObject({ region: [2], by_type: [1] })
  filters.choose(type, types)
  filters.apply()
  // Four choices are more than the three that get chips of their own, so they share one with their
  // number.
  expect(labels(filters)).toEqual(['London and East', 'Type: 4'])
  filters.clear()
  expect(filters.values).toEqual(nothing)
  // Two calls of `apply`, two of `remove` and one of `clear`; starting, choosing and cancelling
  // load nothing.
  expect(loads).toBe(5)
})

test('two days of one’s own take the place of a period, and the other way round', () => {
  const filters = new ListFilters([{ fields: [range, from] }])
  filters.choose(range, [{ id: '3', label: 'Last 7 days' }])
  filters.apply()
  expect(filters.values).toEqual({ by_date_range: '3' })
  filters.choose(from, [{ id: '05/03/2024', label: '05/03/2024' }])
  filters.apply()
  // The day empties the period and sends 1 in its place. Once a period is chosen again the day is
  // emptied, and the 1 goes with it.
  expect(filters.values).toEqual({ by_date_range: 1, by_custom_date_from: '05/03/2024' })
  filters.choose(range, [{ id: '3', label: 'Last 7 days' }])
  filters.apply()
  expect(filters.values).toEqual({ by_date_range: '3' })
})

test("a screen begins with the user's places, or with what was saved", async () => {
  await signIn('tom.brandt@example.org')
  const filters = new ListFilters([places])
  await filters.start()
  expect(labels(filters)).toEqual(['Quayside Car Park'])
  filters.clear()
  // `clear` leaves nothing applied, while `reset` puts the user's places back into the draft,
  // where they wait for `apply`.
  filters.reset()
  filters.apply()
  expect(labels(filters)).toEqual(['Quayside Car Park'])

  // Saved ids are compared as text, so '1' finds region 1, and its country is filled in from the
  // record.
  await filters.start({ places: { region: ['1'] }, fields: { by_type: types.slice(0, 1) } })
  expect(filters.values).toMatchObject({ country: [1], region: [1], zone: 0, venue: 0 })
  const later = new ListFilters([places])
  await later.start(filters.saved)
  expect(later.values).toEqual(filters.values)
})

test("a list may begin with everything and only offer the user's places", async () => {
  await signIn('tom.brandt@example.org')
  const filters = new ListFilters([places], undefined, { placesOffered: true })
  await filters.start()
  // The draft goes back to the offered places, not to the empty filter that is applied, so the
  // next `apply` makes them count.
  filters.cancel()
  expect(labels(filters)).toEqual([])
  filters.apply()
  expect(labels(filters)).toEqual(['Quayside Car Park'])
  filters.clear()
  // The first `apply` ended the offer, so cancelling now returns to the empty filter.
  filters.cancel()
  filters.apply()
  expect(labels(filters)).toEqual([])
})

test('saved places filter the list although nothing tells what they are, and are not forgotten', async () => {
  await signIn()
  const filters = new ListFilters([places])
  const get = vi.spyOn(filterPreselection, 'get').mockRejectedValue(new Error('No network'))
  await filters.start({ places: { venue: [1, 2] } })
  get.mockRestore()
  // Two places would get a chip each if their names were known; until then they are only counted.
  expect([filters.values.venue, filters.saved?.places?.venue, labels(filters)]).toEqual([
    [1, 2],
    [1, 2],
    ['2 venues'],
  ])
  await filters.retry()
  expect([filters.values.venue, labels(filters).length]).toEqual([[1, 2], 2])
})

test('a list doesn’t wait for places that the device never had, and is narrowed once they come', async () => {
  await signIn('tom.brandt@example.org')
  let give = (_: LocationRecord) => {}
  // The real list is fetched before `get` is replaced, so that `give` can hand it over later.
  const [list, known] = [await filterPreselection.get(), vi.spyOn(filterPreselection, 'stored')]
  known.mockResolvedValue(undefined)
  const get = vi.spyOn(filterPreselection, 'get')
  get.mockImplementation(() => new Promise((resolve) => (give = resolve)))
  const loaded = vi.fn()
  const [filters, chosen] = [1, 2].map(() => new ListFilters([places, { fields: [type] }]))
  await filters.start(undefined, loaded)
  // `start` is done although the places are still pending, and the list shows everything until
  // then.
  expect([labels(filters), loaded.mock.calls]).toEqual([[], []])
  give(list)
  await expect.poll(() => loaded).toHaveBeenCalledOnce()
  expect(labels(filters)).toEqual(['Quayside Car Park'])

  await chosen.start(undefined, loaded)
  chosen.choose(type, types.slice(0, 1))
  chosen.apply()
  // The places come after somebody applied a type, so they neither replace that choice nor load
  // the list again; the one call is from the first filter.
  give(list)
  await expect.poll(() => chosen.record.state).toBe('there')
  expect([labels(chosen), loaded.mock.calls.length]).toEqual([['Type: Theft'], 1])
  vi.restoreAllMocks()
})
