/*
 * Chooses the Vue component that a question is answered with, by its type and, for a line, also by
 * its format. The table's Record type demands an entry for each question type, so a newly added
 * type fails type checking until it has a control here. Only controlOf heeds the format; the table
 * alone gives TextAnswer for a line.
 */
import type { Component } from 'vue'
import { later } from '@/ui/later'
import ChoiceAnswer from './controls/ChoiceAnswer.vue'
import DateAnswer from './controls/DateAnswer.vue'
import FileAnswer from './controls/FileAnswer.vue'
import GridAnswer from './controls/GridAnswer.vue'
import ListAnswer from './controls/ListAnswer.vue'
import PickedDateAnswer from './controls/PickedDateAnswer.vue'
import RatingAnswer from './controls/RatingAnswer.vue'
import SignatureAnswer from './controls/SignatureAnswer.vue'
import TextAnswer from './controls/TextAnswer.vue'
import TimetableAnswer from './controls/TimetableAnswer.vue'
import { pickedFormats } from './dates'
import type { Question } from './question'
import type { QuestionType } from './questionTypes'

/** What each type of question is answered with. */
export const QuestionTypeTable: Record<QuestionType, Component> = {
  line: TextAnswer,
  several: ChoiceAnswer,
  one: ChoiceAnswer,
  dropDown: ListAnswer,
  longList: ListAnswer,
  text: TextAnswer,
  file: FileAnswer,
  files: FileAnswer,
  formattedText: later(() => import('./controls/FormattedAnswer.vue')),
  time: DateAnswer,
  moment: DateAnswer,
  timetable: TimetableAnswer,
  photo: FileAnswer,
  signature: SignatureAnswer,
  rating: RatingAnswer,
  grid: GridAnswer,
}

/** Nothing for a type that isn't supported. */
export function controlOf({ type, format }: Question): Component | undefined {
  // This has to come before the lookup, which would give a line TextAnswer whatever its format.
  if (type === 'line' && pickedFormats.includes(format)) return PickedDateAnswer
  // Without a type the && ends in undefined before the table is read.
  return type && QuestionTypeTable[type]
}
