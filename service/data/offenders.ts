import { sentTime } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { repeatRecords } from '../grow'
import { Chance, daysAgo } from '../invented'
import type { Sizes, Store } from '../store'
import { offenderChoices } from './fixed/choices'
import { typeIds } from './fixed/classification'
import { firstNames, lastNames } from './fixed/names'
import { linkRecords } from './links'
import { PELLMOOR, TARNBROOK } from './organisation'

export const after = ['incidents', 'links']

export const schema = `
  CREATE TABLE IF NOT EXISTS offenders (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    -- Empty where nobody knows them.
    first_name TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    middle_name TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    last_name TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    -- Keys of \`offenderChoices\`, as far as lists are filtered by them.
    type INTEGER NOT NULL DEFAULT 0,
    category INTEGER,
    severity INTEGER,
    gender INTEGER,
    ethnicity INTEGER,
    height INTEGER,
    build INTEGER,
    hair_colour INTEGER,
    facial_hair INTEGER,
    venue_id INTEGER REFERENCES venues (id),
    created_by INTEGER NOT NULL REFERENCES users (id),
    created TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    updated TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    -- Everything else by the names of the record's fields: contacts, clothing, and the lists of tattoos, piercings,
    -- scars, identities, statements and warning markers.
    record TEXT NOT NULL DEFAULT '{}'
  );
  CREATE INDEX IF NOT EXISTS offenders_by_name ON offenders (org_id, last_name, first_name);
  CREATE INDEX IF NOT EXISTS offenders_by_change ON offenders (org_id, updated);
`

const KNOWN = 3
const [MALE, FEMALE] = [1, 2]

const clothes = [
  'Grey hooded top, dark jogging trousers, white trainers',
  'Long black coat, red scarf',
  'Green padded jacket, blue jeans',
  'Navy work trousers, high-visibility vest',
  'Denim jacket, black cap with a white letter',
]

const ways = [
  'Takes razor blades and perfume and leaves by a side door.',
  'Works with somebody who distracts the staff.',
  'Carries a large shopping bag lined with foil.',
  'Swears and threatens when spoken to. Do not approach alone.',
  'Asks for refunds with receipts from the bins in the car park.',
  'Comes on Saturdays, usually after four.',
]

export function firstData(store: Store): void {
  for (const [organisation, count] of [
    [PELLMOOR, 128],
    [TARNBROOK, 6],
  ] as const) {
    const chance = new Chance(`offenders of ${organisation}`)
    const ids = Array.from({ length: count }, () => add(store, organisation, chance))
    involve(store, organisation, ids, chance)
  }
}

const keyOf = (choices: Record<number, string>, chance: Chance) => Number(chance.of(Object.keys(choices)))

function add(store: Store, org_id: number, chance: Chance): number {
  const { venue_id, user_id: created_by } = chance.of(workplaces(store, org_id))
  const gender = chance.below(3) ? MALE : FEMALE
  const known = chance.below(3) > 0
  const age = 18 + chance.below(45)
  const day = chance.below(320)
  const position = () => chance.of(Object.values(offenderChoices.position))
  const [tattooed, pierced] = [chance.below(3) === 0, chance.below(5) === 0]
  const created = daysAgo(day + 1, `${9 + chance.below(10)}:${chance.below(60)}`)
  return store.insert('offenders', {
    org_id,
    ...(known && {
      first_name: chance.of(firstNames[gender === MALE ? 'male' : 'female']),
      last_name: chance.of(lastNames),
    }),
    type: known ? KNOWN : 0,
    category: known ? keyOf(offenderChoices.category, chance) : null,
    severity: 1 + chance.below(3),
    gender,
    ethnicity: keyOf(offenderChoices.ethnicity, chance),
    height: keyOf(offenderChoices.height, chance),
    build: keyOf(offenderChoices.build, chance),
    hair_colour: keyOf(offenderChoices.haircolour, chance),
    facial_hair: gender === MALE ? keyOf(offenderChoices.facialhair, chance) : null,
    venue_id,
    created_by,
    created: sentTime(created),
    updated: sentTime(new Date(created.getTime() + chance.below(day * 24 + 1) * 3_600_000)),
    record: {
      title_usr: gender === MALE ? '1' : '4',
      approximate_age_usr: String(age),
      eye_color_usr: String(1 + chance.below(5)),
      glasses_usr: Number(chance.below(6) === 0),
      clothing_usr: chance.of(clothes),
      char_notes_usr: chance.of(ways),
      tattoo_usr: Number(tattooed),
      tattoo: tattooed ? [{ desc: chance.of(['A name', 'Waves', 'A swallow']), value: position() }] : [],
      piercing_usr: Number(pierced),
      piercing: pierced ? [{ desc: 'A ring', value: 'Ear' }] : [],
      scar_usr: 0,
      scar: [],
      markers: chance.below(6) ? [] : [1 + chance.below(4)],
    },
  })
}

/** Who works where: records are made by people at their own venues. */
export const workplaces = (store: Store, organisation: number) =>
  store.all<{ venue_id: number; user_id: number }>(
    `SELECT venue_id, user_id FROM staff_venues JOIN users ON users.id = user_id
     WHERE org_id = ? ORDER BY venue_id, user_id`,
    [organisation],
  )

/** Links them to reports about people who did something; some return again and again. */
function involve(store: Store, organisation: number, offenders: number[], chance: Chance): void {
  const kinds = [typeIds.theft, typeIds.fraud, typeIds.antiSocialBehaviour, typeIds.disturbance]
  const incidents = store.all<{ id: number }>(
    `SELECT id FROM incidents WHERE org_id = ? AND type_id IN (${kinds.join()})`,
    [organisation],
  )
  for (const { id } of incidents) {
    if (chance.below(3) === 0) continue
    const offender = offenders[chance.below(1 + chance.below(offenders.length))]
    linkRecords(store, [modules.incidentReport, id], [modules.offender, offender])
  }
}

/** Under other combinations of their names; nobody knows those of some. */
export function grow(store: Store, { offenders }: Sizes): void {
  repeatRecords(store, 'offenders', offenders, {
    last_name: "iif(last_name = '', '', last_name || ' ' || n)",
  })
}
