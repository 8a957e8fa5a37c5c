import { shortened } from '../../received'
import type { Store } from '../../store'

interface StoredMail {
  id: number
  subject: string
  content: string
}

/** To whom in-mail goes in a role, in the order in which they were chosen. */
export const readersOf = (store: Store, message: number, role: 'to' | 'cc' | 'bcc'): number[] =>
  store
    .all<{ user_id: number }>(
      'SELECT user_id FROM message_copies WHERE message_id = ? AND role = ? ORDER BY place',
      [message, role],
    )
    .map(({ user_id }) => user_id)

/** What a draft says. Whoever goes on with it names that, so that nothing gets lost that was written elsewhere since. */
export const stateOf = (store: Store, { id, subject, content }: StoredMail): string =>
  shortened([subject, content, ...(['to', 'cc', 'bcc'] as const).map((role) => readersOf(store, id, role))])
