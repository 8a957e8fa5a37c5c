/*
 * Assigns people to venues and keeps the place where they are filed, four columns copied from a
 * venue into users, in step with that. The schema does so with a trigger for venues that move and
 * an UPDATE at its end, and placeStaff runs the same kind of statement for one person. firstData
 * walks through the teams, has employ make or complete each user and then adds the staff_venues
 * rows. grow adds further people in bulk with two SQL statements.
 */
import { Chance } from '../invented'
import type { Sizes, Store } from '../store'
import { person, tellOnly } from './accounts'
import { levels } from './fixed/levels'
import { downloaded, PELLMOOR } from './organisation'

export const after = ['accounts', 'venues']

/** Where directories and maps have a venue, and those who work there. */
const place = 'company_id, region_id, latitude, longitude'
/**
 * Puts the table in front of each column, so that venues gives venues.company_id, venues.region_id
 * and so on. Both sides of an assignment or comparison thus keep the same order.
 */
const placeIn = (table: string) => place.replace(/\w+/g, (column) => `${table}.${column}`)

/**
 * Builds the UPDATE that files people at the first of their venues in the given order. It passes
 * over whoever has no venue, as the empty subquery would set all four columns to null, and whoever
 * is already filed at one of theirs. IS is used because it takes two nulls as equal, where = would
 * not. For placeStaff the named venue sorts first, since a false IS NOT counts as 0; without a
 * name the lowest venue_id wins.
 */
const placed = (who: string, order: string) => {
  const theirs = 'FROM staff_venues JOIN venues ON venues.id = venue_id WHERE user_id = users.id'
  return `UPDATE users SET (${place}) = (SELECT ${placeIn('venues')} ${theirs} ORDER BY ${order} LIMIT 1)
    WHERE ${who} AND EXISTS (SELECT 1 ${theirs})
      AND NOT EXISTS (SELECT 1 ${theirs} AND (${placeIn('venues')}) IS (${placeIn('users')}))`
}

/**
 * The trigger venue_moved compares people with the old place of the venue, so those who work there
 * but are filed elsewhere stay put. The UPDATE at the end runs with the schema each time, and
 * finds nobody to change once all are filed at one of their venues.
 */
export const schema = `
  -- The venues that somebody is assigned to, and whether they hold its keys, the first to be called first.
  CREATE TABLE IF NOT EXISTS staff_venues (
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    venue_id INTEGER NOT NULL REFERENCES venues (id) ON DELETE CASCADE,
    keyholder INTEGER NOT NULL DEFAULT 0,
    keyholder_priority INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (user_id, venue_id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS staff_by_venue ON staff_venues (venue_id, keyholder_priority);
  ${downloaded('staff_venues', {
    organisation: (row) => `(SELECT org_id FROM users WHERE id = ${row}.user_id)`,
    matters: changesKeyholding,
  })}
  CREATE TRIGGER IF NOT EXISTS own_venue_added AFTER INSERT ON staff_venues BEGIN ${tellOnly('NEW.user_id')} END;
  CREATE TRIGGER IF NOT EXISTS own_venue_gone AFTER DELETE ON staff_venues BEGIN ${tellOnly('OLD.user_id')} END;
  -- Whoever is filed at a venue goes with it.
  CREATE TRIGGER IF NOT EXISTS venue_moved AFTER UPDATE OF ${place} ON venues BEGIN
    UPDATE users SET (${place}) = (${placeIn('NEW')})
    WHERE id IN (SELECT user_id FROM staff_venues WHERE venue_id = NEW.id) AND (${place}) IS (${placeIn('OLD')});
  END;
  -- Until 2.0 people stayed filed at the venue where they began.
  ${placed('1', 'venue_id')};
`

/**
 * Files somebody elsewhere once none of their venues lies where they are filed: at the first one named, if they work there.
 * Whoever has none stays where they were.
 */
export const placeStaff = (store: Store, id: number, first?: number): void =>
  void store.run(placed('id = :id', 'venue_id IS NOT :first, venue_id'), { id, first: first || null })

/** Reports ask at once whether a venue has a keyholder; who that is they ask the service. */
function changesKeyholding(event: string, row: string): string {
  // True only if the venue gains its first keyholder or loses its last: a second one added beside
  // another changes nothing. An update has to flip the flag, while an insert or delete has to
  // concern a row that has it. This must stay a function declaration, since schema calls it while
  // the module loads, before this line is reached.
  return `${event === 'UPDATE' ? 'OLD.keyholder IS NOT NEW.keyholder' : `${row}.keyholder = 1`}
      AND NOT EXISTS (SELECT 1 FROM staff_venues AS others
        WHERE others.venue_id = ${row}.venue_id AND others.user_id <> ${row}.user_id AND others.keyholder = 1)`
}

