import { shortened } from '../../receivedForms'
import type { Store } from '../../store'
import { filesOf } from './files'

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

/** What tells a file from others of the same message. */
const shortName = ({ content }: { content: string }) => content.slice(0, 8)

/**
 * What a draft says, and the files that it has. Whoever goes on with it names that, so that nothing gets lost that was
 * written elsewhere since.
 */
export function stateOf(store: Store, { id, subject, content }: StoredMail): string {
  const readers = (['to', 'cc', 'bcc'] as const).map((role) => readersOf(store, id, role))
  const files = filesOf(store, id).map(shortName)
  return `${shortened([subject, content, ...readers])}.${files.sort().join()}`
}

/** Whether a draft is as somebody knew it, but for files that their own form sent. Earlier states say nothing of files. */
export function isAsKnown(
  store: Store,
  draft: StoredMail,
  state: string,
  own: { content: string }[],
): boolean {
  const names = own.map(shortName)
  const [known, now] = [state, stateOf(store, draft)].map((one) => {
    const [words, files] = one.split('.')
    return { words, files: files?.split(',').filter((name) => !names.includes(name)) }
  })
  return known.words === now.words && (!known.files || known.files.join() === now.files.join())
}
