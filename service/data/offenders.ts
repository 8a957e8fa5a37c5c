/*
 * Creates the offenders table with the tables it is searched by, fills it with invented people,
 * and turns typed text into a condition on their words. Triggers keep `offender_marks` and
 * `offender_words` in step with each inserted, changed or deleted row, so code that writes
 * offenders has nothing else to maintain. The first data takes the same way: `firstData` adds
 * everyone of an organisation with their pictures, then links them to incidents and to one
 * another. `withOffenderWords` reads what the triggers wrote.
 */
import { modules } from '../../src/core/modules'
import { spelledOut, typedText } from '../../src/core/plainText'
import { everything, spelledOutIn, type Clause } from '../clauses'
import { repeatRecords } from '../grow'
import { Chance, daysAgo } from '../invented'
import type { Sizes, Store } from '../store'
import { sentTime } from '../times'
import { offenderChoices } from './fixed/choices'
import { typeIds } from './fixed/classification'
import { firstNames, lastNames } from './fixed/names'
import { linkRecords } from './links'
import { PELLMOOR, TARNBROOK } from './organisation'
import { faceContent, type Face } from './pictures/faces'

/**
 * `involve` reads the incidents and `linkRecords` links them, so both have to be there before
 * `firstData` runs.
 */
export const after = ['incidents', 'links']

/** Tattoos, piercings and scars by the names of their places, warning markers by their numbers. */
const marksOf = (offender: string) => `
  SELECT list.key, iif(mark.type = 'object', mark.value ->> 'value', mark.value), ${offender}.id
  FROM json_each(${offender}.record) AS list, json_each(list.value) AS mark
  WHERE list.key IN ('tattoo', 'piercing', 'scar', 'markers') AND list.type = 'array'
    AND iif(mark.type = 'object', mark.value ->> 'value', mark.value) <> ''`

/**
 * By what people look for somebody: the name, and whatever is written about their look. The index knows letters without
 * their accents, but none that stands for others.
 */
const wordsOf = (offender: string) => `
  SELECT ${offender}.id, ${spelledOutIn(`concat_ws(' ', ${offender}.first_name, ${offender}.middle_name, ${offender}.last_name, (
    SELECT group_concat(atom, ' ') FROM json_tree(${offender}.record)
    WHERE key IN ('value', 'desc', 'clothing_usr', 'char_notes_usr', 'other_details_usr')
  ))`)}`

/**
 * Needs `old`, so it serves changes and deletions. On a change it has to run before `learn`: words
 * are stored under the offender's id as rowid, which can't be inserted twice, and marks that have
 * left the record would otherwise stay.
 */
const forget = `
    DELETE FROM offender_marks WHERE offender_id = old.id;
    DELETE FROM offender_words WHERE rowid = old.id;`
/**
 * A record may name one place twice, say two tattoos on the same arm. The primary key of
 * `offender_marks` takes that only once, and since values compare without case, `Ear` and `ear`
 * are the same; `OR IGNORE` skips the repetition instead of failing the insert.
 */
const learn = `
    INSERT OR IGNORE INTO offender_marks ${marksOf('new')};
    INSERT INTO offender_words (rowid, words) ${wordsOf('new')};`

