import { Form } from '@/shared/forms/form'
import { difference, holdsFile, listsOf, merged, plain, withUnchanged, type Changes } from './difference'
import { newKey, Place, type Left } from './place'
import { receivedForm, type Received } from './received'

/** Goes with every request that creates something; the service knows by it what it had. */
export class Sent {
  constructor(
    readonly form_key: string,
    readonly form_sent: number,
  ) {}

  /** For what goes out at once, without a form. */
  static once(): Sent {
    return new Sent(newKey(), Date.now())
  }

  /** For one of several things that the entry makes: a file, a day. */
  part(id: unknown): Sent {
    return new Sent(`${this.form_key} ${String(id)}`, this.form_sent)
  }
}

/** Something that is written down and sent. It is its writer's until the server has it. */
export abstract class Entry<Written extends object> extends Form {
  /** Where it is offered again: "note 213 42". Nothing that the form itself changes. */
  abstract readonly about: string
  /** All that somebody may change; setting it shows that. */
  abstract written: Written
  /** Fields that only make sense together: where somebody changed one, none of them is taken from others. */
  protected readonly inseparable: string[][] = []
  /** Whether the service knows by its key what it has of it. */
  protected readonly asksForSent: boolean = true
  /**
   * It makes no record, but does something that may be wanted again, such as clearing a week. The service then does it once
   * for each time that somebody opens the form.
   */
  protected readonly actsAnew: boolean = false
  private readonly opened = Date.now()
  protected override readonly isKept = true
  /** It shows what was left earlier. */
  resumed = false
  /** What became of that, once the service has told that it was there already. */
  arrived = ''
  key = newKey()
  /** It was sent, and no answer came. */
  mayHaveArrived = false
  private sentAt = 0
  /** What it said when it was last sent. */
  private went: Partial<Written> = {}
  /** All that it said whenever it went out without an answer, where it changes something that is there already. */
  private readonly wentOut = new Map<number, Written>()
  private changesStored = false
  /** An earlier form sent it, and nobody knows yet whether that arrived. */
  private inDoubt = false
  /** What the server has, or the form began with; nothing before the form is there. */
  protected known?: Written
  /** What it was opened with: somebody may save it before the device has answered. */
  private began?: Written
  private takingPlace?: Promise<Place>
  private ownPlace?: Place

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
  protected async open(
    stored: boolean | ((left?: Partial<Written>) => Promise<Written>) = false,
  ): Promise<void> {
    const load = typeof stored === 'function' && stored
    const begins = (this.began ??= plain(this.written))
    this.changesStored = !!stored
    // Whoever opens it twice is still the same.
    let place = await (this.takingPlace ??= Place.take(this.about))
    if (place.left && !load && !this.known && difference(this.written as Fields, begins as Fields)) {
      // Whoever wrote before the device had found it goes on; what was left comes the next time.
      place.leave()
      place = await (this.takingPlace = Place.begin(this.about))
    }
    const left = this.known ? plain(this.unsent) : (place.left?.change as Partial<Written> | undefined)
    const known = load ? plain(await load(left)) : (this.known ?? begins)
    if (this.signal.aborted) return this.letGo()
    if (load || left) this.put(known, left, this.known ?? place.left?.lists)
    this.known = known
    if (this.ownPlace) return
    this.ownPlace = place
    if (place.left && this.unsent) this.resume(place.left)
    place.keep(() => {
      const { unsent, written, key, sentAt: sent, isAsSent } = this
      if (!unsent) return undefined
      const lists = stored ? listsOf(this.known as Fields, unsent) : undefined
      return { key, sent, since: !!sent && !isAsSent, change: stored ? unsent : written, lists }
    })
  }

  private resume({ key, sent, since }: Left): void {
    this.went = since ? {} : plain(this.unsent!)
    const inDoubt = !!sent && this.asksForSent
    Object.assign(this, { resumed: true, key, sentAt: sent, inDoubt, mayHaveArrived: inDoubt })
    // Without an answer it is asked again before anything is sent.
    if (inDoubt) void this.takeUp().catch(() => {})
  }

  private get isAsSent(): boolean {
    return !difference(this.unsent ?? {}, this.went)
  }

  /** The files that wait to be sent, as `Sent.part` names them. */
  protected get waitingParts(): unknown[] {
    return []
  }
  /** Sends them, where the service has all but these. Resolves with whether it has them now. */
  protected async sendRest(): Promise<boolean> {
    return false
  }

  /** Begins empty if the service has what an earlier form sent. */
  private async takeUp(): Promise<void> {
    const received = await this.hear()
    if (!received || this.busy || this.signal.aborted) return
    const blank = plain(this.known!)
    const isMissing = this.waitingParts.some((part) => !received.parts.includes(String(part)))
    if (isMissing && !(await this.sendRest())) return
    this.accept(blank)
    await this.startAnew()
    this.arrived = 'What you entered here earlier has been saved.'
  }

  /** What was sent under a key and has arrived. */
  protected received(key: string): Promise<Received | undefined> {
    return receivedForm(key)
  }

  /** Answers what the service has of what an earlier form sent; what was written since becomes something new. */
  private async hear(): Promise<Received | undefined> {
    const { key, sentAt } = this
    const received = await this.received(key)
    if (!this.inDoubt || this.key !== key) return undefined
    this.inDoubt = false
    // It may still be on its way.
    if (!received || received.sent < sentAt) return undefined
    this.mayHaveArrived = false
    if (this.isAsSent) return received
    Object.assign(this, { resumed: false, key: newKey(), sentAt: 0 })
    this.arrived = 'What you entered here earlier has been saved. This comes in addition.'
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
    const arrived = Object.entries(written).filter(([, part]) => !holdsFile(part))
    this.accept({ ...this.known!, ...(Object.fromEntries(arrived) as Partial<Written>) })
  }

  private put(known: Written, change?: Partial<Written>, before?: object): void {
    this.written = plain(change ? (merged(known as Fields, change, before as Fields) as Written) : known)
  }

  /** Somebody else changed it meanwhile: that shows wherever nothing was written here. */
  protected catchUp(now: Written): void {
    this.put(now, this.unsent, this.known)
    this.accept(now)
  }

  /** Its writer closes it. That gives it up, unless the server was out of reach: then it may have it. */
  close(): void {
    this.leave()
    if (!this.busy && !this.mayHaveArrived) void this.discard()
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

  /** Brings what lies behind up to date, whatever became of the request: its answer may be all that got lost. */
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
        if (this.changesStored) this.wentOut.set(this.sentAt, plain(this.written))
        const sent = new Sent(this.key, this.sentAt)
        answer = await work(this.actsAnew ? Object.assign(sent, { form_opened: this.opened }) : sent)
      }, text)
      void this.renew()
      const isDone = !failed && !this.refusal
      this.mayHaveArrived = !!this.offline
      if (isDone) await this.settle()
      return isDone ? answer : undefined
    } finally {
      if (this.signal.aborted) this.letGo()
    }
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
    const isNew = { resumed: false, arrived: '', mayHaveArrived: false, inDoubt: false }
    Object.assign(this, { ...isNew, key: newKey(), sentAt: 0 })
    this.wentOut.clear()
    await this.ownPlace?.forget()
  }
}

type Fields = Record<string, unknown>
