/*
 * Takes in what people send about tasks: the form, a new status, or answers and a signature.
 * filledColumns checks a form and works out columns and incident ids without writing anything, so
 * a refusal there leaves the tables as they were. changeStatus and answerTask both end in
 * changeTask, which checks the signature, writes, and then compares the row with the earlier one
 * to fill the trail. Because of that comparison, the task handed over as the earlier one must have
 * been read before the write.
 */
import { readMoment } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { changedFields } from '../../changes'
import { checklistOf } from '../../data/fixed/checklists'
import { dropdowns, taskStatus } from '../../data/fixed/choices'
import { settings } from '../../data/fixed/settings'
import { linkedIds, linkRecords, unlinkRecords } from '../../data/links'
import { endReminders } from '../../data/messages/reminders'
import { keepChange } from '../../data/recordTrail'
import { firstVenue } from '../../data/tasks'
import { Refusal } from '../../refusal'
import { idsOf } from '../../registers'
import { colleagueId, incidentOf, mustSee } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { textOf } from '../../texts'
import { sentTime } from '../../times'
import { filledBy, isSigned } from '../records/checklist'
import { incidentsOf, type StoredTask } from './task'

type Input = Record<string, unknown>

/** When a task with this status was done. */
function doneBy(status: number, before?: StoredTask) {
  // Relies on the numeric order of the codes: anything below completed has no completion time, so
  // setting a completed task back clears it.
  if (status < taskStatus.completed) return null
  // The first completion time wins, so completing again or moving on from completed keeps it. A
  // task that reaches a later status without having been completed gets null, not the present
  // time.
  return before?.completed ?? (status === taskStatus.completed ? sentTime(new Date()) : null)
}

type Columns = Partial<StoredTask>

/** What each field of a task's form fills. */
const fillings: Record<string, (value: unknown, store: Store, user: SignedIn) => Columns> = {
  // Fillers refuse with 422 where a task can't do without the value, and otherwise return the
  // columns to set.
  title_task(text) {
    const title = textOf(text)
    if (!title) throw new Refusal(422, 'Say what is to be done.')
    return { title }
  },
  description_task: (text) => ({ description: String(text ?? '') }),
  tcl_task_group(chosen) {
    const group = dropdowns.taskGroups.find(({ id }) => id === Number(chosen))
    if (!group) throw new Refusal(422, 'Choose a group.')
    return { group_id: group.id }
  },
  assigned_to(chosen, store, user) {
    const assigned_to = colleagueId(store, user, chosen)
    if (!assigned_to) throw new Refusal(422, 'Choose who does it.')
    return { assigned_to }
  },
  // A missing or unreadable day becomes null, which clears the deadline instead of refusing the
  // form.
  date_deadline: (day) => ({ deadline: readMoment(String(day ?? ''))?.format('YYYY-MM-DD') ?? null }),
  // An unknown status is not refused here but fills no column. A known task then keeps its status,
  // and a new one gets the default that filledColumns sets.
  tcl_status(chosen) {
    const status = dropdowns.taskStatuses.find(({ id }) => id === Number(chosen))?.id
    return status ? { status } : {}
  },
}

