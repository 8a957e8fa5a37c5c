/*
 * Loads the counts of a cross-match tile together with the titles of its questions, and turns a
 * press on a count into the question to look into. The period that was asked for stays with the
 * loaded widget, so a press asks about the same days as the counts.
 */
import { same } from '@/core/compare'
import { readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import { dataBaseObj } from '@/core/tables'
import type { CellClick } from '@/elements/tables/CrossMatch.vue'
import type { CrossMatchWidget } from '@/elements/tables/crossMatch'
import { apostrophes, type QuestionRecord } from '@/shared/questions/question'
import type { CrossMatchContent } from '../widget'
import type { MatchedQuestion } from './matchedAnswers'
import type { Period } from './period'
import { matchedCounts } from './requests'

/** Organisations against questions, as the table of a tile takes it. */
export interface MatchedWidget extends CrossMatchWidget {
  period: Period
}

/** Asks for what a cross-match widget shows. */
export async function loadMatched(content: CrossMatchContent, signal?: AbortSignal): Promise<MatchedWidget> {
  const { cross_match_options: asked, widget_dateFrom, widget_dateTo } = content
  const [from, to] = [widget_dateFrom, widget_dateTo].map(
    (day) => readMoment(day)?.format('YYYY-MM-DD') ?? '',
  )
  // Without `daily`, `matchedCounts` takes its query over a range, even where both days are the
  // same.
  const period = { from, to }
  const [data, questions] = await Promise.all([
    matchedCounts(asked, period, signal),
    dataBaseObj.getDatafromDataBase<QuestionRecord>('dynamicQuestion'),
  ])
  // The names follow the order of the stored questions, not that of the ids asked for; an id
  // without a stored question gets none.
  const categoryName = questions
    .filter(({ question_id }) => asked.some((id) => same(id, question_id)))
    .map(({ question_id: id, question_title }) => ({ id, catName: apostrophes(question_title) }))
  return { data, categoryName, period }
}

/** What a press on a count asks about; `refusalOf` its organisation may speak against it. */
export function pressedQuestion(
  { data: { data: row, column } }: CellClick,
  { period }: MatchedWidget,
): MatchedQuestion {
  // The row keeps the question's id beside its count: for the column "12" it is read from "12id".
  return {
    id: row[`${column.colId}id`] as Id,
    title: column.colDef.headerName,
    organisation: String(row.category),
    period,
  }
}
