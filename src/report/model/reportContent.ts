import { markRaw } from 'vue'
import { isOn } from '@/core/compare'
import { remoteFlag } from '@/core/features'
import type { Id } from '@/core/ids'
import { Screen } from '@/core/screen'
import type { DynamicAnswerList } from '@/shared/questions/answers'
import { questionsOfForm } from '@/shared/questions/applies'
import { problemOf, shownQuestions } from '@/shared/questions/check'
import { categoryOf, leavesNoChoice } from '../rules/classification'
import { completeness, type Completeness } from '../rules/counts'
import { fields } from '../rules/fields'
import { hiddenFieldsets, lacksKeyholders, linkOf } from '../rules/hidden'
import { hasField, layOut, type Layout, type ReportPageEntry } from '../rules/layout'
import { conditionHolds, pagesOnTheWay, pagesWith } from '../rules/pages'
import { owesNothing } from '../rules/recovery'
import { cached } from './cached'
import type { FieldsetId, FormConfiguration } from './configuration'
import { incidentReportRecord } from './record'
import { Report } from './report'

/** A report with all that follows from it: which pages the form has, what is still missing, what is sent. */
export abstract class ReportContent extends Screen {
  readonly report: Report
  readonly layout: Layout
  configuration: FormConfiguration
  /** People may move on without valid answers; everything is checked when they submit. */
  readonly lenient: boolean
  /** Small goods leave the part about civil recovery as it was. */
  protected civilRecoveryWasHidden = false
  /** An incident that was submitted with claims but without goods keeps them. */
  protected keepsClaims = false

  private readonly applying = cached(() => {
    const { categoryID: category, outcomeID: outcome, typeId: type, venue, userSelectedOrg } = this.report
    const place = {
      venue: venue.id,
      organisations: venue.organisation_id,
      chosenOrganisation: userSelectedOrg,
    }
    return markRaw(questionsOfForm(this.configuration.questions.values(), { category, outcome, type }, place))
  })

  private readonly derived = cached(() => {
    const { report, configuration, lenient } = this
    const asked = this.applying().filter((question) => conditionHolds(question, report))
    const pages = pagesWith(new Set(asked.map(({ id }) => id)), this.layout.pages)
    const hidden = hiddenFieldsets(report, configuration, pages, this.civilRecoveryWasHidden)
    const link = linkOf(configuration.incident.outcome_type_link, report)
    return markRaw({ pages, hidden, link, onTheWay: pagesOnTheWay(pages, report, hidden, link, lenient) })
  })

  private readonly counted = cached(() => {
    const { questions, productFields } = this.configuration
    const pages = this.pages.filter((page) => !this.hidden.has(page.fieldSetId) && this.leavesChoice(page))
    return markRaw(completeness(this.report, pages, questions, productFields))
  })

  /** A report started in a category leaves out the fields that the category hides. */
  constructor(configuration: FormConfiguration, category?: Id) {
    super()
    this.configuration = markRaw(configuration)
    this.lenient = isOn(configuration.incident.skip_validation)
    this.report = new Report(configuration.questions)
    const preset = categoryOf({ categoryID: category }, configuration.classification)
    this.layout = markRaw(layOut(configuration.incident, preset?.hideFields))
  }

  /** All pages whose questions apply, also those that this report hides. */
  get pages(): ReportPageEntry[] {
    return this.derived().pages
  }

  get hidden(): ReadonlySet<FieldsetId> {
    return this.derived().hidden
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

  get counts(): Completeness {
    return this.counted()
  }

  /** Whether products follow the organisation's stock, and the value that a new line starts with. */
  get stock() {
    return {
      load: this.link?.load_stock_value ?? this.report.stockLoad ?? 0,
      defaultValue: this.link?.load_stock_default_value ?? '',
    }
  }

  /** What arrives after the form has opened, such as the rules of civil recovery. */
  configure(late: Partial<FormConfiguration>): void {
    this.configuration = markRaw({ ...this.configuration, ...late })
  }

  /** The questions whose answers have the wrong form, by title, and the first of their pages. Copies don't count. */
  protected get invalidQuestions(): { titles: string[]; page?: ReportPageEntry } {
    const { questions } = this.configuration
    const wrong = this.shownQuestions.flatMap((top) => {
      const asked = this.report.answers.find(top)
      const shown = asked ? [...shownQuestions(asked)] : []
      return shown
        .filter((one) => one.role !== 'member' && problemOf(one)?.format)
        .map(({ question }) => ({ id: question.id, top }))
    })
    const titles = [...questions.values()]
      .filter((question) => wrong.some(({ id }) => id === question.id))
      .map(({ title }) => title)
    const page = this.pages.find(
      ({ fieldsType, fields }) => fieldsType === 'dynamic' && fields.includes(wrong[0]?.top),
    )
    return { titles, page }
  }

  protected get record(): Record<string, unknown> {
    const shown = new Set(this.shownQuestions)
    const places = this.pages.flatMap((page, index) =>
      page.fields
        .map((field, position) => [field, index * 100 + position] as const)
        .filter(([field]) => page.fieldsType === 'dynamic' && shown.has(field)),
    )
    return this.recordWith(this.report.answers.list(Object.fromEntries(places)))
  }

  /** Changes with everything that somebody enters, not with what follows from looking at a page or by itself. */
  protected get fingerprint(): string {
    const { date, comment, signature, answers, linkedEvents } = this.report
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
    return !this.keepsClaims && owesNothing(this.report)
  }

  private recordWith(dynamicQues: DynamicAnswerList): Record<string, unknown> {
    const { report, configuration } = this
    const form = {
      dynamicQues,
      allDynamicQuesCount: configuration.questions.size,
      displayedDynamicQuesCount: this.applying().length,
    }
    return incidentReportRecord(report, form, {
      keyholders: lacksKeyholders(report, configuration),
      civilRecovery: this.claimsNothing,
      signature: !this.onTheWay.some((page) => hasField(page, fields.signature)),
    })
  }

  private get shownQuestions(): number[] {
    return this.pages
      .filter((page) => page.fieldsType === 'dynamic' && !this.hidden.has(page.fieldSetId))
      .flatMap((page) => page.fields)
  }
}
