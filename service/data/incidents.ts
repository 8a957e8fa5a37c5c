/*
 * Declares the tables of incidents with their goods, answers and word index, and fills them.
 * `firstData` invents a year of reports, oldest first, through `inventor`. `grow` then multiplies
 * those reports within SQL until the wanted number is reached, so it needs first data to copy. The
 * texts `indexes` and `words` serve both the schema and `grow`, which drops what they create
 * before its large insert and runs them again afterwards.
 */
import { Chance } from '../invented'
import type { Sizes, Store } from '../store'
import { incidentStatus } from './fixed/choices'
import type { Category } from './fixed/classification'
import { inventor } from './incidents/inventor'
import { REFERENCES } from './incidents/save'
import { PELLMOOR, TARNBROOK } from './organisation'

export const after = ['venues', 'staff', 'categories', 'questions']

/**
 * `grow` reads the names to drop from the word after EXISTS, so each statement here must keep its
 * IF NOT EXISTS.
 */
const indexes = `
  -- Holds all that the list filters by, so that counting a million reports never touches their wide rows.
  CREATE INDEX IF NOT EXISTS incidents_by_date ON incidents
    (org_id, date DESC, id, category_id, status, reporter_id, outcome_id, type_id, priority, severity, venue_id, reference);
  -- The same for the activity wall, which has the latest reports first.
  CREATE INDEX IF NOT EXISTS incidents_by_creation ON incidents
    (org_id, created DESC, id DESC, category_id, status, reporter_id, outcome_id, type_id, priority, severity, venue_id, area_id);
  CREATE INDEX IF NOT EXISTS incidents_by_reference ON incidents (org_id, reference);
  CREATE INDEX IF NOT EXISTS incidents_by_venue ON incidents (venue_id, date);
  CREATE INDEX IF NOT EXISTS incidents_by_reporter ON incidents (reporter_id, date);
  CREATE INDEX IF NOT EXISTS products_by_kind ON incident_products (kind_id, incident_id);
  CREATE INDEX IF NOT EXISTS products_by_area ON incident_products (area_id, incident_id);
  CREATE INDEX IF NOT EXISTS answers_by_question ON incident_answers (question_id, answer, incident_id);
`

/**
 * Makes three triggers that keep `incident_words` in step with `incidents`: an insert learns, a
 * delete forgets, and an update forgets the old words before it learns the new.
 */
const words = ['insert', 'delete', 'update'].map((change) => {
  // The index keeps no copy of the texts, so it must be told the exact old values to take their
  // words out. In FTS5 that is an insert into the column named like the table.
  const forget =
    "INSERT INTO incident_words (incident_words, rowid, reference, title) VALUES ('delete', old.id, old.reference, old.title);"
  const learn =
    'INSERT INTO incident_words (rowid, reference, title) VALUES (new.id, new.reference, new.title);'
  // An update that sets neither reference nor title, such as one of the status alone, leaves the
  // word index alone.
  const of = change === 'update' ? 'UPDATE OF reference, title' : change.toUpperCase()
  return `CREATE TRIGGER IF NOT EXISTS words_on_${change} AFTER ${of} ON incidents BEGIN
    ${change === 'insert' ? '' : forget} ${change === 'delete' ? '' : learn}
  END`
})

/**
 * The order matters: tables come before their indexes, and the word table before the triggers and
 * the rebuild. The rebuild runs only where incidents exist but no row is indexed yet, so a later
 * start doesn't repeat it.
 */
