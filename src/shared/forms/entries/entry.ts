import { isCutOff } from '@/core/network'
import { bringUpToDate } from '@/core/upToDate'
import { nameForm } from '@/core/writing'
import type { Id } from '@/core/ids'
import { Form } from '@/shared/forms/form'
import type { Aside } from '../aside'
import {
  difference,
  isAs,
  listsOf,
  merged,
  plain,
  withoutFiles,
  withUnchanged,
  type Changes,
} from './difference'
import { lackedFiles } from './earlierBuild'
import { sendRest, type FileToSend } from './files'
import { newKey, Place, type Left, type Silence } from './place'
import { receivedForm, type Received } from './received'
import { Sent } from './sent'

export { Sent }

const SAVED = 'What you entered here earlier has been saved.'
const IN_ADDITION = `${SAVED} This comes in addition.`

const neverSent = () => ({ key: newKey(), sentAt: 0, silence: undefined, heard: undefined })

/** Something that is written down and sent. It is its writer's until the server has it. */
export abstract class Entry<Written extends object> extends Form {
  /** Where it is offered again: "note 213 42". Nothing that the form itself changes. */
  abstract readonly about: string
  /** All that somebody may change; setting it shows that. */
  abstract written: Written
  /** Fields that only make sense together: where somebody changed one, none of them is taken from others. */
  protected readonly inseparable: string[][] = []
  /** Whether the service knows by its key what it has of it. */
  protected asksForSent = true
  /**
   * It makes no record, but does something that may be wanted again, such as clearing a week. The service then does it once
   * for each time that somebody opens the form.
   */
  protected readonly actsAnew: boolean = false
  private readonly opened = Date.now()
  protected override readonly isKept = true
  /** It shows what was left earlier. */
  resumed = false
  key = newKey()
  /** Of its record, once the server has that. Like the key it is kept with what is written, and is nothing by itself. */
  id?: Id
  /** Kept with what is written. */
  aside: Aside = {}
  /** Why no answer came when it was sent; nothing where one did. */
  private silence?: Silence
  private sentAt = 0
  /** What it said when it was last sent. */
  private went: Partial<Written> = {}
  /** The service has all that went out but files. */
  private lacksFiles = false
  /** The step after the first request that was begun and has not worked. */
  private halted?: string
  /** Files of an earlier form are on their way. */
  protected sendsRest?: Promise<unknown>
  /** All that it said whenever it went out without an answer, where it changes something that is there already. */
  private readonly wentOut = new Map<number, Written>()
  /** It was there before, and others may change it too; what is new is kept whole. */
  protected changesStored = false
  /** What an earlier form had sent and left here; part of it, if the service had the rest. */
  private found?: Left & { isPart: boolean }
  /** What the service has of that, where it isn't all. */
  private heard?: Received
  /** What became of that once it is no longer here. */
  private news = ''
  /** What the server has, or the form began with; nothing before the form is there. */
  protected known?: Written
  /** What it was opened with: somebody may save it before the device has answered. */
  private began?: Written
  private takingPlace?: Promise<Place>
  private ownPlace?: Place

  /**
   * What follows on the first request, by the names that `takeStep` gives these steps, and what people hear while only
   * that is missing. It waits for a press.
   */
  protected get laterSteps(): Record<string, string> {
    return {}
  }

  /** It went out, and no answer came. */
  get mayHaveArrived(): boolean {
    return this.silence === 'lost'
  }

  /** What somebody wrote otherwise. */
  get unsent(): Partial<Written> | undefined {
    const { known, written, inseparable } = this
    return (
      known && (difference(written as Fields, known as Fields, inseparable) as Partial<Written> | undefined)
    )
  }

  protected override said(name: string): unknown {
    const { fields, ...others } = this.written as Fields
    return { ...(fields as Fields | undefined), ...others }[name]
  }

  /** Whether leaving would lose something. */
  get begun(): boolean {
    return !!this.unsent
  }

  /** Begins, once for each time that somebody opens the form; `leave` ends it. */
  show(): Promise<unknown> {
    return this.open()
  }

