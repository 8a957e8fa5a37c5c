import { modules } from '../../src/core/modules'
import { sentTime } from '../../src/core/dates'
import { Chance, daysAgo } from '../invented'
import type { Store } from '../store'
import { dropdowns } from './choices'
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

/** Keys of the statuses in \`dropdowns\`. */
export const taskStatus = { assigned: 1, inProgress: 2, completed: 3, archived: 4 } as const

const [SECURITY, MAINTENANCE, TRAINING] = dropdowns.taskGroups.map(({ id }) => id)

const stories: [group: number, title: string, description: string][] = [
  [
    SECURITY!,
    'Walk the stairwells',
    'All floors, also the doors that nobody uses. Report what is wedged open.',
  ],
  [
    SECURITY!,
    'Save the footage of the entrance',
    'From half past three to four. The police fetch it tomorrow.',
  ],
  [SECURITY!, 'Speak to the new shop on level 1', 'Show them the alarm button and leave our number.'],
  [MAINTENANCE!, 'Replace the bulb in the loading bay', 'The left one above the ramp. Ladder in room B12.'],
  [MAINTENANCE!, 'Test the panic alarms', 'Tell the control room before you begin.'],
  [TRAINING!, 'Read the new evacuation plan', 'Twelve pages. Ask me about anything that is unclear.'],
  [TRAINING!, 'Book your refresher course', 'Restraint and de-escalation, one day.'],
]

/** Gives somebody something to do; answers the id of the task. */
export function assignTask(
  store: Store,
  org_id: number,
  assigned_to: number,
  created: Date,
  chance: Chance,
  { days = 2 + chance.below(9), status = taskStatus.assigned as number } = {},
): number {
  const [group_id, title, description] = chance.of(stories)
  const { id } = store.one<{ id: number }>('SELECT ifnull(max(id), 0) + 1 AS id FROM tasks')!
  const { created_by, venue_id } = store.one<{ created_by: number; venue_id: number | null }>(
    `SELECT id AS created_by, (SELECT min(venue_id) FROM staff_venues WHERE user_id = ?) AS venue_id FROM users
     WHERE org_id = ? AND id <> ? ORDER BY access_level, id LIMIT 1`,
    [assigned_to, org_id, assigned_to],
  )!
  const due = new Date(created.getTime() + days * 86_400_000)
  return store.insert('tasks', {
    ...{ id, org_id, group_id, title, description, status, assigned_to, created_by, venue_id },
    reference: `TK-${1000 + id}`,
    created: sentTime(created),
    deadline: sentTime(due).slice(0, 10),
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
        const task = assignTask(store, organisation, id, daysAgo(day, '08:30'), chance, { status })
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
