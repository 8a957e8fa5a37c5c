import {
  symRoundedForward,
  symRoundedReply,
  symRoundedReplyAll,
} from '@quasar/extras/material-symbols-rounded'
import { isOn } from '@/core/compare'
import { canOpen } from '@/shared/application/navigation/router'
import { viewport } from '@/ui/viewport'
import { writingAddress, type WritingMode } from './addresses'
import type { OpenMessage } from './openMessage'
import { recipientsOf } from './writing/recipients'

/** A button that leads to the form for an answer. */
export interface AnswerLink {
  label: string
  icon: string
  to: string
}

/** How a message can be answered or passed on; the first of these on a phone is its page's main action. */
export function answersTo({ place, record }: OpenMessage): { main?: AnswerLink; others: AnswerLink[] } {
  const detail = record.value
  if (detail?.message_type !== 'inmail') return { others: [] }
  const isToSeveral = Object.values(recipientsOf(detail)).flat().length > 1
  const offered: [WritingMode, string, string][] = [
    ['reply', 'Reply', symRoundedReply],
    ...(isToSeveral
      ? ([['replyAll', 'Reply all', symRoundedReplyAll]] as [WritingMode, string, string][])
      : []),
    ['forward', 'Forward', symRoundedForward],
  ]
  const read = place === 'inbox' ? undefined : place
  const answers = offered
    .map(([mode, label, icon]) => ({ label, icon, to: writingAddress(mode, detail.message_id, read) }))
    .filter(({ to }) => canOpen(to))
  // What has to be confirmed wants that first.
  if (viewport.wide || isOn(detail.is_confirm_mandatory)) return { others: answers }
  const [main, ...others] = answers
  return { main, others }
}
