/*
 * Stores the notes that staff write about records, with their files, and fills in examples.
 * `firstData` first writes short threads to older incidents, theft and safety ones, taking the
 * texts in turn from a fixed list. Then it adds hand-written notes to a venue and a member of
 * staff, whom it looks up by name. Both go through `add`, which puts the fields of a story
 * straight into the row.
 */
import { modules } from '../../src/core/modules'
import { Chance, daysAgo } from '../invented'
import type { Store } from '../store'
import { sentTime } from '../times'
import { incidentStatus } from './fixed/choices'
import { categoryIds, typeIds } from './fixed/classification'
import { PELLMOOR } from './organisation'

export const after = ['incidents']

/**
 * `module` and `record_id` together point into different tables, so no foreign key guards them and
 * deleting a record does not remove its notes. Files do go with their note. The two partial
 * indexes leave out notes without a reminder or an incident.
 */
export const schema = `
  CREATE TABLE IF NOT EXISTS comms_notes (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    -- The record that it is about.
    module INTEGER NOT NULL,
    record_id INTEGER NOT NULL,
    method_id INTEGER NOT NULL,
    author_id INTEGER NOT NULL REFERENCES users (id),
    added TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    text TEXT NOT NULL DEFAULT '',
    -- Hours and minutes, such as "1:30".
    duration TEXT NOT NULL DEFAULT '',
    deadline TEXT NOT NULL DEFAULT '',
    reminder TEXT NOT NULL DEFAULT '',
    -- JSON: the ids of the staff it is shared with.
    tagged TEXT NOT NULL DEFAULT '[]',
    -- The drawing as a data address.
    signature TEXT NOT NULL DEFAULT '',
    -- JSON: the fields of its online form with their answers.
    form TEXT NOT NULL DEFAULT '[]',
    latitude REAL,
    longitude REAL,
    -- JSON: where on the record's map it was pinned.
    place TEXT NOT NULL DEFAULT '{}',
    -- When it was last changed, and by whom.
    changed TEXT,
    changed_by INTEGER,
    -- The message that reminds its writer.
    reminder_id INTEGER REFERENCES messages (id) ON DELETE SET NULL,
    -- What it is about, too, if it was written to a message on the wall that tells of an incident.
    incident_id INTEGER REFERENCES incidents (id) ON DELETE SET NULL
  );
  CREATE INDEX IF NOT EXISTS comms_notes_by_record ON comms_notes (module, record_id, id);
  CREATE INDEX IF NOT EXISTS comms_notes_by_author ON comms_notes (author_id);
  CREATE INDEX IF NOT EXISTS comms_notes_by_reminder ON comms_notes (reminder_id) WHERE reminder_id IS NOT NULL;
  CREATE INDEX IF NOT EXISTS comms_notes_by_incident ON comms_notes (incident_id) WHERE incident_id IS NOT NULL;
  CREATE TABLE IF NOT EXISTS comms_files (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    note_id INTEGER NOT NULL REFERENCES comms_notes (id) ON DELETE CASCADE,
    name TEXT NOT NULL,
    media_type TEXT NOT NULL,
    content TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS comms_files_by_note ON comms_files (note_id);
`

/**
 * `CREATE TABLE IF NOT EXISTS` leaves an existing table as it is, so later columns are listed
 * here, too, with the same types as in `schema`. Two of the indexes there name such columns and
 * cannot be made before these exist.
 */
export const added = {
  comms_notes: {
    changed: 'TEXT',
    changed_by: 'INTEGER',
    reminder_id: 'INTEGER REFERENCES messages (id) ON DELETE SET NULL',
    incident_id: 'INTEGER REFERENCES incidents (id) ON DELETE SET NULL',
  },
}

/**
 * The keys are column names. Those that a story leaves out take the empty default of the table.
 */
type Story = Partial<Record<'text' | 'duration' | 'deadline' | 'reminder', string>> & { method_id: number }

/**
 * Keeps only the date, the first ten characters. The lists below call it when the module loads, so
 * deadlines count from that day and not from the incident.
 */
const inDays = (days: number) => sentTime(daysAgo(-days)).slice(0, 10)

