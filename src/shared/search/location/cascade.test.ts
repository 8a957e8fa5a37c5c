/*
 * Checks the rules of the location filter on one small record of countries, regions, zones and
 * venues. `after` starts from the preselected filter and replays a list of choices through
 * `choose`, handing each result to the next step. The tests then read the outcome in two ways:
 * `locationValues` for what is chosen and `offeredIds` for what can still be chosen. Ids appear
 * partly as numbers and partly as text, so the comparisons between them are tested along the way.
 */
import { describe, expect, test } from 'vitest'
import {
  choose,
  locationValues,
  preselected,
  shownLevels,
  venueConditions,
  type LocationFilter,
} from './cascade'
import { idOf, type Entries, type Level, type LocationRecord } from './locations'

/**
 * Venues carry their organisation's name, not its id, so the names must equal those under
 * `organisations` below.
 */
const venue = (
  id: number,
  country: number,
  region: number,
  zone: number | null,
  sector: number,
  organisation: string,
) => ({
  id,
  venue_name: `Venue ${id}`,
  country_vns: country,
  region_vns: region,
  zone_vns: zone,
  sector_id: sector,
  organisation,
})

// Region 2 lies in both countries, zone 21 in regions 2 and 1.
const record: LocationRecord = {
  country: [
    { id_cnt: 1, name_cnt: 'England' },
    { id_cnt: 2, name_cnt: 'Wales' },
  ],
  regions: [
    { id_rgs: 1, name_rgs: 'South', country: [{ id_cnt: 1 }] },
    { id_rgs: 2, name_rgs: 'West', country: [{ id_cnt: '1' }, { id_cnt: '2' }] },
    { id_rgs: 3, name_rgs: 'Valleys', country: [{ id_cnt: 2 }] },
  ],
  zones: [
    { pk_zone: 11, zone_name: 'Coast', region: [{ fk_region: 1 }] },
    { pk_zone: 21, zone_name: 'Severn', region: [{ fk_region: '2' }, { fk_region: 1 }] },
    { pk_zone: 31, zone_name: 'Taff', region: [{ fk_region: 3 }] },
  ],
  venues: {
    data: [
      venue(100, 1, 1, 11, 5, 'Shops'),
      venue(101, 1, 1, 11, 6, 'Parking'),
      venue(200, 1, 2, 21, 5, 'Parking'),
      venue(300, 2, 3, 31, 5, 'Shops'),
      venue(301, 2, 3, null, 6, 'Shops'),
    ],
  },
  sectors: [
    { sector_id: 5, sector_title: 'Centres' },
    { sector_id: 6, sector_title: 'Car parks' },
  ],
  organisations: [
    { id: 8, name: 'Shops' },
    { id: 9, name: 'Parking' },
  ],
}

/**
 * A level and the ids chosen there; a level without ids clears it.
 */
type Step = [level: Level, ...ids: number[]]

function after(steps: Step[], from: LocationRecord = record): LocationFilter {
  return steps.reduce((filter, [level, ...ids]) => {
    // Entries come from the full record, not from what the filter offers at that moment. A step
    // can therefore choose zone 11 after country 2, although that country doesn't offer it.
    const entries = preselected(record).offered[level] as Entries[Level][]
    const id = idOf[level] as (entry: Entries[Level]) => unknown
    return choose(from, filter, level, entries.filter((entry) => ids.includes(Number(id(entry)))) as never)
  }, preselected(from))
}

const offeredIds = (filter: LocationFilter, level: Level) =>
  (filter.offered[level] as Entries[Level][]).map(idOf[level] as never)

describe('choosing', () => {
  // Levels missing from `chosen` must be unrestricted; those missing from `offers` aren't checked.
  // Zone 21 lies in regions 2 and 1, which together lie in both countries, so all of these become
  // chosen, yet venue 200 alone has that zone. Choosing sector 6 after zone 11 offers 101 and also
  // 301 from elsewhere, because a choice of sectors lifts the bounds of the places while these
  // stay chosen.
  test.each<{
    steps: Step[]
    chosen: Partial<Record<Level, number[]>>
    offers?: Partial<Record<Level, number[]>>
  }>([
    {
      steps: [],
      chosen: {},
      offers: { region: [1, 2, 3], zone: [11, 21, 31], venue: [100, 101, 200, 300, 301] },
    },
    {
      steps: [['country', 2]],
      chosen: { country: [2] },
      offers: { region: [2, 3], zone: [21, 31], venue: [300, 301] },
    },
    {
      steps: [['region', 2]],
      chosen: { country: [1, 2], region: [2] },
      offers: { zone: [21], venue: [200] },
    },
    {
      steps: [
        ['country', 2],
        ['zone', 11],
      ],
      chosen: { country: [1], region: [1], zone: [11] },
      offers: { venue: [100, 101] },
    },
    {
      steps: [['zone', 21]],
      chosen: { country: [1, 2], region: [1, 2], zone: [21] },
      offers: { venue: [200] },
    },
    {
      steps: [['venue', 100, 300]],
      chosen: { country: [1, 2], region: [1, 3], zone: [11, 31], venue: [100, 300] },
      offers: { venue: [100, 101, 200, 300, 301] },
    },
    {
      steps: [
        ['sector', 5],
        ['zone', 11],
      ],
      chosen: { sector: [5], country: [1], region: [1], zone: [11] },
      offers: { venue: [100] },
    },
    {
      steps: [
        ['sector', 5],
        ['organisation', 9],
      ],
      chosen: { sector: [5], organisation: [9] },
      offers: { venue: [200] },
    },
    {
      steps: [
        ['organisation', 9],
        ['zone', 31],
      ],
      chosen: { organisation: [9], country: [2], region: [3], zone: [31] },
      offers: { venue: [] },
    },
    {
      steps: [
        ['zone', 11],
        ['sector', 6],
      ],
      chosen: { sector: [6], country: [1], region: [1], zone: [11] },
      offers: { venue: [101, 301] },
    },
  ])('$steps gives $chosen', ({ steps, chosen, offers = {} }) => {
    const filter = after(steps)
    // Filling in 0 for the rest makes the comparison fail when a choice spills over to a level
    // that it shouldn't touch.
    const none = { sector: 0, organisation: 0, country: 0, region: 0, zone: 0, venue: 0 }
    expect(locationValues(filter)).toEqual({ ...none, ...chosen })
    for (const [level, ids] of Object.entries(offers)) expect(offeredIds(filter, level as Level)).toEqual(ids)
  })
})