/**
 * The order of the levels in a team, and of the names in each, is the order in which firstData
 * hands out keyholder priorities.
 */
type Team = Partial<Record<keyof typeof levels, string[]>>

/** Who works where; the managers and the first officer hold the keys. */
const teams: [venues: string[], team: Team][] = [
  [
    ['Harbour Gate Centre', 'Quayside Car Park'],
    {
      administrator: ['Dana Whitlow'],
      venueManager: ['Nia Prosser'],
      officer: ['Mara Osei', 'Callie Drummond'],
      guard: ['Emre Sakal'],
      controlRoom: ['Idris Calloway'],
    },
  ],
  [['Quayside Car Park'], { guard: ['Tom Brandt'] }],
  [['Northfield Park'], { venueManager: ['Beth Anscombe'], officer: ['Rowan Tilley'] }],
  [
    ['Station Arcade'],
    { venueManager: ['Hugo Lambourne'], controlRoom: ['Joel Penhale'], officer: ['Priya Nandan'] },
  ],
  [['Old Mill Outlet'], { venueManager: ['Gwen Ashdown'], officer: ['Sofia Quarrie'] }],
  [
    ['Tramyard Centre', 'Tramyard Car Park'],
    { venueManager: ['Femi Adewale'], officer: ['Owen Tarrant', 'Kit Marlowe-Dunn'] },
  ],
  [
    ['Lockside Centre', 'Meridian Hall'],
    {
      venueManager: ['Ines Carvalhal'],
      officer: ['Piotr Zawada', 'Ada Thistlewood'],
      controlRoom: ['Sunil Barot'],
    },
  ],
  [
    ['Lace Hill Centre', 'Lace Hill Car Park'],
    { venueManager: ['Moira Selkirk'], officer: ['Dev Chaturani'], guard: ['Luke Farrant'] },
  ],
  [
    ['Foundry Square Centre', 'Foundry Square Car Park'],
    { manager: ['Harriet Boyle-Reed'], officer: ['Amir Rostami', 'Zoe Pinnock'] },
  ],
  [
    ['Ropewalk Centre', 'Ropewalk Car Park'],
    { venueManager: ['Tamsin Vosper'], officer: ['Gareth Penrose'] },
  ],
  [['Taff Embankment Centre'], { venueManager: ['Rhys Maddock'], officer: ['Elena Fusco'] }],
  [
    ['Weavers Yard Centre', 'Weavers Yard Car Park'],
    { manager: ['Colin Attwater'], officer: ['Yusuf Demirel', 'Megan Oakes'], controlRoom: ['Tara Whelan'] },
  ],
  [['Keelmen Centre'], { venueManager: ['Stan Robledo'], officer: ['Freya Lindqvist'] }],
  [
    ['Castle Wynd Arcade', 'Wynd End Car Park'],
    { venueManager: ['Isla Kinnaird'], officer: ['Ewan Strachan'] },
  ],
  [['Pellmoor House'], { manager: ['Ravi Imlay'], auditor: ['Lena Marsh', 'Victor Haslam'] }],
  [['Fellfoot Lodges', 'Fellfoot Shop'], { administrator: ['Elin Varga'], officer: ['Jonas Wetherell'] }],
]

/** Nobody is ever deleted. */
export const isInvented = (store: Store) =>
  store.count('users WHERE email = ?', [person('Piotr Zawada', levels.officer, PELLMOOR).email]) > 0

/**
 * Everybody at these levels holds the keys, however many a team has; an officer does so only as
 * the first in the list.
 */
const keyholders: (keyof typeof levels)[] = ['administrator', 'manager', 'venueManager']

export function firstData(store: Store): void {
  const chance = new Chance('telephone numbers')
  for (const [names, team] of teams) {
    // The names travel as one JSON array, so a single parameter is enough for a list of any
    // length. At least one of them has to exist, because the venue with the lowest id, not the one
    // named first, gives each member of the team their organisation and address.
    const venues = store.all<Place>(
      'SELECT * FROM venues WHERE name IN (SELECT value FROM json_each(?)) ORDER BY id',
      [JSON.stringify(names)],
    )
    // Counts through the whole team and starts again with the next. An administrator, a venue
    // manager and two officers get 1, 2, 3 and 0: the second officer has no keys and so no place
    // in the order.
    let priority = 0
    for (const [level, people] of Object.entries(team) as [keyof typeof levels, string[]][]) {
      for (const [index, name] of people.entries()) {
        const user_id = employ(store, name, level, venues[0], chance)
        const keyholder = keyholders.includes(level) || (level === 'officer' && index === 0)
        if (keyholder) priority++
        // The same priority holds at each venue of the team.
        for (const { id: venue_id } of venues) {
          store.insert('staff_venues', {
            user_id,
            venue_id,
            keyholder,
            keyholder_priority: keyholder ? priority : 0,
          })
        }
      }
    }
  }
}

