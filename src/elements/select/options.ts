import { reactive } from 'vue'
import { Latest } from '@/core/latest'
import { PagedList, type RowPage } from '@/core/loaded'
import { plainName } from '@/core/plainText'
import { readOnce } from '@/core/readOnce'

/** Finds entries of a long list by a text, page by page. */
export type Find<Row> = (
  text: string,
  start: number,
  limit: number,
  signal?: AbortSignal,
) => Promise<RowPage<Row>>

/** What a select offers at the moment, and how it gets other entries. */
export interface Options<Row> {
  /** What somebody typed to find an entry. */
  readonly text: string
  readonly rows: readonly Row[]
  readonly state: PagedList<Row>['state']
  readonly failure: string
  /** The rows still belong to an earlier text. */
  readonly outdated: boolean
  search(text: string): unknown
  /** Gets the first entries, the next ones, or again those that failed. */
  more(): unknown
}

/** Long enough that quick typing asks once, too short to be noticed. */
const PAUSE = 150

const wait = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

/** Entries that are searched for while somebody types; only the latest text counts. */
export class SearchedOptions<Row> implements Options<Row> {
  text = ''
  outdated = false
  private readonly list: PagedList<Row>
  private readonly typing = new Latest()

  constructor(
    find: Find<Row>,
    private readonly pause = PAUSE,
  ) {
    const options = reactive(this) as this
    this.list = new PagedList<Row>((start, limit, signal) => find(options.text, start, limit, signal))
    return options
  }

  get rows(): readonly Row[] {
    return this.list.rows
  }
  get state() {
    return this.outdated ? 'loading' : this.list.state
  }
  get failure(): string {
    return this.list.failure
  }
  /** How many entries there are in all. */
  get total(): number | undefined {
    return this.list.total
  }

  async search(text: string): Promise<void> {
    this.text = text
    this.outdated = true
    await this.typing.run(() => wait(this.pause))
    await this.restart()
  }

  /** Looks again for the same text, as after a change of the list itself. */
  async restart(): Promise<void> {
    this.outdated = true
    await this.list.restart()
    // What was found for another text must not be taken for what was looked for.
    if (this.list.state === 'failed') this.list.rows = []
    this.outdated = false
  }

  async more(): Promise<void> {
    if (!this.outdated) await this.list.more()
  }
}

/** Finds entries of a list that is all there. */
export function within<Row>(all: () => readonly Row[], labelOf: (row: Row) => string): Find<Row> {
  const textOf = readOnce((row: Row) => plainName(labelOf(row)))
  return async (text, start, limit) => {
    const wanted = plainName(text)
    const found = wanted ? all().filter((row) => textOf(row).includes(wanted)) : all()
    return { rows: found.slice(start, start + limit), total: found.length }
  }
}

/** Tells the page around an element what it wishes for; a search with its text. */
export type Ask = (wish: 'init' | 'loadMore' | 'filterChange', search?: { text: string }) => void

/** Entries that the page around an element supplies: it hears what is wished for and answers with `complete`. */
export class HostedOptions<Row> implements Options<Row> {
  text = ''
  rows: readonly Row[] = []
  state: 'loading' | 'there' = 'loading'
  outdated = false
  readonly failure = ''
  /** Milliseconds without a key press before a search goes out. */
  debounce = 0
  /** Whether the page has further entries to give. */
  paged = true
  private readonly typing = new Latest()

  constructor(private readonly ask: Ask) {
    return reactive(this) as this
  }

  start(): void {
    this.state = 'loading'
    this.ask('init')
  }

  async search(text: string): Promise<void> {
    this.text = text
    this.state = 'loading'
    this.outdated = true
    await this.typing.run(() => wait(this.debounce))
    this.ask('filterChange', { text: this.text })
  }

  more(): void {
    if (!this.paged || this.state === 'loading') return
    this.state = 'loading'
    this.ask('loadMore')
  }

  /** Goes back to the first entries; the old ones stay until these come. */
  clear(): void {
    this.typing.stop()
    this.text = ''
    this.complete()
    this.ask('init')
  }

  complete(rows?: readonly Row[]): void {
    if (rows) this.rows = rows
    this.state = 'there'
    this.outdated = false
  }
}
