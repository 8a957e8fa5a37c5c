import { address } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { Loaded, type RowPage } from '@/core/loaded'
import { form } from '@/core/parameters'
import { FailedRequest, webRequestObject } from '@/core/requests'
import type { RequestType } from '@/core/requestTypes'
import { sorted } from '@/elements/tables/sorted'
import type { ListPart } from '@/shared/application/navigation/modules'
import type { Column } from '@/ui/columns'
import { pageBehind, type ReadOn } from './pageBehind'

/** What the address of a request says to name a page, such as `{ page: 3 }`; nothing names the first. */
export type PageQuery = Record<string, string | number>

export interface ListPage<Row> {
  rows: Row[]
  next?: PageQuery
  previous?: PageQuery
  /** Its number, and how many there are, where the service tells. */
  page?: number
  pages?: number
  /** How many records the whole list has. */
  total?: number
  /** How many each tab has, as the service sends it. */
  counts?: unknown
}

/** A list as the service answers it, one page at a time. */
export interface ListAnswer<Row> {
  data?: Row[] | null
  total?: number | string
  current_page?: number
  last_page?: number
  next_page_url?: string | null
  prev_page_url?: string | null
  category_count?: unknown
  count?: unknown
}

/** Reads an answer that names the pages around it by links; only the query of these counts. */
export function pageOf<Row>(answer: ListAnswer<Row>, at: PageQuery = {}): ListPage<Row> {
  const named = (link?: string | null): PageQuery | undefined =>
    link ? Object.fromEntries(new URLSearchParams(link.slice(link.indexOf('?') + 1))) : undefined
  return {
    rows: listOf(answer.data),
    next: named(answer.next_page_url),
    previous: named(answer.prev_page_url),
    page: Number(answer.current_page ?? at.page ?? 1),
    pages: answer.last_page,
    total: answer.total === undefined ? undefined : Number(answer.total),
    counts: answer.category_count ?? answer.count,
  }
}

/** Reads an answer to `start` and `limit`. */
export function pageFrom<Row>(
  { rows, total = 0 }: RowPage<Row>,
  start: number,
  limit: number,
): ListPage<Row> {
  return {
    rows,
    total,
    next: start + limit < total ? { start: start + limit } : undefined,
    previous: start ? { start: Math.max(0, start - limit) } : undefined,
    page: Math.floor(start / limit) + 1,
    pages: Math.max(1, Math.ceil(total / limit)),
  }
}

interface PageRequest {
  parameters: object
  /** Sends the parameters as a document, as lists want it that are searched; some want it with every page. */
  asDocument?: boolean | 'always'
  requestType?: RequestType
  signal?: AbortSignal
}

/** Addresses that are longer are refused on the way. */
const LONGEST = 8000

/** A page of a list that names the pages around it by links. */
export async function loadPage<Row>(
  url: string,
  at: PageQuery,
  { parameters, asDocument, requestType, signal }: PageRequest,
): Promise<ListPage<Row>> {
  const page = address(url, at)
  const isLong = form(parameters).toString().length > LONGEST
  const answer =
    isLong || asDocument === 'always' || (asDocument && !Object.keys(at).length)
      ? await webRequestObject.postRequestJSON<ListAnswer<Row>>('POST', page, parameters, requestType, {
          signal,
        })
      : await webRequestObject.postRequest<ListAnswer<Row>>('GET', page, parameters, requestType, { signal })
  return pageOf(answer, at)
}

/** The address under which a list has only the records of one colleague or venue, where that is wanted. */
export function ownedList(list: string, { staff, venue }: ListPart): string | undefined {
  if (staff) return address(list, 'staff', staff)
  return venue ? address(list, 'venue', venue) : undefined
}

/** What a list answers that has nothing to show: some services refuse then, and may still tell the counts. */
export function noneFound(failure: unknown): ListPage<never> {
  if (!(failure instanceof FailedRequest) || failure.status !== 404) throw failure
  return { rows: [], total: 0, counts: failure.responseJSON.category_count ?? failure.responseJSON.count }
}