export const schema = `
  CREATE TABLE IF NOT EXISTS incidents (
    -- Never given again: devices, notes and messages may still name a draft that was deleted.
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    reference TEXT NOT NULL COLLATE NOCASE,
    title TEXT NOT NULL DEFAULT '',
    -- Times are local, such as "2027-01-31 09:05:00".
    date TEXT NOT NULL,
    finish_date TEXT,
    created TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    updated TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    category_id INTEGER,
    outcome_id INTEGER,
    type_id INTEGER,
    status INTEGER NOT NULL,
    priority INTEGER,
    severity INTEGER,
    score INTEGER,
    reporter_id INTEGER NOT NULL,
    venue_id INTEGER,
    -- All its venues as a JSON list of ids, where there are several.
    venue_ids TEXT,
    area_id INTEGER,
    -- The name of a place that is no venue.
    place TEXT,
    latitude REAL,
    longitude REAL,
    -- The device's own id of the report, by which a repeated one is known.
    temporary_id TEXT,
    -- What only the report's own page shows, by the names of its fields there.
    details TEXT NOT NULL DEFAULT '{}',
    -- The whole record as the device sent it.
    sent TEXT
  );
  CREATE INDEX IF NOT EXISTS incidents_by_temporary_id ON incidents (temporary_id) WHERE temporary_id IS NOT NULL;
  CREATE INDEX IF NOT EXISTS incidents_with_venues ON incidents (id) WHERE venue_ids IS NOT NULL;
  CREATE INDEX IF NOT EXISTS incidents_elsewhere ON incidents (place) WHERE venue_id IS NULL;
  -- Goods that were stolen, lost or damaged; values are pence for one piece.
  CREATE TABLE IF NOT EXISTS incident_products (
    id INTEGER PRIMARY KEY,
    incident_id INTEGER NOT NULL REFERENCES incidents (id) ON DELETE CASCADE,
    kind_id INTEGER NOT NULL,
    name TEXT NOT NULL,
    brand TEXT NOT NULL DEFAULT '',
    code TEXT NOT NULL DEFAULT '',
    size TEXT NOT NULL DEFAULT '',
    area_id INTEGER,
    value INTEGER NOT NULL,
    quantity INTEGER NOT NULL,
    recovered INTEGER NOT NULL DEFAULT 0,
    damaged INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS products_by_incident ON incident_products (incident_id);
  CREATE TABLE IF NOT EXISTS incident_answers (
    incident_id INTEGER NOT NULL REFERENCES incidents (id) ON DELETE CASCADE,
    question_id INTEGER NOT NULL,
    answer TEXT NOT NULL COLLATE NOCASE
  );
  CREATE INDEX IF NOT EXISTS answers_by_incident ON incident_answers (incident_id);
  ${indexes}
  -- Finds any three letters and more of a reference or title at once.
  CREATE VIRTUAL TABLE IF NOT EXISTS incident_words USING fts5
    (reference, title, content = 'incidents', content_rowid = 'id', tokenize = 'trigram');
  ${words.join(';')};
  -- Until 2.0 there were none.
  INSERT INTO incident_words (incident_words) SELECT 'rebuild'
    WHERE NOT EXISTS (SELECT 1 FROM incident_words_docsize) AND EXISTS (SELECT 1 FROM incidents);
`

/** How many of each category an organisation had within a year. */
const year: Record<number, Partial<Record<Category, number>>> = {
  [PELLMOOR]: { security: 260, safety: 130, parking: 80, checks: 130 },
  [TARNBROOK]: { estate: 40 },
}

export function firstData(store: Store): void {
  // Keys of an object are texts, which is why the id is turned back into a number for `inventor`.
  for (const [organisation, counts] of Object.entries(year)) {
    const chance = new Chance(`incidents of ${organisation}`)
    const invent = inventor(store, Number(organisation), chance)
    // The smaller of two draws leans towards today: about 44 % of the reports fall into the latest
    // quarter of the year, where a single draw would put 25 %.
    const days = Object.entries(counts).flatMap(([category, count]) =>
      // More of them lately.
      Array.from({ length: count }, () => ({
        category: category as Category,
        day: Math.min(chance.below(365), chance.below(365)),
      })),
    )
    // `day` counts backwards, so the largest comes first and ids rise roughly with the dates.
    for (const { category, day } of days.sort((a, b) => b.day - a.day)) invent(category, day)
  }
}

