import { address } from '@/core/addresses'
import type { Id } from '@/core/ids'

/** What somebody writes, if it is no new message: an answer, a message passed on, or a draft taken up again. */
export type WritingMode = 'reply' | 'replyAll' | 'forward' | 'draft'

/**
 * Where a message is written. The id is that of the message answered or passed on, or of the draft; `kind` is where that
 * message is read unless it is in the inbox.
 */
export const writingAddress = (mode?: WritingMode, id?: Id, kind?: string): string =>
  address('/inboxView', { pane: 'add', mode, id, kind })
