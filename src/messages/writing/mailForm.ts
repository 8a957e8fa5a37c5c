import { isOn } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { FailedRequest } from '@/core/requests'
import { can } from '@/core/rights'
import type { StaffRecord } from '@/shared/directory/staff'
import { isHeldHere, type MediaState } from '@/shared/media/items'
import { renewKept } from '@/shared/records/kept'
import { Entry, type Sent } from '@/shared/forms/entries/entry'
import { refusalOf } from '@/shared/forms/entries/files'
import { confirm, confirmLeaving } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import type { WritingMode } from '../addresses'
import type { MessagePlace } from '../message'
import { emptyMail, newMail, type MailFile, type Writing } from './mail'
import { beginning } from './opening'
import { compossMail, type MailType, type SentMail, type StoredMail } from './requests'

interface Written extends Writing {
  sent: boolean
}

const SENT = 'Your message has been sent.'
const COMES_BACK = 'What you wrote is there again when you next open the form.'

/** All that a picker shows of somebody. With each letter hundreds may be compared, and kept. */
const named = ({ id, id_usr, name }: StaffRecord) => ({ id, id_usr, name }) as StaffRecord

/** A message while it is written. */
export class MailForm extends Entry<Written> implements Written {
  composeMail = emptyMail()
  attachments: MailFile[] = []
  messageType: MailType = 'new'
  messageId: Id = 0
  seen?: string
  unheard: string[] = []
  told?: string
  showCC = false
  showBcc = false
  /** It has gone out. While the form is still there, files of it are on their way or missing. */
  sent = false
  /** What to say once the server has everything. */
  success = ''
  readonly opening = new Loaded((signal) => this.begin(signal))
  readonly about: string

  constructor(
    /** Takes out of formatted texts what may not go out or be shown. */
    private readonly clean: (markup: string) => string,
    private readonly mode?: WritingMode,
    /** The message that is answered or passed on, or the draft. */
    private readonly origin?: Id,
    /** Where that is read. */
    private readonly folder: MessagePlace = mode === 'draft' ? 'drafts' : 'inbox',
  ) {
    super()
    this.about = ['message', mode, origin].join(' ')
  }

  /** The service says with its next answer whether the message had gone out. */
  protected override asksForSent = false

  override show(): Promise<void> {
    return this.opening.refresh()
  }

  private async begin(signal: AbortSignal): Promise<true> {
    const { mode, origin, folder, clean } = this
    let missing: unknown
    const begun = mode && origin && beginning(mode, [folder, origin], clean, signal)
    Object.assign(this, newMail(), await (begun || undefined)?.catch((failure) => void (missing = failure)))
    await this.open()
    // What was left here needs nothing of the message behind it, which may be out of reach or have gone out by now.
    if (missing && !this.resumed) throw missing
    if (!this.resumed) this.accept(this.written)
    this.showCC = !!this.composeMail.ccStaffIds.length
    this.showBcc = !!this.composeMail.bccStaffIds.length
    if (this.sent) {
      this.success = SENT
      this.nameMissing()
    }
    return true
  }

  get written(): Written {
    const { composeMail: mail, messageType, messageId, seen, unheard, told, sent } = this
    const composeMail = {
      ...mail,
      ToStaffIds: mail.ToStaffIds.map(named),
      ccStaffIds: mail.ccStaffIds.map(named),
      bccStaffIds: mail.bccStaffIds.map(named),
    }
    const attachments = this.attachments.map((file): MailFile =>
      typeof file.sending === 'number' ? { ...file, sending: 'failed' } : file,
    )
    return { composeMail, attachments, messageType, messageId, seen, unheard, told, sent }
  }
  set written(written: Written) {
    Object.assign(this, written)
  }

  /** Puts aside what was left earlier. */
  override async startAnew(): Promise<void> {
    if (!(await this.cancelComposeMail())) return
    // Without a network no draft could be saved of it.
    if (this.begun) return
    this.forgive()
    await this.opening.refresh()
  }

  /** The files that the server doesn't have yet. */
  get waiting(): (MailFile & { src: File })[] {
    return this.attachments.filter(({ sending }) => sending !== 'done').filter(isHeldHere)
  }

  private get waitingNames(): string {
    return this.waiting.map(({ title }) => title).join(', ')
  }

  toggleCC(): void {
    this.showCC = !this.showCC || !!this.composeMail.ccStaffIds.length
  }

  toggleBcc(): void {
    this.showBcc = !this.showBcc || !!this.composeMail.bccStaffIds.length
  }

  protected override get problems() {
    const isMissing = !this.composeMail.ToStaffIds.length
    return { mail_to: isMissing ? 'Please specify at least one recipient.' : undefined }
  }

  /** Resolves with whether the message and all its files have gone out. */
  async sendMail(): Promise<boolean> {
    if (this.busy || !this.check()) return false
    const { emailSubject, messageBody } = this.composeMail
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
    const isDone = await this.submit(
      async (sent) => {
        const held = this.heldFiles(sent)
        // The server takes no file that a message isn't to have, and keeps one until it hears that it was taken out.
        if (!this.sent || this.told !== JSON.stringify(held)) await this.sendWords(is_draft, sent, held)
        await this.sendFiles(sent)
        return true
      },
      is_draft ? 'Saving' : 'Sending',
    )
    if (!isDone && this.signal.aborted) tell(`${this.refusal} ${COMES_BACK}`, 'failure')
    return !!isDone
  }

