import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { presentDay, readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'
import { router } from '@/shared/application/navigation/router'
import type { NoteSubject } from '@/shared/records/notes/note'
import type { Tone } from '@/ui/tones'

/** A task or checklist as an incident names it. */
export interface IncidentTask {
  task_id: Id
  task_refernce: string
  task_type_label: string
  content: string
  description: string
  assigned_to: string
  assigned_by: string
  /** "31-01-2027"; without a deadline "00-00-0000" or nothing. */
  date: string
  status: string
  /** "02:05 hrs" */
  total_time_spent: string
}

/** A task that belongs to a record. */
export interface LinkedTask {
  type: string
  task_refernce: string
  content: string
  assigned_to: string
  date: string
}

/** What the service is told of a new task. */
export interface TaskRecord {
  title_task: string
  description_task: string
  tcl_task_group?: Id
  tcl_status?: Id
  assigned_to?: Id
  /** "31-01-2027" */
  date_deadline: string
  incident_link: Id[]
}

const SAVE_TASK = 123456
const LINKED_TASKS = 10111

export async function addTask(task: TaskRecord, sent: Sent): Promise<string> {
  const { msg } = await webRequestObject.postRequestJSON<{ msg: string }>(
    'POST',
    constanObject.insertTaskList,
    { ...task, ...sent },
    SAVE_TASK,
  )
  return msg
}

export async function changeTask(id: Id, task: TaskRecord, sent: Sent): Promise<void> {
  const url = address(constanObject.editTaskList, id)
  await webRequestObject.postRequestJSON('POST', url, { ...task, ...sent }, SAVE_TASK)
}

export async function tasksOf({ module, record }: NoteSubject, signal?: AbortSignal): Promise<LinkedTask[]> {
  const url = address(constanObject.TASK_CHECKLIST, module, record)
  const answer = await webRequestObject.postRequest<{ data: LinkedTask[] }>('GET', url, null, LINKED_TASKS, {
    signal,
  })
  return listOf(answer.data)
}

export async function tasksOfIncident(incident: Id): Promise<IncidentTask[]> {
  const answer = await webRequestObject.postRequest<{ data: IncidentTask[] }>(
    'GET',
    address(constanObject.INCIDENT_REPORT_LINKED_TASK, incident, -1),
    null,
    WebRequestType.INCIDENT_REPORT_LINKED_TASK,
  )
  return listOf(answer.data)
}

export const isCompletion = ({ label }: { label: string }) => label === 'Completed'
export const isArchive = ({ label }: { label: string }) => label === 'Archived'

/** How a task stands: by its status, or else by whether its day has passed. */
export function toneOf(task: IncidentTask): Tone | undefined {
  if (['Cancelled', 'Archived'].includes(task.status)) return undefined
  if (task.status === 'Completed') return 'success'
  const day = readMoment(task.date)
  return day?.isBefore(presentDay(), 'day') ? 'danger' : 'info'
}

const tones: Record<string, Tone | undefined> = {
  overdue: 'danger',
  pending: 'warning',
  assigned: 'warning',
  completed: 'success',
  'in progress': 'info',
  archived: 'neutral',
}
/** The colour of a state by its name; nothing for other words. */
export const toneOfName = (state: string): Tone | undefined => tones[state.toLowerCase()]
/** The same of a task in a list, which names its state; one without a known state is still to be done. */
export const toneOfState = (state: string): Tone => toneOfName(state) ?? 'warning'

/** "02:05 hrs" in words: "2 hours 5 minutes". */
export function timeSpent({ total_time_spent: time }: IncidentTask): string {
  const [hours, minutes] = (time ?? '').split(':').map((part) => parseInt(part, 10) || 0)
  const counted = (count = 0, word: string) => (count ? `${count} ${word}${count === 1 ? '' : 's'}` : '')
  return [counted(hours, 'hour'), counted(minutes, 'minute')].filter(Boolean).join(' ')
}

/** Where a task opens. */
export const taskAddress = ({ task_id }: Pick<IncidentTask, 'task_id'>, pane: 'view' | 'edit') =>
  address(`/taskAndCheckList/${pane}`, task_id)

/** Opens a task of a record, which the way back leads to by its name. */
export const openTask = (task: IncidentTask, pane: 'view' | 'edit', from: string) =>
  router.push({ path: taskAddress(task, pane), state: { from } })
