/*
 * Turns the outcome of a save or a submission into what is shown. `noticeOf` finds tone and title
 * by the kind of delivery and its result, builds the text mostly from the result and the reason,
 * and says whether the report stays open.
 */
import type { Delivery } from './model/reportForm'

type Result = Delivery['result']
type Tone = 'success' | 'warning' | 'danger'

interface DeliveryNotice {
  tone: Tone
  title: string
  text: string
  /** Whether the report can be gone on with; otherwise there is only the way home. */
  open: boolean
}

/**
 * The nested `Record` types make the compiler ask for a heading for each pair, so a new result
 * needs an entry under both `save` and `submit`.
 */
const headings: Record<Delivery['of'], Record<Result, [Tone, string]>> = {
  save: {
    saved: ['success', 'Saved'],
    kept: ['success', 'Saved on this device'],
    failed: ['warning', 'Saved on this device'],
    refused: ['danger', 'Saved on this device only'],
    forbidden: ['danger', 'Saved on this device only'],
    unwritten: ['danger', 'Not saved'],
  },
  submit: {
    saved: ['success', 'Submitted'],
    kept: ['success', 'Your report is stored on this device'],
    failed: ['warning', 'Not submitted yet'],
    refused: ['danger', 'Not submitted'],
    forbidden: ['danger', 'Not submitted'],
    unwritten: ['danger', 'Not submitted'],
  },
}

/** What a person is told after a save, or a submission that doesn't lead to the thank-you page. */
export function noticeOf({ of, result, reason }: Delivery): DeliveryNotice {
  const [tone, title] = headings[of][result]
  // All texts are built before one is picked, so `reason` may be undefined in those that are not
  // used. Only `unwritten` has a wording of its own for a missing reason.
  const texts: Record<Result, string> = {
    saved: of === 'save' ? 'You can continue it at any time.' : 'Thank you for your report.',
    kept: 'It will be sent automatically as soon as the server can be reached.',
    failed: `${reason}\nIt is safe on this device and will be sent automatically as soon as possible.`,
    refused: `${reason}\nPlease correct it, then ${of} it again.`,
    forbidden: `${reason}\nIt stays on this device. Please ask whoever manages your account.`,
    unwritten: reason
      ? `${reason}\nThis device has no space to keep it. Please ${of} it again before you close it.`
      : `This device has no space left for it. Free some space, then ${of} it again.`,
  }
  // Submit with `kept` is the one pair that gives false; submit with `failed` and save with `kept`
  // both give true.
  return { tone, title, text: texts[result], open: of === 'save' || result !== 'kept' }
}
