/*
 * Stores tasks and invents some. assignTask makes a single one: it finds a creator, a deadline and
 * a venue, and has workOn add the answers, the signature and the time of completion that suit the
 * status. firstData calls it for everybody in two organisations and ties some of the tasks to
 * incidents. grow goes another way and hands SQL expressions to repeatRecords. The urgency
 * expression is exported and indexed alike.
 */
import { readMoment } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { repeatRecords } from '../grow'
import { Chance, daysAgo } from '../invented'
import type { Sizes, Store } from '../store'
import { sentTime } from '../times'
import { checklistIds, checklistOf, filledIn } from './fixed/checklists'
import { dropdowns, taskStatus } from './fixed/choices'
import { drawnSignature } from './fixed/signature'
import { linkRecords } from './links'
import { PELLMOOR, TARNBROOK } from './organisation'

export const after = ['people', 'vehicles']

/** Lists begin with what is due first, and end with what was done long ago: the greatest comes first. */
export const urgency = `iif(status < ${taskStatus.completed},
  1e7 - julianday(ifnull(deadline, '9999-12-31')), julianday(ifnull(completed, created)))`

/**
 * The last index holds the urgency expression itself, and SQLite uses such an index only for a
 * query with the same expression, so queries should take it from the constant. Present days are
 * about 2.46 million as Julian days. An open task due now thus scores about 7.5 million, one
 * without a deadline about 4.6 million and a finished one 2.46 million, which keeps all open tasks
 * ahead.
 */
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
    -- When it was handed on to whoever has it now, and by whom.
    given TEXT,
    given_by INTEGER,
    -- A day, or nothing.
    deadline TEXT,
    is_mandatory INTEGER NOT NULL DEFAULT 0,
    venue_id INTEGER REFERENCES venues (id),
    -- One of \`checklists\`.
    checklist_id INTEGER,
    -- When it was done.
    completed TEXT,
    -- Its \`answers\` by the ids of their fields, its \`signature\` as a data address, who drew that, and what others know of it.
    record TEXT NOT NULL DEFAULT '{}'
  );
  CREATE INDEX IF NOT EXISTS tasks_by_person ON tasks (assigned_to, status, deadline);
  CREATE INDEX IF NOT EXISTS tasks_by_creation ON tasks (created);
  CREATE INDEX IF NOT EXISTS tasks_by_venue ON tasks (venue_id, created_by);
  CREATE INDEX IF NOT EXISTS tasks_by_status ON tasks (org_id, status, deadline);
  CREATE INDEX IF NOT EXISTS tasks_by_urgency ON tasks (org_id, ${urgency}, id, status, created);
`

/**
 * CREATE TABLE IF NOT EXISTS leaves a table that is already there as it is, so these columns are
 * listed separately as well. Their types have to agree with the schema.
 */
export const added = {
  tasks: { checklist_id: 'INTEGER', completed: 'TEXT', given: 'TEXT', given_by: 'INTEGER' },
}

/**
 * Taken by position: another order of taskGroups would put the stories below into other groups.
 */
const [SECURITY, MAINTENANCE, TRAINING] = dropdowns.taskGroups.map(({ id }) => id)

/**
 * The keys are column names, because assignTask spreads a story straight into the row. A key left
 * out leaves its column at the default, 0 for is_mandatory and null for checklist_id.
 */
interface Story {
  group_id: number
  title: string
  description: string
  checklist_id?: number
  is_mandatory?: 1
}

