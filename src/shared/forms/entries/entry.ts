import { getUniqueId } from '@/core/ids'
import { Form } from '@/shared/forms/form'
import { tell } from '@/ui/notices'
import { difference, merged, plain } from './difference'
import { forget, hold, keepWhileWritten, letGo, nameOf, remember, takeUp, type Row } from './kept'

/** Goes with every request of an entry; the service knows by it what it had. */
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
  /** It shows what was left earlier. */
  resumed = false
  key = newKey()
  private sentAt = 0
  /** What the server has, or the form began with; nothing before the form is there. */
  protected known?: Written
  private name = ''
  private found?: Promise<Row | undefined>
  /** It changes something that is there already, which others may change too. */
  private isStored = false
  private endKeeping = () => {}

  /** What somebody wrote otherwise. */
  get unsent(): Partial<Written> | undefined {
    const { known, written } = this
    return known && (difference(written as Fields, known as Fields) as Partial<Written> | undefined)
  }

  /** Whether leaving would lose something. */
  get begun(): boolean {
    return !!this.unsent
  }

  /**
   * Shows what there is, and on it what this person left here. What is typed before that is there stays.
   */
  protected async open(load?: (left?: Partial<Written>) => Promise<Written>): Promise<void> {
    this.end()
    this.isStored = !!load
    const begins = plain(this.written)
    // Whoever opens it twice at once is still the same.
    const left = await (this.found ??= takeUp(this.about))
    const known = load ? plain(await load(left?.change as Partial<Written>)) : begins
    if (load || left) this.written = plain((left ? merged(known as Fields, left.change) : known) as Written)
    this.known = known
    this.resumed = !!left
    this.key = left?.key ?? this.key
    this.sentAt = left?.sent ?? 0
    this.name = nameOf(this.about, this.key)
    if (!left) await hold(this.name)
    this.keep()
  }

  private keep(): void {
    const { name } = this
    remember(this.about, name)
    const end = keepWhileWritten(
      name,
      () => {
        const { unsent: change, key, sentAt: sent } = this
        return change && { key, sent, change: (this.isStored ? change : this.written) as Fields }
      },
      () => tell('This device is full. Please send this before you close it.', 'failure'),
    )
    this.endKeeping = () => {
      end()
      letGo(name)
    }
  }

  override leave(): void {
    super.leave()
    if (this.busy) return
    this.end()
    void this.found?.then((left) => left && letGo(nameOf(this.about, left.key)))
  }

  private end(): void {
    this.endKeeping()
    this.endKeeping = () => {}
  }

  /** Brings what lies behind up to date, whatever became of the request: its answer may be all that got lost. */
  protected renew(): unknown {
    return undefined
  }

  /** Sends it. Resolves with the answer once the server has all of it; otherwise the form says why not. */
  protected async submit<A>(work: (sent: Sent) => Promise<A>, text?: string): Promise<A | undefined> {
    if (this.busy) return undefined
    this.sentAt = Math.max(this.sentAt + 1, Date.now())
    let answer: A | undefined
    const failed = await this.send(async () => {
      answer = await work(new Sent(this.key, this.sentAt))
    }, text)
    void this.renew()
    const isDone = !failed && !this.refusal
    if (isDone) await this.settle()
    if (this.signal.aborted) this.end()
    return isDone ? answer : undefined
  }

  /** The server has this much of it. */
  protected accept(written: Written): void {
    this.known = plain(written)
  }

  private async settle(): Promise<void> {
    this.accept(this.written)
    this.resumed = false
    this.found = Promise.resolve(undefined)
    if (!this.name) return
    this.end()
    await forget(this.name)
    // What is written next in the same form is something else.
    this.key = newKey()
    this.name = nameOf(this.about, this.key)
    if (this.signal.aborted) return
    await hold(this.name)
    this.keep()
  }

  /** Its writer gives it up. */
  async discard(): Promise<void> {
    const { name, known } = this
    this.end()
    this.found = Promise.resolve(undefined)
    this.resumed = false
    this.key = newKey()
    if (known) this.written = plain(known)
    if (name) await forget(name)
  }
}

type Fields = Record<string, unknown>

/** Pages without encryption have no `randomUUID`. */
const newKey = () => `${getUniqueId()}-${Math.random().toString(36).slice(2)}`
