import { markRaw } from 'vue'
import { failureText } from '@/core/failure'
import type { Id } from '@/core/ids'
import { log } from '@/core/log'
import type { Receipt } from '@/shared/device/outbox/types'
import { tellFailure } from '@/ui/notices'
import { fields } from '@/shared/questions/formFields'
import { hasField, isThankYou, nameOf, type ReportPageEntry } from '../rules/layout'
import { lastToFill } from '../rules/pages'
import { entriesOf, marksAfterMove, mayOpen, shownTabs, type TabMarks } from '../rules/tabs'
import {
  textsOf,
  type Arrival,
  type Entered,
  type Press,
  type ReportStep,
  type StepForm,
  type Steps,
} from '../steps/contract'
import { cached } from './cached'
import type { FieldId, FieldsetId, FormConfiguration } from './configuration'
import { OpenedSteps, type LeftSteps } from './openedSteps'
import { ReportContent } from './reportContent'

export const ValidationMessageIncidentCreate =
  'Insufficient Information: Please check the error messages displayed on the screen.'

type Direction = 'next' | 'back'
type Strict = ReportStep['strict']

/** Where the writer is in the form, and where they have been. */
export interface LeftAt {
  page: string
  marks: TabMarks
  filled: FieldsetId[]
  /** Somebody chose when it was over. Until 2.0 this was missing, and what was only shown was kept, too. */
  hasFinish?: boolean
}

declare module './reportPart' {
  interface StoredReport {
    /** With how the writer was about to name people. */
    left_at?: LeftAt & Partial<Pick<ReportState, 'namesBy'>>
  }
}

export interface Place extends LeftAt, LeftSteps {}

/** Something that is missing or wrong on a page. */
export interface Gap {
  /** Names it within the form. */
  name: string
  /** Of its step; for questions the id of the one that lacks an answer. */
  row: string
  page: ReportPageEntry
  /** What is said about it in place of the general text. */
  banner?: string
}

/**
 * The way through the pages of a report. What the form asks follows from the report alone; kept here are only the page
 * that is shown and what was done with the others.
 */
export abstract class ReportPages extends ReportContent implements StepForm {
  isPreset = false
  passing = false
  leaving = false
  abstract readonly isFiled: boolean
  banner: string[] = []
  /** Where the answer is missing that the banner speaks of. */
  gap?: ReportPageEntry
  /** The server's answer to the submitted report: the form is over. */
  receipt?: Receipt
  /** A move, save or submission is on its way. */
  private busy = false
  /** Whether all that somebody types on the page has become a value. The view knows, and leads to what hasn't. */
  isTyped = () => true

  private current = ''
  private marks: TabMarks = {}
  private readonly filled = new Set<FieldsetId>()
  protected readonly opened: OpenedSteps
  /** What a submitted incident lacked before anybody changed it holds nobody up. */
  private readonly earlierGaps = new Set<string>()

  /** The pages that wait for an answer. A first one that only says who reports is left at once. */
  private readonly asking = cached(() => {
    const [first] = this.pages
    const saysWho = (page: ReportPageEntry) =>
      page.key === first.key && page.fields.every((field) => field === fields.reporter)
    return markRaw(this.toFill.filter((page) => !saysWho(page) && this.leavesChoice(page)))
  })

  constructor(configuration: FormConfiguration, steps: Steps, category?: Id) {
    super(configuration, category)
    this.opened = new OpenedSteps(this, steps)
  }

  /** What a draft tells other devices, so that it opens there where it was left. */
  protected get leftAt(): LeftAt {
    const hasFinish = !!this.report.finish_date
    return { page: this.current, marks: this.marks, filled: [...this.filled], hasFinish }
  }

  protected get place(): Place {
    return { ...this.leftAt, ...this.opened.left }
  }

  protected set place({ page, marks, filled, ...steps }: Place) {
    this.current = page
    this.marks = marks
    for (const id of filled) this.filled.add(id)
    this.opened.resume(steps)
  }

  keep<State extends object>(name: FieldId | string, blank: State): State {
    return this.opened.keep(name, blank)
  }

  get page(): ReportPageEntry | undefined {
    const isShown = ({ key }: ReportPageEntry) => key === this.current
    return this.onTheWay.find(isShown) ?? this.pages.find(isShown)
  }

  /** Changes whenever people see another page, or another view of a step. */
  get sight(): string {
    return [this.current, ...this.steps.map(({ pane }) => pane)].join(' ')
  }

  /** What the visible page asks. */
  get fields(): ReturnType<OpenedSteps['on']> {
    return this.page ? this.opened.on(this.page) : []
  }

  get steps(): ReportStep[] {
    return this.fields.flatMap(({ step }) => step ?? [])
  }

