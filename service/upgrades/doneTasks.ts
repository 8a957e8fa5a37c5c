import type { Store } from '../store'
import { taskStatus } from '../data/fixed/choices'
import { endReminders } from '../data/messages/reminders'

export const after = ['tasks', 'messages']
export const always = true

/** Ends the reminders of tasks that were done until 2.0, when these outlived them. */
export const upgrade = (store: Store): void =>
  endReminders(store, `(status = ${taskStatus.completed} OR completed IS NOT NULL)`)
