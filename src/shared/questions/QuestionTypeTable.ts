import { defineAsyncComponent, type Component } from 'vue'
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

/** What each type of question is answered with. */
export const QuestionTypeTable: Record<number, Component | undefined> = {
  1: TextAnswer,
  2: ChoiceAnswer,
  3: ChoiceAnswer,
  4: ListAnswer,
  5: ListAnswer,
  6: TextAnswer,
  7: FileAnswer,
  8: FileAnswer,
  10: defineAsyncComponent(() => import('./controls/FormattedAnswer.vue')),
  11: DateAnswer,
  12: DateAnswer,
  13: TimetableAnswer,
  14: FileAnswer,
  15: SignatureAnswer,
  16: RatingAnswer,
  18: GridAnswer,
}

/** Nothing for a type that isn't supported. */
export function controlOf({ type, format }: Question): Component | undefined {
  return type === 1 && pickedFormats.includes(format) ? PickedDateAnswer : QuestionTypeTable[type]
}
