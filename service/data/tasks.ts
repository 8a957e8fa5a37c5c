import { readMoment, sentTime } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { Chance, daysAgo } from '../invented'
import type { Store } from '../store'
import { dropdowns, taskStatus } from './fixed/choices'
import { linkRecords } from './links'
import { PELLMOOR, TARNBROOK } from './organisation'

export const after = ['incidents', 'links']

export const schema = `
  CREATE TABLE IF NOT EXISTS tasks (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    reference TEXT NOT NULL COLLATE NOCASE,
    title TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    -- Ids of \`dropdowns\`.
    group_id INTEGER NOT NULL,
    status INTEGER NOT NULL DEFAULT 1,
    assigned_to INTEGER NOT NULL REFERENCES users (id),
    created_by INTEGER NOT NULL REFERENCES users (id),
    -- Local time. A task with a time to come is not there yet.
    created TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    -- A day, or nothing.
    deadline TEXT,
    is_mandatory INTEGER NOT NULL DEFAULT 0,
    venue_id INTEGER REFERENCES venues (id),
    -- Its form, its answers and its signature by the names of the record's fields.
    record TEXT NOT NULL DEFAULT '{}'
  );
  CREATE INDEX IF NOT EXISTS tasks_by_person ON tasks (assigned_to, status, deadline);
  CREATE INDEX IF NOT EXISTS tasks_by_creation ON tasks (created);
`

const [SECURITY, MAINTENANCE, TRAINING] = dropdowns.taskGroups.map(({ id }) => id)

const stories: [group: number, title: string, description: string][] = [
  [
    SECURITY,
    'Check the emergency exits',
    'All of them, including the ones nobody uses. Report any that are blocked or wedged open.',
  ],
  [
    SECURITY,
    'Save the footage of the entrance',
    'From half past three to four. The police will collect it tomorrow.',
  ],
  [SECURITY, 'Visit the new tenant', 'Show them the alarm button and leave our number.'],
  [
    MAINTENANCE,
    'Replace the bulb above the back door',
    'The one on the left. You will find a ladder in the workshop.',
  ],
  [MAINTENANCE, 'Test the panic alarms', 'Let everybody on duty know before you begin.'],
  [TRAINING, 'Read the new evacuation plan', 'Twelve pages. Ask me about anything that is unclear.'],
  [TRAINING, 'Book your refresher course', 'De-escalation and restraint, one day.'],
]

/** Gives somebody something to do; answers the id of the task. */
export function assignTask(
  store: Store,
  org_id: number,
  assigned_to: number,
  created: string,
  chance: Chance,
  status: number = taskStatus.assigned,
): number {
  const [group_id, title, description] = chance.of(stories)
  const { id } = store.one<{ id: number }>('SELECT ifnull(max(id), 0) + 1 AS id FROM tasks')!
  const { created_by, venue_id } = store.one<{ created_by: number; venue_id: number | null }>(
    `SELECT id AS created_by, (SELECT min(venue_id) FROM staff_venues WHERE user_id = ?) AS venue_id FROM users
     WHERE org_id = ? AND id <> ? ORDER BY access_level, id LIMIT 1`,
    [assigned_to, org_id, assigned_to],
  )!
  return store.insert('tasks', {
    id,
    org_id,
    reference: `TK-${1000 + id}`,
    title,
    description,
    group_id,
    status,
    assigned_to,
    created_by,
    created,
    deadline: readMoment(created)!
      .add(2 + chance.below(9), 'day')
      .format('YYYY-MM-DD'),
    venue_id,
  })
}

export function firstData(store: Store): void {
  for (const organisation of [PELLMOOR, TARNBROOK]) {
    const chance = new Chance(`tasks of ${organisation}`)
    const people = store.all<{ id: number }>('SELECT id FROM users WHERE org_id = ? ORDER BY id', [
      organisation,
    ])
    for (const { id } of people) {
      for (let day = 30; day > 0; day -= 1 + chance.below(9)) {
        const done = day > 12 || chance.below(3) === 0
        const status = done ? taskStatus.completed : chance.of([taskStatus.assigned, taskStatus.inProgress])
        const created = sentTime(daysAgo(day, '08:30'))
        const task = assignTask(store, organisation, id, created, chance, status)
        const incident = chance.below(4) === 0 && reportOf(store, id)
        if (incident) linkRecords(store, [modules.taskCheckLists, task], [modules.incidentReport, incident])
      }
    }
  }
}

const reportOf = (store: Store, reporter: number) =>
  store.one<{ id: number }>('SELECT id FROM incidents WHERE reporter_id = ? ORDER BY date DESC LIMIT 1', [
    reporter,
  ])?.id
