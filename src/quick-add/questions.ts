import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { QuickAddOutcome } from '@/shared/application/navigation/additions'
import { allowedAt, concerns } from '@/shared/questions/applies'
import {
  apostrophes,
  readQuestions,
  type Question,
  type QuestionRecord,
  type Questions,
} from '@/shared/questions/question'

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
  const questions = readQuestions(asked.map(({ record }) => record))
  return Object.freeze(new Map([...questions].map(([id, question]) => [id, asAsked(question, questions)])))
}

/**
 * A quick add takes one option, even of those that may hold together. What each brings stands in a packed text of its
 * own, such as "Pass#|Fail#2793#2794".
 */
function asAsked(question: Question, all: Questions): Question {
  const packed = String(question.record.question_options ?? '').split('|')
  const brought = new Map(
    packed.map((option) => {
      const [text, ...ids] = option.split('#')
      return [apostrophes(text), ids.map(Number)]
    }),
  )
  const options = question.options.map((option) => ({
    ...option,
    children: (brought.get(option.text) ?? option.children).filter((id) => all.has(id)),
  }))
  const type = question.type === 'several' ? 'one' : question.type
  return Object.freeze({ ...question, type, options })
}
