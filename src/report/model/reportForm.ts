import { markRaw } from 'vue'
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { log } from '@/core/log'
import { hostReachable, network } from '@/core/network'
import { FailedRequest } from '@/core/requests'
import { spinner } from '@/core/spinner'
import type { Standing } from '@/shared/device/outbox/standing'
import type { InsertType, Outbox, Sent } from '@/shared/device/outbox/types'
import type { Aside } from '@/shared/forms/aside'
import { misfit } from '../rules/classification'
import { presetOf, withDefaults } from '../rules/defaults'
import type { ReportPageEntry } from '../rules/layout'
import { owesNothing } from '../rules/recovery'
import { finishFor } from '../rules/times'
import type { Steps } from '../steps/contract'
import { joinedFiles, takeChanges } from './changes'
import { forgetShownShares } from './claims'
import type { FormConfiguration } from './configuration'
import { fillReport } from './edit'
import { filesIn, photoIdsIn } from './filesIn'
import { packed } from '@/shared/device/outbox/packed'
import { changesOnly, membersOf, submissionRecord } from './record'
import { Report } from './report'
import { contentOf } from './reportContent'
import { ReportPages, type Gap, type LeftAt, type Place } from './reportPages'
import type { StoredReport } from './reportPart'
import { underwayIn, Writings, type Content, type KeptWritings } from './writings'

/** What the address of a new report says about the incident. */
export interface Preset {
  category?: Id
  outcome?: Id
  type?: Id
}

/** How a report begins: empty, with what its address or another record gives, or as a stored incident; and as it was left. */
export interface Start extends Preset {
  /** The report's own id, drawn for it on this device. */
  reportId?: number
  linkedIncident?: Id
  left?: FormState
  stored?: StoredReport
}

/** A report and its writer's place in the form, as plain data to go on with after the page was closed. */
export interface FormState extends Place, Content, KeptWritings {
  preset: Preset
  submitted: boolean
  /** The outbox has got it just as it is. */
  written: boolean
  /** By this time the server names that writing, where the page closed before it could note it. */
  unnoted?: string
  /** Missing until 2.0. */
  aside?: Aside
}

/**
 * How a save or submission ended: "saved" at the server; "kept" on the device, to be sent later; "refused", also as
 * "forbidden" to this person, or "failed" although the device was online, with the reason; those reports wait on the
 * device too. One that is "unwritten" stands only in the form, because the device has no room for it and it didn't get
 * through either.
 */
export interface Delivery {
  of: InsertType
  result: 'saved' | 'kept' | 'refused' | 'forbidden' | 'failed' | 'unwritten'
  reason?: string
}

/** A report in the form, without a view: how it begins, and how it is saved, submitted or given up. */
export class ReportForm extends ReportPages {
  /** The last save or submission, until its notice is closed. */
  delivery?: Delivery
  private readonly outbox: Outbox
  /** The report as it was last saved, submitted or given up. */
  private written?: string
  private readonly stored?: { brought: Set<string>; before: ReadonlyMap<string, string | undefined> }
  private readonly writings: Writings

  constructor(
    configuration: FormConfiguration,
    { steps, outbox }: { steps: Steps; outbox: Outbox },
    private readonly start: Start = {},
  ) {
    super(configuration, steps, start.category)
    this.outbox = markRaw(outbox)
    markRaw(start)
    if (start.reportId) this.report.incidentTempId = start.reportId
    const preset = presetOf(start, configuration.classification)
    this.isPreset = preset.typeId !== undefined
    this.passing = this.isPreset && !start.left
    if (start.stored) {
      const original = new Report(configuration.questions)
      fillReport(original, structuredClone(start.stored))
      this.startFrom(original)
      const brought = fillReport(this.report, start.stored)
      this.forgetShownFinish(start.stored.left_at)
      this.keepsClaims = this.report.wasSubmitted && owesNothing(this.report)
      this.stored = markRaw({ brought, before: membersOf(this.recordFor('save')) })
      this.written = this.fingerprint
      const { left_at } = start.stored
      if (left_at && !this.report.wasSubmitted) {
        const { page, marks, filled, namesBy } = left_at
        this.place = { page, marks: { ...marks }, filled: listOf(filled) }
        Object.assign(this.report.namesBy, namesBy)
      }
      if (this.report.wasSubmitted) this.forgiveGaps()
    } else {
      this.begin(start, preset)
    }
    this.writings = new Writings(this.content)
    if (start.left) this.resume(start.left)
  }