  /**
   * Shows what this person left here, and keeps what they write. What changes something that is there already says so,
   * or loads that: others may change it too, so only the writer's own part is kept.
   */
  protected async open(stored: boolean | ((left?: Left) => Promise<Written>) = false): Promise<void> {
    const load = typeof stored === 'function' && stored
    const begins = (this.began ??= plain(this.written))
    if (!this.known) this.changesStored = !!stored
    // Whoever opens it twice is still the same.
    let place = await (this.takingPlace ??= this.takePlace())
    if (place.left && !load && !this.known && difference(this.written as Fields, begins as Fields)) {
      // Whoever wrote before the device had found it goes on; what was left comes the next time.
      place.leave()
      place = await (this.takingPlace = Place.begin(this.about))
    }
    const row = this.known ? undefined : place.left
    const left = this.known ? plain(this.unsent) : (row?.change as Partial<Written> | undefined)
    const loaded = load ? plain(await load(row)) : (this.known ?? begins)
    if (this.signal.aborted) return this.letGo()
    const known = { ...loaded, ...row?.known }
    if (load || left) this.put(known, left, this.known ?? row?.lists)
    if (!this.known) Object.assign(this.aside, row?.aside)
    this.id ??= row?.id
    this.known = known
    if (this.ownPlace) return
    this.ownPlace = place
    this.until(nameForm(() => this.begun))
    if (place.left && this.unsent) this.resume(place.left)
    place.keep(() => this.whatIsKept(place.isKept))
  }

  private whatIsKept(isKept: boolean): Left | undefined {
    const { unsent, written, key, id, sentAt: sent, silence, isAsSent, isOther, inDoubt, aside } = this
    // All that somebody wrote may be set aside for now.
    if (!unsent && !(isKept && Object.keys(aside).length)) return undefined
    const since = !!sent && !isAsSent
    const gone = this.filesOf((inDoubt?.change ?? this.went) as Partial<Written>, 0)
    const went = since ? (inDoubt?.went ?? gone.map((file) => String(file.id))) : undefined
    const rest = this.lacksFiles && isAsSent && this.sendsAlone ? this.filesOf(written) : null
    const row = { key, id, sent, silence, since, isOther, went, rest, aside }
    if (!this.changesStored && !inDoubt?.isPart)
      return { ...row, change: written as Fields, known: id === undefined ? undefined : this.known }
    return { ...row, change: unsent ?? {}, lists: listsOf(this.known as Fields, unsent ?? {}) }
  }

  /** What lacks nothing but files needs no form: these go by themselves. */
  private async takePlace(): Promise<Place> {
    const rests: Place[] = []
    let place = await Place.take(this.about)
    while (place.left && (place.left.rest = this.restOf(place.left))) {
      rests.push(place)
      place = await Place.take(this.about)
    }
    if (rests.length) {
      this.goOn(...rests)
      this.news = SAVED
    }
    return place
  }

  private goOn(...rests: Place[]): void {
    this.sendsRest = Promise.all(rests.map(sendRest)).then(() => bringUpToDate(() => this.renew()))
  }

  private restOf(left: Left): FileToSend[] | null {
    if (left.rest !== undefined || !lackedFiles(left)) return left.rest ?? null
    return this.sendsAlone ? this.filesOf(left.change as Partial<Written>, left.change.id as Id) : null
  }

  /** Whether its files may go without it: nobody waits for them, nor for a further step. */
  protected get sendsAlone(): boolean {
    return this.asksForSent && !Object.keys(this.laterSteps).length
  }

  /** The files in what somebody wrote, for something that the service has: under this id, if the form doesn't know its own. */
  protected filesOf(_written: Partial<Written>, _made?: Id | null): FileToSend[] {
    return []
  }

  private resume(left: Left): void {
    const { key, sent, since, silence = 'lost' } = left
    const change = plain(this.unsent!)
    this.went = since ? {} : change
    Object.assign(this, { resumed: true, key, sentAt: sent })
    if (!sent || !this.asksForSent) return
    // Builds before this one kept of something new only what differed from what the service had.
    const isPart = !!left.lists && !this.changesStored
    this.found = { ...left, change, isPart, ...(isPart && { went: undefined }) }
    this.silence = silence
    // Without an answer it is asked again before anything is sent.
    void this.takeUp().catch(() => {})
  }

  /** What an earlier form had sent, as long as this one hasn't. */
  private get inDoubt() {
    return this.found?.sent === this.sentAt ? this.found : undefined
  }

