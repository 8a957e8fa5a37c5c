import { markRaw } from 'vue'
import type { Id } from '@/core/ids'
import { log } from '@/core/log'
import type { Outbox, Receipt } from '@/shared/outbox/types'
import { CIVIL_RECOVERY } from '../rules/civilRecovery'
import { fields } from '../rules/fields'
import { hasField, isThankYou, type ReportPageEntry } from '../rules/layout'
import { lastToFill } from '../rules/pages'
import { entriesOf, marksAfterMove, mayOpen, shownTabs, type TabMarks } from '../rules/tabs'
import type { Arrival, ReportStep, Steps } from '../steps/contract'
import type { FieldId, FieldsetId, FormConfiguration } from './configuration'
import { ReportContent } from './reportContent'

export const ValidationMessageIncidentCreate =
  'Insufficient Information: Please check the error messages displayed on the screen.'

export interface Surroundings {
  steps: Steps
  outbox: Outbox
}

type Direction = 'next' | 'back'

/** Where the writer is in the form, and where they have been. */
export interface Place {
  page: string
  marks: TabMarks
  filled: FieldsetId[]
}

/**
 * The way through the pages of a report. What the form asks follows from the report alone; kept here are only the page
 * that is shown and what was done with the others.
 */
export abstract class ReportPages extends ReportContent {
  /** The address gave category, outcome and type; until the steps that it answers have been passed. */
  passing = false

  /** What is wrong, in lines, above the page. */
  banner: string[] = []
  /** Where the answer is missing that the banner speaks of. */
  gap?: ReportPageEntry
  /** The server's answer to the submitted report: the form is over. */
  receipt?: Receipt
  /** A move, save or submission is on its way. */
  private busy = false

  private current = ''
  private marks: TabMarks = {}
  private readonly filled = new Set<FieldsetId>()
  private readonly opened: Record<string, ReportStep> = {}

  constructor(
    configuration: FormConfiguration,
    protected readonly surroundings: Surroundings,
    category?: Id,
  ) {
    super(configuration, category)
    markRaw(surroundings)
  }

  protected get place(): Place {
    return { page: this.current, marks: this.marks, filled: [...this.filled] }
  }

  protected set place({ page, marks, filled }: Place) {
    this.current = page
    this.marks = marks
    for (const id of filled) this.filled.add(id)
  }

  get page(): ReportPageEntry | undefined {
    return this.pages.find((page) => page.key === this.current)
  }

  /** The fields of the visible page in their order; one that nothing here asks for has no step. */
  get fields(): { field: FieldId; step?: ReportStep }[] {
    const { page } = this
    return page ? page.fields.map((field) => ({ field, step: this.opened[nameOf(page, field)] })) : []
  }

  get steps(): ReportStep[] {
    return this.fields.flatMap(({ step }) => step ?? [])
  }

  /** The visible page ends the report: it offers Submit in place of Next. */
  get isLast(): boolean {
    return !!this.current && lastToFill(this.onTheWay)?.key === this.current
  }

  get hasBack(): boolean {
    const order = this.layout.pages.map(({ key }) => key)
    const [first] = this.asking
    return !this.receipt && !!first && order.indexOf(first.key) < order.indexOf(this.current)
  }

  /** Which of the pages that ask something is shown, and how many there are. */
  get progress(): { step: number; of: number } {
    const step = this.asking.findIndex(({ key }) => key === this.current) + 1
    return { step: step || 1, of: this.asking.length }
  }

  /** The pages that wait for an answer. A first one that only says who reports is left at once. */
  private get asking(): ReportPageEntry[] {
    const [first] = this.pages
    const saysWho = (page: ReportPageEntry) =>
      page === first && page.fields.every((field) => field === fields.reporter)
    return this.onTheWay.filter((page) => !isThankYou(page) && !saysWho(page) && this.leavesChoice(page))
  }

  get tabs() {
    return shownTabs(this.layout.tabs, this.hidden).map((tab) => ({
      ...tab,
      mark: this.marks[tab.id],
      selected: tab.id === this.page?.parent_tab_id,
    }))
  }

  /** The fieldsets of the visible page's tab, for the drop-down. */
  get entries(): ReportPageEntry[] {
    const pages = this.onTheWay.filter((page) => this.leavesChoice(page))
    return this.page ? entriesOf(this.page.parent_tab_id, pages) : []
  }

  warn(...lines: string[]): void {
    this.gap = undefined
    this.banner = lines.length ? lines : [ValidationMessageIncidentCreate]
  }

  /** Shows the first page, or the one where the report was left. */
  open(): Promise<void> {
    return this.alone(() => {
      const left = this.onTheWay.find(({ key }) => key === this.current)
      return this.arrive(left ?? this.onTheWay[0], 'opening')
    })
  }

  next(): Promise<void> {
    return this.alone(() => this.move('next'))
  }

  back(): Promise<void> {
    return this.alone(() => this.move('back'))
  }