  private begin(start: Start, preset: Partial<Report>): void {
    const { report, configuration } = this
    Object.assign(report, preset)
    if (this.lenient) Object.assign(report, withDefaults(report, configuration))
    this.join(start)
  }

  /** Adds the incident from which somebody came to the form. */
  join({ linkedIncident }: Start): void {
    if (Number(linkedIncident) > 0) this.report.linked_incident_id = Number(linkedIncident)
  }

  /** Everything that is lost when the page is closed, as the JSON of a `FormState`. */
  get packed(): string {
    const { category, outcome, type } = this.start
    const others: Omit<FormState, keyof Content | keyof KeptWritings> = {
      preset: { category, outcome, type },
      ...this.place,
      submitted: this.standing.last === 'submit',
      written: this.isWritten,
      aside: this.report.aside,
    }
    return `{${this.writings.packed},${packed(others).slice(1, -1)},${this.content.slice(1)}`
  }

  private get content(): string {
    return contentOf(this.report, this.report.answers.packed)
  }

  private resume(state: FormState): void {
    const { submitted, written, unnoted, report, answers, aside, before, underway: _, ...place } = state
    const last = underwayIn(state).at(-1)
    const noteSent = (at?: string) => {
      this.writings.add(this.askedContent, at)
      this.keepSending(this.recordToSend(submitted ? 'submit' : 'save'))
    }
    if (this.stored) {
      if (last) {
        this.applyChanges(last, before)
        noteSent(last.at)
      }
      this.applyChanges({ report, answers }, last ?? before)
    } else {
      Object.assign(this.report, report)
      this.report.answers.revive(answers)
      forgetShownShares(this.report)
      this.writings.resume(state)
    }
    if (unnoted) noteSent(unnoted)
    Object.assign(this.report.aside, aside)
    this.forgetShownFinish(place)
    this.place = place
    this.written = written ? this.fingerprint : undefined
  }

  /** An end that nobody chose follows the start. */
  private forgetShownFinish({ hasFinish }: Partial<LeftAt> = {}): void {
    const { report } = this
    const { date, finish_date, wasSubmitted } = report
    if (!wasSubmitted && !hasFinish && date && finish_date === finishFor(date, '')) report.finish_date = ''
  }

  /** What nobody changed here stays as the server has it now: others may have changed it meanwhile. */
  private applyChanges({ report, answers }: Content, before?: Content): void {
    const { typeId, attachments } = this.report
    takeChanges(this.report, report, before?.report)
    const { incidentTempId, formKey = this.report.formKey } = report
    Object.assign(this.report, { incidentTempId, formKey })
    if (before) {
      this.report.attachments = joinedFiles(report.attachments!, before.report.attachments, attachments)
    }
    const isOther = !same(typeId, this.report.typeId)
    if (isOther) this.report.answers.clear()
    this.report.answers.revive(answers, isOther ? undefined : before?.answers)
  }

  /** Keeps the report as a draft, or changes of an incident. */
  save(leaving = false): Promise<void> {
    return this.alone(() =>
      spinner.during(async () => {
        if (!(await this.maySaveNow())) return
        this.leaving = leaving
        const isTaken = await this.collect('save', true)
        await this.store('save', hostReachable)
        if (isTaken || this.delivery?.result !== 'saved') return
        this.delivery = undefined
        this.warn('The report is saved, but not what you are entering on this page. Please complete it here.')
      }),
    )
  }

  /** A submission that was refused may be on its way again. */
  private async maySaveNow(): Promise<boolean> {
    this.delivery = undefined
    await this.outbox.refresh()
    if (!this.maySave) this.warn('This report is on its way. To change it, please submit it once more.')
    return this.maySave
  }

