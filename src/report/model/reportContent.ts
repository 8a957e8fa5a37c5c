import { markRaw } from 'vue'
import { isOn, same } from '@/core/compare'
import { remoteFlag } from '@/core/features'
import type { Id } from '@/core/ids'
import { Screen } from '@/core/screen'
import type { InsertType } from '@/shared/device/outbox/types'
import type { DynamicAnswerList } from '@/shared/questions/answers'
import { questionsOfForm } from '@/shared/questions/applies'
import { problemOf, shownQuestions } from '@/shared/questions/check'
import { fields } from '@/shared/questions/formFields'
import type { Question } from '@/shared/questions/question'
import { categoryOf, leavesNoChoice, recordsWay } from '../rules/classification'
import { completeness, type Completeness } from '../rules/counts'
import { goodsOf } from '../rules/goods'
import { hiddenFieldsets, linkOf } from '../rules/hidden'
import { hasField, layOut, type Layout, type ReportPageEntry } from '../rules/layout'
import { conditionHolds, pagesOnTheWay, pagesWith, withoutFields } from '../rules/pages'
import { owesNothing } from '../rules/recovery'
import { cached } from './cached'
import { claimsOf, lacksRules } from './claims'
import type { FieldId, FieldsetId, FormConfiguration } from './configuration'
import { finishOf, implied } from './implied'
import { packed } from '@/shared/device/outbox/packed'
import { incidentReportRecord } from './record'
import type { Offender } from './parts/offenders'
import { Report } from './report'
import type { ReportState } from './reportPart'
import { takenBack } from './takenBack'
import { toldPages } from './toldPages'

interface Way {
  /** All pages whose questions apply, also those that the report hides. */
  pages: ReportPageEntry[]
  hidden: ReadonlySet<FieldsetId>
  link: ReturnType<typeof linkOf>
  onTheWay: ReportPageEntry[]
}

const questionsOn = ({ pages, hidden }: Way): number[] =>
  pages
    .filter((page) => page.fieldsType === 'dynamic' && !hidden.has(page.fieldSetId))
    .flatMap((page) => page.fields)

const asks = (pages: ReportPageEntry[], fields: FieldId[]) =>
  pages.some((page) => fields.some((field) => hasField(page, field)))

/** The answers are packed one by one, so that a change costs the same however many there are. */
export const contentOf = ({ answers: _, aside: _aside, ...report }: Report, answers: string[]) =>
  `{"report":${packed(report)},"answers":[${answers.join()}]}`

/** A report with all that follows from it: which pages the form has, what is still missing, what is sent. */
export abstract class ReportContent extends Screen {
  readonly report: Report
  readonly layout: Layout
  configuration: FormConfiguration
  /** People may move on without valid answers; everything is checked when they submit. */
  readonly lenient: boolean
  /** An incident that was submitted with claims but without goods keeps them. */
  protected keepsClaims = false

  private readonly blank: Report
  /** The incident as the server had it when the form opened; blank for a new report. */
  original: Report

  private readonly applying = cached(() => this.applyingTo(this.report))

  private applyingTo(report: Report) {
    const { categoryID: category, outcomeID: outcome, typeId: type, venue, userSelectedOrg } = report
    const place = {
      venue: venue.id,
      organisations: venue.organisation_id,
      chosenOrganisation: userSelectedOrg,
    }
    return markRaw(questionsOfForm(this.configuration.questions.values(), { category, outcome, type }, place))
  }

  /** Which pages an incident had when the form opened; a new report had none. */
  private readonly before = cached(() => {
    const { original, blank } = this
    return original === blank ? undefined : markRaw(this.wayThrough(original, this.applyingTo(original)))
  })

  /**
   * The pages follow from the answers, and which answers count from the pages: what stands on a page that is left out
   * may leave out others.
   */
  private readonly derived = cached(() => {
    let asked = this.report
    for (let taken = {}; ;) {
      const way = this.wayThrough(asked, this.applying())
      const more = {
        ...this.unasked(way),
        ...takenBack(this.report, (fields) => this.answersTo(fields, way), this.blank),
        ...taken,
      }
      if (Object.keys(more).length === Object.keys(taken).length) return markRaw({ ...way, asked })
      taken = more
      asked = this.report.with(taken)
    }
  })

