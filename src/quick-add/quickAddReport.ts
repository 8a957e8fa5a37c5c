import { sentTime, shownTime } from '@/core/dates'
import { failureText } from '@/core/failure'
import { keys } from '@/core/keys'
import { offlineText } from '@/core/labels'
import { hostReachable } from '@/core/network'
import { FileUploadModuleId } from '@/core/requestTypes'
import { Screen } from '@/core/screen'
import { spinner } from '@/core/spinner'
import { dataBaseObj } from '@/core/tables'
import type { QuickAdd } from '@/shared/navigation/additions'
import { outbox } from '@/shared/outbox/outbox'
import { newReportId } from '@/shared/outbox/reportId'
import type { Receipt } from '@/shared/outbox/types'
import { readQuestions, type QuestionRecord } from '@/shared/questions/question'
import { questionSet } from './questions'
import type { AnswerFile, Entered } from './quickAddForm'
import { SlidingPane, type AskedOutcome, type BegunPane } from './slidingPane'

/** A quick add that the server has. */
export interface Added {
  id: number
  /** What the person may do with reports of its category. */
  permission: number | string
}

/** A quick add as plain data: just chosen in the menu, or as far as somebody got with it. */
export interface BegunReport {
  chosen: QuickAdd
  /** When it was chosen, in milliseconds. */
  reported?: number
  incidentTempId?: number
  pane?: BegunPane
}

type QuickAddRecord = ReturnType<QuickAddReport['makeInsertJson']>

/** A short report of a frequent kind of incident. It is sent at once or not at all. */
export class QuickAddReport extends Screen {
  readonly pane: SlidingPane
  outcomeSet: AskedOutcome[] = []
  /** Why the last try to send it failed. */
  failure = ''
  added?: Added
  private busy = false
  private readonly chosen: QuickAdd
  /** To the minute. */
  private readonly reported: Date
  /** Stays the same however often the report is sent, so that the server files it once. */
  private readonly incidentTempId: number

  constructor({
    chosen,
    pane,
    reported = new Date().setSeconds(0, 0),
    incidentTempId = newReportId(),
  }: BegunReport) {
    super()
    this.chosen = chosen
    this.pane = new SlidingPane(pane)
    this.reported = new Date(reported)
    this.incidentTempId = incidentTempId
  }

  get begun(): BegunReport {
    const { chosen, reported, incidentTempId, pane } = this
    return { chosen, reported: reported.getTime(), incidentTempId, pane: pane.begun }
  }

  async displayQuickAdd(): Promise<void> {
    const all = readQuestions(await dataBaseObj.getDatafromDataBase<QuestionRecord>('dynamicQuestion'))
    const { outcomeSet, typeId } = this.chosen
    this.outcomeSet = outcomeSet.map((outcome) => ({
      ...outcome,
      questionSet: questionSet(all, typeId, outcome),
    }))
  }

  get quickItems() {
    const { outcomeSet, typeName } = this.chosen
    return [
      {
        category: outcomeSet[0].category.name,
        type: typeName,
        reported_by: keys.get('fullUsername'),
        reported_time: shownTime(this.reported),
      },
    ]
  }

  /** The report and its files go through the outbox, so that they arrive together even if the page is closed meanwhile. */
  async submit(outcome: AskedOutcome, entered: Entered): Promise<void> {
    if (this.busy || this.added) return
    this.busy = true
    this.failure = ''
    try {
      const record = this.makeInsertJson(outcome, entered)
      const { inc_id } = await spinner.during(() => this.deliver(record, entered.files))
      this.added = { id: inc_id, permission: outcome.category.access_permission }
    } catch (failure) {
      await outbox.withdraw(this.incidentTempId)
      this.failure =
        failure instanceof DOMException ? 'This device has no space left for it.' : failureText(failure)
    }
    this.busy = false
  }

  private makeInsertJson({ id, category }: AskedOutcome, { venue, answers, comment }: Entered) {
    return {
      locationType: '0',
      venueID: venue.id,
      userID: keys.get('userId'),
      categoryID: category.id,
      outcomeID: id,
      typeId: this.chosen.typeId,
      date: this.reported.toISOString(),
      dynamicQues: answers,
      comment: comment === undefined ? null : { additionalComment: comment },
      incidentTempId: this.incidentTempId,
      timeOfIncidentCreatae: sentTime(new Date()),
      insertType: 'submit' as const,
      incidentId: -1,
    }
  }

  private async deliver(report: QuickAddRecord, files: AnswerFile[]): Promise<Receipt> {
    if (!(await hostReachable())) throw new Error(offlineText())
    for (const { question, ...file } of files) {
      await outbox.addFile({
        ...file,
        reportId: this.incidentTempId,
        moduleId: FileUploadModuleId.DYNAMIC_QUESTION,
        question: { id: question, category: report.categoryID },
        quickAdd: true,
      })
    }
    await outbox.enqueue(
      // The device can't keep what the screen still watches.
      JSON.parse(JSON.stringify(report)) as QuickAddRecord,
      files.map(({ id }) => id),
    )
    const { failure } = await outbox.flush('submit')
    const waiting = await outbox.waiting(this.incidentTempId)
    const receipt = outbox.receipt(this.incidentTempId)
    if (waiting || !receipt) throw new Error(waiting?.refusal ?? failure)
    return receipt
  }
}