  submit(): Promise<void> {
    return this.alone(async () => {
      this.banner = []
      const field = !this.keepsClassification && misfit(this.report, this.configuration.classification)
      const page = field && this.pageOf(field)
      if (page) {
        await this.arrive(page, 'jump')
        return this.pointOut()
      }
      if (!this.isComplete('submit')) return
      const answers = []
      for (const step of this.steps) {
        if (step.submit) answers.push(await this.guarded(() => step.submit!()))
      }
      if (answers.includes(false) || !(await this.collect('submit', false))) return
      const gaps = this.firstGaps
      if (gaps.length) {
        await this.arrive(gaps[0].page, 'jump')
        return this.pointOut(gaps)
      }
      if (this.lenient && !this.checkAll()) return
      await this.store('submit', () => network.online)
    })
  }

  /** How far it has got, apart from what was written since. */
  get standing(): Standing {
    const { wasSubmitted, incidentId, incidentTempId } = this.report
    const known = wasSubmitted ? 'submit' : Number(incidentId) > 0 ? 'save' : undefined
    return this.outbox.standing(incidentTempId, known)
  }

  get isFiled(): boolean {
    return this.standing.isFiled
  }

  /** Whether it can be saved as it is, rather than submitted. An incident stays one, whoever saves changes of it. */
  get maySave(): boolean {
    return this.report.wasSubmitted || !this.isFiled
  }

  /** Gives up what was written since the last save or submission, or all of it where there was none. */
  discard(): Promise<void> {
    this.written = this.fingerprint
    this.opened.giveUpBegun()
    return this.outbox.discard(this.report.incidentTempId)
  }

  /**
   * The report as the outbox has it, or else the server; `state` is what the outbox kept of its form. Without it, as
   * until 2.0, only what was sent is there again.
   */
  asWritten(state?: string): FormState {
    const writings = JSON.parse(`{${this.writings.packed}}`) as KeptWritings
    const { report, answers } = underwayIn(writings).at(-1) ?? writings.before!
    const form = state
      ? (JSON.parse(state) as FormState)
      : { ...(JSON.parse(this.packed) as FormState), report, answers, halfDone: {} }
    return { ...form, ...writings, written: true, submitted: this.standing.last === 'submit' }
  }

  /** Leaving now would lose something that no save or submission holds. */
  get asksBeforeLeaving(): boolean {
    return !this.report.editing && !this.isWritten
  }

  /** The outbox or the server has everything that stands here. */
  get isWritten(): boolean {
    if (this.receipt) return true
    return this.written === this.fingerprint && !Object.keys(this.opened.begun).length
  }

  /** What held nobody up on the way is checked before the report goes out: what counts, where its page lacks it. */
  private checkAll(): boolean {
    const { wrongAnswers } = this
    const gapsOf = (page: ReportPageEntry) => this.gapsOf(page, 'next', false)
    const isWrong = ({ page, row }: Gap) => page.fieldsType === 'dynamic' && wrongAnswers.has(Number(row))
    const gap = this.counts.gaps.findLast(({ page }) => gapsOf(page).some((one) => !isWrong(one)))?.page
    const wrong = this.toFill.flatMap(gapsOf).filter(isWrong)
    const lines = []
    if (gap) {
      const part = gap.field_group_title
      lines.push(`All mandatory questions need to be completed before submission. Error in ${part}`)
    }
    if (wrong.length) {
      const questions = [...this.configuration.questions.values()]
      const titles = questions.filter(({ id }) => wrong.some(({ row }) => Number(row) === id))
      const names = titles.map(({ title }) => title).join(', ')
      lines.push(`All question validations need to be passed before submission. Error in ${names}`)
    }
    if (!lines.length) return true
    this.warn(...lines)
    this.gap = gap ?? wrong[0].page
    return false
  }

