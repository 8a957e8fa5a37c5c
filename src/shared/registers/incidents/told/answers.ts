import { isOn, listOf, same } from '@/core/compare'
import { questionTypeOf, takesFiles } from '@/shared/questions/questionTypes'
import { filledDays } from '@/shared/questions/timetable'
import { entered, supplied } from '@/shared/records/record'
import type { AnsweredQuestion, AnswerRow, IncidentDetailRecord } from '../details'

/** The weekly timetable, which stands apart from the other answers. */
const TIMETABLE = 203
/** From here on an index says in which copy of a question an answer was given. */
const COPIES = 1000

const place = (index: unknown) => (index == null || index === '' ? 999_999 : Number(index))
const sorted = (rows: AnswerRow[], key: 'fieldSortIndex' | 'question_array_index') =>
  rows.toSorted((a, b) => place(a[key]) - place(b[key]))

/** The answers of a question in the order of its form; copies of one question stay together. */
function inOrder(rows: AnswerRow[]): AnswerRow[] {
  const ordered = sorted(rows, 'fieldSortIndex')
  return place(ordered.at(-1)?.question_array_index) < COPIES
    ? sorted(ordered, 'question_array_index')
    : ordered
}

export interface ShownGroup {
  /** Only of a group that the form has a title for. */
  title?: string
  score?: unknown
  rows: AnswerRow[]
}

function groupOf(question: AnsweredQuestion, grouped: boolean): ShownGroup {
  const { answer } = question
  const rows = Array.isArray(answer) ? inOrder(answer) : []
  if (!grouped || !rows.length) return { rows: [question as AnswerRow] }
  if (!isOn(question.group)) return { rows: rows.slice(0, 1) }
  return { title: question.group_title, score: question.score, rows }
}

/** What was asked about an incident, and what people said. */
export function answersOf({ dyn_question_answer, dyn_question_answer_group }: IncidentDetailRecord) {
  const questions = listOf(dyn_question_answer)
  const isTimetable = ({ question_id }: AnsweredQuestion) => same(question_id, TIMETABLE)
  const timetable = questions.find(isTimetable)
  const days = filledDays(timetable?.answer)
  return {
    timetable: days.length ? { question: timetable!.question, days } : undefined,
    groups: questions
      .filter((question) => !isTimetable(question))
      .map((question) => groupOf(question, isOn(dyn_question_answer_group))),
  }
}

/** A moment by the server's clock. */
const MOMENT = /^\d\d-\d\d-\d{4} \d\d:\d\d$/

/** What an answer is, whatever it looks like: files, a drawing, a table, or text, of which there may be none. */
export function givenAnswer({ question_type, answer, multi }: AnswerRow) {
  const type = questionTypeOf(question_type)
  const read = type === 'formattedText' ? supplied : entered
  const text = Array.isArray(answer) ? answer.join(', ') : read(answer)
  const isMoment = (type === 'moment' || type === 'line') && !!text && MOMENT.test(text)
  const isOwn = type === 'signature' || type === 'grid' || type === 'formattedText'
  return {
    shape: takesFiles(type) ? 'files' : isOwn ? type : isMoment ? 'moment' : 'words',
    text,
    files: listOf(multi).map((file, index) => ({ ...file, name: file.file_name ?? `File ${index + 1}` })),
  } as const
}
