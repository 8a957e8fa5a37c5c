import { markRaw } from 'vue'
import { same } from '@/core/compare'
import { log } from '@/core/log'
import { hostReachable, network } from '@/core/network'
import type { InsertType, Outbox, Receipt } from '@/shared/outbox/types'
import type { KeptQuestion } from '@/shared/questions/kept'
import type { Id } from '@/shared/questions/question'
import { CIVIL_RECOVERY } from '../rules/civilRecovery'
import { fitsTogether } from '../rules/classification'
import { presetOf, withDefaults } from '../rules/defaults'
import { isThankYou, type ReportPageEntry } from '../rules/layout'
import { lastToFill } from '../rules/pages'
import { entriesOf, marksAfterMove, mayOpen, shownTabs, type TabMarks } from '../rules/tabs'
import { QUESTION, type Arrival, type ReportStep, type Steps } from '../steps/contract'
import type { FieldId, FieldsetId, FormConfiguration } from './configuration'
import { fillReport, withoutFillers, type StoredReport } from './edit'
import type { Offender } from './parts'
import { changesOnly, membersOf, submissionRecord } from './record'
import type { Report } from './report'
import { ReportContent } from './reportContent'

export const INSUFFICIENT =
  'Insufficient Information: Please check the error messages displayed on the screen.'

/** What the address of a new report says about the incident. */
export interface Preset {
  category?: Id
  outcome?: Id
  type?: Id
}

/** How a report begins: empty, with what its address or another record gives, as it was left, or as a stored incident. */
export interface Start extends Preset {
  linkedIncident?: Id
  offender?: Offender
  left?: FormState
  stored?: StoredReport
}

/** A report and its writer's place in the form, as plain data to go on with after the page was closed. */
export interface FormState {
  preset: Preset
  report: Partial<Report>
  answers: KeptQuestion[]
  page: string
  marks: TabMarks
  filled: FieldsetId[]
  submitted: boolean
}

export interface Surroundings {
  steps: Steps
  outbox: Outbox
}

/**
 * How a save or submission ended: "saved" at the server; "kept" on the device, to be sent later; "refused" or
 * "failed" although the device was online, with the reason; those reports wait on the device too. One that is
 * "unwritten" stands only in the form, because the device has no room for it.
 */
export interface Outcome {
  of: InsertType
  result: 'saved' | 'kept' | 'refused' | 'failed' | 'unwritten'
  reason?: string
}

const REPORTER = 31
const OUTCOME = 11

type Direction = 'next' | 'back'

/**
 * A report on its way through the form, without a view. What the form asks follows from the report alone; kept here
 * are only the page that is shown and what was done with the others.
 */
export class ReportForm extends ReportContent {
  /** The address gave category, outcome and type. */
  readonly preset: boolean
  /** Until the steps that a preset answers have been passed. */
  passing: boolean

  /** What is wrong, in lines, above the page. */
  banner: string[] = []
  /** The last save or submission, until its notice is closed. */
  outcome?: Outcome
  /** The server's answer to the submitted report: the form is over. */
  receipt?: Receipt
  /** A move, save or submission is on its way. */
  busy = false
  /** The steps of the visible page have what they need, and something to ask. */
  ready = false

  private current = ''
  private marks: TabMarks = {}
  private readonly filled = new Set<FieldsetId>()
  private readonly opened: Record<string, ReportStep> = {}
  private submitted = false
  private written?: string
  private readonly stored?: { brought: ReadonlySet<string>; before: ReadonlyMap<string, string | undefined> }

  constructor(
    configuration: FormConfiguration,
    private readonly surroundings: Surroundings,
    private readonly start: Start = {},
  ) {
    super(configuration, start.category)
    markRaw(surroundings)
    markRaw(start)
    const preset = presetOf(start, configuration.classification)
    this.preset = preset.typeId !== undefined
    this.passing = this.preset && !start.left
    if (start.stored) {
      const brought = fillReport(this.report, start.stored)
      this.stored = markRaw({ brought, before: membersOf(this.record) })
    } else if (start.left) {
      this.resume(start.left)
    } else {
      Object.assign(this.report, preset)
      this.begin(start)
    }
  }

