/*
 * Describes a task as the server gives it, and loads one by its id. A task is a checklist with
 * more in its overview, so what works on a `ChecklistDetail` takes a `TaskDetail` too.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types } from '@/core/requestTypes'
import type { ChecklistDetail } from '@/shared/records/checklist/checklist'

export type TaskState = 'Overdue' | 'Pending' | 'In Progress' | 'Completed' | 'Archived'

/** Stands for a day that isn't set. */
export const NO_DAY = '00-00-0000'

export interface TaskDetail extends ChecklistDetail {
  /**
   * Joined to the checklist's own overview and not put in its place, so fields such as
   * `linked_incidents` stay.
   */
  overview: ChecklistDetail['overview'] & {
    task_refernce: string
    type: TaskState
    assigned_to: string
    assigned_to_id: Id
    assigned_by: string
    venue?: string | null
    group_id: Id
    task_type_label: string
    /**
     * The form sends this id back, while `status` is the label, by which it tells completed and
     * archived tasks.
     */
    status_id: Id
    status: string
    is_mandatory: Id
    /** "31-12-2027"; "00-00-0000" is no day. */
    date_required: string
    date_added?: string
    date_completed?: string
  }
}

export async function loadTask(id: Id, signal?: AbortSignal): Promise<TaskDetail> {
  const url = address(constanObject.getTaskDetails, id)
  const answer = await webRequestObject.postRequest<{ data: TaskDetail }>(
    'GET',
    url,
    null,
    types.TaskDetails,
    { signal },
  )
  return answer.data
}
