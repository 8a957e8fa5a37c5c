import { FailedRequest } from '@/core/requests'
import { Screen } from '@/core/screen'
import { endGoodNews, endOfflineNews, tell } from '@/ui/notices'
import { spinner } from '@/core/spinner'

/**
 * Whether another form may take the place of these. One that a slow server still has keeps it: if it is refused, it
 * comes back with what was entered.
 */
export function mayGiveWay(...forms: ({ busy: boolean } | undefined)[]): boolean {
  const isSending = forms.some((form) => form?.busy)
  if (isSending) tell('What you entered before is still being saved.')
  return !isSending
}

/** A short form that is sent as a whole. It is locked meanwhile, and says itself why something could not be done. */
export abstract class Form extends Screen {
  busy = false
  /** Why it was refused, fit to be shown. */
  failure = ''
  /** What the server finds wrong with single fields, by its names for them; `Question` stands for the whole form. */
  wrong: Record<string, string | undefined> = {}
  /** Says so when nothing was refused: the server was out of reach. */
  offline = ''

  /** Why it could not be sent, whatever the reason. */
  get refusal(): string {
    return this.failure || this.offline
  }

  /** Runs what sends the form, unless it is on its way already. Resolves with the failure if there was one. */
  protected async send(work: () => Promise<unknown>, text = 'Sending'): Promise<FailedRequest | undefined> {
    if (this.busy) return undefined
    this.busy = true
    this.forgive()
    endGoodNews()
    try {
      await spinner.during(work, text, false)
      endOfflineNews()
      return undefined
    } catch (failure) {
      if (!(failure instanceof FailedRequest)) throw failure
      this.tell(failure)
      return failure
    } finally {
      this.busy = false
    }
  }

  /** Takes back all complaints. */
  forgive(): void {
    Object.assign(this, { failure: '', wrong: {}, offline: '' })
  }

  private tell(failure: FailedRequest): void {
    const { error } = failure
    if (!failure.status) {
      this.offline = failure.message
    } else if (typeof error === 'object' && error) {
      this.wrong = error as Form['wrong']
      this.failure = this.wrong.Question ?? 'Please correct what is marked.'
    } else {
      this.failure = failure.message
      const { error_message: fields } = failure.responseJSON
      if (typeof fields === 'object' && fields) this.wrong = fields as Form['wrong']
    }
  }
}
