import { groupsOf } from '@/shared/questions/answerList'
import type { DynamicAnswerEntry, DynamicAnswerGroup } from '@/shared/questions/answers'
import type { AskedQuestion } from '@/shared/questions/asked'
import { shownQuestions } from '@/shared/questions/check'
import type { Question } from '@/shared/questions/question'
import { asksWhen } from '@/shared/questions/questionTypes'

/** Quick add's answers stand behind all others. */
const PLACE = 800

/** The answers to a question and those below it as the report form sends them, so that it can correct them. */
export function answersTo(asked: AskedQuestion): DynamicAnswerGroup[] {
  const questions = new Map([...shownQuestions(asked)].map(({ question }) => [question.id, question]))
  return groupsOf(asked, PLACE)
    .filter(({ answer }) => answer.some(({ isOptionSelected }) => isOptionSelected))
    .map(({ answer: [own, ...below], ...group }) => ({
      ...group,
      answer: [
        { ...own, ...plain(own, questions), selectedValue: ownValue(questions.get(own.question_id)!) },
        ...below.map((entry) => ({
          ...entry,
          ...plain(entry, questions),
          selectedValue: 2,
          ...(!entry.is_array_question && { parentIndex: 0 }),
        })),
      ],
    }))
}

/** Says what kind of question it is, not which option was chosen. */
const ownValue = ({ type }: Question) => (type === 'dropDown' || type === 'longList' ? -1 : '-1')

/** What the server reads of a quick add in a plainer form. */
function plain(entry: DynamicAnswerEntry, questions: Map<number, Question>): Partial<DynamicAnswerEntry> {
  const { type, record } = questions.get(entry.question_id)!
  return {
    score: 0,
    index: entry.index ?? 0,
    inputType: asksWhen(type) ? entry.inputType : Number(record.question_type),
    fileid: entry.fileid ?? [],
  }
}
