import type { Id } from '@/core/ids'
import { taskAddress } from '@/shared/records/tasks/tasks'

/** A screen that somebody came from, with what it is called. */
export interface Origin {
  path: string
  title: string
}

export const LIST = '/taskAndCheckList'

const isAt = (start: string, origin?: Origin) => !!origin?.path.startsWith(start)

/**
 * Where Back leads from a task, and where people are once a change of it is saved. `from` is the screen from which this
 * one was opened, `origin` the one from which the task was opened before somebody began to change it there.
 */
export function waysBack(pane: 'view' | 'edit', task_id: Id, from?: Origin, origin?: Origin) {
  const ofIncident = isAt('/incident/', origin) || isAt('/incident/', from)
  const others = origin ?? (isAt(LIST, from) ? undefined : from)
  return {
    back: (pane === 'view' || ofIncident ? from : others) ?? LIST,
    saved: ofIncident ? taskAddress({ task_id }, 'view') : LIST,
  }
}
