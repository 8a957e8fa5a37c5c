import { getUniqueId, type Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { FailedRequest } from '@/core/requests'
import type { StaffRecord } from '@/shared/directory/staff'
import { keepForLater, keepInterrupted, takeInterrupted } from '@/shared/forms/interrupted/interrupted'
import { isHeldHere, type MediaState } from '@/shared/media/items'
import { renewKept } from '@/shared/records/kept'
import { Form } from '@/shared/forms/form'
import { confirm } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import type { WritingMode } from '../addresses'
import type { MessagePlace } from '../message'
import { emptyMail, newMail, type MailFile, type Writing } from './mail'
import { beginning } from './opening'
import { compossMail, type MailType, type SentMail } from './requests'

interface Interrupted extends Writing {
  key: string
  sent: boolean
}

const COMES_BACK = 'What you wrote is there again when you next open the form.'

/** What becomes of a message whose writer leaves it. */
type Leaving = 'yes' | 'no' | undefined

/** A message while it is written. */
export class MailForm extends Form implements Writing {
  composeMail = emptyMail()
  attachments: MailFile[] = []
  messageType: MailType = 'new'
  messageId: Id = 0
  storedFiles: Id[] = []
  showCC = false
  showBcc = false
  /** It has gone out. While the form is still there, files of it are on their way or missing. */
  sent = false
  /** It shows what somebody was interrupted in, maybe long ago. */
  resumed = false
  readonly opening = new Loaded((signal) => this.open(signal))
  /** By this the server knows the message again when its answer got lost. */
  key = newKey()
  /** The name under which the device keeps what somebody was interrupted in. */
  private readonly what: string
  /** What the server has, or what the form began with; nothing before the form is there. */
  private known?: string
  private endKeeping?: () => void
  private answerLeaving?: (answer: Leaving) => void

  constructor(
    /** Takes out of formatted texts what may not go out or be shown. */
    private readonly clean: (markup: string) => string,
    private readonly mode?: WritingMode,
    /** The message that is answered or passed on, or the draft. */
    private readonly about?: Id,
    /** Where that is read. */
    private readonly place: MessagePlace = mode === 'draft' ? 'drafts' : 'inbox',
  ) {
    super()
    this.what = ['message', mode, about].join(' ')
    // The page may close before everything is out that somebody no longer waits for.
    this.until(() => this.busy && void keepForLater(this.what, this.unsent))
  }

  private async open(signal: AbortSignal): Promise<true> {
    const { mode, about, place, what, clean } = this
    // What somebody was interrupted in stands there again when they next write the same.
    const interrupted = await takeInterrupted<Interrupted>(what)
    const begun = !interrupted && mode && about && (await beginning(mode, [place, about], clean, signal))
    this.resumed = !!interrupted
    Object.assign(this, newMail(), begun, interrupted)
    this.showCC = !!this.composeMail.ccStaffIds.length
    this.showBcc = !!this.composeMail.bccStaffIds.length
    this.known = interrupted ? '' : this.written
    if (this.sent) this.nameMissing()
    this.endKeeping?.()
    this.endKeeping = this.until(keepInterrupted(what, () => (this.begun ? this.unsent : undefined)))
    return true
  }

  /** Puts aside what somebody was interrupted in. */
  async startAnew(): Promise<void> {
    if (!(await this.cancelComposeMail())) return
    this.key = newKey()
    this.sent = false
    this.forgive()
    await this.opening.refresh()
  }

  private get unsent(): Interrupted {
    const { composeMail, messageType, messageId, storedFiles, key, sent } = this
    const attachments = this.attachments.map((file): MailFile =>
      typeof file.sending === 'number' ? { ...file, sending: 'failed' } : file,
    )
    return { composeMail, attachments, messageType, messageId, storedFiles, key, sent }
  }

  private get written(): string {
    return JSON.stringify([this.composeMail, this.attachments.map(({ id }) => id)])
  }

  /** Whether leaving would lose something. */
  get begun(): boolean {
    if (this.known === undefined) return false
    return !!this.waiting.length || (!this.sent && this.written !== this.known)
  }

  /** The files that the server doesn't have yet. */
  get waiting(): (MailFile & { src: File })[] {
    return this.attachments.filter(({ sending }) => sending !== 'done').filter(isHeldHere)
  }

  toggleCC(): void {
    this.showCC = !this.showCC || !!this.composeMail.ccStaffIds.length
  }

  toggleBcc(): void {
    this.showBcc = !this.showBcc || !!this.composeMail.bccStaffIds.length
  }

  /** Resolves with whether the message and all its files have gone out. */
  async sendMail(): Promise<boolean> {
    if (this.busy) return false
    this.forgive()
    const { ToStaffIds, emailSubject, messageBody } = this.composeMail
    if (!ToStaffIds.length) {
      this.wrong = { mail_to: 'Please specify at least one recipient.' }
      return false
    }
    const text = 'Send this message without a subject or text in the body?'
    const isEmpty = !this.sent && !emailSubject.trim() && !messageBody
    if (isEmpty && !(await confirm({ text, yes: 'Send', no: 'Cancel' }))) return false
    return this.store(0)
  }

  /** Resolves with whether the draft is saved with all its files. */
  saveMail(): Promise<boolean> {
    return this.store(1)
  }

  private async store(is_draft: 0 | 1): Promise<boolean> {
    if (this.busy) return false
    await this.send(
      async () => {
        if (!this.sent) {
          const written = this.written
          this.messageId = await compossMail.compossMailData(this.mailAs(is_draft))
          this.messageType = 'new'
          this.storedFiles = this.attachments.filter((file) => !isHeldHere(file)).map(({ id }) => id)
          this.sent = !is_draft
          this.known = written
          renewKept('messages')
        }
        await this.sendFiles()
      },
      is_draft ? 'Saving' : 'Sending',
    )
    if (!this.refusal) {
      if (this.signal.aborted) await takeInterrupted(this.what)
      return true
    }
    if (this.signal.aborted) {
      await keepForLater(this.what, this.unsent)
      tell(`${this.refusal} ${COMES_BACK}`, 'failure')
    }
    return false
  }

  private mailAs(is_draft: 0 | 1): SentMail {
    const { ToStaffIds, ccStaffIds, bccStaffIds, emailSubject, messageBody } = this.composeMail
    const ids = (staff: StaffRecord[]) => staff.map(({ id_usr }) => id_usr)
    return {
      type: this.messageType,
      id: this.messageId,
      // The server takes no draft without anybody.
      mail_to: is_draft && !ToStaffIds.length ? [-1] : ids(ToStaffIds),
      mail_cc: ids(ccStaffIds),
      mail_bcc: ids(bccStaffIds),
      mail_subject: emailSubject,
      mail_message: this.clean(messageBody),
      mail_id: 0,
      is_draft,
      form_key: this.key,
      removed_files: this.storedFiles.filter((id) => !this.attachments.some((file) => file.id === id)),
    }
  }

  /** One after the other, in their order. */
  private async sendFiles(): Promise<void> {
    const refusals: string[] = []
    let isCutOff = false
    for (const file of this.waiting) {
      file.sending = isCutOff ? 'failed' : 0
      if (isCutOff) continue
      try {
        await compossMail.sendAttachmentToServer(this.messageId, file.src, file.id, (part) => {
          file.sending = part
        })
        file.sending = 'done'
      } catch (failure) {
        file.sending = 'failed'
        if (!(failure instanceof FailedRequest)) throw failure
        isCutOff = !failure.status
        if (failure.isFinal) refusals.push(`${file.title} was not accepted: ${failure.message}`)
      }
    }
    if (this.waiting.length) this.nameMissing(refusals)
  }

  private nameMissing(refusals: string[] = []): void {
    const names = this.waiting.map(({ title }) => title).join(', ')
    const done = this.sent ? 'sent' : 'saved'
    this.failure = [`Your message has been ${done}, but without ${names}.`, ...refusals].join('\n')
  }

  /** What becomes of a file, for its tile. */
  stateOf({ sending }: MailFile): MediaState | undefined {
    if (sending === undefined) return undefined
    if (sending === 'failed') return { text: 'not sent', tone: 'danger' }
    if (sending === 'done') return { text: this.sent ? 'sent' : 'saved', tone: 'success', fixed: true }
    return { text: `${Math.floor(sending * 100)} %`, tone: 'info', fixed: true }
  }

  /** Whether somebody is being asked what becomes of the message. */
  get showMessageCancelPopup(): boolean {
    return !!this.answerLeaving
  }

  /** Asks what becomes of what was written. Resolves with whether the page may close. */
  async cancelComposeMail(): Promise<boolean> {
    if (this.busy) {
      return confirm({ text: 'This is still being sent.', yes: 'Leave', no: 'Stay here', danger: true })
    }
    if (!this.begun) return true
    if (this.sent) {
      const text = `${this.waiting.map(({ title }) => title).join(', ')} will not be sent.`
      return confirm({ text, yes: 'Leave out', no: 'Stay here', danger: true })
    }
    const answer = await new Promise<Leaving>((resolve) => (this.answerLeaving = resolve))
    this.answerLeaving = undefined
    if (answer !== 'yes') return answer === 'no'
    const isSaved = await this.saveMail()
    if (isSaved) tell('Your message has been saved.', 'success')
    if (isSaved || !this.offline) return isSaved
    // Nobody has to wait for a network before they can go on.
    await keepForLater(this.what, this.unsent)
    tell(`You are offline. ${COMES_BACK}`)
    return true
  }

  /** The answer to that: "yes" saves a draft, "no" drops the message, nothing goes on writing. */
  saveMessage(answer?: 'yes' | 'no'): void {
    this.answerLeaving?.(answer)
  }
}

const newKey = () => String(getUniqueId())
