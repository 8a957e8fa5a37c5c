import { reactive } from 'vue'
import type { Id } from '@/core/ids'
import { isOn } from '@/core/compare'
import { remoteFlag, remoteFlagsAsked } from '@/core/features'
import { Loaded } from '@/core/loaded'
import { inTime } from '@/core/patience'
import { dataBaseObj } from '@/core/tables'
import type { CrossMatchAnswer } from '@/elements/tables/crossMatch'
import { MatchedAnswers, refusalOf } from '@/shared/widgets/crossMatch/matchedAnswers'
import { dayOf, lastMonths, limitsOf, type Period } from '@/shared/widgets/crossMatch/period'
import { matchedCounts } from '@/shared/widgets/crossMatch/requests'
import { apostrophes, type QuestionRecord } from '@/shared/questions/question'
import { exportWidget, type ExportFormat } from '@/shared/widgets/exportWidget'
import { tellFailure } from '@/ui/notices'

/** A question, and how many incidents of each organisation answer it. */
export interface MatchTable {
  id: Id
  title: string
  counts: Loaded<CrossMatchAnswer>
  /** Somebody asked for the answers of an organisation that is closed to them. */
  refusal: string
}

/** What the incidents of different organisations have in common, of the last months or of one day. */
export class CrossMatch {
  readonly period: Period
  readonly tables = new Loaded(() => this.load())
  readonly answers = new MatchedAnswers()

  constructor(date?: unknown) {
    const day = dayOf(date)
    this.period = day ? { from: day, to: day } : lastMonths()
    return reactive(this) as this
  }

  get isOneDay(): boolean {
    return this.period.from === this.period.to
  }

  /** The questions that the organisation has marked, in their order. */
  private async load(): Promise<MatchTable[]> {
    const hasEndpoint = this.isOneDay && !!APP_CONFIG.cross_match_daily_dashboard
    if (hasEndpoint) await inTime(remoteFlagsAsked)
    this.period.daily = hasEndpoint && remoteFlag('daily-cross-match')
    const questions = await dataBaseObj.getDatafromDataBase<QuestionRecord>('dynamicQuestion')
    return questions
      .filter(({ cross_match_check }) => isOn(cross_match_check))
      .map(({ question_id: id, question_title }) => ({
        id,
        title: apostrophes(question_title),
        counts: new Loaded((signal) => matchedCounts([id], this.period, signal)),
        refusal: '',
      }))
  }

  async refresh(): Promise<void> {
    // A control room may leave it open overnight.
    if (!this.isOneDay) Object.assign(this.period, lastMonths())
    const isNew = !this.tables.value
    if (isNew) await this.tables.refresh()
    // What shows a new table has asked for its counts already.
    const due = (this.tables.value ?? []).filter(({ counts }) => !isNew || counts.state === 'idle')
    await Promise.all(due.map(({ counts }) => counts.refresh()))
  }

  show(table: MatchTable, organisation: string): void {
    const { id, title } = table
    table.refusal = refusalOf(organisation)
    if (!table.refusal) this.answers.show({ id, title, organisation, period: this.period })
  }

  async save({ id }: MatchTable, format: ExportFormat): Promise<void> {
    await exportWidget(id, format, limitsOf(this.period)).catch(tellFailure)
  }
}
