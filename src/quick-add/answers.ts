import type { DynamicAnswerEntry, DynamicAnswerGroup } from '@/shared/questions/answers'
import type { AskedQuestion } from '@/shared/questions/asked'
import { shownQuestions } from '@/shared/questions/check'

/** Quick add's answers stand behind all others. */
const PLACE = 800

/** The answers to a question and those below it, which the server takes in a plainer form than the report form's. */
export function answersTo(asked: AskedQuestion): DynamicAnswerGroup[] {
  if (!asked.answered) return []
  const { id, record } = asked.question
  const answer = [...shownQuestions(asked)].filter((shown) => shown.answered).map(entryOf)
  return [{ parentQuestioId: id, sort_order: record.sort_order, fieldSortIndex: PLACE, answer }]
}

function entryOf({ question, answer, files, role }: AskedQuestion): DynamicAnswerEntry {
  const isList = question.type === 'dropDown' || question.type === 'longList'
  return {
    question_id: question.id,
    isOptionSelected: true,
    answer: answer ?? [],
    // Says what kind of question it is, not which option was chosen.
    selectedValue: role !== 'parent' ? 2 : isList ? -1 : '-1',
    score: 0,
    inputType: Number(question.record.question_type),
    index: 0,
    use_fieldsetoption: question.record.use_fieldsetoption,
    fileid: files.map((file) => file.id),
    ...(role !== 'parent' && { parentIndex: 0 }),
  }
}
