import type { Store } from '../store'
import { taskStatus } from './fixed/choices'
import { endReminders } from './messages/reminders'

export const after = ['tasks', 'messages']
export const always = true

/** Ends the reminders of tasks that were done until 2.0, when these outlived them. */
export const firstData = (store: Store): void =>
  endReminders(store, `(status = ${taskStatus.completed} OR completed IS NOT NULL)`)
