import type { DynamicAnswerEntry, DynamicAnswerGroup } from './answers'
import type { AskedQuestion } from './asked'
import { shownQuestions } from './check'

/** Quick add's answers stand behind all others. */
const PLACE = 800

/** The answers to one question of a quick add, which the server takes in a plainer form than the report form's. */
export function quickAddGroup(asked: AskedQuestion): DynamicAnswerGroup | undefined {
  if (!asked.answered) return undefined
  const { question } = asked
  return {
    parentQuestioId: question.id,
    sort_order: question.record.sort_order,
    fieldSortIndex: PLACE,
    answer: [...shownQuestions(asked)].filter((shown) => shown.answered).map(entryOf),
  }
}

function entryOf({ question, answer, chosen, files, role }: AskedQuestion): DynamicAnswerEntry {
  return {
    question_id: question.id,
    isOptionSelected: true,
    answer: answer ?? [],
    selectedValue: chosen.at(-1) ?? '-1',
    score: 0,
    inputType: question.type,
    index: 0,
    use_fieldsetoption: question.record.use_fieldsetoption,
    ...(role === 'parent' || files.length ? { fileid: files.map((file) => file.id) } : {}),
    ...(role !== 'parent' && { parentIndex: 0 }),
  }
}