  /** Somebody has written over that: it stays as it is, and this is something new. */
  get isOther(): boolean {
    const { inDoubt, unsent = {} } = this
    return !!inDoubt && (!!inDoubt.isOther || !isAs(unsent, inDoubt.change))
  }

  /** The service has that, without what was written last. */
  protected get corrects(): boolean {
    return !!this.heard && !this.isOther
  }

  /** What became of what was left here, once the service has told. */
  get arrived(): string {
    if (!this.resumed) return this.news
    if (this.corrects) return 'This has been saved without your last changes.'
    return this.heard ? IN_ADDITION : ''
  }

  /** Whether nothing was written since it went out. */
  private get isAsSent(): boolean {
    return isAs(this.unsent ?? {}, this.went)
  }

  /** Begins empty if the service has what an earlier form sent. */
  private async takeUp(): Promise<void> {
    const received = await this.hear()
    if (!received || this.busy || this.signal.aborted) return
    const isAll = received.sent >= this.sentAt && this.isAsSent
    const next = Object.keys(this.laterSteps).find((step) => !received.parts.includes(step))
    if (isAll && next) {
      Object.assign(this, { resumed: false, news: this.laterSteps[next], heard: received })
      return
    }
    const lacksFiles = this.inDoubt!.isPart && !Object.keys(withoutFiles(this.unsent ?? {})).length
    await this.passOn(received)
    if (this.busy) return
    if (this.isOther || !(isAll || lacksFiles)) {
      this.heard = received
      return
    }
    await this.startAnew()
    this.forgive()
    this.news = SAVED
  }

  /** Files that went out with what has arrived belong to that, whatever is written now. */
  private async passOn({ id: made, parts }: Received): Promise<void> {
    const { about, key, sentAt: sent } = this
    const { change, went } = this.inDoubt!
    const files = this.sendsAlone ? this.filesOf(change as Partial<Written>, made) : []
    const rest = files.filter(({ id }) => !parts.includes(String(id)) && (!went || went.includes(String(id))))
    const keeping = rest.length ? Place.apart(about, { key, sent, rest, change: {} }) : undefined
    this.inDoubt!.went = []
    this.dropArrived([...parts, ...rest.map(({ id }) => String(id))])
    if (keeping) this.goOn(await keeping)
  }

  /** The service has these files, or gets them without this form; they are named as by `Sent.part`. */
  protected dropArrived(_parts: string[]): void {}

  /** What is written becomes something new. */
  protected add(): void {
    Object.assign(this, neverSent())
  }

  /** What was sent under a key and has arrived. */
  protected received(key: string): Promise<Received | undefined> {
    return receivedForm(key)
  }

  /** Answers what the service has of what an earlier form sent, unless somebody has written something else over it. */
  private async hear(): Promise<Received | undefined> {
    const { key, heard } = this
    const received = heard ?? (await this.received(key))
    if (!this.inDoubt || this.key !== key) return undefined
    if (received && this.inDoubt.isPart) this.id = received.id ?? undefined
    // It may still be on its way.
    if (received && received.sent >= this.sentAt) this.silence = undefined
    if (!this.isOther) return received
    const passing = received && this.passOn(received)
    this.add()
    if (received) Object.assign(this, { resumed: false, news: IN_ADDITION })
    await passing
    return undefined
  }

  /**
   * What has arrived without an answer counts as known: whoever takes it back changes it once more. Files go by
   * themselves, and may still wait.
   */
  private async learn(): Promise<void> {
    const received = await this.received(this.key)
    const written = received && this.wentOut.get(received.sent)
    if (!written) return
    this.accept({ ...this.known!, ...withoutFiles(written) })
  }

  private put(known: Written, change?: Partial<Written>, before?: object): void {
    this.written = plain(change ? (merged(known as Fields, change, before as Fields) as Written) : known)
  }

  /** Somebody else changed it meanwhile: that shows wherever nothing was written here. */
  protected catchUp(now: Written): void {
    this.put(now, this.unsent, this.known)
    this.accept(now)
  }

  /** Its writer closes it. That gives it up, unless they wanted to send it and no answer came. */
  close(): void {
    this.leave()
    if (!this.busy && !this.silence) void this.discard()
  }

  /** Its page goes. What is written and not sent is there again for whoever opens the same. */
  override leave(): void {
    super.leave()
    if (!this.busy) this.letGo()
  }

