/*
 * Loads the questions of one organisation and puts an answer to one of them into words.
 */
import type { DynamicAnswerEntry } from '../../../src/shared/questions/answers'
import { questionTypeOf } from '../../../src/shared/questions/questionTypes'
import { toldAnswer } from '../../../src/shared/questions/told'
import type { Store } from '../../store'

export interface KnownQuestion {
  title: string
  type: number
  format: string | null
  /** A JSON list of the answers that it offers, if any. */
  options: string | null
}

/**
 * Keyed by numeric id: a lookup with the text "7" misses question 7, so callers convert the id
 * first.
 */
export const questionsOf = (store: Store, organisation: number) =>
  new Map(
    store
      .all<KnownQuestion & { id: number }>(
        `SELECT id, record ->> 'question_title' AS title, record ->> 'question_type' AS type,
           record ->> 'validation_type' AS format, record ->> 'questionoptions' AS options
         FROM questions WHERE org_id = ?`,
        [organisation],
      )
      .map((question) => [question.id, question]),
  )

/**
 * A question without a format passes an empty text, since `String(null)` alone would give "null".
 */
export const wordsOf = ({ type, format }: KnownQuestion, answer: DynamicAnswerEntry) =>
  toldAnswer({ type: questionTypeOf(type), format: String(format ?? '') }, answer)
