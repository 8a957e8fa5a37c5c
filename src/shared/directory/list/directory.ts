import { markRaw, reactive } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import type { ModuleRole } from '@/core/modules'
import { plainName } from '@/core/plainText'
import { readOnce } from '@/core/readOnce'
import { familyFilters } from '@/shared/search/filters/families'
import type { ListFilters, SavedFilters } from '@/shared/search/filters/filters'
import { digitsOf, digitsToFind } from '@/shared/directory/searched'
import { filterOpen, type SearchFamily } from '@/shared/search/searchView'
import type { Column } from '@/ui/columns'

export interface DirectoryTab {
  id: Id
  name: string
  count?: number
}

/** All that fits, whole: letters and words narrow it on the device. */
export interface DirectoryAnswer<Row> {
  rows: Row[]
  /** Parts of it that are a search of their own, such as those who are online. */
  parts?: DirectoryTab[]
  /** There are so many that people had better choose places first. */
  opensFilter?: boolean
}

/** A directory: what is its own. All else it has from `DirectoryPage`. */
export interface DirectoryKind<Row extends object> {
  /** Its name and the rights of people come from the module. */
  role: ModuleRole
  title?: string
  family: SearchFamily
  /** Filters of the family that make no sense here. */
  without?: readonly string[]
  rowKey: keyof Row & string
  /** What letters and the order go by. */
  nameOf(row: Row): string
  /** The fields in which words are looked for, and those of them that are telephone numbers. */
  searched: readonly (keyof Row)[]
  numbers?: readonly (keyof Row)[]
  /** What can be searched for, such as "Name, job or number". */
  words: string
  /** What else the rows can be narrowed to, such as their sectors; several may be chosen. */
  marks?: { label: string; of(row: Row): string; all(): string[] }
  /** What is said where there is nothing to show; without it that speaks of people. */
  none?: string
  /** The rows come in an order that means something, such as whom to call first. */
  ordered?: boolean
  columns: Column<Row>[]
  categories(): Promise<DirectoryTab[]>
  /** Everything, or one category. */
  load(category: Id): Promise<DirectoryAnswer<Row>>
  /** What fits a search, as its request has it. */
  find(search: object, signal: AbortSignal): Promise<DirectoryAnswer<Row>>
}

/** What a reload of the page brings back. */
export type SavedDirectory = Pick<
  Directory<object>,
  'category' | 'part' | 'letter' | 'words' | 'chosenMarks'
> & {
  filters?: SavedFilters
}

const ALL = 0
const collator = new Intl.Collator('en-GB', { sensitivity: 'base' })

/** The letter that a name stands under: "É" under "E". */
const initialOf = (name: string) => name.normalize('NFD').charAt(0).toUpperCase()

/** A directory while somebody looks through it. */
export class Directory<Row extends object> {
  category: Id = ALL
  part: Id = ALL
  letter = ''
  words = ''
  chosenMarks: string[] = []
  categories: DirectoryTab[] = []
  /** What is shown. Each choice makes another list, which begins at its top. */
  list: Loaded<Row[]>
  readonly filters: ListFilters
  private isOpen = false
  private lacksCategories = false
  /** The last answer, in the order of its own and by name. */
  private answer: DirectoryAnswer<Row> & { byName: Row[]; letters: Set<string> }
  /** What the answer was asked for; nothing until there is one. */
  private asked?: { category: Id; part: Id; words: string }
  private readonly textOf: (row: Row) => string
  private readonly numbersOf: (row: Row) => string

  constructor(readonly kind: DirectoryKind<Row>) {
    const { family, without = [] } = kind
    // Its members are read for each of many rows.
    markRaw(kind)
    this.textOf = textsOf(kind.searched, plainName)
    this.numbersOf = textsOf(kind.numbers ?? [], digitsOf)
    this.answer = arranged({ rows: [] }, kind)
    const self = reactive(this) as this
    this.filters = familyFilters(family, () => self.ask(), {
      without: ['category', ...without],
      placesOffered: true,
    })
    this.list = new Loaded((signal) => self.load(signal))
    return self
  }

  /** Shows everything at first, or what was `saved`; whoever comes back finds their place in it as it is now. */
  async open({ filters, ...shown }: Partial<SavedDirectory> = {}): Promise<void> {
    if (this.isOpen) return this.renew()
    this.isOpen = true
    void this.loadCategories()
    const places = this.filters.start(filters, () => this.ask())
    if (filters) await places
    Object.assign(this, shown)
    const asked = this.ask()
    this.letter = shown.letter ?? ''
    await asked
  }

  /** Brings everything up to date, such as after somebody was added; nobody who looks through it loses their place. */
  async renew(): Promise<void> {
    if (!this.isOpen) return
    void this.loadCategories()
    const { list } = this
    await list.renew()
    // They may have narrowed it in the meantime.
    if (this.list !== list && this.list.state === 'there') this.list.value = this.fitting
  }