/** Repeats the reports at all venues and by all staff, one every two minutes until now. */
export function grow(store: Store, { incidents: wanted }: Sizes): void {
  const count = (table: string) => store.count(`${table} WHERE org_id = ?`, [PELLMOOR])
  const known = count('incidents')
  // The highest id of all organisations, not just this one, so that `:last + n` meets no existing
  // row.
  const { last } = store.one<{ last: number }>('SELECT max(id) AS last FROM incidents')!
  // Where enough reports exist `missing` is 0 or less, no n fits and nothing is added.
  const values = { known, last, missing: wanted - known, organisation: PELLMOOR }
  // Numbers the copies from 1 to `:missing`. With 600 known reports the fifth pattern gets 5 in
  // round 0 and 1205 in round 2; the last round may overshoot, which `n <= :missing` cuts off. `id
  // <= :last` keeps fresh copies out of the patterns when the later statements use this again, so
  // that each n means the same report in all of them.
  const repeated = `
    WITH RECURSIVE rounds (round) AS (SELECT 0 UNION ALL SELECT round + 1 FROM rounds WHERE round < :missing / :known),
    patterns AS MATERIALIZED (
      SELECT *, row_number() OVER (ORDER BY id) AS position FROM incidents WHERE org_id = :organisation AND id <= :last
    ),
    repeated AS (SELECT position + round * :known AS n, patterns.* FROM rounds CROSS JOIN patterns WHERE n <= :missing)`
  // An index is made far quicker than it is kept up to date row by row.
  for (const [, name] of indexes.matchAll(/EXISTS (\w+)/g)) store.execute(`DROP INDEX ${name}`)
  // Without this each copy would be indexed on its own; the rebuild below reads them all at once.
  // The other two triggers may stay, as nothing is updated or deleted here.
  store.execute('DROP TRIGGER words_on_insert')

  const { open, inReview, closed } = incidentStatus
  // Stands in both the column list and the SELECT, so the two can't get out of order.
  const same = 'org_id, title, category_id, outcome_id, type_id, priority, severity, score'
  // The last copy happens now and the one 30 before it an hour earlier. Of 40 copies 38 are
  // closed, n = 20 is open and n = 40 in review. The multipliers spread neighbouring copies: with
  // 10 venues, n = 1 takes position 10 and n = 2 position 9. The CAST keeps a decimal point out of
  // the reference should the bound numbers arrive as reals.
  store.run(
    `${repeated},
     places AS MATERIALIZED (SELECT id, latitude, longitude, row_number() OVER () AS position FROM venues WHERE org_id = :organisation),
     people AS MATERIALIZED (SELECT id, row_number() OVER () AS position FROM users WHERE org_id = :organisation)
     INSERT INTO incidents (${same}, id, reference, date, created, updated, status, reporter_id, venue_id, latitude, longitude)
     SELECT ${same}, :last + n, 'IR-' || CAST(:references + :last + n AS INTEGER), happened, happened, happened,
       CASE WHEN n % 20 THEN ${closed} WHEN n % 40 THEN ${open} ELSE ${inReview} END,
       people.id, places.id, places.latitude, places.longitude
     FROM (SELECT *, datetime(:now + (n - :missing) * 120, 'unixepoch') AS happened FROM repeated)
     CROSS JOIN places ON places.position = 1 + n * 7919 % :venues
     CROSS JOIN people ON people.position = 1 + n * 31 % :staff`,
    {
      ...values,
      now: localSeconds(),
      references: REFERENCES,
      venues: count('venues'),
      staff: count('users'),
    },
  )
  // Runs after the incidents are in, because these rows refer to their new ids.
  for (const [table, columns] of Object.entries({
    incident_products: 'kind_id, name, brand, code, size, area_id, value, quantity, recovered, damaged',
    incident_answers: 'question_id, answer',
  })) {
    // Puts the table before each column, as `incident_answers.answer`. Without it `area_id` would
    // be ambiguous, since incidents have one too.
    const own = columns.replace(/\w+/g, `${table}.$&`)
    // `repeated.id` is still the id of the pattern, whose goods and answers are copied to the
    // report `:last + n`. A pattern without any adds no rows.
    store.run(
      `${repeated} INSERT INTO ${table} (incident_id, ${columns})
       SELECT :last + n, ${own} FROM repeated CROSS JOIN ${table} ON incident_id = repeated.id`,
      values,
    )
  }
  // Finds the quickest way through a large table, which the database can't guess.
  store.execute(`${words.join(';')}; INSERT INTO incident_words (incident_words) VALUES ('rebuild')`)
  // Creates the dropped indexes again before ANALYZE, which then measures them as well; the limit
  // keeps it from reading each index in full.
  store.execute(`${indexes}; PRAGMA analysis_limit = 1000; ANALYZE`)
}

/** The local time as seconds that a clock in Greenwich would show. */
const localSeconds = () => Math.floor(Date.now() / 1000) - new Date().getTimezoneOffset() * 60