/**
 * A list that shows one page at a time; the next one takes its place. What was asked for with the first page holds for
 * all others.
 */
export class PagedRows<Row, Asked = void> extends Loaded<Row[]> {
  /** How the rows of the page are sorted, here on the device; the next page too. */
  sorting?: { column: string; fields: readonly string[]; descending: boolean }
  /** The page that is shown, without its rows. */
  shown: Omit<ListPage<Row>, 'rows'> = {}
  /** Names the page that was asked for last. */
  at: PageQuery = {}
  private asked?: { for: Asked }
  /** The ids of the rows that were read from page to page. */
  private known = new Set<unknown>()
  /** Somebody reads on, and hasn't turned to just any page. */
  private readOn?: ReadOn

  /** With a `key`, the field that tells the rows apart, whoever reads on misses none that others move meanwhile. */
  constructor(
    load: (asked: Asked, at: PageQuery, signal: AbortSignal) => Promise<ListPage<Row>>,
    key?: keyof Row,
  ) {
    super(async (signal) => {
      const { at, readOn } = this
      const pageAt = (one: PageQuery) => load(this.asked!.for, one, signal)
      const { rows, ...page } = await (readOn && key ? pageBehind(readOn, at, key, pageAt) : pageAt(at))
      this.shown = page
      this.readOn = undefined
      if (key) this.known = new Set([...(readOn?.known ?? []), ...rows.map((row) => row[key])])
      return this.inOrder(rows)
    })
    // Only `ask` knows what to load; a view would begin by itself.
    this.state = 'loading'
  }

  /** Asks for something else, from the first page on unless told otherwise. Rows that don't belong to it never stay. */
  async ask(asked: Asked, at: PageQuery = {}): Promise<void> {
    this.asked = { for: asked }
    await this.turnTo(at)
    if (this.state === 'failed') this.clear()
  }

  /** A list may be renewed while its filters are still on their way: it is then about to ask. */
  override async refresh(): Promise<void> {
    if (this.asked) await super.refresh()
    // There may be fewer pages by now.
    if (this.empty && Object.keys(this.at).length) await this.turnTo({})
  }

  async next(): Promise<void> {
    const { next } = this.shown
    if (next) await this.turnTo(next, { from: this.at, known: this.known })
  }

  async previous(): Promise<void> {
    if (this.shown.previous) await this.turnTo(this.shown.previous)
  }

  /** The page of a number that somebody typed, or else the nearest. */
  async goTo(page: number): Promise<void> {
    await this.turnTo({ page: Math.min(Math.max(Math.trunc(page) || 1, 1), this.shown.pages ?? 1) })
  }

  /** Sorts upwards by a column, or the other way round if it does already. */
  sortBy({ name: column, sorts: fields = [] }: Pick<Column<Row>, 'name' | 'sorts'>): void {
    const descending = this.sorting?.column === column && !this.sorting.descending
    this.sorting = { column, fields, descending }
    this.value = this.value && this.inOrder(this.value)
  }

  private inOrder(rows: Row[]): Row[] {
    if (!this.sorting) return rows
    const { fields, descending } = this.sorting
    return sorted(
      rows as object[],
      fields.map((field) => ({ field, descending })),
      { absentLowest: true },
    ) as Row[]
  }

  /** Shows a record as it is now. */
  replace(fits: (row: Row) => boolean, changes: Partial<Row>): void {
    this.value = this.value?.map((row) => (fits(row) ? { ...row, ...changes } : row))
  }

  remove(fits: (row: Row) => boolean): void {
    this.value = this.value?.filter((row) => !fits(row))
  }

  private async turnTo(at: PageQuery, readOn?: ReadOn): Promise<void> {
    this.at = at
    this.readOn = readOn
    await this.refresh()
  }

  private clear(): void {
    this.value = undefined
    this.shown = {}
  }
}