  /** A step shows one of its further views, from which Next and Back lead to its first. */
  private get isWithin(): boolean {
    return this.steps.some(({ pane }) => pane)
  }

  /** The visible page ends the report: it offers Submit in place of Next. */
  get isLast(): boolean {
    return !!this.current && !this.isWithin && lastToFill(this.onTheWay)?.key === this.current
  }

  get hasBack(): boolean {
    if (this.isWithin) return true
    const order = this.layout.pages.map(({ key }) => key)
    const [first] = this.asking()
    return !this.receipt && !!first && order.indexOf(first.key) < order.indexOf(this.current)
  }

  /** Which of the pages that ask something is shown, and how many there are, as soon as what happened tells. */
  get progress(): { step: number; of?: number } {
    const asking = this.asking()
    const step = asking.findIndex(({ key }) => key === this.current) + 1
    return { step: step || 1, of: this.isClassified ? asking.length : undefined }
  }

  private get isClassified(): boolean {
    return this.lenient || Number(this.report.typeId) > -1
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
      // Whoever corrects a submitted report goes straight to what is wrong.
      const free = this.lenient || this.report.wasSubmitted
      const isGap = entry.key === this.gap?.key
      const isOpen = isGap || mayOpen(entry, this.filled, this.marks, free)
      const gap = isOpen ? undefined : this.gapBefore(entry)
      if (!gap) await this.leaveFor(entry)
      if (gap || isGap) this.pointOut()
      // What keeps people from it may stand on another page.
      if (gap && this.isComplete('next')) this.gap = gap
    })
  }

  /** The first page on the way to another that lacks something. */
  private gapBefore({ key }: ReportPageEntry): ReportPageEntry | undefined {
    for (const page of this.toFill) {
      if (page.key === key) return undefined
      if (this.gapsOf(page, 'next').length) return page
    }
  }

  openTab(tab: string): Promise<void> {
    return this.alone(async () => {
      const [entry] = entriesOf(tab, this.onTheWay)
      if (this.receipt || !entry || isThankYou(entry) || !this.isClassified) return
      this.marks = { [tab]: 'current' }
      await this.leaveFor(entry)
    })
  }

  private async leaveFor(entry: ReportPageEntry): Promise<void> {
    await this.collect('next', true)
    await this.arrive(entry, 'jump')
  }

  show(field: FieldId): void {
    const page = this.pageOf(field)
    if (page) void this.arrive(page, 'shown')
  }

  stepOf<Step extends ReportStep>(field: FieldId): Step | undefined {
    const page = this.pageOf(field)
    return page && (this.opened.open(page, field) as Step | undefined)
  }

  isShown(field: FieldId): boolean {
    return !!this.page && hasField(this.page, field)
  }

  isAlone(field: FieldId): boolean {
    return this.pageOf(field)?.fields.length === 1
  }

  async goOnFrom(field: FieldId): Promise<void> {
    if (this.isShown(field)) await this.next()
  }

  protected pageOf(field: FieldId): ReportPageEntry | undefined {
    const asking = this.pages.filter((page) => hasField(page, field))
    return asking.find((page) => !this.hidden.has(page.fieldSetId)) ?? asking[0]
  }

  override leave(): void {
    this.opened.leave()
    super.leave()
  }

  /** One thing at a time: a second press while the first is at work does nothing. */
  protected async alone(work: () => Promise<void>): Promise<void> {
    if (this.busy || !this.isTyped()) return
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
    const forward = direction === 'next'
    if (forward && !this.isComplete('next')) return
    const over = await this.ask(direction)
    if (!over || (forward && !(await this.collect('next', this.lenient)))) return
    const target = this.neighbour(direction, over)
    if (!target) return
    if (forward) this.filled.add(from.fieldSetId)
    this.marks = marksAfterMove(this.marks, from.parent_tab_id, target.parent_tab_id, forward)
    await this.arrive(target, direction)
  }

  /** Asks all visible steps: the fields to pass over, or nothing when one of them refuses. */
  private async ask(direction: Direction): Promise<FieldId[] | undefined> {
    const over: FieldId[] = []
    let refused = false
    for (const step of this.steps) {
      if (!step[direction]) continue
      const answer = await this.guarded(() => step[direction]!(), this.lenient || direction === 'back')
      if (answer === false) refused = true
      if (typeof answer === 'object') over.push(...answer.over)
    }
    return refused ? undefined : over
  }

  /**
   * Whether the visible page has all that a press needs. If not, it says so: all steps together, since each change that
   * people see costs time on a long page.
   */
  protected isComplete(press: Press, lenient = this.lenient): boolean {
    const { page } = this
    const gaps = page ? this.gapsOf(page, press, lenient) : []
    for (const step of this.steps) step.mark(press)
    if (gaps.length) this.warnOf(gaps)
    return !gaps.length
  }

  /** What keeps people on a page. */
  protected gapsOf(
    page: ReportPageEntry,
    press: Press,
    lenient = this.lenient,
    strictly: Strict = [press],
  ): Gap[] {
    return page.fields.flatMap((field) => {
      const step = this.opened.open(page, field)
      if (!step || (lenient && !step.strict.some((held) => strictly.includes(held)))) return []
      const { banner, ...rows } = textsOf(step.missing?.(press))
      const names = Object.keys(rows)
      return (names.length || !banner ? names : [''])
        .map((row) => ({ name: `${nameOf(page, field)} ${row}`, row, page, banner }))
        .filter(({ name }) => !this.earlierGaps.has(name))
    })
  }

  /** What holds up the report on the first page on the way, but the visible one, that does. */
  protected get firstGaps(): Gap[] {
    const others = this.toFill.filter(({ key }) => key !== this.current)
    const gapsOf = (page: ReportPageEntry) =>
      this.gapsOf(page, 'next', this.lenient, ['next', 'submit elsewhere'])
    return others.map(gapsOf).find(({ length }) => length) ?? []
  }

  protected get toFill(): ReportPageEntry[] {
    return this.onTheWay.filter((page) => !isThankYou(page))
  }

  protected forgiveGaps(): void {
    for (const press of ['next', 'submit'] as const) {
      for (const { name } of this.toFill.flatMap((page) => this.gapsOf(page, press, false))) {
        this.earlierGaps.add(name)
      }
    }
  }

  private warnOf(gaps: Gap[]): void {
    this.warn(...new Set(gaps.flatMap(({ banner }) => banner ?? [])))
  }

  /** The steps of the visible page say what is missing, unless only others know it. */
  protected pointOut(known: Gap[] = []): void {
    if (this.isComplete('next', false)) this.warnOf(known)
  }

  /** What the visible page shows is what the report holds, though nobody entered it. Tells whether that succeeded. */
  protected async collect(press: Press | 'save', mayFail: boolean): Promise<boolean> {
    const answers = []
    for (const step of this.steps) {
      if (step.save) answers.push(await this.guarded(() => step.save!(press), mayFail))
    }
    return !answers.includes(false)
  }

  /** What a step answers. One that fails refuses, with the reason; where it may fail, people are only told. */
  protected async guarded<T>(work: () => T | Promise<T>, mayFail = false): Promise<T | false | undefined> {
    try {
      return await work()
    } catch (failure) {
      log.error(`A step of the report form failed: ${failure}`)
      if (!mayFail) {
        this.warn(failureText(failure))
        return false
      }
      tellFailure(failure)
      return undefined
    }
  }

  private neighbour(direction: Direction, over: FieldId[] = []): ReportPageEntry | undefined {
    const order = this.layout.pages.map((page) => page.key)
    const here = order.indexOf(this.current)
    const others = this.toFill.filter(
      (page) => page.fieldsType === 'dynamic' || !page.fields.every((field) => over.includes(field)),
    )
    return direction === 'next'
      ? others.find((page) => order.indexOf(page.key) > here)
      : others.findLast((page) => order.indexOf(page.key) < here)
  }

  protected async arrive(page: ReportPageEntry | undefined, arrival: Arrival): Promise<void> {
    if (!page) return
    this.banner = []
    // An answer given here may bring fields that have nothing to ask yet.
    const whole = this.pages.find(({ key }) => key === page.key) ?? page
    for (const field of whole.fields) this.opened.open(whole, field)
    this.current = page.key
    this.marks = { [page.parent_tab_id]: 'current', ...this.marks }
    // What somebody passed over who isn't held up stays marked.
    if (!this.lenient) for (const step of this.steps) step.mark(undefined)
    const said = this.opened.on(whole).flatMap(({ step }) => {
      const says = step && this.enter(step, arrival)
      return step && this.steps.includes(step) ? [says] : []
    })
    const nothingToAsk = said.length > 0 && said.every((says) => says === 'nothing to ask')
    if (arrival !== 'shown' && (nothingToAsk || said.includes('pass the page'))) {
      await this.move(arrival === 'back' ? 'back' : 'next')
    }
  }

  private enter(step: ReportStep, arrival: Arrival): Entered {
    try {
      return step.enter?.(arrival)
    } catch (failure) {
      log.error(`A step of the report form failed: ${failure}`)
      return tellFailure(failure)
    }
  }

  /** Shows the thank-you page of a submitted report. */
  protected async finish(receipt: Receipt): Promise<void> {
    this.receipt = receipt
    await this.arrive(this.pages.find(isThankYou), 'next')
    const last = this.tabs.at(-1)
    if (last) this.marks = { ...this.marks, [last.id]: 'complete' }
  }
}
