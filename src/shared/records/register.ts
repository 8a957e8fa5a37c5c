import type { Id } from '@/core/ids'
import type { ModuleRole } from '@/core/modules'
import { Screen } from '@/core/screen'
import type { BookmarkKind } from '@/shared/records/bookmarks/bookmarks'
import type { TemplateName } from '@/shared/records/csvImport/templates'
import { familyFilters } from '@/shared/search/filters/families'
import type { SavedFilters } from '@/shared/search/filters/filters'
import type { Choice } from '@/shared/search/rows/choices'
import type { AddForm, ListPart } from '@/shared/application/navigation/modules'
import { subjectOf } from '@/shared/records/notes/note'
import { RecordNotes, type NoteOptions } from '@/shared/records/notes/recordNotes'
import type { SearchFamily } from '@/shared/search/searchView'
import { cellText, type Column } from '@/ui/columns'
import { PagedRows, type ListPage, type PageQuery } from './pages'

/** What a list is asked for. All its pages are asked for the same. */
export interface Asked {
  tab: string
  part: ListPart
  /** What was chosen in the filter, the words that were searched for as `name`, and those for single columns. */
  search: Record<string, unknown>
  /** Somebody searched or filtered, where they otherwise only turned to a tab. */
  searching: boolean
}

export interface Tab {
  name: string
  label: string
  count?: number
}

/** Fields that a row may have, and that say what can be done with it. */
export interface RowFlags {
  add_comm?: Id
  bookmark?: Id
}

export interface Reported<Row> {
  /** What people are asked before a row goes into their report, or out of it. */
  add: string
  remove: string
  /** The number under which reports know the records, where it isn't their module's: "257w". */
  module?: Id
  /** Fetches all that the report takes of a record, where that is more than the row. */
  whole?: (row: Row) => Promise<object>
}

/** A list of records: what is its own. All else it has from `RegisterPage`. */
export interface Register<Row extends object> {
  /** Its name, its addresses and the rights of people come from the module. */
  role: ModuleRole
  /** What it is called where it isn't all of its module. */
  title?: string
  /** The form for a new record, where it isn't the module's. */
  add?: AddForm
  /** Decides what it can be filtered by. */
  family: SearchFamily
  /** Filters of the family that make no sense here. */
  without?: readonly string[]
  /** What its own records can be filtered by, in place of the family's choices. */
  choices?: Record<string, Choice[]>
  /** Parts that begin with everything, not at the person's own places; the filter offers these all the same. */
  isEverywhere?(part: ListPart): boolean
  /** The field that names a record. */
  rowKey: keyof Row & string
  /** Where a record opens, unless it does where its module says. */
  address?: (row: Row) => string
  load(asked: Asked, at: PageQuery, signal: AbortSignal): Promise<ListPage<Row>>
  /** The first tells which record it is. */
  columns: Column<Row>[]
  /** The first shows everything. The counts are those of the page shown. */
  tabs?(counts: unknown): Tab[]
  /** What can be searched for, such as "Plate or make"; without it there is no search. */
  words?: string
  /** The tab that an address asks for. Tabs are then lists of their own: whoever searches stays within theirs. */
  tabOf?(part: ListPart): string
  /** How the address names such a tab of a part, as the list's type. */
  typeOf?(tab: string, part: ListPart): string
  /** Words are looked for within the tab that is shown, and not among all records. */
  searchesTab?: boolean
  /** The tab in which words are looked for, where the first one isn't that of all records; a filter narrows any. */
  searchedTab?: string
  /** Words and filter take turns: who searches by one gives up the other. Whoever filters stays in their tab. */
  takesTurns?: boolean
  /** What people are told whose search finds nothing. */
  none?(tab: string, part?: ListPart): string
  /** What its parts are called, by their types: `{ my_vehicle: 'My vehicles' }`. */
  parts?: Record<string, string>
  /** A page can be asked for by its number. */
  numbered?: boolean
  /** Notes can be added to the rows that allow it. */
  notes?: NoteOptions
  bookmarks?: BookmarkKind
  /** Its rows can go into a report. */
  reported?: Reported<Row>
  imports?: readonly TemplateName[]
  /** It shows what a search found, which filters and words don't narrow any further. */
  readonly found?: boolean
}