  private async store(of: InsertType, isOnline: () => boolean | Promise<boolean>): Promise<void> {
    this.delivery = undefined
    try {
      await this.write(of)
    } catch (failure) {
      log.error(`The report could not be written: ${failure}`)
      const reason = failure instanceof FailedRequest ? failure.message : undefined
      this.delivery = { of, result: 'unwritten', reason }
      return
    }
    if (await isOnline()) return this.send(of)
    this.delivery = { of, result: 'kept' }
    // What the last check said may be over: then it goes out now, and not only with the next check.
    void hostReachable()
  }

  /** Writes the report into the queue, before anything else happens to it. */
  private async write(kind: InsertType): Promise<void> {
    const { outbox } = this
    if (!(await outbox.waiting(this.report.incidentTempId))) this.writings.arrived()
    const { report } = this
    report.incidentId = outbox.receipt(report.incidentTempId)?.inc_id ?? report.incidentId
    const sent = this.recordToSend(kind)
    const begun = filesIn(this.opened.begun).map(({ id }) => id)
    // A draft keeps the photos of pages that may come back.
    const { answers } = report
    const files =
      kind === 'submit'
        ? [...this.asked.fileIds, ...answers.fileIdsOf(this.shownQuestions), ...begun]
        : [...report.fileIds, ...answers.fileIds, ...begun]
    const written = this.fingerprint
    const { askedContent } = this
    const row = { state: this.packed, ...(report.editing && { changes: true }) }
    const record =
      report.wasSubmitted || kind === 'submit'
        ? sent
        : { ...sent, left_at: { ...this.leftAt, namesBy: report.namesBy } }
    // The server may refuse a submission, and then all of its pages may come back.
    const held = [...report.fileIds, ...answers.fileIds, ...photoIdsIn(report.aside)]
    const aside = held.filter((id) => !files.some((file) => same(file, id)))
    const at = await outbox.enqueue(submissionRecord(record, report, kind), files, row, aside)
    this.keepSending(sent)
    this.written = written
    this.writings.add(askedContent, at)
  }

  /** What is sent: of a stored incident only what its download brought or somebody changed. */
  recordToSend(kind: InsertType): object {
    const { stored } = this
    const record = this.writings.withEmptied(this.recordFor(kind))
    return stored ? changesOnly(record, stored.before, stored.brought) : record
  }

  /** What was sent once goes again, also when it is as it was at first. */
  private keepSending(sent: object): void {
    for (const name of Object.keys(sent)) this.stored?.brought.add(name)
  }

  /** A network may be there and carry nothing; the report then goes on its way without anybody waiting for it. */
  private async send(of: InsertType): Promise<void> {
    const sent = await spinner.during(() => this.outbox.flush(of))
    await this.end(of, sent)
    const told = this.delivery
    void sent.later?.then((sent) => {
      if (this.delivery === told && !this.signal.aborted) return this.end(of, sent)
    })
  }

  /** What somebody still reads of a report that waits must not outlive its arrival, or refusal, by a later sending. */
  async catchUp(): Promise<void> {
    const { delivery, outbox, report } = this
    if (!delivery || delivery.result === 'saved' || delivery.result === 'unwritten') return
    const waiting = await outbox.waiting(report.incidentTempId)
    const isNews = !waiting || (waiting.refusal !== undefined && waiting.refusal !== delivery.reason)
    if (isNews && this.delivery === delivery) await this.end(delivery.of, {})
  }

  private async end(of: InsertType, { failure }: Pick<Sent, 'failure'>): Promise<void> {
    const { outbox } = this
    const waiting = await outbox.waiting(this.report.incidentTempId)
    const receipt = outbox.receipt(this.report.incidentTempId)
    if (waiting || !receipt) {
      const refusal = waiting?.refusal
      const refused = waiting?.forbidden ? 'forbidden' : 'refused'
      this.delivery = { of, result: refusal ? refused : 'failed', reason: refusal ?? failure }
      return
    }
    this.report.incidentId = receipt.inc_id
    this.writings.arrived()
    this.delivery = { of, result: 'saved' }
    if (of === 'submit') await this.finish(receipt)
  }
}
