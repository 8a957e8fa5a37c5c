import { modules } from '../../src/core/modules'
import { allows } from '../../src/core/permissions'
import type { Store } from '../store'
import { addLaterOutcomes } from '../data/categories'
import { isCall } from '../data/messages/send'
import { askForAllOutcomes } from '../data/questions'

export const after = ['questions', 'messages']
export const always = true

/** Makes calls for help of folders filled until 2.0 what they are now. */
export function upgrade(store: Store): void {
  if (addLaterOutcomes(store)) askForAllOutcomes(store)
  // People without alerts could not read the earlier calls, and need not hear of them now.
  const deaf = store
    .all<{ id: number; permissions: string }>('SELECT id, permissions FROM users')
    .filter(({ permissions }) => !allows(JSON.parse(permissions)[modules.alertNotification], 'view'))
  store.run(
    `UPDATE message_copies SET read = 1 WHERE user_id IN (SELECT value FROM json_each(?))
       AND message_id IN (SELECT id FROM messages WHERE ${isCall})`,
    [JSON.stringify(deaf.map(({ id }) => id))],
  )
}