  private async sendWords(is_draft: 0 | 1, sent: Sent, held: Id[]): Promise<void> {
    const stored = await compossMail.compossMailData(this.mailAs(is_draft, held), sent)
    this.messageId = stored.id
    this.messageType = 'new'
    this.seen = stored.seen
    this.unheard = this.unheard.filter((upload) => held.includes(upload))
    this.told = JSON.stringify(held)
    // Of a message that had gone out only the files are told anew.
    const hadGone = this.sent
    this.sent = !isOn(stored.is_draft ?? is_draft)
    if (!hadGone) this.success = wordsFor(!!is_draft, this.sent, stored, this.waitingNames)
    this.acceptSent()
  }

  /** The server has everything but the files that wait. */
  private acceptSent(): void {
    const { waiting, written } = this
    const attachments = written.attachments.filter(({ id }) => !waiting.some((file) => file.id === id))
    this.accept({ ...written, attachments })
  }

  protected override renew(): void {
    renewKept('messages')
  }

  private heldFiles(sent: Sent): Id[] {
    return this.attachments.map((file) =>
      isHeldHere(file) ? (file.upload ?? sent.part(file.id).form_key) : file.id,
    )
  }

  private mailAs(is_draft: 0 | 1, held: Id[]): SentMail {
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
      seen: this.seen,
      is_draft,
      held_files: JSON.stringify(held),
    }
  }

  /** One after the other, in their order. */
  private async sendFiles(sent: Sent): Promise<void> {
    const refusals: string[] = []
    let isCutOff = false
    for (const file of this.waiting) {
      file.sending = isCutOff ? 'failed' : 0
      if (isCutOff) continue
      const part = sent.part(file.id)
      const upload = (file.upload = part.form_key)
      const others = this.unheard.filter((other) => other !== upload)
      this.unheard = [...others, upload]
      try {
        await compossMail.sendAttachmentToServer(this.messageId, file.src, part, (done) => {
          file.sending = done
        })
        file.sending = 'done'
        this.unheard = others
        this.acceptSent()
      } catch (failure) {
        file.sending = 'failed'
        if (!(failure instanceof FailedRequest)) throw failure
        isCutOff = !failure.status
        const refusal = refusalOf(file.title, failure)
        if (!refusal) continue
        this.unheard = others
        refusals.push(refusal)
      }
    }
    if (this.waiting.length) this.nameMissing(refusals)
  }

  private nameMissing(refusals: string[] = []): void {
    const done = this.sent ? 'sent' : 'saved'
    this.failure = [`Your message has been ${done}, but without ${this.waitingNames}.`, ...refusals].join(
      '\n',
    )
  }

  /** What becomes of a file, for its tile. */
  stateOf({ sending }: MailFile): MediaState | undefined {
    if (sending === undefined) return undefined
    if (sending === 'failed') return { text: 'not sent', tone: 'danger' }
    if (sending === 'done') return { text: this.sent ? 'sent' : 'saved', tone: 'success', fixed: true }
    return { text: `${Math.floor(sending * 100)} %`, tone: 'info', fixed: true }
  }

  /** Asks what becomes of what was written. Resolves with whether the page may close. */
  async cancelComposeMail(): Promise<boolean> {
    if (this.busy) {
      return confirm({ text: 'This is still being sent.', yes: 'Leave', no: 'Stay here', danger: true })
    }
    if (!this.begun) return true
    if (this.sent) return this.leaveOut()
    // Whoever may only write finds no drafts again.
    const [title, text, keep] = can('inMail')
      ? ['Save this message?', 'You find it among your drafts, and can send it later.', 'Save draft']
      : ['Discard this message?', 'It has not been sent.']
    const answer = await confirmLeaving({ title, text, keep, no: 'Keep writing' })
    if (answer === 'discard') await this.discard()
    if (answer !== 'keep') return !!answer
    const isSaved = await this.saveMail()
    if (isSaved) tell(this.success, 'success')
    if (isSaved || !this.offline) return isSaved
    // Nobody has to wait for a network before they can go on.
    tell(`You are offline. ${COMES_BACK}`)
    return true
  }

  /** The message has gone out; the files that wait don't follow. */
  private async leaveOut(): Promise<boolean> {
    const { waiting, attachments, waitingNames: names } = this
    const text = `${names} will not be sent.`
    const isLeft =
      !waiting.length || (await confirm({ text, yes: 'Leave out', no: 'Stay here', danger: true }))
    if (!isLeft) return false
    this.attachments = attachments.filter(({ id }) => !waiting.some((file) => file.id === id))
    if (this.unheard.length && !(await this.store(0)))
      tell(`${names || 'A file'} may have arrived all the same.`)
    await this.discard()
    return true
  }
}

/** What became of a message that somebody sent or saved. An answer that got lost may have hidden that it went out. */
function wordsFor(
  saves: boolean,
  isSent: boolean,
  { went_before, kept_beside }: StoredMail,
  waiting: string,
): string {
  const wentBefore = isOn(went_before)
  if (isOn(kept_beside)) {
    const done = saves ? 'What you wrote is saved as another one.' : 'What you wrote has been sent.'
    return `This draft was changed elsewhere meanwhile, and stays as it is there. ${done}`
  }
  if (wentBefore && saves) {
    const lack = waiting && `, without ${waiting}`
    return `Your message went out before you changed it${lack}. What it says now is saved as a draft.`
  }
  if (wentBefore) return 'Your message went out before you changed it, and has now been sent again.'
  if (saves && isSent) return 'Your message has been sent already.'
  return saves ? 'Your message has been saved.' : SENT
}
