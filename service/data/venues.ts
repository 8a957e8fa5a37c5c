/*
 * Creates the tables of venues and their further sectors, and fills the first with invented venues
 * of two organisations. The venues come from a nested list by region, zone and town; the ending of
 * a name decides its company, sector, category and areas, and the town decides its address and
 * position. References are written as ids found by name, so the rows they point to have to be
 * entered earlier. Growing then copies the venues of one organisation in a single statement, with
 * new names, numbers and positions.
 */
import { Chance } from '../invented'
import type { Sizes, Store } from '../store'
import { towns } from './fixed/towns'
import { changeOf, downloaded, PELLMOOR, TARNBROOK } from './organisation'
import { countries } from './places'

/**
 * While venues are entered, their regions, zones, companies and the like are looked up by name, so
 * those have to be there already.
 */
export const after = ['places']

/**
 * Areas are kept as text such as "4,9", so no foreign key checks them. The key of further_sectors
 * keeps a venue from having the same further sector twice, and its rows go when the venue or the
 * sector is deleted.
 */
export const schema = `
  CREATE TABLE IF NOT EXISTS venues (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    company_id INTEGER REFERENCES companies (id),
    sector_id INTEGER REFERENCES sectors (id),
    category_id INTEGER REFERENCES venue_categories (id),
    country_id INTEGER REFERENCES countries (id),
    region_id INTEGER REFERENCES regions (id),
    zone_id INTEGER REFERENCES zones (id),
    name TEXT NOT NULL COLLATE NOCASE,
    site_number TEXT NOT NULL DEFAULT '',
    code TEXT NOT NULL DEFAULT '',
    cost_center TEXT NOT NULL DEFAULT '',
    active INTEGER NOT NULL DEFAULT 1,
    telephone TEXT NOT NULL DEFAULT '',
    email TEXT NOT NULL DEFAULT '',
    address TEXT NOT NULL DEFAULT '',
    address2 TEXT NOT NULL DEFAULT '',
    address3 TEXT NOT NULL DEFAULT '',
    city TEXT NOT NULL DEFAULT '',
    county TEXT NOT NULL DEFAULT '',
    postcode TEXT NOT NULL DEFAULT '',
    latitude REAL,
    longitude REAL,
    police_force INTEGER REFERENCES police_forces (id),
    -- Ids of its areas with commas between them.
    areas TEXT NOT NULL DEFAULT ''
  );
  CREATE INDEX IF NOT EXISTS venues_by_name ON venues (org_id, name);
  -- Searching while somebody types reads this index alone, not the wide rows behind it.
  CREATE INDEX IF NOT EXISTS venues_by_words ON venues (org_id, name, site_number, code);
  CREATE INDEX IF NOT EXISTS venues_by_region ON venues (org_id, region_id);
  CREATE INDEX IF NOT EXISTS venues_by_zone ON venues (org_id, zone_id);
  -- What a venue is besides the sector that its own row names.
  CREATE TABLE IF NOT EXISTS further_sectors (
    venue_id INTEGER NOT NULL REFERENCES venues (id) ON DELETE CASCADE,
    sector_id INTEGER NOT NULL REFERENCES sectors (id) ON DELETE CASCADE,
    PRIMARY KEY (venue_id, sector_id)
  ) WITHOUT ROWID;
  ${downloaded('venues', { matters: changeOf('name', 'active', 'latitude', 'longitude', 'country_id', 'region_id', 'zone_id') })}
`

/** Each venue with each of its sectors, as a table. */
export const sectorsOfVenues = `(SELECT id AS venue_id, sector_id FROM venues
  UNION ALL SELECT venue_id, sector_id FROM further_sectors)`

