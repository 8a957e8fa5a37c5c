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

function entryOf({ question, answer, chosen, files, role }: AskedQuestion): DynamicAnswerEntry {
  return {
    question_id: question.id,
    isOptionSelected: true,
    answer: answer ?? [],
    selectedValue: chosen.at(-1) ?? '-1',
    score: 0,
    inputType: Number(question.record.question_type),
    index: 0,
    use_fieldsetoption: question.record.use_fieldsetoption,
    ...((role === 'parent' || files.length) && { fileid: files.map((file) => file.id) }),
    ...(role !== 'parent' && { parentIndex: 0 }),
  }
}
