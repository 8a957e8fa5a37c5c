import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { MessageDetail } from '../message'

/** Ids of the staff to whom a message goes. */
export interface Recipients {
  to: Id[]
  cc: Id[]
  bcc: Id[]
}

const idsIn = (text?: string | null): Id[] =>
  String(text ?? '')
    .split(',')
    .map((id) => id.trim())
    .filter(Boolean)

export const recipientsOf = (message: MessageDetail): Recipients => ({
  to: idsIn(message.message_to_id),
  cc: idsIn(message.message_cc_id),
  bcc: idsIn(message.message_bcc_id),
})

/** Who gets an answer: whoever wrote, or the first reader of what one wrote oneself. */
export function answered(message: MessageDetail, user: Id): Recipients {
  const { message_from_id: sender } = message
  const to = same(sender, user) ? recipientsOf(message).to.slice(0, 1) : [sender]
  return { to, cc: [], bcc: [] }
}

/** Who gets an answer to all: everybody once, where they come first, and oneself only as a copy. */
export function allAnswered(message: MessageDetail, user: Id): Recipients {
  const { to, cc, bcc } = recipientsOf(message)
  const taken = new Set<string>()
  const once = (ids: Id[]) => ids.filter((id) => !taken.has(String(id)) && taken.add(String(id)))
  const others = [...to, message.message_from_id].filter((id) => !same(id, user))
  return { to: once(others), cc: once(cc), bcc: once(bcc) }
}