/**
 * The columns of a venue that employ copies to a person or uses to work out their details.
 */
interface Place {
  id: number
  org_id: number
  company_id: number
  country_id: number
  region_id: number
  city: string
  postcode: string
  latitude: number
  longitude: number
}

/** Takes somebody on at a place, or completes those who could sign in before; answers their id. */
function employ(
  store: Store,
  name: string,
  level: keyof typeof levels,
  place: Place,
  chance: Chance,
): number {
  // The email that person makes from name, level and organisation is what tells whether somebody
  // is already there, so changing how it is made would take everybody on a second time.
  const somebody = person(name, levels[level], place.org_id)
  const known = store.one<{ id: number }>('SELECT id FROM users WHERE email = ?', [somebody.email])
  // The row has to exist before the update, because the reference is made from its id: 7 gives
  // PM1007.
  const id = known?.id ?? store.insert('users', somebody)
  // Pads to three digits, so 7 becomes 007 and the numbers keep their length.
  const digits = () => String(chance.below(1000)).padStart(3, '0')
  // The details of somebody already known are overwritten too. In the date of birth the day starts
  // at 10 and stays below 28, and the month has a single digit after the fixed 0, so neither needs
  // padding and each month has that day.
  store.update('users', id, {
    company_id: place.company_id,
    region_id: place.region_id,
    reference: `PM${1000 + id}`,
    work_mobile: `07700 900${digits()}`,
    personal_mobile: `07700 900${digits()}`,
    home_number: `01632 960${digits()}`,
    work_extension: `4${digits()}`,
    latitude: place.latitude,
    longitude: place.longitude,
    profile: {
      dob_usr: `${10 + chance.below(18)}/0${1 + chance.below(9)}/${1962 + chance.below(40)}`,
      nationality_usr: 'British',
      address_usr: `${1 + chance.below(120)} Well Lane`,
      town_usr: place.city,
      postcode_usr: place.postcode,
      country_usr: place.country_id,
      emergency_contact_name_usr: `Sam ${somebody.last_name}`,
      emergency_contact_tel_usr: `07700 900${digits()}`,
      emergency_contact_rel_usr: chance.of(['Partner', 'Parent', 'Friend']),
    },
  })
  return id
}

/** Repeats the staff under other combinations of their names, each at a venue of their own. */
export function grow(store: Store, { staff: wanted }: Sizes): void {
  const known = store.count('users WHERE org_id = ?', [PELLMOOR])
  // Used for the columns of the INSERT and again for its SELECT, so the two lists cannot drift
  // apart.
  const same = `org_id, access_level, level_name, job, category_id, company_id, region_id, work_mobile, personal_mobile,
    home_number, work_extension, latitude, longitude, profile`
  // Taken before the insert, so that the second statement can tell the new people from those who
  // were there.
  const { last } = store.one<{ last: number }>('SELECT max(id) AS last FROM users')!
  // The remainder of n picks the person to repeat and the quotient the last name. With 50 known, n
  // = 120 takes everything from place 20 but the last name from place 2, and adds 120 to it.
  // Places count from 0 to suit the remainder. The last condition matters if nobody is missing:
  // the recursion still yields its first number, 1, which would add one person too many.
  store.run(
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < :missing),
     patterns AS (SELECT *, row_number() OVER (ORDER BY id) - 1 AS place FROM users WHERE org_id = :organisation)
     INSERT INTO users (${same}, first_name, last_name, email, reference)
     SELECT ${same}, first_name,
       (SELECT last_name FROM patterns AS others WHERE others.place = n / :known % :known) || ' ' || n,
       'staff' || n || '@example.org', 'PX' || n
     FROM numbers JOIN patterns ON place = n % :known WHERE n <= :missing`,
    { missing: wanted - known, organisation: PELLMOOR, known },
  )
  // Spreads the new people over the venues by their id: with 12 venues, id 100 leaves 4 and goes
  // to the fifth. Here places count from 1, hence the 1 that is added. Odd ids hold the keys with
  // priority 1, even ones have 0 for both.
  store.run(
    `WITH places AS (SELECT id, row_number() OVER (ORDER BY id) AS place FROM venues WHERE org_id = :organisation)
     INSERT INTO staff_venues (user_id, venue_id, keyholder, keyholder_priority)
     SELECT users.id, places.id, users.id % 2, users.id % 2 FROM users
     JOIN places ON place = 1 + users.id % (SELECT count(*) FROM places)
     WHERE users.id > :last AND users.org_id = :organisation`,
    { last, organisation: PELLMOOR },
  )
}