const aboutThefts: Story[] = [
  { method_id: 1, text: 'The footage of the half hour before is saved. Cameras 4 and 7 show it best.' },
  {
    method_id: 2,
    text: 'Spoke to the manager of the shop. She will send the till records tomorrow.',
    duration: '0:12',
  },
  { method_id: 1, text: 'The list of goods has been checked against the stock.' },
  {
    method_id: 2,
    text: 'The shop would like a copy of this report for its insurance.',
    duration: '0:05',
  },
  {
    method_id: 3,
    text: 'Ask the shop whether its tag gates have been repaired.',
    deadline: inDays(6),
    reminder: inDays(5),
  },
]

const aboutAccidents: Story[] = [
  {
    method_id: 2,
    text: 'Spoke to the duty manager. Nothing else is needed from us today.',
    duration: '0:08',
  },
  { method_id: 1, text: 'The shift log is scanned and filed with this report.' },
  {
    method_id: 3,
    text: 'Check with facilities that everything is back in order.',
    deadline: inDays(9),
    reminder: inDays(8),
  },
]

/**
 * The names must match stored ones exactly, for staff the first and last name with a space
 * between; otherwise `firstData` stops at the lookup.
 */
const aboutRecords: [module: number, name: string, stories: Story[]][] = [
  [
    modules.venuesManager,
    'Harbour Gate Centre',
    [
      {
        method_id: 1,
        text: 'The shutter of the loading bay sticks. Lift it by hand until the engineer has been.',
      },
      {
        method_id: 2,
        duration: '0:20',
        text: 'Agreed with the centre manager that the north doors close at 21:30.',
      },
    ],
  ],
  [
    modules.staff,
    'Mara Osei',
    [{ method_id: 1, text: 'Passed the first-aid course. The certificate is valid for three years.' }],
  ],
]

export function firstData(store: Store): void {
  const chance = new Chance('comms notes')
  const add = (module: number, record_id: number, author_id: number, added: string, story: Story) =>
    store.insert('comms_notes', { org_id: PELLMOOR, module, record_id, author_id, added, ...story })

  // `column` becomes part of the SQL, so it may only be a literal from this list.
  for (const [column, kind, stories] of [
    ['type_id', typeIds.theft, aboutThefts],
    ['category_id', categoryIds.safety, aboutAccidents],
  ] as const) {
    // Drafts get no notes. Incidents must be over a day old because the last note can follow 14
    // hours after `created`, and it should not lie in the future.
    const incidents = store.all<{ id: number; reporter_id: number; created: string }>(
      `SELECT id, reporter_id, created FROM incidents WHERE org_id = ? AND ${column} = ? AND status <> ?
       AND created < datetime('now', 'localtime', '-1 day') ORDER BY date DESC LIMIT 24`,
      [PELLMOOR, kind, incidentStatus.draft],
    )
    for (const { id, reporter_id, created } of incidents) {
      const first = chance.below(stories.length)
      // The limit is drawn anew before each round. The first round always runs, as 0 is never
      // above the draw; a second needs a draw of 1 or 2, a third a draw of 2. So an incident gets
      // one to three notes.
      for (let index = 0; index <= chance.below(3); index++) {
        // The spans do not overlap: 1 to 4 hours for the first note, 6 to 9 for the second, 11 to
        // 14 for the third. So the notes are inserted in the order of their times.
        const hours = 1 + index * 5 + chance.below(4)
        const added = sentTime(new Date(new Date(created).getTime() + hours * 3_600_000))
        // The remainder wraps around the list: with five stories and `first` 4, the second note
        // takes story 0. Both lists have at least three stories, so none repeats within an
        // incident.
        add(modules.incidentReport, id, reporter_id, added, stories[(first + index) % stories.length])
      }
    }
  }

  const author = store.one<{ id: number }>(`SELECT id FROM users WHERE email = 'ravi.imlay@example.org'`)!.id
  for (const [module, name, stories] of aboutRecords) {
    // Whatever is not staff is looked up among the venues, so a third module in `aboutRecords`
    // would need its own query.
    const record = store.one<{ id: number }>(
      module === modules.staff
        ? `SELECT id FROM users WHERE first_name || ' ' || last_name = ?`
        : 'SELECT id FROM venues WHERE name = ?',
      [name],
    )!
    // The first note is nine days old, the next eight, so they too follow each other in time.
    stories.forEach((story, index) =>
      add(module, record.id, author, sentTime(daysAgo(9 - index, '10:25')), story),
    )
  }
}