/** What the end of a venue's name says about it: company, sector, category and its areas. */
const kinds: [ending: string, company: string, sector: string, category: string, areas: string[]][] = [
  [
    'Centre',
    'Pellmoor Centres',
    'Shopping centres',
    'City site',
    ['Shop floor', 'Entrance', 'Food court', 'Toilets', 'Stairs and lifts', 'Loading bay', 'Car park'],
  ],
  [
    'Arcade',
    'Pellmoor Centres',
    'Shopping centres',
    'City site',
    ['Shop floor', 'Entrance', 'Stairs and lifts'],
  ],
  ['Car Park', 'Pellmoor Parking', 'Car parks', 'City site', ['Car park', 'Stairs and lifts', 'Entrance']],
  [
    'Park',
    'Pellmoor Centres',
    'Shopping centres',
    'Out of town',
    ['Shop floor', 'Entrance', 'Car park', 'Loading bay'],
  ],
  [
    'Outlet',
    'Larkmere Outlets',
    'Outlets',
    'Out of town',
    ['Shop floor', 'Stockroom', 'Food court', 'Toilets', 'Car park'],
  ],
  [
    'Store',
    'Brayle and Tam',
    'Department stores',
    'City site',
    ['Shop floor', 'Stockroom', 'Entrance', 'Toilets', 'Stairs and lifts'],
  ],
  ['Hall', 'Halden Live', 'Events', 'City site', ['Entrance', 'Seating', 'Back stage', 'Toilets']],
  ['House', 'Pellmoor Centres', 'Offices', 'Support site', ['Office', 'Entrance']],
  ['Lodges', 'Tarnbrook Estates', 'Holiday parks', 'Seasonal', ['Entrance', 'Car park']],
  ['Shop', 'Tarnbrook Estates', 'Shops', 'Open all year', ['Shop floor', 'Stockroom']],
]

/**
 * The key joins region and zone with a slash, as in "North/Mersey". Each entry begins with the
 * town, and whatever follows is the name of a venue there.
 */
type Zones = Record<string, [town: string, ...venues: string[]][]>

/** The venues of each zone by town, the region before the zone. */
const venues: Record<number, Zones> = {
  [PELLMOOR]: {
    'South/Solent Coast': [
      ['Southampton', 'Harbour Gate Centre', 'Quayside Car Park', 'Brayle and Tam Southampton Store'],
      ['Portsmouth', 'Northfield Park', 'Spitsand Hall'],
      ['Brighton', 'Station Arcade', 'Laine End Car Park'],
      ['Bournemouth', 'Old Mill Outlet', 'Chine View Car Park'],
    ],
    'South/Thames Valley': [['Reading', 'Kennet Wharf Centre', 'Pellmoor House', 'Restricted']],
    'London and East/Thames Valley': [['Oxford', 'Turnpike Arcade', 'Brayle and Tam Oxford Store']],
    'London and East/Inner London': [
      ['Croydon', 'Tramyard Centre', 'Tramyard Car Park'],
      ['Stratford', 'Lockside Centre', 'Meridian Hall', 'Brayle and Tam Stratford Store'],
    ],
    'London and East/Anglia': [
      ['Norwich', 'Wherry Lane Arcade', 'Reedcutters Outlet'],
      ['Cambridge', 'Osier Court Centre'],
    ],
    'Midlands/East Midlands': [
      ['Nottingham', 'Lace Hill Centre', 'Lace Hill Car Park', 'Trent Side Hall'],
      ['Leicester', 'Soar Bridge Park', 'Brayle and Tam Leicester Store'],
    ],
    'Midlands/West Midlands': [
      ['Birmingham', 'Foundry Square Centre', 'Foundry Square Car Park', 'Canal Street Hall'],
      ['Coventry', 'Ribbon Factory Outlet', 'Spon Lane Car Park'],
    ],
    'West and Wales/Severn': [
      ['Bristol', 'Ropewalk Centre', 'Ropewalk Car Park', 'Tide House'],
      ['Gloucester', 'Docklands Mill Outlet'],
    ],
    'West and Wales/South Wales': [
      ['Cardiff', 'Taff Embankment Centre', 'Brayle and Tam Cardiff Store'],
      ['Swansea', 'Copper Quay Park', 'Copper Quay Car Park'],
    ],
    'North/Mersey': [
      ['Liverpool', 'Salthouse Row Centre', 'Salthouse Car Park'],
      [
        'Manchester',
        'Weavers Yard Centre',
        'Weavers Yard Car Park',
        'Brayle and Tam Manchester Store',
        'Medlock Hall',
      ],
    ],
    'North/Yorkshire': [
      ['Leeds', 'Aireside Arcade', 'Aireside Car Park'],
      ['Sheffield', 'Cutlers Park', 'Whetstone Outlet'],
    ],
    'North/Tyne and Tees': [
      ['Newcastle upon Tyne', 'Keelmen Centre', 'Keelmen Car Park'],
      ['Middlesbrough', 'Ironmasters Park'],
    ],
    'Scotland and Borders/Clyde': [
      ['Glasgow', 'Broomielaw Row Centre', 'Broomielaw Car Park', 'Shipwrights Hall'],
    ],
    'Scotland and Borders/Forth': [
      ['Edinburgh', 'Castle Wynd Arcade', 'Brayle and Tam Edinburgh Store', 'Wynd End Car Park'],
      ['Berwick-upon-Tweed', 'Tweedmouth Outlet'],
    ],
  },
  [TARNBROOK]: {
    'Lakes/Kendal': [['Kendal', 'Fellfoot Lodges', 'Fellfoot Shop', 'Heron Beck Lodges']],
    'Lakes/Carlisle': [['Carlisle', 'Eden Bank Lodges', 'Eden Bank Shop']],
  },
}