/** What a reload of the page brings back. */
export type SavedList = Pick<RegisterList<object>, 'tab' | 'words' | 'columnWords' | 'searching'> & {
  filters?: SavedFilters
  sorting?: PagedRows<object>['sorting']
  page: PageQuery
}

/** A register while somebody looks through it. */
export class RegisterList<Row extends object> extends Screen {
  tab: string
  words = ''
  /** What is looked for in single columns, by their names. */
  columnWords: Record<string, string> = {}
  /** Somebody searched or filtered last, and didn't turn to a tab. */
  searching = false
  /** The rows of the page that somebody chose to do something with all of them. */
  chosen: readonly Row[] = []
  /** The note that is being written about a row. */
  notes?: RecordNotes
  readonly pages: PagedRows<Row, Asked>
  readonly filters

  constructor(
    readonly register: Register<Row>,
    public part: ListPart = {},
  ) {
    super()
    const { family, without, choices } = register
    const placesOffered = register.isEverywhere?.(part)
    this.pages = new PagedRows(
      (asked: Asked, at, signal) => register.load(asked, at, signal),
      register.rowKey,
    )
    this.filters = familyFilters(family, () => this.search(), { without, choices, placesOffered })
    this.tab = register.tabOf?.(part) ?? this.firstTab
  }

  /** Begins with the places that the person has chosen for all lists, or with a filter of its own. */
  async open(saved?: SavedFilters): Promise<void> {
    await this.filters.start(saved, () => this.ask(this.searching))
    await this.ask()
  }

  get saved(): SavedList {
    const { tab, words, columnWords, searching, filters, pages } = this
    const { sorting, at: page } = pages
    return { tab, words, columnWords, searching, filters: filters.saved, sorting, page }
  }

  /** Shows again what was `saved`. */
  async restore({ filters, sorting, page, searching, ...shown }: SavedList): Promise<void> {
    await this.filters.start(filters, () => this.ask(this.searching))
    Object.assign(this, shown)
    this.pages.sorting = sorting
    await this.ask(searching, page)
  }

  async turnToTab(tab: string): Promise<void> {
    this.tab = tab
    await this.ask()
  }

  async searchWords(words: string): Promise<void> {
    this.words = words
    if (words && this.register.searchedTab) this.tab = this.register.searchedTab
    if (this.register.takesTurns) this.filters.begin()
    if (!this.register.searchesTab) this.showAll()
    await this.ask(true)
  }

  async searchColumn(column: string, words: string): Promise<void> {
    this.columnWords = { ...this.columnWords, [column]: words }
    await this.ask(true)
  }

  /** Shows what fits the filter, among all records unless words and filter take turns. */
  async search(): Promise<void> {
    if (this.register.takesTurns) this.words = ''
    else this.showAll()
    await this.ask(true)
  }

  renew(): Promise<void> {
    return this.pages.refresh()
  }

  async addNote(row: Row): Promise<void> {
    const { role, rowKey, columns, notes } = this.register
    const name = cellText(columns[0], row)
    this.notes = new RecordNotes(subjectOf(role, row[rowKey] as Id), { ...notes, name })
    await this.notes.add()
  }

  private showAll(): void {
    const { tabOf, searchedTab } = this.register
    if (!tabOf && !searchedTab) this.tab = this.firstTab
  }

  private get firstTab(): string {
    return this.register.tabs?.(undefined)[0]?.name ?? ''
  }

  private async ask(searching = false, page?: PageQuery): Promise<void> {
    this.searching = searching
    const { tab, part, filters } = this
    const words = Object.entries({ ...this.columnWords, name: this.words.trim() }).filter(([, text]) => text)
    const search = { ...filters.values, ...Object.fromEntries(words) }
    await this.pages.ask({ tab, part, search, searching }, page)
  }
}