/** The columns that the form of a task fills, and the incidents that it is about. Of a known one, those that changed. */
export function filledColumns(store: Store, user: SignedIn, sent: Input, before?: StoredTask) {
  // All linked incidents, also those that this person can't see; they serve as the earlier value
  // of incident_link.
  const known = before ? linkedIncidents(store, before.id) : []
  const input = before ? changedFields(sent, { incident_link: known }) : sent
  // For a new task every filler runs, even for fields that were not sent, so that a missing title,
  // group or assignee is refused. For a known one just the fields in input run, and a form that
  // leaves the title out doesn't fail on it.
  const names = Object.keys(fillings).filter((name) => !before || name in input)
  const columns: Columns = Object.assign({}, ...names.map((name) => fillings[name](input[name], store, user)))
  // Without a status a new task counts as assigned. For a known one it stays undefined, and then
  // neither status nor completed is among the columns returned.
  const { status = before ? undefined : taskStatus.assigned, assigned_to } = columns

  // Just a newly chosen assignee must be active, so a task whose assignee has left can still be
  // edited in its other fields.
  const isNew = assigned_to && assigned_to !== before?.assigned_to
  if (isNew && !store.count('users WHERE id = ? AND active = 1', [assigned_to]))
    throw new Refusal(422, 'Whoever you chose has left. Please choose somebody else.')

  // No incident_link among the changes means that the links stay. Otherwise the ids are made
  // unique, so 7, 7, 9 becomes 7, 9.
  const incidents = before && !('incident_link' in input) ? known : [...new Set(idsOf(input.incident_link))]
  // The right to see an incident is asked for new links alone; an existing link to one that this
  // person can't see doesn't block the change.
  const linked = incidents.filter((id) => !known.includes(id))
  for (const id of linked) mustSee(store, user, incidentOf(store, user, id))
  if (!before) {
    if (!incidents.length && settings[user.organisation].tasksNeedIncident)
      throw new Refusal(422, 'Link the incident that this is about.')
    if (status === taskStatus.archived) throw new Refusal(422, 'A new task is not archived.')
  }
  // It belongs where its incident was, or else where whoever got it first works.
  const goesAlong = assigned_to && !before?.venue_id
  // The first newly linked incident decides, even if the task has a venue. Failing that, the
  // assignee's venue is used, but just while the task has none: a task at venue 4 that is
  // reassigned without a new incident stays at 4, because venue_id is left out of the columns.
  const venue_id = venueOf(store, linked) ?? (goesAlong ? firstVenue(store, assigned_to) : undefined)
  return {
    columns: {
      ...columns,
      ...(status && { status, completed: doneBy(status, before) }),
      ...(venue_id && { venue_id }),
    },
    incidents,
  }
}

export const linkedIncidents = (store: Store, task: number) =>
  store
    .all<{ other_id: number }>(linkedIds, [modules.taskCheckLists, task, modules.incidentReport])
    .map(({ other_id }) => other_id)

/**
 * Looks at the first incident alone; with an empty list it gives undefined, and the caller falls
 * back to the assignee.
 */
const venueOf = (store: Store, [incident]: number[]) =>
  incident &&
  store.one<{ venue_id: number | null }>('SELECT venue_id FROM incidents WHERE id = ?', [incident])?.venue_id

/** Links a task with these incidents, and with no others but those that the person can't see. */
export function linkIncidents(store: Store, user: SignedIn, task: number, incidents: number[]): void {
  // Both ends of a link, the task first; linking and unlinking share it so that they name the same
  // pair.
  const pair = (incident: number) =>
    [
      [modules.taskCheckLists, task],
      [modules.incidentReport, incident],
    ] as const
  // incidentsOf lists what this person may see, which is why links to other incidents survive even
  // if they are not in the list.
  for (const { inc_id } of incidentsOf(store, user, modules.taskCheckLists, task)) {
    if (!incidents.includes(inc_id)) unlinkRecords(store, ...pair(inc_id))
  }
  for (const incident of incidents) linkRecords(store, ...pair(incident))
}

/**
 * Columns whose change the trail mentions, with the words for them. A new title and deadline are
 * written down as "title, deadline". Status is missing here because changeTask gives it an entry
 * of its own.
 */
const labels = {
  title: 'title',
  description: 'description',
  group_id: 'group',
  assigned_to: 'assignee',
  deadline: 'deadline',
}

/** Writes down when a task became somebody else's, so that they hear of it. */
export function noteGiven(store: Store, user: SignedIn, { id, assigned_to }: StoredTask): void {
  // assigned_to is the former assignee, so the condition holds just when the row already has
  // another one. This must therefore run after the new columns are written; before that it would
  // match nothing.
  store.run('UPDATE tasks SET given = ?, given_by = ? WHERE id = ? AND assigned_to <> ?', [
    sentTime(new Date()),
    ...[user.id, id, assigned_to],
  ])
}

