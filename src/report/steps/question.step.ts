import { defineStep, QUESTION } from './contract'
import { QuestionStep } from './questionStep'

export default defineStep({
  field: QUESTION,
  step: QuestionStep,
  view: () => import('./QuestionStep.vue'),
})