  private begin({ linkedIncident, offender }: Start): void {
    const { report, configuration } = this
    if (this.lenient) {
      Object.assign(report, withDefaults(report, configuration.classification, configuration.accessLevel))
    }
    if (linkedIncident) report.linked_incident_id = linkedIncident
    if (offender) {
      const offenderDetails = [withoutFillers(offender)]
      report.offender = { isOffenderInvolved: 'yes', whyNot: '', offenderDetails, actionTaken: { 238: '' } }
    }
  }

  /** Everything that is lost when the page is closed, but for the contents of files. */
  get state(): FormState {
    const { answers, ...report } = this.report
    const { category, outcome, type } = this.start
    return {
      preset: { category, outcome, type },
      report,
      answers: answers.kept,
      page: this.current,
      marks: this.marks,
      filled: [...this.filled],
      submitted: this.submitted,
    }
  }

  private resume({ report, answers, page, marks, filled, submitted }: FormState): void {
    Object.assign(this.report, report)
    this.report.answers.revive(answers)
    this.current = page
    this.marks = marks
    for (const id of filled) this.filled.add(id)
    this.submitted = submitted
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
    const before = this.neighbour('back')
    return !this.receipt && !!before && !this.passesItself(before)
  }

  /** Which of the pages that ask something is shown, and how many there are. */
  get progress(): { step: number; of: number } {
    const asking = this.onTheWay.filter((page) => !isThankYou(page) && !this.passesItself(page))
    return { step: asking.findIndex(({ key }) => key === this.current) + 1, of: asking.length }
  }

  /** A first page that only says who reports is left at once, so nobody goes back to it. */
  private passesItself(page: ReportPageEntry): boolean {
    return page === this.pages[0] && same(page.fields.join(), REPORTER)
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
    return this.page ? entriesOf(this.page.parent_tab_id, this.onTheWay) : []
  }