  /** A choice from the drop-down. */
  jump(entry: ReportPageEntry): Promise<void> {
    return this.alone(async () => {
      if (this.receipt || isThankYou(entry)) return
      if (mayOpen(entry, this.filled, this.marks, this.lenient)) return this.leaveFor(entry)
      await this.pointOut()
    })
  }

  openTab(tab: string): Promise<void> {
    return this.alone(async () => {
      const [entry] = entriesOf(tab, this.onTheWay)
      const classified = this.lenient || Number(this.report.typeId) > -1
      if (this.receipt || !entry || isThankYou(entry) || !classified) return
      this.marks = { [tab]: 'current' }
      await this.leaveFor(entry)
    })
  }

  private async leaveFor(entry: ReportPageEntry): Promise<void> {
    await this.collect()
    await this.arrive(entry, 'jump')
  }

  /** What the visible page shows is what the report holds, though nobody pressed Next. */
  protected async collect(): Promise<void> {
    for (const step of this.steps) await guarded(async () => step.save?.())
  }

  /** Shows the page of a field as it was left, as to add one more to a list. No step is asked. */
  show(field: FieldId): void {
    const page = this.pageOf(field)
    if (page) this.turnTo(page)
  }

  protected pageOf(field: FieldId): ReportPageEntry | undefined {
    return this.pages.find((page) => hasField(page, field))
  }

  override leave(): void {
    for (const step of Object.values(this.opened)) step.leave()
    super.leave()
  }

  /** One thing at a time: a second press while the first is at work does nothing. */
  protected async alone(work: () => Promise<void>): Promise<void> {
    if (this.busy) return
    this.busy = true
    try {
      await work()
    } finally {
      this.busy = false
    }
  }

  private async move(direction: Direction): Promise<void> {
    const from = this.page
    if (!from || this.receipt) return
    this.banner = []
    const over = await this.ask(direction)
    const target = over && this.neighbour(direction, over)
    if (!target) return
    const forward = direction === 'next'
    if (forward) this.filled.add(from.fieldSetId)
    this.marks = marksAfterMove(this.marks, from.parent_tab_id, target.parent_tab_id, forward)
    await this.arrive(target, direction)
  }

  /** Asks all visible steps: the fields to pass over, or nothing when one of them refuses. */
  private async ask(direction: Direction): Promise<FieldId[] | undefined> {
    const over: FieldId[] = []
    let refused = false
    for (const step of this.steps) {
      const answer = await guarded(async () => step[direction]?.())
      if (answer === false) refused = true
      if (typeof answer === 'object') over.push(...answer.over)
    }
    return refused ? undefined : over
  }

  /** The steps of the visible page say what is missing. */
  protected async pointOut(): Promise<void> {
    await this.ask('next')
    this.warn()
  }

  private neighbour(direction: Direction, over: FieldId[] = []): ReportPageEntry | undefined {
    const order = this.layout.pages.map((page) => page.key)
    const here = order.indexOf(this.current)
    const others = this.onTheWay.filter(
      (page) =>
        !isThankYou(page) &&
        (page.fieldsType === 'dynamic' || !page.fields.every((field) => over.includes(field))),
    )
    return direction === 'next'
      ? others.find((page) => order.indexOf(page.key) > here)
      : others.findLast((page) => order.indexOf(page.key) < here)
  }

  protected async arrive(page: ReportPageEntry | undefined, arrival: Arrival): Promise<void> {
    if (!page) return
    this.banner = []
    this.turnTo(page)
    this.marks = { [page.parent_tab_id]: 'current', ...this.marks }
    this.civilRecoveryWasHidden = this.hidden.has(CIVIL_RECOVERY)
    // What somebody passed over who isn't held up stays marked.
    for (const step of this.steps) step.checked &&= this.lenient
    const said = await Promise.all(this.steps.map((step) => guarded(async () => step.enter?.(arrival))))
    const nothingToAsk = said.length > 0 && said.every((answer) => answer === 'nothing to ask')
    if (nothingToAsk || said.includes('pass the page')) await this.move(arrival === 'back' ? 'back' : 'next')
  }

  /** Shows the thank-you page of a submitted report. */
  protected async finish(receipt: Receipt): Promise<void> {
    this.receipt = receipt
    await this.arrive(this.pages.find(isThankYou), 'next')
    const last = this.tabs.at(-1)
    if (last) this.marks = { ...this.marks, [last.id]: 'complete' }
  }

  private turnTo(page: ReportPageEntry): void {
    for (const field of page.fields) {
      const definition = this.surroundings.steps.get(page.fieldsType === 'dynamic' ? fields.question : field)
      if (definition) this.opened[nameOf(page, field)] ??= new definition.step(this, field)
    }
    this.current = page.key
  }
}

/** A question may have the number of another field. */
const nameOf = (page: ReportPageEntry, field: FieldId) => `${page.fieldsType} ${field}`

/** A step that fails neither stops the form nor blocks it. */
export async function guarded<T>(work: () => Promise<T>): Promise<T | undefined> {
  try {
    return await work()
  } catch (failure) {
    log.error(`A step of the report form failed: ${failure}`)
    return undefined
  }
}
