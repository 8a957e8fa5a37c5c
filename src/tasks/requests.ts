import { address, constanObject } from '@/core/addresses'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types, WebRequestType } from '@/core/requestTypes'
import type { TaskState } from '@/shared/records/tasks/detail'
import { isArchive } from '@/shared/records/tasks/tasks'
import { pageOf, type ListAnswer, type ListPage, type PageQuery } from '@/shared/records/pages'

/** A task or checklist in a list. */
export interface TaskRow {
  task_id: Id
  task_refernce: string
  content: string
  type: TaskState
  assigned_to: string
  /** "31-12-2027", or nothing. */
  date: string
  task_type_label?: string
  venue?: string | null
  is_mandatory?: Id
}

/** What a list of tasks can be asked for: places, words, and whose tasks. */
export type TaskFilter = Record<string, unknown>

/** A page of the tasks that fit a filter. Every page is asked for with all of it. */
export async function listTasks(
  search: TaskFilter,
  at: PageQuery,
  signal: AbortSignal,
): Promise<ListPage<TaskRow>> {
  const url = constanObject.getTaskList
  const answer = at.page
    ? await webRequestObject.postRequestJSON<ListAnswer<TaskRow>>(
        'POST',
        address(url, at),
        { search },
        types.TaskList,
        { signal },
      )
    : await webRequestObject.postRequest<ListAnswer<TaskRow>>(
        search.task_search ? 'POST' : 'GET',
        url,
        search,
        types.TaskList,
        { signal },
      )
  return { ...pageOf(answer, at), total: Number(answer.count ?? answer.total) }
}

/** Lists of tasks in a certain state, which have no pages. */
export const stateLists = {
  completed: { title: 'Completed tasks', url: constanObject.getCompleteTask, type: types.CompleteTask },
  overdue: { title: 'Overdue tasks', url: constanObject.getOverdueTask, type: types.OverdueTask },
  mandatory: { title: 'Mandatory tasks', url: constanObject.getMandatoryTask, type: types.MandatoryTask },
} as const
export type StateList = keyof typeof stateLists

/** The first tasks in a state; `total` says how many there are. */
export async function listInState(
  state: StateList,
  search: TaskFilter,
  signal: AbortSignal,
): Promise<ListPage<TaskRow>> {
  const { url, type } = stateLists[state]
  // The server reads the whole query of the address as one document.
  const asked = `${url}?${encodeURIComponent(JSON.stringify({ search }))}`
  const { data, count } = await webRequestObject.postRequest<ListAnswer<TaskRow>>('GET', asked, null, type, {
    signal,
  })
  return { rows: data ?? [], total: Number(count) }
}

export interface TaskStatus {
  id: Id
  label: string
}

const statuses = () => configuration.get<{ taskStatuses?: TaskStatus[] }>('DropdownLists')?.taskStatuses ?? []

/** Those that a task can have while people work on it. */
export const openStatuses = () => statuses().filter((status) => !isArchive(status))

/** Resolves with what the server says to it. */
export async function changeStatus(id: Id, status: TaskStatus): Promise<string> {
  const { msg } = await webRequestObject.postRequest<{ msg: string }>(
    'POST',
    address(constanObject.updateTasksChecklistsStatus, id),
    status,
    WebRequestType.UPDATE_TASKS_CHECKLISTS_STATUS,
  )
  return msg
}

/** Puts a task away, which no list shows any more. */
export async function archiveTask(id: Id): Promise<string> {
  const archive = statuses().find(isArchive)
  if (!archive) throw new Error('Your organisation has no archive for tasks.')
  return changeStatus(id, archive)
}