  /** Times without their page, and goods and a recorded way that only another type asks for. */
  private unasked(way: Way): Partial<ReportState> {
    const { report, original, configuration } = this
    const { date } = this.answersTo([fields.start], way)
    const { finish_date } = this.answersTo([fields.finish], way)
    const times = {
      ...(date !== report.date && { date }),
      ...(finish_date !== report.finish_date && { finish_date }),
    }
    const names = ['outcomeID', 'typeId'] as const
    if (report.wasSubmitted && names.every((name) => same(report[name], original[name]))) return times
    const isRecorded = recordsWay(report, configuration.classification)
    return {
      ...times,
      ...goodsOf(report, way.link),
      ...(!isRecorded && report.location_details && { location_details: undefined }),
    }
  }

  /** The fields that the report's category leaves out. Whoever chose it on its page can choose another one there. */
  private leftOut(report: Report): Id[] {
    const { hideFields = [] } = categoryOf(report, this.configuration.classification) ?? {}
    const isGiven = same(report.categoryID, this.category)
    return isGiven ? hideFields : hideFields.filter((field) => !same(field, fields.category))
  }

  private wayThrough(report: Report, applying: Question[]): Way {
    const { configuration, lenient } = this
    const asked = applying.filter((question) => conditionHolds(question, report))
    const { pages: all } = this.layout
    const left = report.editing ? toldPages(all, report) : withoutFields(all, this.leftOut(report))
    const pages = pagesWith(new Set(asked.map(({ id }) => id)), left)
    const hidden = hiddenFieldsets(report, configuration, pages)
    const there = new Set(left.map(({ fieldSetId }) => fieldSetId))
    for (const { fieldSetId } of this.layout.pages) if (!there.has(fieldSetId)) hidden.add(fieldSetId)
    const link = linkOf(configuration.incident.outcome_type_link, report)
    return { pages, hidden, link, onTheWay: pagesOnTheWay(pages, report, hidden, link, lenient) }
  }

  /**
   * Where the answers to fields count: in the report while it has their page, or where no page could ask for them. What
   * the server had stays, unless its page was there when the form opened and a changed answer has removed it.
   */
  private answersTo(fields: FieldId[], { onTheWay }: Way): ReportState {
    if (asks(onTheWay, fields) || !asks(this.layout.pages, fields)) return this.report
    const before = this.before()
    return before && asks(before.onTheWay, fields) ? this.blank : this.original
  }

  private readonly counted = cached(() => {
    const { questions, productFields } = this.configuration
    const pages = this.onTheWay.filter((page) => this.leavesChoice(page))
    return markRaw(completeness(this.asked, pages, questions, productFields))
  })

  constructor(
    configuration: FormConfiguration,
    /** The one that the address of a new report gives it. */
    private readonly category?: Id,
  ) {
    super()
    this.configuration = markRaw(configuration)
    this.lenient = isOn(configuration.incident.skip_validation)
    this.report = new Report(configuration.questions)
    this.blank = this.original = markRaw(new Report(configuration.questions))
    this.layout = markRaw(layOut(configuration.incident))
  }

  /** All pages whose questions apply, also those that this report hides. */
  get pages(): ReportPageEntry[] {
    return this.derived().pages
  }

  get hidden(): ReadonlySet<FieldsetId> {
    return this.derived().hidden
  }

  get asked(): Report {
    return this.derived().asked
  }

  /** From now on this is what the server had. */
  protected startFrom(original: Report): void {
    this.original = markRaw(original)
  }

  /** The pages that a person meets going from the first to the last, the thank-you page. */
  get onTheWay(): ReportPageEntry[] {
    return this.derived().onTheWay
  }

  /** What the organisation arranged for the chosen outcome and type. */
  get link() {
    return this.derived().link
  }

  /** Whether a page is more than a step to the only outcome or type that there is. */
  protected leavesChoice(page: ReportPageEntry): boolean {
    // What can't be changed any more stays to be seen.
    return this.classificationLocked || !leavesNoChoice(page, this.report, this.configuration.classification)
  }

  /** What a submitted report is about may be changed only where the organisation says so. */
  get classificationLocked(): boolean {
    return this.report.wasSubmitted && !remoteFlag('enable-type-outcome-edit-mode')
  }