  warn(...lines: string[]): void {
    this.banner = lines.length ? lines : [INSUFFICIENT]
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
      if (this.receipt) return
      if (mayOpen(entry, this.filled, this.marks, this.lenient)) return this.arrive(entry, 'jump')
      // The steps say what is missing.
      await this.ask('next')
      this.warn()
    })
  }

  openTab(tab: string): Promise<void> {
    return this.alone(async () => {
      const [entry] = entriesOf(tab, this.onTheWay)
      const classified = this.lenient || Number(this.report.typeId) > -1
      if (this.receipt || !entry || !classified) return
      this.marks = { [tab]: 'current' }
      await this.arrive(entry, 'jump')
    })
  }

  /** Shows the page of a field as it was left, as to add one more to a list. No step is asked. */
  show(field: FieldId): void {
    const page = this.pageOf(field)
    if (page) this.turnTo(page)
  }

  private pageOf(field: FieldId): ReportPageEntry | undefined {
    return this.pages.find(({ fieldsType, fields }) => fieldsType === 'static' && fields.includes(field))
  }

  /** Keeps the report as a draft. */
  save(): Promise<void> {
    return this.alone(async () => {
      for (const step of this.steps) await guarded(async () => step.save?.())
      await this.store('save', hostReachable)
    })
  }

  submit(): Promise<void> {
    return this.alone(async () => {
      this.banner = []
      if (!fitsTogether(this.report, this.configuration.classification)) {
        await this.arrive(this.pageOf(OUTCOME), 'jump')
        return this.warn()
      }
      if (this.lenient && !this.checkAll()) return
      const answers = []
      for (const step of this.steps) answers.push(await guarded(async () => step.submit?.()))
      if (answers.includes(false)) return
      await this.store('submit', () => network.online)
    })
  }

  /** Gives the report up. What was saved or submitted before stays. */
  discard(): Promise<void> {
    return this.surroundings.outbox.discard(this.report.tempId)
  }

  /** Leaving now would lose something that no save or submission holds. */
  get asksBeforeLeaving(): boolean {
    return !this.report.editing && !this.receipt && this.written !== this.fingerprint()
  }

  override leave(): void {
    for (const step of Object.values(this.opened)) step.leave()
    super.leave()
  }

  /** One thing at a time: a second press while the first is at work does nothing. */
  private async alone(work: () => Promise<void>): Promise<void> {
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
    if (!target || isThankYou(target)) return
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

  private neighbour(direction: Direction, over: FieldId[] = []): ReportPageEntry | undefined {
    const order = this.layout.pages.map((page) => page.key)
    const here = order.indexOf(this.current)
    const others = this.onTheWay.filter(
      ({ fieldsType, fields }) => fieldsType === 'dynamic' || !fields.every((field) => over.includes(field)),
    )
    return direction === 'next'
      ? others.find((page) => order.indexOf(page.key) > here)
      : others.findLast((page) => order.indexOf(page.key) < here)
  }

  private async arrive(page: ReportPageEntry | undefined, arrival: Arrival): Promise<void> {
    if (!page) return
    this.banner = []
    this.ready = false
    this.turnTo(page)
    this.marks = { [page.parent_tab_id]: 'current', ...this.marks }
    this.civilRecoveryWasHidden = this.hidden.has(CIVIL_RECOVERY)
    const said = await Promise.all(this.steps.map((step) => guarded(async () => step.enter?.(arrival))))
    const nothingToAsk = said.length > 0 && said.every((answer) => answer === 'nothing to ask')
    if (nothingToAsk || said.includes('pass the page')) await this.move(arrival === 'back' ? 'back' : 'next')
    this.ready = true
  }

  private turnTo(page: ReportPageEntry): void {
    for (const field of page.fields) {
      const definition = this.surroundings.steps.get(page.fieldsType === 'dynamic' ? QUESTION : field)
      if (definition) this.opened[nameOf(page, field)] ??= new definition.step(this, field)
    }
    this.current = page.key
  }

  /** What held nobody up on the way is checked before the report goes out. */
  private checkAll(): boolean {
    const { actual, total, gap } = this.counts
    const invalid = this.invalidQuestions.join(', ')
    const lines = [
      actual !== total && `All mandatory questions need to be completed before submission. Error in ${gap}`,
      invalid && `All question validations need to be passed before submission. Error in ${invalid}`,
    ].filter((line) => !!line) as string[]
    if (lines.length) this.warn(...lines)
    return !lines.length
  }

  private async store(of: InsertType, isOnline: () => boolean | Promise<boolean>): Promise<void> {
    this.outcome = undefined
    try {
      await this.write(of)
    } catch (failure) {
      this.outcome = {
        of,
        result: 'unwritten',
        reason: failure instanceof Error ? failure.message : undefined,
      }
      return
    }
    if (await isOnline()) await this.send(of)
    else this.outcome = { of, result: 'kept' }
  }

  /** Writes the report into the queue, before anything else happens to it. */
  private async write(insertType: InsertType): Promise<void> {
    const { report, record, stored } = this
    const { outbox } = this.surroundings
    report.incidentId = outbox.receipt(report.tempId)?.inc_id ?? report.incidentId
    const sent = stored ? changesOnly(record, stored.before, stored.brought) : record
    // A report that was submitted once never becomes a draft again.
    const kind = this.submitted ? 'submit' : insertType
    const files = [...report.fileIds, ...report.answers.fileIds]
    const written = this.fingerprint()
    await outbox.enqueue(submissionRecord(sent, report, kind), files)
    this.submitted = kind === 'submit'
    this.written = written
  }

  private async send(of: InsertType): Promise<void> {
    const { outbox } = this.surroundings
    const { failure } = await outbox.flush(of)
    const waiting = await outbox.waiting(this.report.tempId)
    const receipt = outbox.receipt(this.report.tempId)
    if (waiting || !receipt) {
      const refusal = waiting?.refusal
      this.outcome = { of, result: refusal ? 'refused' : 'failed', reason: refusal ?? failure }
      return
    }
    this.report.incidentId = receipt.inc_id
    this.outcome = { of, result: 'saved' }
    if (of === 'submit') await this.finish(receipt)
  }

  private async finish(receipt: Receipt): Promise<void> {
    this.receipt = receipt
    await this.arrive(this.pages.find(isThankYou), 'next')
    const last = this.tabs.at(-1)
    if (last) this.marks = { ...this.marks, [last.id]: 'complete' }
  }

  private fingerprint(): string {
    return JSON.stringify({ ...this.record, date: this.report.date })
  }
}

/** A question may have the number of another field. */
const nameOf = (page: ReportPageEntry, field: FieldId) => `${page.fieldsType} ${field}`

/** A step that fails neither stops the form nor blocks it. */
async function guarded<T>(work: () => Promise<T>): Promise<T | undefined> {
  try {
    return await work()
  } catch (failure) {
    log.error(`A step of the report form failed: ${failure}`)
    return undefined
  }
}
