/*
 * Sets or clears the `deleted` mark on a user's own copies, after a check that can stop the whole
 * request.
 */
import { modules } from '../../../src/core/modules'
import { idsOf } from '../../registers'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { copyReports, mailbox } from './detail'

/** Puts messages into somebody's trash, or takes them out again: all that they named, or none. */
export function moveMessages(store: Store, user: SignedIn, sent: unknown, deleted: 0 | 1): void {
  user.must(modules.inMail, 'view')
  const ids = JSON.stringify(idsOf(sent))
  // A report can be read without a copy; without this step the UPDATE below would find no row to
  // mark.
  copyReports(store, user, idsOf(sent))
  const open = store.one<{ subject: string }>(
    `SELECT subject FROM ${mailbox(user)} WHERE id IN (SELECT value FROM json_each(?)) AND is_open LIMIT 1`,
    [ids],
  )
  // Restoring isn't held up by open messages.
  if (deleted && open)
    throw new Refusal(409, `"${open.subject}" has to be confirmed before it can be deleted.`)
  // Comms messages among the ids are passed over without a refusal.
  store.run(
    `UPDATE message_copies SET deleted = ? WHERE user_id = ? AND message_id IN
       (SELECT id FROM messages WHERE type <> 'comms' AND id IN (SELECT value FROM json_each(?)))`,
    [deleted, user.id, ids],
  )
}
