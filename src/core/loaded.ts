import { markRaw, reactive, watch } from 'vue'
import { failureText } from './failure'
import { JoinedRows } from './joined'
import { Latest } from './latest'
import { UNANSWERED } from './patience'
import { isForbidden } from './requests'

/** Nobody waits for minutes without a way out, though what is on its way may still come. */
function offerAgain(loading: { state: string; failure: string }): void {
  Object.assign(loading, { state: 'failed', failure: UNANSWERED, closed: false })
}

/** Something from the service that knows its state, so that a view can show loading, failure, nothing or it. */
export class Loaded<T> {
  state: 'idle' | 'loading' | 'failed' | 'there' = 'idle'
  value?: T
  /** Why it failed, in words fit to be shown. */
  failure = ''
  /** It is not for this person. */
  closed = false
  private readonly loads = new Latest()
  private renewal?: AbortController

  constructor(
    private readonly load: (signal: AbortSignal) => Promise<T>,
    /** It asks people something, and waits for as long as they take. */
    private readonly asksPeople = false,
  ) {
    return reactive(this) as this
  }

  get empty(): boolean {
    const value = this.value
    return this.state === 'there' && (value == null || (Array.isArray(value) && value.length === 0))
  }

  /** Loads anew. The earlier value stays visible until the new one is there. */
  async refresh(): Promise<void> {
    this.renewal?.abort()
    this.state = 'loading'
    try {
      this.value = await this.loads.run(this.load, () => {
        // A record that is there stays; a list says it below its rows.
        if (!this.asksPeople && (this.value === undefined || Array.isArray(this.value))) offerAgain(this)
      })
      this.state = 'there'
    } catch (failure) {
      this.failure = failureText(failure)
      this.closed = isForbidden(failure)
      this.state = 'failed'
    }
  }

  /**
   * Loads anew, and resolves once it is as it is now, also where something else asked for it again in the meantime; with
   * false if it can't be had.
   */
  async refreshed(): Promise<boolean> {
    void this.refresh()
    await new Promise((ended) => watch(() => this.state !== 'loading', ended, { once: true }))
    return this.state !== 'failed'
  }

  /**
   * Brings it up to date while somebody looks at it, or what failed after all: nothing is dimmed, and a failure changes
   * nothing. Resolves with whether it is as it is now; what is on its way may be older.
   */
  async renew(): Promise<boolean> {
    if (this.state !== 'there' && this.state !== 'failed') return this.state === 'idle'
    this.renewal?.abort()
    const { signal } = (this.renewal = new AbortController())
    try {
      // Those that come together are one.
      await Promise.resolve()
      if (signal.aborted) return true
      const value = await this.load(signal)
      if (signal.aborted) return true
      // What was late may still be on its way, and is older.
      this.loads.stop()
      this.value = value
      this.state = 'there'
      return true
    } catch {
      // What is there stays; something newer may have taken over.
      return signal.aborted
    }
  }

  /** Gives up what is on its way, for somebody who has gone on to something else. */
  stop(): void {
    this.renewal?.abort()
    this.loads.stop()
  }
}

export interface RowPage<Row> {
  rows: Row[]
  /** How many there are in all; without it a page that is not full is the last. */
  total?: number
  /** The field that tells the rows apart, where the list is to follow them while it changes. */
  key?: string
}

/** A list that arrives page by page. */
export class PagedList<Row> {
  rows: Row[] = []
  total?: number
  /** The field that tells the rows apart, if any does. */
  key?: string
  state: 'idle' | 'loading' | 'failed' | 'there' = 'idle'
  failure = ''
  /** It is not for this person. */
  closed = false
  ended = false
  /** Where the page begins that was asked for last. */
  private asked = 0
  private readonly loads = new Latest()
  private joined?: JoinedRows<Row>

  constructor(
    public load: (offset: number, limit: number, signal: AbortSignal, began: Date) => Promise<RowPage<Row>>,
    readonly pageSize = 50,
  ) {
    return reactive(this) as this
  }

  get empty(): boolean {
    return this.state === 'there' && this.rows.length === 0
  }

  /** Whether rows are there to be read while more come; otherwise the list itself is on its way. */
  get continuing(): boolean {
    return this.asked > 0
  }

  /**
   * Starts again at the first page, as after a changed search; old rows stay until the new ones come. Whoever goes on
   * further down says how many rows that takes.
   */
  restart(rows = 0): Promise<void> {
    this.ended = false
    return this.page(0, Math.max(rows, this.pageSize))
  }

  /** Brings the rows that are there up to date, each in its place. */
  renew(): Promise<void> {
    const pages = Math.max(1, Math.ceil(this.rows.length / this.pageSize))
    return this.page(0, pages * this.pageSize)
  }

  /** Asks once more for the page that failed. */
  retry(): Promise<void> {
    return this.page(this.asked)
  }

  /** The next page; nothing while one is on its way or when all are there. */
  async more(): Promise<void> {
    if (this.ended || this.state === 'loading') return
    await this.page(this.state === 'idle' ? 0 : this.rows.length)
  }

  private async page(offset: number, limit = this.pageSize): Promise<void> {
    this.asked = offset
    this.state = 'loading'
    const joined =
      offset && this.joined ? this.joined : markRaw(new JoinedRows<Row>((...part) => this.load(...part)))
    this.joined = joined
    try {
      const { rows, total, key } = await this.loads.run(
        (signal) => joined.read(offset, limit, signal),
        () => offerAgain(this),
      )
      this.rows = offset ? [...this.rows, ...rows] : rows
      this.total = total
      this.key = key
      this.ended =
        rows.length === 0 || (total === undefined ? rows.length < limit : this.rows.length >= total)
      this.state = 'there'
    } catch (failure) {
      this.failure = failureText(failure)
      this.closed = isForbidden(failure)
      this.state = 'failed'
    }
  }
}
