import type { Outcome } from './model/reportForm'

export interface OutcomeNotice {
  tone: 'success' | 'warning' | 'danger'
  title: string
  text: string
  /** Whether the report can be gone on with; otherwise there is only the way home. */
  open: boolean
}

const SENT_LATER = 'It is sent by itself as soon as the server can be reached.'

/** What a person is told after a save or submission that doesn't lead to the thank-you page. */
export function noticeOf({ of, result, reason = '' }: Outcome): OutcomeNotice {
  if (result === 'unwritten') {
    const text = `This device has no room for it. Free some space, then try again. ${reason}`
    return { tone: 'danger', title: 'Not saved', text, open: true }
  }
  if (of === 'save') {
    if (result === 'saved')
      return { tone: 'success', title: 'Saved as a draft', text: 'You can finish it later.', open: true }
    const text = result === 'kept' ? SENT_LATER : `${reason}\n${SENT_LATER}`
    return { tone: 'warning', title: 'Saved on this device', text, open: true }
  }
  if (result === 'kept')
    return { tone: 'success', title: 'Your report is stored on this device', text: SENT_LATER, open: false }
  const text =
    result === 'refused' ? `${reason}\nPlease correct it and submit it again.` : `${reason}\n${SENT_LATER}`
  return { tone: 'danger', title: 'Not submitted yet', text, open: true }
}
