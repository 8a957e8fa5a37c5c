import { modules } from '../../../src/core/modules'
import type { Store } from '../../store'
import { isAlert } from './send'

/** What warned of some tasks is news to nobody once these are done, unless somebody asked to be reminded of a note. */
export const endReminders = (store: Store, which: string, values: unknown[] = []): void =>
  void store.run(
    `UPDATE message_copies SET read = 1 WHERE read = 0 AND message_id IN (
       SELECT messages.id FROM messages JOIN tasks ON tasks.id = record_id
       WHERE ${isAlert} AND module = ${modules.taskCheckLists} AND ${which}
         AND NOT EXISTS (SELECT 1 FROM comms_notes WHERE reminder_id = messages.id))`,
    values,
  )
