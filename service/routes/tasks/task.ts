/*
 * Reads tasks for display: the stored row, the page with its details, the linked incidents and the
 * trail. taskOf checks the right to view and finds the row, which taskDetail and taskTrail take as
 * given without checking again, so it or an equal check has to come first. Linked incidents go
 * through namedIncidents, which adds the limits of what the person may see.
 */
import { shownDate, shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import type { Clause } from '../../clauses'
import { columns } from '../../conditions'
import { checklistOf } from '../../data/fixed/checklists'
import { dropdowns, taskStatus } from '../../data/fixed/choices'
import { linkedIds } from '../../data/links'
import { Refusal } from '../../refusal'
import { visibleIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { fullName, NOW } from '../../texts'
import { incidentFields, venueNames } from '../incidents/list'
import { formOf, type Filled } from '../records/checklist'
import { dayOrNone, inWords, name, taskType } from '../records/tasks'
import { calm, changesOf } from '../records/trail'

/** A task as its table has it. */
export interface StoredTask {
  id: number
  reference: string
  title: string
  description: string
  group_id: number
  status: number
  assigned_to: number
  created_by: number
  created: string
  /**
   * A day as YYYY-MM-DD, or null for a task without one.
   */
  deadline: string | null
  is_mandatory: number
  venue_id: number | null
  checklist_id: number | null
  /**
   * Null until the task is completed, and again once it is set back to an earlier status.
   */
  completed: string | null
  /**
   * JSON text with the answers by question id and, once signed, the signer's id in signed_by. It
   * has to be parsed before use and turned back into text before it is compared.
   */
  record: string
}

/** A task of the person's organisation that they may look at. */
export function taskOf(store: Store, user: SignedIn, id: unknown): StoredTask {
  // Asked before the lookup, so that somebody without the right learns nothing about which ids
  // exist.
  user.must(modules.taskCheckLists, 'view')
  // An id that is no number becomes 0 instead of NaN. A task whose creation time still lies ahead
  // is treated as if it weren't there.
  const task = store.one<StoredTask>(
    `SELECT * FROM tasks WHERE id = ? AND org_id = ? AND created <= ${NOW}`,
    [Number(id) || 0, user.organisation],
  )
  // The same answer for a task of another organisation as for none at all, so the two can't be
  // told apart.
  if (!task) throw new Refusal(404, 'This task no longer exists.')
  return task
}

/**
 * Names in the result on the left, the SQL that fills them on the right. inc_id is what
 * linkIncidents compares when it removes links.
 */
const incident = {
  inc_id: 'incidents.id',
  reference: 'reference',
  title: 'title',
  type: incidentFields.type,
  outcome: incidentFields.outcome,
  venue: venueNames,
  date: 'date',
  status: incidentFields.status,
}

/**
 * Incidents as those name them who link them, the newest first, as far as whoever asks may see them: all that fit, or no
 * more than so many.
 */
export function namedIncidents(store: Store, user: SignedIn, { sql, values }: Clause, most = -1) {
  // The values must follow the order of the placeholders: first those of the visibility condition,
  // then the caller's, then the limit. SQLite reads a negative LIMIT as none, so the default of -1
  // returns everything that fits.
  const visible = visibleIncidents(store, user)
  return store
    .all<{ inc_id: number; date: string }>(
      `SELECT ${columns(incident)} FROM incidents WHERE ${visible.sql} AND ${sql} ORDER BY date DESC, incidents.id LIMIT ?`,
      [...visible.values, ...values, most],
    )
    .map(({ date, ...one }) => ({ ...one, date: shownTime(date) }))
}

/** The incidents that a record is about. */
export const incidentsOf = (store: Store, user: SignedIn, module: number, record: number) =>
  namedIncidents(store, user, {
    sql: `incidents.id IN (${linkedIds})`,
    values: [module, record, modules.incidentReport],
  })

/** A task with all that its page shows. */
export function taskDetail(store: Store, user: SignedIn, task: StoredTask) {
  const { id, title, description, status, group_id, created, deadline } = task
  // Names are looked up in one query by the task's id. The row must still exist, as the result is
  // used without a check; the venue is null for a task that has none.
  const told = store.one<Record<'type' | 'assigned_to' | 'assigned_by' | 'venue', string>>(
    `SELECT ${taskType} AS type, ${name('assigned_to')} AS assigned_to, ${name('created_by')} AS assigned_by,
       (SELECT name FROM venues WHERE id = venue_id) AS venue FROM tasks WHERE id = ?`,
    [id],
  )!
  // Gives both the filled form and the signer. Without a signature the query for the signer gets
  // null, and since "id = NULL" is not true for any row, it finds nobody.
  const filled = JSON.parse(task.record) as Filled
  return {
    title,
    task_details: description,
    overview: {
      task_id: id,
      task_refernce: task.reference,
      ...told,
      assigned_to_id: task.assigned_to,
      group_id,
      task_type_label: inWords(group_id, dropdowns.taskGroups),
      status_id: status,
      status: inWords(status, dropdowns.taskStatuses),
      is_mandatory: task.is_mandatory,
      date_required: dayOrNone(deadline),
      date_added: shownDate(created),
      date_completed: shownTime(task.completed),
      linked_incidents: incidentsOf(store, user, modules.taskCheckLists, id),
    },
    ...formOf(checklistOf(task.checklist_id), filled),
    signed_by: store.one(`SELECT id AS id_usr, ${fullName} AS name FROM users WHERE id = ?`, [
      filled.signed_by ?? null,
    ]),
    display_comms: Number(user.may(modules.comms, 'open')),
  }
}

/**
 * Statuses that are missing here get the calm colour in the trail.
 */
const colours: Record<number, string | undefined> = {
  [taskStatus.inProgress]: '#1d5fa8',
  [taskStatus.completed]: '#17734a',
}

/** Who did what with a task. */
export const taskTrail = (store: Store, task: StoredTask) =>
  changesOf(store, modules.taskCheckLists, task, (status) => [
    inWords(status, dropdowns.taskStatuses),
    colours[status] ?? calm,
  ])