const stories: Story[] = [
  {
    group_id: SECURITY,
    title: 'Check the emergency exits',
    description: 'All of them, including the ones nobody uses. Report any that are blocked or wedged open.',
    checklist_id: checklistIds.fireDoors,
    is_mandatory: 1,
  },
  {
    group_id: SECURITY,
    title: 'Save the footage of the entrance',
    description: 'From half past three to four. The police will collect it tomorrow.',
  },
  {
    group_id: SECURITY,
    title: 'Visit the new tenant',
    description: 'Show them the alarm button and leave our number.',
  },
  {
    group_id: SECURITY,
    title: 'Open the centre',
    description: 'Walk the whole round before the first tenants arrive, and sign the list.',
    checklist_id: checklistIds.opening,
    is_mandatory: 1,
  },
  {
    group_id: SECURITY,
    title: 'Close the centre',
    description: 'Nobody leaves before the list is signed.',
    checklist_id: checklistIds.closing,
    is_mandatory: 1,
  },
  {
    group_id: MAINTENANCE,
    title: 'Replace the bulb above the back door',
    description: 'The one on the left. You will find a ladder in the workshop.',
    checklist_id: checklistIds.lighting,
  },
  {
    group_id: MAINTENANCE,
    title: 'Test the panic alarms',
    description: 'Let everybody on duty know before you begin.',
    checklist_id: checklistIds.panicAlarms,
  },
  {
    group_id: TRAINING,
    title: 'Read the new evacuation plan',
    description: 'Twelve pages. Ask me about anything that is unclear.',
    checklist_id: checklistIds.signed,
    is_mandatory: 1,
  },
  {
    group_id: TRAINING,
    title: 'Book your refresher course',
    description: 'De-escalation and restraint, one day.',
  },
]

/** What somebody has done of a task by now. */
function workOn(
  { checklist_id = 0 }: Story,
  status: number,
  assigned_to: number,
  created: string,
  chance: Chance,
) {
  // A story without a checklist asks for number 0, and the steps below allow for finding none.
  const checklist = checklistOf(checklist_id)
  // Each status from completed upwards counts as done, so an archived task has its time and
  // answers only if its number is not below that.
  const isDone = status >= taskStatus.completed
  const begun = isDone || status === taskStatus.inProgress
  // Rounded up, so 7 fields make 4 and a single field still makes 1. It is passed on only for a
  // task in progress.
  const half = Math.ceil((checklist?.fields.length ?? 0) / 2)
  // Between the creation and this moment lie at least three hours. It is a function so that a
  // number is drawn only for a task that is done.
  const soon = () =>
    readMoment(created)!
      .add(3 + chance.below(60), 'hour')
      .valueOf()
  // The completion is capped at the present: a task from yesterday morning with 50 hours drawn was
  // done just now, not tomorrow. Spreading false or undefined adds nothing, so a task not yet
  // begun has an empty record, and a signature needs both a finished task and a checklist that
  // asks for one.
  return {
    completed: isDone ? sentTime(new Date(Math.min(soon(), Date.now()))) : null,
    record: {
      ...(checklist && begun && { answers: filledIn(checklist, chance, isDone ? undefined : half) }),
      ...(checklist?.signature && isDone && { signature: drawnSignature, signed_by: assigned_to }),
    },
  }
}

/** Gives somebody something to do; answers the id of the task. */
export function assignTask(
  store: Store,
  org_id: number,
  assigned_to: number,
  created: string,
  chance: Chance,
  status: number = taskStatus.assigned,
  story = chance.of(stories),
): number {
  // The id is worked out before the insert because the reference contains it. An empty table gives
  // 1, and so TK-1001.
  const { id } = store.one<{ id: number }>('SELECT ifnull(max(id), 0) + 1 AS id FROM tasks')!
  // The creator is somebody else in the organisation, the one with the lowest access_level and
  // then the lowest id. There has to be such a person, or taking the result apart throws.
  const { created_by } = store.one<{ created_by: number }>(
    'SELECT id AS created_by FROM users WHERE org_id = ? AND id <> ? ORDER BY access_level, id LIMIT 1',
    [org_id, assigned_to],
  )!
  // The deadline is at least two days after the creation: a draw of 5 makes it seven, so a task
  // from a Monday is due the next Monday. The venue is null for somebody who has none, as min()
  // answers with a row even then.
  return store.insert('tasks', {
    id,
    org_id,
    reference: `TK-${1000 + id}`,
    ...story,
    status,
    assigned_to,
    created_by,
    created,
    deadline: readMoment(created)!
      .add(2 + chance.below(9), 'day')
      .format('YYYY-MM-DD'),
    venue_id: firstVenue(store, assigned_to),
    ...workOn(story, status, assigned_to, created, chance),
  })
}

