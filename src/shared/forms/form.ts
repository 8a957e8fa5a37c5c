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

/** Texts by the names of fields; nothing at those that are right. */
export type Problems = Record<string, string | undefined>

/** A short form that is sent as a whole. It is locked meanwhile, and says itself why something could not be done. */
export abstract class Form extends Screen {
  busy = false
  /** Why it was refused as a whole. */
  private refusalText = ''
  /** What the server finds wrong with single fields, and what these said then; `Question` stands for the whole form. */
  private refused: { name: string; text: string; said: unknown }[] = []
  /** Until somebody tries to send it, they aren't told what they have yet to fill in. */
  private tried = false
  /** How often that happened: views lead to what is wrong each time. */
  refusals = 0
  /** Says so when nothing was refused: the server was out of reach. */
  offline = ''

  /** What is missing or wrong as the fields stand now, by the server's names for them. */
  protected get problems(): Problems {
    return {}
  }
  /** What stands above the form while one of these is marked. */
  protected readonly incomplete: string = ''

  /** What a field says; a complaint of the server ends when that changes. */
  protected said(_name: string): unknown {
    return undefined
  }
  private get refusedNow(): Problems {
    const open = this.refused.filter(({ name, said }) => JSON.stringify(this.said(name)) === said)
    return Object.fromEntries(open.map(({ name, text }) => [name, text]))
  }

  /** What is wrong with single fields. Each complaint goes once its field is right. */
  get wrong(): Problems {
    const all = { ...this.refusedNow, ...(this.tried && this.problems) }
    return Object.fromEntries(Object.entries(all).filter(([, text]) => text))
  }

  /** Why it was refused, fit to be shown. */
  get failure(): string {
    const { refusalText, refused, refusedNow, incomplete } = this
    const isCorrected = refused.length > 0 && !Object.keys(refusedNow).length
    if (refusalText && !isCorrected) return refusalText
    if (Object.keys(refusedNow).length) return refusedNow.Question ?? 'Please correct what is marked.'
    return incomplete && Object.keys(this.wrong).length ? incomplete : ''
  }
  set failure(text: string) {
    this.refusalText = text
    if (text) this.refusals++
  }

  /** Whether nothing is missing or wrong; the fields say what is. */
  check(): boolean {
    this.forgive()
    this.tried = true
    const isRight = !Object.keys(this.wrong).length
    if (!isRight) this.refusals++
    return isRight
  }

  /** Why it could not be sent, whatever the reason. */
  get refusal(): string {
    return this.failure || this.offline
  }

  /** Whether what is entered is found again where the form is. */
  protected readonly isKept: boolean = false

  /** Runs what sends the form, unless it is on its way already. Resolves with the failure if there was one. */
  protected async send(work: () => Promise<unknown>, text = 'Sending'): Promise<FailedRequest | undefined> {
    if (this.busy) return undefined
    this.busy = true
    this.forgive()
    endGoodNews()
    try {
      await spinner.during(work, text, false, this.isKept ? globalThis.location?.hash : undefined)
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
    Object.assign(this, { refusalText: '', refused: [], tried: false, offline: '' })
  }

  private tell(failure: FailedRequest): void {
    const { error } = failure
    if (!failure.status) {
      this.offline = failure.message
      return
    }
    const { error_message: byField } = failure.responseJSON
    const fields = [error, byField].find((sent) => typeof sent === 'object' && !!sent) ?? {}
    this.refused = Object.entries(fields).map(([name, text]) => ({
      name,
      text: String(text),
      said: JSON.stringify(this.said(name)),
    }))
    if (typeof error === 'object' && error) this.refusals++
    else this.failure = failure.message
  }
}