export function firstData(store: Store): void {
  // Object.entries turns the organisation's number into text. The lookup gets it as a number
  // again, while the INTEGER column converts the text by itself when the row is stored.
  for (const [organisation, zones] of Object.entries(venues)) {
    const ids = idsByName(store, Number(organisation))
    // Each organisation draws from a Chance of its own, so a longer list for one takes no draws
    // from the other.
    const chance = new Chance(`venues of ${organisation}`)
    for (const [place, byTown] of Object.entries(zones)) {
      // Ids are found by the zone's name alone, so "Thames Valley", which stands under two
      // regions, leads to the same zone id in both.
      const [region, zone] = place.split('/')
      for (const [town, ...names] of byTown) {
        for (const name of names) {
          // The two spread objects share no field, so their order doesn't matter. What neither
          // sets, such as active, takes the default of its column.
          store.insert('venues', {
            org_id: organisation,
            region_id: ids.regions[region],
            zone_id: ids.zones[zone],
            police_force: ids.forces[zone],
            ...described(name, ids),
            ...located(town, name, chance),
          })
        }
      }
    }
  }
}

/**
 * Each entry leads from a name to an id. The one for forces is different: its names are those of
 * zones and its ids those of police forces.
 */
type Ids = Record<
  'regions' | 'zones' | 'forces' | 'companies' | 'sectors' | 'venue_categories' | 'areas',
  Record<string, number>
>

/**
 * Reads all the names of one organisation at once, so that entering a venue needs no query for
 * each reference.
 */
function idsByName(store: Store, organisation: number): Ids {
  // Table and column become part of the SQL text, so they have to be fixed names from the code, as
  // they are below. Where a name occurs twice in a table, the last row read wins.
  const named = (table: string, value = 'id') =>
    Object.fromEntries(
      store
        .all<{ name: string; value: number }>(
          `SELECT name, ${value} AS value FROM ${table} WHERE org_id = ?`,
          [organisation],
        )
        .map(({ name, value }) => [name, value]),
    )
  return {
    regions: named('regions'),
    zones: named('zones'),
    forces: named('zones', 'police_force'),
    companies: named('companies'),
    sectors: named('sectors'),
    venue_categories: named('venue_categories'),
    areas: named('areas'),
  }
}

/**
 * Turns the ending of a name into the ids that go with it. "Tide House" ends in "House" and so
 * becomes an office of Pellmoor Centres at a support site.
 */
function described(name: string, ids: Ids) {
  // The first match counts, so longer endings have to stand before shorter ones they contain:
  // "Quayside Car Park" also ends in "Park" and would become a shopping centre if that came first.
  const kind = kinds.find(([ending]) => name.endsWith(ending))
  // One that is called "Restricted" stands for a site that lists don't name.
  if (!kind) return { name }
  const [, company, sector, category, areas] = kind
  // Areas are joined with commas, so ids 4 and 9 become "4,9". An area whose name isn't found
  // would leave a gap, as in "4,,9".
  return {
    name,
    company_id: ids.companies[company],
    sector_id: ids.sectors[sector],
    category_id: ids.venue_categories[category],
    areas: areas.map((area) => ids.areas[area]).join(),
  }
}

