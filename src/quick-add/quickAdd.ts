import { constanObject } from '@/core/addresses'
import { sentTime, shownTime } from '@/core/dates'
import { getUniqueId } from '@/core/ids'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { FileUploadModuleId } from '@/core/requestTypes'
import { dataBaseObj } from '@/core/tables'
import type { QuickAdd } from '@/shared/navigation/additions'
import { outbox } from '@/shared/outbox/outbox'
import type { Receipt } from '@/shared/outbox/types'
import { readQuestions, type QuestionRecord } from '@/shared/questions/question'
import { Form } from '@/shared/security/form'
import { questionSet } from './questions'
import type { AnswerFile, Entered } from './quickAddForm'
import type { AskedOutcome } from './slidingPane'

/** A quick add that the server has. */
export interface Added {
  id: number
  /** What the person may do with reports of its category. */
  permission: number | string
}

/** A short report of a frequent kind of incident. It is sent at once or not at all. */
export class QuickAddReport extends Form {
  outcomeSet: AskedOutcome[] = []
  added?: Added
  /** To the minute. */
  private readonly reported = new Date(new Date().setSeconds(0, 0))
  /** Stays the same however often the report is sent, so that the server files it once. */
  private readonly tempId = getUniqueId()

  constructor(private readonly chosen: QuickAdd) {
    super()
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
        category: outcomeSet[0]!.category.name,
        type: typeName,
        reported_by: keys.get('fullUsername'),
        reported_time: shownTime(this.reported),
      },
    ]
  }

  async submit(outcome: AskedOutcome, entered: Entered): Promise<void> {
    try {
      await this.send(async () => {
        const { inc_id } = await this.deliver(this.makeInsertJson(outcome, entered), entered.files)
        this.added = { id: inc_id, permission: outcome.category.access_permission }
      })
    } catch (failure) {
      if (!(failure instanceof DOMException)) throw failure
      this.failure = 'This device has no room for its files.'
    }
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
      incidentTempId: this.tempId,
      timeOfIncidentCreatae: sentTime(new Date()),
      insertType: 'submit',
      incidentId: -1,
    }
  }

  /**
   * Sends the report and then its files. These are written first, so that they arrive even if the page is closed
   * meanwhile; a report that the server doesn't take leaves none behind.
   */
  private async deliver(
    report: ReturnType<QuickAddReport['makeInsertJson']>,
    files: AnswerFile[],
  ): Promise<Receipt> {
    try {
      for (const { question, ...file } of files) {
        await outbox.addFile({
          ...file,
          reportId: this.tempId,
          moduleId: FileUploadModuleId.DYNAMIC_QUESTION,
          question: { id: question, category: report.categoryID },
          quickAdd: true,
        })
      }
      const { data } = await webRequestObject.postRequestJSON<{ data: [Receipt] }>(
        'POST',
        constanObject.INSERT_INCIDENT_REPORT,
        { data: [report] },
        'quickAddSubmit',
        { progress: true },
      )
      void outbox.sendFiles(data[0])
      return data[0]
    } catch (failure) {
      await outbox.discard(this.tempId)
      throw failure
    }
  }
}
