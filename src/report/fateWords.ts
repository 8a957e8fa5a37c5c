import type { Standing } from '@/shared/device/outbox/standing'

/** What a person is asked about a report that is neither sent nor saved, and what each answer is called. */
interface FateWords {
  title: string
  text: string
  continue: string
  /** Missing where it can't become a draft. */
  save?: string
  discard: string
}

const done = { save: 'saved', submit: 'submitted' }

/** What of a report has not gone out, and what stays without that. */
function unsentText({ last, refusal, isFiled }: Standing): string {
  if (!last) return 'It has not been sent yet.'
  const changes = `The last changes have not been ${isFiled ? 'submitted' : 'saved'} yet. If you discard them, the`
  if (refusal !== undefined) return `${changes} report stays on this device as you ${done[last]} it before.`
  return `${changes} ${isFiled ? 'report' : 'draft'} stays as you ${done[last]} it before.`
}

/** For somebody who leaves the form. */
export const leavingWords = (standing: Standing): FateWords => ({
  title: 'Leave this report?',
  text: unsentText(standing),
  continue: 'Stay',
  save: standing.isFiled ? undefined : 'Save draft',
  discard: 'Discard',
})

/** For somebody who wants to begin another report. */
export function foundWords(standing: Standing): FateWords {
  const { last, refusal, arrived, isFiled } = standing
  const save = isFiled ? undefined : 'Save it as a draft, start a new one'
  if (refusal === undefined) {
    return {
      title: 'Continue your last report?',
      text: unsentText(standing),
      continue: 'Continue it',
      save,
      discard: `Discard ${last ? 'the changes' : 'it'}, start a new one`,
    }
  }
  const stays = arrived ? '\nIf you discard it, the draft stays as the server has it.' : ''
  return {
    title: 'Correct your last report?',
    text: `${refusal}${stays}`,
    continue: 'Correct it',
    save,
    discard: 'Discard it, start a new one',
  }
}

/** For somebody who opens an incident or a draft again that they had changed. */
export function changesWords({ last, refusal, waits }: Standing, wasSubmitted: boolean): FateWords {
  const text = () => {
    if (refusal !== undefined) {
      return `${refusal}\nIf you discard them, the ${wasSubmitted ? 'incident' : 'draft'} stays as it is.`
    }
    if (waits) {
      return `The last ones have not been saved yet. If you discard them, what you ${done[last!]} before is still sent.`
    }
    return wasSubmitted
      ? 'They have not been saved yet.'
      : 'Your draft is saved, but not what you wrote after that.'
  }
  return {
    title: 'Continue with your changes?',
    text: text(),
    continue: 'Continue',
    discard: 'Discard them',
  }
}
