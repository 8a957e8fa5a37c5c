import { byRightClock } from '@/core/clock'
import { same } from '@/core/compare'
import { shownTime } from '@/core/dates'
import { failureText } from '@/core/failure'
import { keys } from '@/core/keys'
import { offlineText } from '@/core/labels'
import { isCutOff } from '@/core/network'
import { FileUploadModuleId } from '@/core/requestTypes'
import { spinner } from '@/core/spinner'
import { dataBaseObj } from '@/core/tables'
import type { QuickAdd } from '@/shared/application/navigation/additions'
import { wholeRows } from '@/shared/device/outbox/apart'
import { outbox } from '@/shared/device/outbox/outbox'
import { packed } from '@/shared/device/outbox/packed'
import { contentOf, readQueue } from '@/shared/device/outbox/queue'
import { newReportId } from '@/shared/device/outbox/reportId'
import type { ReportRow } from '@/shared/device/outbox/types'
import { Entry } from '@/shared/forms/entries/entry'
import { mediaItem, type MediaItem } from '@/shared/media/items'
import type { KeptQuestion } from '@/shared/questions/kept'
import { readQuestions, type QuestionRecord } from '@/shared/questions/question'
import { questionSet } from './questions'
import type { Entered } from './quickAddForm'
import { SlidingPane, type AskedOutcome, type BegunPane } from './slidingPane'

/** A quick add that the server has. */
export interface Added {
  id: number
  /** What the person may do with reports of its category. */
  permission: number | string
}

/** A quick add as the outbox keeps it, to be corrected. */
export interface KeptQuickAdd {
  chosen: QuickAdd
  written: Written
}

interface Written {
  /** When it was chosen, in milliseconds by the device's clock. */
  reported: number
  incidentTempId?: number
  pane: BegunPane
}

/**
 * A short report of a frequent kind of incident. It is sent at once. If the server refuses it, it stays in the form; if
 * nobody knows whether it arrived, it waits on the device and goes again by itself.
 */
export class QuickAddReport extends Entry<Written> {
  readonly pane = new SlidingPane((choose) => {
    const { begun } = this
    choose()
    // A suggestion is nothing that somebody wrote.
    if (this.known && !begun) this.accept(this.written)
  }, this)
  outcomeSet: AskedOutcome[] = []
  added?: Added
  /** It waits on the device: the server has not confirmed that it has it. */
  kept = false
  readonly about: string
  /** To the minute, by the device's clock. */
  private reported = new Date().setSeconds(0, 0)
  /** Stays the same however often the report is sent, so that the server files it once. */
  private incidentTempId?: number

  constructor(private readonly chosen: QuickAdd) {
    super()
    this.about = ['quick add of', chosen.typeId, chosen.refused].filter(Boolean).join(' ')
  }

  get written(): Written {
    const { reported, incidentTempId, pane } = this
    return { reported, incidentTempId, pane: pane.begun }
  }
  set written({ pane, ...written }: Written) {
    Object.assign(this, written)
    this.pane.resume(pane)
  }

  /** The outbox knows what has arrived. */
  protected override asksForSent = false

  override async show(): Promise<void> {
    const all = readQuestions(await dataBaseObj.getDatafromDataBase<QuestionRecord>('dynamicQuestion'))
    const { outcomeSet, typeId } = this.chosen
    const offered = outcomeSet.map((outcome) => ({
      ...outcome,
      questionSet: questionSet(all, typeId, outcome),
    }))
    this.pane.offer(offered)
    await this.open()
    const { refused } = this.chosen
    const row = refused && !this.resumed ? await outbox.waiting(refused) : undefined
    if (row) await this.takeBack(row)
    // The page may have closed when the outbox had it already.
    else if (await isHandedOn(this.incidentTempId)) await this.discard()
    this.outcomeSet = this.pane.outcomes
  }