/** Changes a task, and says so in its trail. Whoever completes one that must be signed has signed it. */
export function changeTask(
  store: Store,
  user: SignedIn,
  before: StoredTask,
  columns: Columns,
  write: (columns: Columns) => unknown = (changed) => store.update('tasks', before.id, changed),
): void {
  // A signature is asked for when a task without a completion time is completed. As doneBy clears
  // that time when a task is set back, completing it again asks again.
  const isCompleted = columns.status === taskStatus.completed && !before.completed
  // Checked before the columns are written, and against the record in before, so a caller with
  // newer answers must put them in there.
  if (isCompleted && !isSigned(checklistOf(before.checklist_id), JSON.parse(before.record), user))
    throw new Refusal(422, 'This task is mandatory, please sign in the space provided')
  write(columns)
  noteGiven(store, user, before)
  // Read again, so that the trail tells what the table holds now, whatever a caller's own write
  // did.
  const now = store.one<StoredTask>('SELECT * FROM tasks WHERE id = ?', [before.id])!
  const change = { module: modules.taskCheckLists, record_id: before.id, user_id: user.id }
  const changed = (Object.keys(labels) as (keyof typeof labels)[]).filter(
    (name) => now[name] !== before[name],
  )
  const value = changed.map((name) => labels[name]).join(', ')
  if (value) keepChange(store, { ...change, kind: 'changed', value })
  // Everything below is about a new status; an edit that leaves it alone ends here and its
  // reminders go on.
  if (now.status === before.status) return
  keepChange(store, { ...change, kind: 'status', value: now.status })
  if (now.status === taskStatus.completed) endReminders(store, 'tasks.id = ?', [before.id])
}

export function changeStatus(store: Store, user: SignedIn, task: StoredTask, id: unknown): string {
  const status = dropdowns.taskStatuses.find((one) => one.id === Number(id))
  if (!status) throw new Refusal(422, 'This status does not exist.')
  changeTask(store, user, task, { status: status.id, completed: doneBy(status.id, task) })
  return `The task is ${status.label.toLowerCase()}.`
}

/** The words that somebody says with their answers. */
const said: Record<string, number | undefined> = {
  'in progress': taskStatus.inProgress,
  completed: taskStatus.completed,
}

/** Files what somebody answered and signed, and how far they are. */
export function answerTask(store: Store, user: SignedIn, task: StoredTask, input: Input): void {
  // Case doesn't matter: "In Progress" and "in progress" mean the same. A missing or other word
  // finds nothing and is refused.
  const status = said[String(input.form_status ?? '').toLowerCase()]
  if (!status) throw new Refusal(422, 'Say whether the task is done.')
  const record = JSON.stringify(
    filledBy(user, checklistOf(task.checklist_id), JSON.parse(task.record), input),
  )
  // Compared as JSON text, so it counts as new as soon as the text differs in any way.
  const isNew = record !== task.record
  // Sending the same answers and status twice does nothing the second time. This comes before the
  // two refusals below, so a repeated "completed" is not answered with a 409.
  if (!isNew && status === task.status) return
  if (task.status === taskStatus.archived) throw new Refusal(409, 'This task has been archived.')
  if (task.status === taskStatus.completed) throw new Refusal(409, 'This task has been completed already.')
  store.update('tasks', task.id, { record })
  // Answers get their own entry just when the status stays; otherwise the status entry from
  // changeTask tells of the step.
  if (isNew && status === task.status)
    keepChange(store, {
      module: modules.taskCheckLists,
      record_id: task.id,
      user_id: user.id,
      kind: 'answers',
    })
  // The new record goes in with the earlier task, so that a signature given in this very form
  // counts.
  changeTask(store, user, { ...task, record }, { status, completed: doneBy(status, task) })
}