/** Where somebody works, and so what they have to do where nothing else says it. */
export const firstVenue = (store: Store, user: number): number | null =>
  store.one<{ id: number | null }>('SELECT min(venue_id) AS id FROM staff_venues WHERE user_id = ?', [user])!
    .id

/** What is to be done about an incident is also about those who had to do with it. */
function linkIncident(store: Store, task: number, incident: number): void {
  // Read in full before the first link is made, so that the new links cannot turn up in this list.
  // Other kinds of linked records are left out.
  const involved = store.all<{ module: number; id: number }>(
    `SELECT other_module AS module, other_id AS id FROM record_links WHERE module = ? AND record_id = ?
       AND other_module IN (${modules.offender}, ${modules.vehicle}, ${modules.victimWitness})`,
    [modules.incidentReport, incident],
  )
  for (const { module, id } of [{ module: modules.incidentReport, id: incident }, ...involved])
    linkRecords(store, [modules.taskCheckLists, task], [module, id])
}

export function firstData(store: Store): void {
  for (const organisation of [PELLMOOR, TARNBROOK]) {
    const chance = new Chance(`tasks of ${organisation}`)
    // Shared by all people of the organisation, so the next person carries on in the list where
    // the last one stopped.
    const next = chance.inTurn(stories)
    const people = store.all<{ id: number }>('SELECT id FROM users WHERE org_id = ? ORDER BY id', [
      organisation,
    ])
    for (const { id } of people) {
      // Everybody has a task from 30 days ago, and then one after each gap of at least a day, down
      // to yesterday at the latest.
      for (let day = 30; day > 0; day -= 1 + chance.below(9)) {
        // Whatever is older than 12 days is done, and a newer task is if the draw is 0.
        const done = day > 12 || chance.below(3) === 0
        const status = done ? taskStatus.completed : chance.of([taskStatus.assigned, taskStatus.inProgress])
        const created = sentTime(daysAgo(day, '08:30'))
        // Only days 28 to 30 can be archived, which then takes the place of the status above.
        const isOld = day > 27 && chance.below(3) === 0
        const task = assignTask(
          store,
          organisation,
          id,
          created,
          chance,
          isOld ? taskStatus.archived : status,
          next(),
        )
        // A draw other than 0 gives false and somebody without reports gives undefined; both skip
        // the link.
        const incident = chance.below(4) === 0 && reportOf(store, id)
        if (incident) linkIncident(store, task, incident)
      }
    }
  }
}

/** Those of the last weeks are open or done like the others, and older ones done. */
export function grow(store: Store, { tasks }: Sizes): void {
  // Stands in two columns below, so that a task has a time of completion exactly when its own
  // status calls for one. Below, n also counts minutes back from now, and 40000 of them are nearly
  // 28 days.
  const status = `iif(n > 40000, ${taskStatus.completed}, patterns.status)`
  // The values are SQL, worked out for each n. Whole division by 1440 turns minutes into days: n =
  // 28800 is 20 days, so that deadline was 6 days ago, while the first ones are due in 14 days.
  repeatRecords(store, 'tasks', tasks, {
    reference: "'TK-' || (100000 + n)",
    assigned_to: 'staff.id',
    status,
    deadline: "date('now', 'localtime', (14 - n / 1440) || ' days')",
    completed: `iif(${status} < ${taskStatus.completed}, NULL, datetime('now', 'localtime', '-' || n || ' minutes'))`,
    record: "'{}'",
  })
}

/**
 * The latest report by date, or undefined if there is none.
 */
const reportOf = (store: Store, reporter: number) =>
  store.one<{ id: number }>('SELECT id FROM incidents WHERE reporter_id = ? ORDER BY date DESC LIMIT 1', [
    reporter,
  ])?.id
