import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { QuickAddOutcome } from '@/shared/navigation/additions'
import { allowedAt, concerns } from '@/shared/questions/applies'
import { readQuestions, type QuestionRecord, type Questions } from '@/shared/questions/question'

/** What a quick add of a type asks when it ends like this: the questions of one group, and all that they may bring. */
export function questionSet(
  all: Questions,
  type: Id,
  { id, category, question_group }: QuickAddOutcome,
): QuestionRecord[] {
  const group = Array.isArray(question_group) ? undefined : question_group.id
  const classification = { category: category.id, outcome: id, type }
  return [...all.values()]
    .filter((question) => same(question.group, group))
    .filter((question) => question.isChild || concerns(question, classification))
    .map(({ record }) => record)
}

/** Those of the questions that are asked at a venue, or anywhere while none is chosen. */
export function questionsAt(venue: Id | undefined, set: QuestionRecord[]): Questions {
  const asked = [...readQuestions(set).values()].filter(
    // Here a question's venues count only with this switch.
    (question) => same(question.record.location_option, 0) || allowedAt(question, { venue }),
  )
  // Read anew, so that no answer brings a question that isn't asked there.
  return readQuestions(asked.map(({ record }) => record))
}