  private letGo(): void {
    if (this.ownPlace) this.ownPlace.leave()
    else void this.takingPlace?.then((place) => place.leave())
  }

  /**
   * Brings what lies behind up to date, whatever became of the request: its answer may be all that got lost. Resolves with
   * false where it got none, and is tried again then.
   */
  protected renew(): unknown {
    return undefined
  }

  /** Sends it. Resolves with the answer once the server has all of it; otherwise the form says why not. */
  protected async submit<A>(work: (sent: Sent) => Promise<A>, text?: string): Promise<A | undefined> {
    if (this.busy) return undefined
    let answer: A | undefined
    try {
      const failed = await this.send(async () => {
        if (this.inDoubt) await this.hear()
        else if (this.wentOut.size) await this.learn()
        this.sentAt = Math.max(this.sentAt + 1, Date.now())
        this.went = plain(this.unsent ?? {})
        this.lacksFiles = false
        this.halted = undefined
        if (this.changesStored || this.id !== undefined) this.wentOut.set(this.sentAt, plain(this.written))
        const sent = new Sent(this.key, this.sentAt)
        this.silence = isCutOff() && !this.mayHaveArrived ? 'cut off' : 'lost'
        answer = await work(this.actsAnew ? Object.assign(sent, { form_opened: this.opened }) : sent)
      }, text)
      void bringUpToDate(() => this.renew())
      if (this.halted)
        this.failure = [this.laterSteps[this.halted], failed?.status && failed.message]
          .filter(Boolean)
          .join(' ')
      const isDone = !failed && !this.refusal
      if (!this.offline) this.silence = undefined
      if (isDone) await this.settle()
      return isDone ? answer : undefined
    } finally {
      if (this.signal.aborted) this.letGo()
    }
  }

  /** Does what follows on the first request. If that fails or resolves with `false`, people hear what is missing. */
  protected async takeStep<A>(step: string, sent: Sent, work: (sent: Sent) => Promise<A>): Promise<A> {
    let failure: unknown
    const take = async () => {
      this.halted = step
      const answer = await work(sent.part(step))
      if (answer !== false) this.halted = undefined
      return answer
    }
    const answer = await take().catch((reason: unknown) => void (failure = reason))
    if (!this.halted) return answer as A
    // While nobody knows, people aren't told that it is missing.
    this.halted = undefined
    // The answer may be all that got lost: then the same again brings it.
    if (await this.hasTaken(step)) return take()
    this.halted = step
    if (failure) throw failure
    return answer as A
  }

  /** Whether the service has done a later step; fails without an answer. */
  protected async hasTaken(step: string): Promise<boolean> {
    return !!(await this.received(this.key))?.parts.includes(step)
  }

  /** What is sent of something that is there already: all its fields, and which of them were changed. */
  protected asChanged<Sent extends object>(
    fieldsOf: (written: Written) => Sent,
    together?: (keyof Sent)[][],
  ): Sent & Changes {
    const before = this.known ?? this.began
    return withUnchanged(fieldsOf(this.written), before ? fieldsOf(before) : ({} as Sent), together)
  }

  /** The server has this much of it. */
  protected accept(written: Written): void {
    this.known = plain(written)
  }

  /** The server has all of it but files, which go out next. */
  protected acceptBut(written: Written): void {
    this.accept(written)
    this.keepAsSent()
    this.lacksFiles = true
  }

  /** What is there now has gone out, also what the server's answer added to it. */
  protected keepAsSent(): void {
    this.went = plain(this.unsent ?? {})
  }

  /** Its writer wants an empty form. */
  async startAnew(): Promise<void> {
    await this.discard()
  }

  /** Its writer gives it up. */
  async discard(): Promise<void> {
    if (!this.known) return
    // A dialog that closes still shows it for a moment.
    if (!this.signal.aborted) this.written = plain(this.known)
    await this.settle()
  }

  /** Nothing of it is left to be sent. What is written next in the same form is something else. */
  private async settle(): Promise<void> {
    this.accept(this.written)
    Object.assign(this, neverSent(), { resumed: false, news: '', lacksFiles: false })
    this.wentOut.clear()
    this.aside = {}
    await this.ownPlace?.forget()
  }
}

type Fields = Record<string, unknown>