const streets = [
  'Market Street',
  'Mill Lane',
  'Chandler Row',
  'Tannery Road',
  'Orchard Way',
  'Signal Hill',
  'Weir Street',
]

/** An address in a town, some hundred metres from its middle. */
function located(town: string, name: string, chance: Chance) {
  // Each town in the list of venues has to be among the known towns as well, spelt the same way.
  // Otherwise there is nothing to take apart here and entering the venues fails.
  const [, county, country, outcode, latitude, longitude] = towns.find(([known]) => known === town)!
  // Gives a shift of at most 0.007 degrees either way. A draw of 1050 becomes 0.0035 degrees,
  // which is about 390 metres from south to north. Latitude and longitude each call it for a shift
  // of their own.
  const away = () => (chance.below(1400) - 700) / 100_000
  // A draw of 4242 gives site number 5243, and "Harbour Gate Centre" gets the code "HGC43" from
  // its capitals and the last two digits. Site numbers stay below 10000, which leaves the higher
  // ones to the venues that growing adds.
  const number = 1001 + chance.below(8000)
  // Draws are taken in the order of the fields, so a new draw in the middle changes what the later
  // ones get. The telephone range and the mail domain are both set aside for made-up use and reach
  // nobody.
  return {
    country_id: countries[country],
    site_number: String(number),
    code: `${name.replace(/[^A-Z]/g, '')}${number % 100}`,
    cost_center: `CC${300 + chance.below(600)}`,
    telephone: `01632 960${String(chance.below(1000)).padStart(3, '0')}`,
    email: `${name.toLowerCase().replace(/\W+/g, '.')}@example.org`,
    address: `${1 + chance.below(90)} ${chance.of(streets)}`,
    city: town,
    county,
    postcode: `${outcode} ${1 + chance.below(9)}${chance.of([...'ABDEFGHJ'])}${chance.of([...'LNPQRSTU'])}`,
    latitude: Number((latitude + away()).toFixed(5)),
    longitude: Number((longitude + away()).toFixed(5)),
  }
}

/** Repeats the venues, numbered, around where they are. */
export function grow(store: Store, { venues: wanted }: Sizes): void {
  // Counts one organisation only. The number says both how many venues are still missing and how
  // many patterns there are to go round.
  const known = store.count('venues WHERE org_id = ?', [PELLMOOR])
  // Used for the columns to fill and again for the values to copy, so both stay in the same order.
  // Columns named neither here nor in the statement, such as email, get their defaults.
  const same = `org_id, company_id, sector_id, category_id, country_id, region_id, zone_id, cost_center, telephone,
    address, city, county, postcode, police_force, areas`
  // Goes round the patterns: with 40 known, n = 1 copies the second, n = 39 the last and n = 40
  // the first. The copy for n = 1 has " 2" after its name, site number 10001 and "-1" after its
  // code, and moves by -0.1852 and -0.1636 degrees. Dividing by 2500.0 rather than 2500 keeps the
  // fractions. The recursion yields n = 1 even if nothing is missing, and the last condition drops
  // it.
  store.run(
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < :missing),
     patterns AS (SELECT *, row_number() OVER (ORDER BY id) AS place FROM venues WHERE org_id = :organisation)
     INSERT INTO venues (${same}, name, site_number, code, latitude, longitude)
     SELECT ${same}, name || ' ' || (n + 1), 10000 + n, code || '-' || n,
       round(latitude + (n * 37 % 1000 - 500) / 2500.0, 5), round(longitude + (n * 91 % 1000 - 500) / 2500.0, 5)
     FROM numbers JOIN patterns ON place = 1 + n % :known WHERE n <= :missing`,
    { missing: wanted - known, organisation: PELLMOOR, known },
  )
}
