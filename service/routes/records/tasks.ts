import { modules } from '../../../src/core/modules'
import type { IncidentTask, LinkedTask } from '../../../src/shared/records/tasks/tasks'
import { shownDate } from '../../../src/core/dates'
import { dropdowns, OVERDUE, taskStatus } from '../../data/fixed/choices'
import { linkedIds } from '../../data/links'
import type { ListField } from '../../conditions'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { fullName, NOW } from '../../texts'

/** Tasks that are there already and not put away. */
export const listedTasks = `status <> ${taskStatus.archived} AND created <= ${NOW}`

export const isOverdue = `(status < ${taskStatus.completed} AND deadline < date('now', 'localtime'))`

/** How tasks are counted and searched: an overdue one is no longer just assigned or in progress, as in the lists. */
export const taskState = `CASE WHEN ${isOverdue} THEN ${OVERDUE} ELSE status END`
export const taskStates = [
  ...dropdowns.taskStatuses.filter(({ id }) => id !== taskStatus.archived),
  { id: OVERDUE, label: 'Overdue' },
]

/** How a task stands, in the word that lists and numbers have for it. */
export const taskWords = {
  [taskStatus.assigned]: 'Pending',
  [taskStatus.inProgress]: 'In Progress',
  [taskStatus.completed]: 'Completed',
  [OVERDUE]: 'Overdue',
}
export const taskType = `CASE ${taskState} ${Object.entries(taskWords)
  .map(([state, word]) => `WHEN ${state} THEN '${word}'`)
  .join(' ')} ELSE 'Archived' END`

export const name = (id: string) => `(SELECT ${fullName} FROM users WHERE id = ${id})`

const linked = `org_id = ? AND ${listedTasks} AND id IN (${linkedIds})`

/** What is to be done about a record, those tasks first that are due first. */
export const linkedTasks = (
  store: Store,
  user: SignedIn,
  { module, record }: { module: number; record: number },
) =>
  store.all<LinkedTask>(
    `SELECT reference AS task_refernce, title AS content, ifnull(deadline, '') AS date,
       ${name('assigned_to')} AS assigned_to, ${taskType} AS type
     FROM tasks WHERE ${linked}
     ORDER BY type = 'Completed', deadline IS NULL, deadline, id`,
    [user.organisation, module, record, modules.taskCheckLists],
  )

export const inWords = (id: number, list: { id: number; label: string }[]) =>
  list.find((one) => one.id === id)?.label ?? ''

/** Whoever may only add tasks also sees those that an incident has already. */
export const seesTasksOfIncidents = (user: SignedIn) =>
  user.may(modules.taskCheckLists, 'view') || user.may(modules.taskCheckLists, 'add')

/** The same of an incident, with all that its page tells of them. */
export const tasksOfIncident = (store: Store, user: SignedIn, incident: number): IncidentTask[] =>
  store
    .all<Omit<IncidentTask, 'status'> & { status: number; group_id: number; date: string | null }>(
      `SELECT id AS task_id, reference AS task_refernce, title AS content, description, status, group_id,
         deadline AS date, ${name('assigned_to')} AS assigned_to, ${name('created_by')} AS assigned_by,
         (SELECT format('%02d:%02d hrs', ${minutes} / 60, ${minutes} % 60) FROM comms_notes
          WHERE ${isTimed} AND record_id = tasks.id HAVING ${minutes} > 0) AS total_time_spent
       FROM tasks WHERE ${linked}
       ORDER BY status >= ${taskStatus.completed}, deadline IS NULL, deadline, id`,
      [user.organisation, modules.incidentReport, incident, modules.taskCheckLists],
    )
    .map(({ group_id, status, date, total_time_spent, ...task }) => ({
      ...task,
      total_time_spent: total_time_spent ?? '',
      status: inWords(status, dropdowns.taskStatuses),
      task_type_label: inWords(group_id, dropdowns.taskGroups),
      date: dayOrNone(date),
    }))

const isTimed = `module = ${modules.taskCheckLists} AND duration <> ''`

/** The minutes that some notes about tasks say people needed, each "1:30". */
const minutes = `sum(60 * CAST(duration AS INTEGER) + CAST(substr(duration, instr(duration, ':') + 1) AS INTEGER))`

/** The tasks that took so long. */
export const timeSpent: ListField = {
  column: minutes,
  type: 'number',
  within: (test) =>
    `id IN (SELECT record_id FROM comms_notes WHERE ${isTimed} GROUP BY record_id HAVING ${test})`,
}

/** A day as clients expect it, also where there is none. */
export const dayOrNone = (day: string | null) => (day ? shownDate(day) : '00-00-0000')