/**
 * The statements at the end fill the search tables for rows stored before the triggers existed,
 * and do nothing once `offender_words` has a row. Words must go in last, since their presence is
 * what switches off the marks. `marksOf` gets the offenders table put into its first FROM, and
 * `wordsOf`, which has no outer FROM, gets one appended; in a trigger both take the row from
 * `new`.
 */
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
  CREATE INDEX IF NOT EXISTS offenders_by_venue ON offenders (venue_id, updated);
  CREATE INDEX IF NOT EXISTS offenders_by_author ON offenders (created_by, updated);
  -- Filters read this index alone, not the wide rows behind it.
  CREATE INDEX IF NOT EXISTS offenders_by_look ON offenders (org_id, type, category, severity, gender, ethnicity,
    height, build, hair_colour, facial_hair, venue_id, created_by, updated);

  -- What the records say, as it is looked for.
  CREATE TABLE IF NOT EXISTS offender_marks (
    kind TEXT NOT NULL,
    value TEXT NOT NULL COLLATE NOCASE,
    offender_id INTEGER NOT NULL,
    PRIMARY KEY (kind, value, offender_id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS marks_of_offender ON offender_marks (offender_id);
  CREATE VIRTUAL TABLE IF NOT EXISTS offender_words USING
    fts5 (words, tokenize = 'unicode61 remove_diacritics 2', prefix = '1 2 3');
  CREATE TRIGGER IF NOT EXISTS offender_added AFTER INSERT ON offenders BEGIN ${learn}
  END;
  CREATE TRIGGER IF NOT EXISTS offender_changed
  AFTER UPDATE OF first_name, middle_name, last_name, record ON offenders BEGIN ${forget} ${learn}
  END;
  CREATE TRIGGER IF NOT EXISTS offender_removed AFTER DELETE ON offenders BEGIN ${forget}
  END;
  -- Those who were there before.
  DELETE FROM offender_marks WHERE NOT EXISTS (SELECT 1 FROM offender_words);
  INSERT OR IGNORE INTO offender_marks ${marksOf('offenders').replace('FROM ', 'FROM offenders, ')}
    AND NOT EXISTS (SELECT 1 FROM offender_words);
  INSERT INTO offender_words (rowid, words) ${wordsOf('offenders')} FROM offenders
    WHERE NOT EXISTS (SELECT 1 FROM offender_words);
`

/** Offenders with words in their name or look that begin like those of the texts. */
export function withOffenderWords(...texts: unknown[]): Clause {
  const text = spelledOut(typedText(texts.map((one) => String(one ?? '')).join(' ')))
  if (!text) return everything
  // Only runs of letters and digits are kept, so no quote can end the quoted words below. Words
  // after the eighth are ignored.
  const words = (text.match(/[\p{L}\p{N}]+/gu) ?? []).slice(0, 8)
  // Nobody is called "?!".
  if (!words.length) return { sql: '0', values: [] }
  // The words `ann` and `gre` give `"ann"* "gre"*`: FTS5 wants both, in whatever order, each as
  // the beginning of a word. Quotes keep a word such as OR from being read as an operator.
  const match = words.map((word) => `"${word}"*`).join(' ')
  return { sql: 'id IN (SELECT rowid FROM offender_words WHERE offender_words MATCH ?)', values: [match] }
}

const KNOWN = 3
const [MALE, FEMALE] = [1, 2]

/** Each with its colour in drawings, and what it covers the head with. */
const clothes: [text: string, top: number, cut?: Face['cut']][] = [
  ['Grey hooded top, dark jogging trousers, white trainers', 0, 'hood'],
  ['Long black coat, red scarf', 6],
  ['Green padded jacket, blue jeans', 3],
  ['Navy work trousers, high-visibility vest', 1],
  ['Denim jacket, black cap with a white letter', 5, 'cap'],
]

const DANGEROUS = 'Swears and threatens when spoken to. Do not approach alone.'
const ways = [
  'Takes razor blades and perfume and leaves by a side door.',
  'Works with somebody who distracts the staff.',
  'Carries a large shopping bag lined with foil.',
  DANGEROUS,
  'Asks for refunds with receipts from the bins in the car park.',
  'Comes on Saturdays, usually after four.',
]

export function firstData(store: Store): void {
  for (const [organisation, count] of [
    [PELLMOOR, 128],
    [TARNBROOK, 6],
  ] as const) {
    // Two instances, so that another draw from `looks` leaves the sequence of calls on `chance` as
    // it was.
    const chance = new Chance(`offenders of ${organisation}`)
    const looks = new Chance(`looks of ${organisation}`)
    const ids = Array.from({ length: count }, () => add(store, organisation, chance, looks))
    involve(store, organisation, ids, chance)
    for (const id of ids) {
      if (looks.below(6) === 0) linkRecords(store, [modules.offender, id], [modules.offender, looks.of(ids)])
    }
  }
}

const tattoos = [
  'A name',
  'Waves',
  'A swallow',
  'A rose with thorns',
  'Three stars',
  'An anchor',
  'A sleeve of leaves',
]
const scars = [
  { value: 'Face', desc: 'Through the left eyebrow' },
  { value: 'Neck', desc: 'A short line below the ear' },
  { value: 'Right arm', desc: 'A burn above the wrist' },
]
const streets = ['Old Mill Lane', 'Station Road', 'Harbour Row', 'Fellfoot Terrace']
const BALD = 8

const keyOf = (choices: Record<number, string>, chance: Chance) => Number(chance.of(Object.keys(choices)))

function add(store: Store, org_id: number, chance: Chance, looks: Chance): number {
  // Venue and author come from one row, so the author is somebody who works at that venue.
  const { venue_id, user_id: created_by } = chance.of(workplaces(store, org_id))
  const gender = chance.below(3) ? MALE : FEMALE
  // Two in three are known by name. The others get no category and no personal details, and a
  // camera picture shows only their outline.
  const known = chance.below(3) > 0
  const age = 18 + chance.below(45)
  // Bounds both times. Creation lies `day` + 1 days back and the update at most `day` * 24 hours
  // after it, so even the latest update is about a day old. With 2, somebody is created three days
  // ago and updated up to 48 hours later; with 0 both times are the same.
  const day = chance.below(320)
  const position = () => chance.of(Object.values(offenderChoices.position))
  const [tattooed, pierced] = [chance.below(3) === 0, chance.below(5) === 0]
  const created = daysAgo(day + 1, `${9 + chance.below(10)}:${chance.below(60)}`)
  // Spreading `false` adds nothing: unknown offenders are stored without name fields, which leaves
  // the columns at their empty defaults.
  const offender = {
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
  }
  const eyes = 1 + chance.below(5)
  const glasses = chance.below(6) === 0
  const [clothing_usr, top, cover] = chance.of(clothes)
  const char_notes_usr = chance.of(ways)
  const tattoo = tattooed ? [{ desc: chance.of(tattoos), value: position() }] : []
  const scarred = looks.below(6) === 0
  const markers = chance.below(6) ? [] : [1 + chance.below(4)]
  // Inserting fires `offender_added`, which reads marks and words out of this record. Measures
  // follow the keys chosen above: height 3 starts at 169 and gets 0 to 5 added, so it ends between
  // 169 and 174. The set keeps marker 1 from appearing twice if it was drawn as well.
  const id = store.insert('offenders', {
    ...offender,
    record: {
      title_usr: gender === MALE ? '1' : '4',
      approximate_age_usr: String(age),
      eye_color_usr: String(eyes),
      glasses_usr: Number(glasses),
      clothing_usr,
      char_notes_usr,
      slider_height_value: [0, 147, 156, 169, 181, 193][offender.height] + looks.below(6),
      slider_weight_value: [0, 57, 71, 85, 103, 78][offender.build] + looks.below(8),
      tattoo_usr: Number(tattooed),
      tattoo,
      piercing_usr: Number(pierced),
      piercing: pierced ? [{ desc: 'A ring', value: 'Ear' }] : [],
      scar_usr: Number(scarred),
      scar: scarred ? [looks.of(scars)] : [],
      markers: char_notes_usr === DANGEROUS ? [...new Set([1, ...markers])] : markers,
      ...(known && person(age, looks)),
    },
  })
  const face: Face = {
    skin: ({ 1: 0, 2: 4, 3: 2, 4: 3, 5: 1 } as Record<number, number>)[offender.ethnicity] ?? looks.below(5),
    hair: offender.hair_colour,
    beard: offender.facial_hair ?? 0,
    cut: offender.hair_colour === BALD ? 'bald' : gender === MALE ? 'short' : looks.of(['long', 'bun']),
    glasses,
    top,
    outline: false,
  }
  // Seven in eight known offenders have a portrait, and half of all offenders a camera picture, so
  // there can be two, one or none. The portrait has to come first, because the picture at place 0
  // becomes the profile.
  const photos: [name: string, face: Face][] = [
    ...(known && looks.below(8) ? [['Portrait', face] as [string, Face]] : []),
    ...(looks.below(2)
      ? [['On camera', { ...face, cut: cover ?? face.cut, outline: !known }] as [string, Face]]
      : []),
  ]
  photos.forEach(([name, drawn], place) =>
    store.insert('record_pictures', {
      kind: 'Offender',
      record_id: id,
      name,
      media_type: 'image/svg+xml',
      content: faceContent(drawn),
      is_profile: place === 0,
    }),
  )
  return id
}

/** What is known of those who had to show their papers. */
function person(age: number, looks: Chance) {
  // Counts whole calendar years, so the date of birth agrees with `approximate_age_usr` once this
  // year's birthday has passed.
  const year = new Date().getFullYear() - age
  // Serves for months too, with a limit of 12. Days stop at 28, which every month has.
  const day = (limit: number) => String(1 + looks.below(limit)).padStart(2, '0')
  const digits = () => String(looks.below(1_000_000)).padStart(6, '0')
  // A draw of 0 spreads to nothing, so half have an address and two in three a mobile number. For
  // the lists it is the other way round, as 0 fills them: a third have an identity and a quarter a
  // statement.
  return {
    dob_usr: `${year}-${day(12)}-${day(28)}`,
    ...(looks.below(2) && { address_usr: `${1 + looks.below(90)} ${looks.of(streets)}` }),
    ...(looks.below(3) && { p_mob_usr: `07700 900${digits().slice(3)}` }),
    form_identity: looks.below(3)
      ? []
      : [
          {
            form_identity_usr: String(1 + looks.below(4)),
            form_identity_refernce: digits(),
            form_identity_other: '',
          },
        ],
    offender_statement: looks.below(4)
      ? []
      : [
          {
            offender_statement_usr: '1',
            offender_statement_usr_comment: 'Said that they would not come back.',
          },
        ],
  }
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
    // The inner draw limits the outer one, which favours the front of the list. Among six
    // offenders the first comes up in about 41 of 100 draws, the last in 1 of 36.
    const offender = offenders[chance.below(1 + chance.below(offenders.length))]
    linkRecords(store, [modules.incidentReport, id], [modules.offender, offender])
  }
}

/** Under other combinations of their names; nobody knows those of some. */
export function grow(store: Store, { offenders }: Sizes): void {
  // SQL for the names of the copies. With `n` = 2, `Hill` becomes `Hill 2`, while an empty name
  // stays empty and so remains unknown.
  repeatRecords(store, 'offenders', offenders, {
    last_name: "iif(last_name = '', '', last_name || ' ' || n)",
  })
}