test('what no longer fits is dropped, and what still fits stays', () => {
  const places = after([
    ['zone', 11, 31],
    ['venue', 100, 300],
  ])
  // Country 2 offers regions 2 and 3 and zones 21 and 31. Of the chosen regions 1 and 3 that
  // leaves 3, of zones 11 and 31 it leaves 31, and venue 100 goes because it lies in country 1.
  expect(locationValues(choose(record, places, 'country', [record.country![1]]))).toMatchObject({
    country: [2],
    region: [3],
    zone: [31],
    venue: [300],
  })
})

// Starts from venue 100, which has chosen country 1, region 1 and zone 11. Clearing the region
// falls back to the country as bound, so venues are still offered; clearing the zone leaves an
// empty set of zones as bound, which no venue meets. Clearing the venue clears the places above it
// but takes nothing from the offers.
test.each<[cleared: Level, left: object, empty: Level[]]>([
  ['country', { country: 0, region: 0, zone: 0, venue: 0 }, ['region', 'zone', 'venue']],
  ['region', { country: [1], region: 0, zone: 0, venue: 0 }, ['zone']],
  ['zone', { country: [1], region: [1], zone: 0, venue: 0 }, ['venue']],
  ['venue', { country: 0, region: 0, zone: 0, venue: 0 }, []],
])('clearing the %s', (level, left, empty) => {
  const filter = choose(record, after([['venue', 100]]), level, [])
  expect(locationValues(filter)).toMatchObject(left)
  const levels: Level[] = ['region', 'zone', 'venue']
  expect(levels.filter((one) => !filter.offered[one].length)).toEqual(empty)
})

test('countries without a region offer nothing below them', () => {
  // Keeps region 1 alone, which lies in country 1, so country 2 has no region left.
  const bare = { ...record, regions: record.regions!.slice(0, 1) }
  const filter = choose(bare, after([['venue', 300]], bare), 'country', [record.country![1]])
  expect(locationValues(filter)).toMatchObject({ country: [2], region: 0, zone: 0, venue: 0 })
  // Venues 300 and 301 do lie in country 2, but without a region the bound is emptied and they
  // aren't offered either.
  expect([filter.offered.region, filter.offered.zone, filter.offered.venue]).toEqual([[], [], []])
})

test("the user's places are chosen at the start", () => {
  // The id '301' is text here and a number in the record; the result holds the record's own entry.
  // The missing zone is skipped, which leaves zone 11 alone.
  const location_selection = [
    { id: 100, country_vns: 1, region_vns: 1, zone_vns: 11 },
    { id: '301', country_vns: 2, region_vns: 3, zone_vns: null },
  ]
  expect(locationValues(preselected({ ...record, location_selection }))).toMatchObject({
    country: [1, 2],
    region: [1, 3],
    zone: [11],
    venue: [100, 301],
  })
})

test('panels show the levels that the organisation wants', () => {
  const filters_to_display = [
    { name: 'zone', active: '1' },
    { name: 'country', active: 0 },
  ]
  // The country is named but switched off, and levels that aren't named stay hidden too.
  expect(shownLevels({ filters_to_display })).toEqual(['zone'])
  expect(shownLevels({})).toEqual([])
})

test('a venue picker is bounded like the list, and a chosen venue does not bound the next', () => {
  const filter = after([
    ['sector', 5],
    ['region', 1],
    ['venue', 100],
  ])
  // Choosing venue 100 keeps the bounds from the step before, so sector and region remain and no
  // condition names the venue. Values are text because bounds hold ids as strings.
  expect(venueConditions(filter)).toEqual([
    { key: 'sector_id', op: 'IN', value: ['5'], join: 'and' },
    { key: 'region_id', op: 'IN', value: ['1'], join: 'and' },
  ])
})
