/*
 * Fetches the tasks linked to a record, which is told by its module and number together, and gives
 * them as a list.
 */
import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { webRequestObject } from '@/core/requests'
import type { NoteSubject } from '@/shared/records/notes/note'

/** A task that belongs to a record. */
export interface LinkedTask {
  type: string
  task_refernce: string
  content: string
  assigned_to: string
  date: string
}

const LINKED_TASKS = 10111

/**
 * Failures aren't caught here: whoever calls this has to handle a refused or aborted request, and
 * can't take it for an empty list.
 */
export async function tasksOf({ module, record }: NoteSubject, signal?: AbortSignal): Promise<LinkedTask[]> {
  const url = address(constanObject.TASK_CHECKLIST, module, record)
  const answer = await webRequestObject.postRequest<{ data: LinkedTask[] }>('GET', url, null, LINKED_TASKS, {
    signal,
  })
  return listOf(answer.data)
}