  /** The same for whoever asks for it, and hears of a failure. */
  async refresh(): Promise<void> {
    if (!this.isOpen) return
    void this.loadCategories()
    await this.list.refresh()
  }

  private async loadCategories(): Promise<void> {
    try {
      this.categories = await this.kind.categories()
      this.lacksCategories = false
    } catch {
      // The list is of use without them, and brings them along when it can next be loaded.
      this.lacksCategories = true
    }
  }

  get saved(): SavedDirectory {
    const { category, part, letter, words, chosenMarks, filters } = this
    return { category, part, letter, words, chosenMarks, filters: filters.saved }
  }

  get parts(): DirectoryTab[] {
    return this.answer.parts ?? []
  }

  /** Whether some name begins with the letter. */
  has(letter: string): boolean {
    return this.answer.letters.has(letter)
  }

  get marks(): string[] {
    return (this.kind.marks?.all() ?? []).sort(collator.compare)
  }

  narrowToMarks(marks: string[]): void {
    this.chosenMarks = marks
    this.narrow()
  }

  turnToCategory(category: Id): Promise<void> {
    this.category = category
    return this.ask()
  }

  turnToPart(part: Id): Promise<void> {
    this.part = part
    return this.ask()
  }

  /** Shows the names that begin with a letter; all of them without one. */
  turnToLetter(letter: string): void {
    this.letter = letter
    this.narrow()
  }

  async searchWords(words: string): Promise<void> {
    if (words === this.words) return
    this.words = words
    // An answer to other words lacks some of what fits these.
    if (this.asked?.words) await this.ask()
    else this.narrow()
  }

  /** Has the service look for words too, which may know more than the rows say. */
  async findWords(words: string): Promise<void> {
    this.words = words
    const isWhole = this.asked && !this.asked.words
    await this.ask({ withWords: true })
    // Without an answer what was found by typing is still there.
    if (this.list.state === 'failed' && isWhole) this.narrow()
  }

  /** Asks the service for what is chosen. */
  async ask({ withWords = false } = {}): Promise<void> {
    this.letter = ''
    this.list.stop()
    const list = new Loaded((signal) => this.load(signal, withWords))
    list.value = this.list.value
    this.list = list
    await list.refresh()
    if (list.state === 'failed') list.value = undefined
  }

  private async load(signal: AbortSignal, withWords = false): Promise<Row[]> {
    const { category, part, kind, filters } = this
    const words = withWords ? this.words.trim() : ''
    const isSearch = !same(part, ALL) || !!words || filters.chips.length > 0
    const search = {
      ...filters.values,
      name: words,
      category: same(category, ALL) ? undefined : category,
      network_type: part,
    }
    const answer = await (isSearch ? kind.find(search, signal) : kind.load(category))
    signal.throwIfAborted()
    if (this.lacksCategories) void this.loadCategories()
    if (answer.opensFilter && !this.asked) filterOpen.value = true
    this.answer = arranged(answer, kind)
    this.asked = { category, part, words }
    return this.fitting
  }

  private narrow(): void {
    // What is on its way will be narrowed when it comes.
    if (this.list.state === 'loading' || !this.asked) return
    // After a failure people go on with what they had.
    if (this.list.state === 'failed') Object.assign(this, { ...this.asked, words: this.words })
    const list = new Loaded((signal) => this.load(signal, !!this.asked?.words))
    Object.assign(list, { value: this.fitting, state: 'there' })
    this.list = list
  }

  private get fitting(): Row[] {
    const { letter, kind, answer, chosenMarks, textOf, numbersOf } = this
    const words = plainName(this.words).split(' ').filter(Boolean)
    const number = digitsToFind(this.words)
    const rows = kind.ordered && !letter ? answer.rows : answer.byName
    if (!letter && !words.length && !chosenMarks.length) return rows
    return Object.freeze(
      rows.filter(
        (row) =>
          (!letter || initialOf(kind.nameOf(row)) === letter) &&
          (!chosenMarks.length || chosenMarks.includes(kind.marks!.of(row))) &&
          (words.every((word) => textOf(row).includes(word)) ||
            (!!number && numbersOf(row).includes(number))),
      ),
    ) as Row[]
  }
}

/** What is looked for in some fields of a row. */
const textsOf = <Row extends object>(fields: readonly (keyof Row)[], read: (value: unknown) => string) =>
  readOnce((row: Row) => fields.map((field) => read(row[field])).join(' '))

/** Frozen, so that lists of any length cost nothing to watch. */
function arranged<Row extends object>(answer: DirectoryAnswer<Row>, { nameOf }: DirectoryKind<Row>) {
  const byName = answer.rows.toSorted((one, other) => collator.compare(nameOf(one), nameOf(other)))
  return {
    ...answer,
    rows: Object.freeze(answer.rows) as Row[],
    byName: Object.freeze(byName) as Row[],
    letters: new Set(byName.map((row) => initialOf(nameOf(row)))),
  }
}
