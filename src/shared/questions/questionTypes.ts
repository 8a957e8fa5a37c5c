import { same } from '@/core/compare'
import type { Id } from '@/core/ids'

/** What a question is answered with, by the numbers that the server has for it. */
export const questionTypes = {
  line: 1,
  several: 2,
  one: 3,
  dropDown: 4,
  longList: 5,
  text: 6,
  file: 7,
  files: 8,
  formattedText: 10,
  time: 11,
  moment: 12,
  timetable: 13,
  photo: 14,
  signature: 15,
  rating: 16,
  grid: 18,
} as const

export type QuestionType = keyof typeof questionTypes

/** Nothing for a type that isn't supported. */
export function questionTypeOf(number: Id): QuestionType | undefined {
  return (Object.keys(questionTypes) as QuestionType[]).find((type) => same(questionTypes[type], number))
}

const among =
  (...types: QuestionType[]) =>
  (type: QuestionType | undefined) =>
    !!type && types.includes(type)

export const offersChoice = among('several', 'one', 'dropDown', 'longList', 'rating')
export const takesFiles = among('file', 'files', 'photo')
/** Dates and times begin with the present one. */
export const asksWhen = among('time', 'moment')
