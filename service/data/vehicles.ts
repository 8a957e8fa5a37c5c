/*
 * Creates the vehicles table and fills it with invented vehicles for one organisation. The first
 * data draws its venues and authors from the workplaces, enters the vehicles, links some of them
 * to offenders and then gives each incident of the vehicle type one of them. The incidents come
 * last because they need the ids and plates that the first step hands back. Growing works on rows
 * that are already there and gives the repeated ones new plates.
 */
import { modules } from '../../src/core/modules'
import { repeatRecords } from '../grow'
import { Chance, daysAgo } from '../invented'
import type { Sizes, Store } from '../store'
import { sentTime } from '../times'
import { typeIds } from './fixed/classification'
import { linkRecords } from './links'
import { workplaces } from './offenders'
import { PELLMOOR } from './organisation'
import { REGISTRATION } from './questions/parking'

export const after = ['offenders']
/**
 * CREATE TABLE IF NOT EXISTS leaves an existing table as it is, so these columns are named here
 * besides the schema. SQLite adds a NOT NULL column to a table only with a default.
 */
export const added = {
  vehicles: {
    kind: 'INTEGER NOT NULL DEFAULT 1',
    asset_number: "TEXT NOT NULL DEFAULT ''",
    title: "TEXT NOT NULL DEFAULT ''",
    category_id: 'INTEGER',
  },
}

/** What the table holds, as lists are asked for it. */
export const vehicleKinds = { vehicle: 1, equipment: 2 }

/**
 * The indexes put the columns compared for equality first and the time of change last, so that
 * rows of one organisation, kind and plate type can be read in order of change without sorting.
 */
export const schema = `
  CREATE TABLE IF NOT EXISTS vehicles (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    -- 1 vehicles, 2 equipment.
    kind INTEGER NOT NULL DEFAULT 1,
    plate TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    -- 1 the whole plate, 2 a part of it.
    plate_type INTEGER NOT NULL DEFAULT 1,
    possible_false_plate INTEGER NOT NULL DEFAULT 0,
    make TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    model TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    colour TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    description TEXT NOT NULL DEFAULT '',
    -- Of equipment only.
    asset_number TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    title TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    category_id INTEGER,
    venue_id INTEGER REFERENCES venues (id),
    created_by INTEGER NOT NULL REFERENCES users (id),
    created TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    updated TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    -- Tax, roadworthiness and the like by the names of the record's fields.
    record TEXT NOT NULL DEFAULT '{}'
  );
  CREATE INDEX IF NOT EXISTS vehicles_by_plate ON vehicles (org_id, plate);
  CREATE INDEX IF NOT EXISTS vehicles_by_change ON vehicles (org_id, kind, updated);
  CREATE INDEX IF NOT EXISTS vehicles_by_type ON vehicles (org_id, kind, plate_type, updated);
  CREATE INDEX IF NOT EXISTS vehicles_by_venue ON vehicles (venue_id, kind, plate_type, updated);
  CREATE INDEX IF NOT EXISTS vehicles_by_author ON vehicles (created_by, kind, plate_type, updated);
  -- Searching reads this index alone, not the wide rows behind it.
  CREATE INDEX IF NOT EXISTS vehicles_by_words ON vehicles (org_id, kind, plate_type, plate, make, model, colour, updated);
`

/**
 * Models stand beside their make, so that a drawn model always belongs to the drawn make.
 */
const makes: [make: string, models: string[]][] = [
  ['Corvane', ['Aster', 'Aster Estate', 'Lyric']],
  ['Tarrow', ['Tern', 'Carrier 300']],
  ['Morrow', ['Six', 'Vista']],
  ['Brightwell', ['Porter', 'Porter Long']],
]
const colours = ['Silver', 'Black', 'White', 'Grey', 'Blue', 'Red', 'Green']
const remarks = [
  'Dent in the left rear door.',
  'Often waits by the taxi rank with the engine running.',
  'Roof rack with ladders, no name on the side.',
  'Seen three times in a bay for disabled people.',
  '',
]
/**
 * I, O, Q and Z are left out. The plates below rely on Q being absent here.
 */
const letters = 'ABCDEFGHJKLMNPRSTUVWXY'.split('')

export function firstData(store: Store): void {
  const chance = new Chance('vehicles')
  const places = workplaces(store, PELLMOOR)
  const offenders = store.all<{ id: number }>('SELECT id FROM offenders WHERE org_id = ?', [PELLMOOR])
  const vehicles = Array.from({ length: 56 }, () => {
    const { venue_id, user_id: created_by } = chance.of(places)
    const [make, models] = chance.of(makes)
    // With R, 5 and the letters K, L and M drawn, the plate becomes "RQ15 KLM" and its end "KLM".
    const end = chance.of(letters) + chance.of(letters) + chance.of(letters)
    // No such plate was ever given out: their second letter is always one of the others.
    const plate = `${chance.of(letters)}Q${10 + chance.below(80)} ${end}`
    // About one in four is known only by its end: the row then holds "KLM" with plate type 2.
    const partial = chance.below(4) === 0
    const day = chance.below(300)
    // The extra day keeps the time in the past, whatever hour is drawn.
    const created = sentTime(daysAgo(day + 1, `${8 + chance.below(12)}:${chance.below(60)}`))
    const id = store.insert('vehicles', {
      org_id: PELLMOOR,
      plate: partial ? end : plate,
      plate_type: partial ? 2 : 1,
      possible_false_plate: Number(chance.below(12) === 0),
      make,
      model: chance.of(models),
      colour: chance.of(colours),
      description: chance.of(remarks),
      venue_id,
      created_by,
      created,
      updated: created,
    })
    if (chance.below(3) === 0) {
      linkRecords(store, [modules.vehicle, id], [modules.offender, chance.of(offenders).id])
    }
    // Hands back the whole plate even where the row holds only its end, since the answers below
    // quote it in full.
    return { id, plate }
  })
  const incidents = store.all<{ id: number }>('SELECT id FROM incidents WHERE org_id = ? AND type_id = ?', [
    PELLMOOR,
    typeIds.vehicle,
  ])
  // Several incidents may draw the same vehicle.
  for (const { id } of incidents) {
    const vehicle = chance.of(vehicles)
    linkRecords(store, [modules.incidentReport, id], [modules.vehicle, vehicle.id])
    store.insert('incident_answers', { incident_id: id, question_id: REGISTRATION, answer: vehicle.plate })
  }
}

/** Under plates of their own. */
export function grow(store: Store, { vehicles }: Sizes): void {
  // For n = 100 this gives "IQ30 100". Ending in n keeps the plates of different n apart. The
  // brackets around the sum are needed, as || binds tighter than + in SQLite.
  const plate = "char(65 + n % 23) || 'Q' || (10 + n % 80) || ' ' || n"
  // Rows that hold a part of a plate get n alone, so they still look like a part.
  repeatRecords(store, 'vehicles', vehicles, { plate: `iif(plate_type = 1, ${plate}, n)` })
}