  /** A submitted incident stays what it is until somebody changes that, though it couldn't be reported so any more. */
  get keepsClassification(): boolean {
    const { report, original } = this
    const names = ['categoryID', 'outcomeID', 'typeId'] as const
    return (
      this.classificationLocked ||
      (report.wasSubmitted && names.every((name) => same(report[name], original[name])))
    )
  }

  get counts(): Completeness {
    return this.counted()
  }

  /** What arrives after the form has opened, such as the rules of civil recovery. */
  configure(late: Partial<FormConfiguration>): void {
    this.configuration = markRaw({ ...this.configuration, ...late })
  }

  /** The questions whose answers have the wrong form. Copies don't count. */
  protected get wrongAnswers(): Set<number> {
    const asked = this.shownQuestions.flatMap((id) => this.report.answers.find(id) ?? [])
    const shown = asked.flatMap((top) => [...shownQuestions(top)])
    const wrong = shown.filter((one) => one.role !== 'member' && problemOf(one)?.format)
    return new Set(wrong.map(({ question }) => question.id))
  }

  /** The report as JSON with what its pages ask, as the server gets it. */
  get askedContent(): string {
    return contentOf(this.asked, this.report.answers.packedOf(this.questioned))
  }

  /** What is sent, with what follows from its answers. */
  protected recordFor(kind: InsertType): Record<string, unknown> {
    const { asked, original, configuration, onTheWay } = this
    const asksFor = (field: FieldId) => asks(onTheWay, [field])
    const finish_date = finishOf(asked, original, asksFor(fields.finish))
    // What somebody entered in a draft goes as it is, so that it can still be corrected elsewhere.
    const isDraft = kind === 'save' && !asked.wasSubmitted
    const more = isDraft
      ? { finish_date: asked.finish_date || finish_date }
      : { finish_date, ...implied(asked, original, configuration, asksFor) }
    return this.recordWith(this.report.answers.list(this.questioned), asked.with(more))
  }

  private get questioned() {
    const shown = new Set(this.shownQuestions)
    const places = this.pages.flatMap((page, index) =>
      page.fields
        .map((field, position) => [field, index * 100 + position] as const)
        .filter(([field]) => page.fieldsType === 'dynamic' && shown.has(field)),
    )
    const before = this.before()
    const gone = (before ? questionsOn(before) : []).filter((id) => !shown.has(id))
    return { places: Object.fromEntries(places), gone: new Set(gone) }
  }

  /** Changes with everything that somebody enters, not with what follows from looking at a page or by itself. */
  protected get fingerprint(): string {
    const { date, comment, signature, answers, linkedEvents } = this.asked
    const entered = {
      date,
      comment: comment?.additionalComment || undefined,
      signature: signature.image,
      linkedEvents,
    }
    const others = { ...this.recordWith([]), ...entered, location_details: undefined }
    return JSON.stringify(others) + answers.textOf(this.shownQuestions)
  }

  /** What offenders were to pay falls away with the goods. */
  get claimsNothing(): boolean {
    return !this.keepsClaims && owesNothing(this.asked)
  }

  get claims(): Offender[] {
    return this.claimsNothing ? [] : claimsOf(this.asked, this.original, this.configuration)
  }

  /** Whether claims can't follow a change before the organisation's rules are there. */
  get waitsForRules(): boolean {
    const { asked, original, configuration, claimsNothing } = this
    const isClaimed = asked.civilRecovery.hasCivilRec === 'yes' && !claimsNothing
    return isClaimed && lacksRules(asked, original, configuration)
  }

  private recordWith(dynamicQues: DynamicAnswerList, report = this.asked): Record<string, unknown> {
    const { configuration } = this
    const form = {
      dynamicQues,
      allDynamicQuesCount: configuration.questions.size,
      displayedDynamicQuesCount: this.applying().length,
    }
    return incidentReportRecord(report, form, (field) => {
      if (field === fields.civilRecovery && this.claimsNothing) return this.blank
      const source = this.answersTo([field], this.derived())
      return source === this.report ? report : source
    })
  }

  protected get shownQuestions(): number[] {
    return questionsOn(this.derived())
  }
}
