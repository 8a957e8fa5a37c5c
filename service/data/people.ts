/*
 * Stores victims and witnesses in one table, told apart by `kind`, and invents some for the safety
 * and security incidents. `firstData` goes through those reports, and `add` writes a person and
 * links the two. `insertPerson` chooses the id, unless the caller passes one.
 */
import { modules } from '../../src/core/modules'
import { repeatRecords } from '../grow'
import { Chance } from '../invented'
import type { Sizes, Store } from '../store'
import { sentTime } from '../times'
import { victimCategories } from './fixed/choices'
import { categoryIds, typeIds } from './fixed/classification'
import { firstNames, lastNames } from './fixed/names'
import { linkRecords } from './links'

/**
 * The people are made out of stored incidents and linked to them, so both have to be there first.
 */
export const after = ['incidents', 'links']

export const schema = `
  -- People to whom something happened, and those who saw it.
  CREATE TABLE IF NOT EXISTS people (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    kind TEXT NOT NULL CHECK (kind IN ('victim', 'witness')),
    first_name TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    last_name TEXT NOT NULL DEFAULT '' COLLATE NOCASE,
    email TEXT NOT NULL DEFAULT '',
    -- JSON: ids of \`victimCategories\`.
    categories TEXT NOT NULL DEFAULT '[]',
    venue_id INTEGER REFERENCES venues (id),
    created_by INTEGER NOT NULL REFERENCES users (id),
    created TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    updated TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    -- Everything else by the names of the record's fields: title, telephones, address.
    record TEXT NOT NULL DEFAULT '{}'
  );
  CREATE INDEX IF NOT EXISTS people_by_change ON people (org_id, kind, updated);
  CREATE INDEX IF NOT EXISTS people_by_venue ON people (venue_id, kind, updated);
  CREATE INDEX IF NOT EXISTS people_by_author ON people (created_by, kind, updated);
  -- Searching reads this index alone, not the wide rows behind it.
  CREATE INDEX IF NOT EXISTS people_searched ON people
    (org_id, kind, first_name, last_name, email, categories, venue_id, created_by, updated);
`

/** Offenders are numbered from 1: where somebody was hurt, an id alone says who. */
const FIRST = 10_000_001

/** The id of the victim or witness who is added next. */
export const nextPerson = (store: Store): number =>
  store.one<{ next: number }>('SELECT max(coalesce(max(id), 0) + 1, ?) AS next FROM people', [FIRST])!.next

/** Adds a victim or witness, and answers their id. */
export const insertPerson = (store: Store, person: Record<string, unknown>): number =>
  store.insert('people', { id: nextPerson(store), ...person })

const streets = ['Mill Lane', 'Station Road', 'Orchard Close', 'Quay Street', 'Chapel Hill']

/**
 * The columns that the query in `firstData` selects. The type is only asserted there, so the two
 * have to be changed together.
 */
interface Report {
  id: number
  org_id: number
  venue_id: number
  reporter_id: number
  created: string
  type_id: number
}

export function firstData(store: Store): void {
  const chance = new Chance('victims and witnesses')
  // Sorted, so that people are added in the order of the reports' dates and their ids rise with
  // them.
  const reports = store.all<Report>(
    'SELECT id, org_id, venue_id, reporter_id, created, type_id FROM incidents WHERE category_id IN (?, ?) ORDER BY date',
    [categoryIds.safety, categoryIds.security],
  )
  const hurt: number[] = [typeIds.injury, typeIds.slipOrFall]
  // An injury or a fall gets a victim in each case. The witness is drawn separately, for about one
  // report in six whatever its type, so a report can end up with both, one or nobody.
  for (const report of reports) {
    if (hurt.includes(report.type_id)) add(store, report, 'victim', chance)
    if (chance.below(6) === 0) add(store, report, 'witness', chance)
  }
}

function add(store: Store, report: Report, kind: 'victim' | 'witness', chance: Chance): void {
  // The reporter becomes the author, and venue and time are taken over, as if the person had been
  // entered along with the report.
  const { id, org_id, venue_id, reporter_id: created_by, created } = report
  const woman = chance.below(2) === 1
  const [first_name, last_name] = [chance.of(firstNames[woman ? 'female' : 'male']), chance.of(lastNames)]
  // No id is passed, so the first person in an empty table gets 10000001 and later ones the
  // highest id plus 1. The email keeps only ASCII letters, digits, `_`, `.` and `@`: `zoë.o'neil`
  // would become `zo.oneil`.
  const person = insertPerson(store, {
    org_id,
    kind,
    first_name,
    last_name,
    venue_id,
    created_by,
    created,
    updated: sentTime(created),
    email: chance.below(2)
      ? `${first_name}.${last_name}@example.net`.toLowerCase().replace(/[^\w.@]/g, '')
      : '',
    categories: [chance.of(victimCategories).id_uct],
    record: {
      title_usr: woman ? '4' : '1',
      sex_usr: woman ? '2' : '1',
      p_mob_usr: `07700 900${String(chance.below(1000)).padStart(3, '0')}`,
      ...(chance.below(2) && {
        address_usr: `${1 + chance.below(90)} ${chance.of(streets)}`,
        town_usr: String(1 + chance.below(10)),
      }),
    },
  })
  // Needs the id of the new person, so it comes after the insert.
  linkRecords(store, [modules.incidentReport, id], [modules.victimWitness, person])
}

export function grow(store: Store, { people }: Sizes): void {
  // An SQL expression: with `n` = 2, `Hill` becomes `Hill 2`.
  repeatRecords(store, 'people', people, { last_name: "last_name || ' ' || n" })
}