  /** Shows what the server refused, and why. */
  private async takeBack(refused: ReportRow): Promise<void> {
    const [{ state }] = await wholeRows([refused])
    const { written } = JSON.parse(state!) as KeptQuickAdd
    const { createQuickReportFiles: rows } = await readQueue()
    for (const item of written.pane.questions.flatMap(filesOf)) {
      const row = rows.find(({ timeStamp }) => same(timeStamp, item.id))
      const content = row && (await contentOf(row))
      if (!content) continue
      const { src, dSrc } = await mediaItem(new File([content], item.title, { type: content.type }))
      Object.assign(item, { src, dSrc })
    }
    this.written = written
    this.failure = refused.refusal ?? ''
  }

  get quickItems() {
    const { outcomeSet, typeName } = this.chosen
    return [
      {
        category: outcomeSet[0].category.name,
        type: typeName,
        reported_by: keys.get('fullUsername'),
        reported_time: shownTime(byRightClock(this.reported)),
      },
    ]
  }

  /** Whether the report is out of its writer's hands: at the server, or waiting on the device. */
  get isDone(): boolean {
    return !!this.added || this.kept
  }

  async finish(outcome: AskedOutcome, entered: Entered): Promise<void> {
    if (this.busy || this.isDone) return
    const work = async () => {
      try {
        await this.deliver(outcome, entered)
      } catch (failure) {
        this.failure =
          failure instanceof DOMException ? 'This device has no space left for it.' : failureText(failure)
      }
    }
    await spinner.during(() => this.submit(work))
  }

  private makeInsertJson({ id, category }: AskedOutcome, { venue, answers, comment }: Entered) {
    return {
      locationType: '0',
      venueID: venue.id,
      userID: keys.get('userId'),
      categoryID: category.id,
      outcomeID: id,
      typeId: this.chosen.typeId,
      date: byRightClock(this.reported).toISOString(),
      dynamicQues: answers,
      comment: comment === undefined ? null : { additionalComment: comment },
      incidentTempId: this.incidentTempId!,
      insertType: 'submit' as const,
      incidentId: -1,
    }
  }

  /** The report and its files go through the outbox, so that they arrive together even if the page is closed meanwhile. */
  private async deliver(outcome: AskedOutcome, entered: Entered): Promise<void> {
    if (isCutOff()) throw new Error(offlineText())
    this.incidentTempId ??= await newReportId()
    const report = this.makeInsertJson(outcome, entered)
    const { incidentTempId: reportId, categoryID: category } = report
    const files = entered.files.map(({ question: id, ...file }) => ({
      ...file,
      reportId,
      moduleId: FileUploadModuleId.DYNAMIC_QUESTION,
      question: { id, category },
    }))
    const state = packed({ chosen: this.chosen, written: this.written } satisfies KeptQuickAdd)
    // The device can't keep what the screen still watches.
    await outbox.enqueue(JSON.parse(JSON.stringify(report)) as typeof report, files, {
      quickAdd: true,
      state,
    })
    await outbox.flush('submit')
    const waiting = await outbox.waiting(reportId)
    const receipt = outbox.receipt(reportId)
    if (waiting?.refusal !== undefined) {
      await outbox.withdraw(reportId)
      throw new Error(waiting.refusal)
    }
    if (waiting || !receipt) this.kept = true
    else this.added = { id: receipt.inc_id, permission: outcome.category.access_permission }
  }
}

const filesOf = ({ files, children, copies }: KeptQuestion): MediaItem[] => [
  ...files,
  ...[...children, ...copies.flat()].flatMap(filesOf),
]

/** Whether the outbox had a report, which it sends by itself. */
async function isHandedOn(id?: number): Promise<boolean> {
  if (!id) return false
  const { createIncidentRequest: waiting, reportReceipts: sent } = await readQueue()
  const going = waiting.filter(({ refusal }) => refusal === undefined)
  return [...going.map(({ temp_id }) => temp_id), ...sent.map(({ tmp_id }) => tmp_id)].some((one) =>
    same(one, id),
  )
}
