import { label } from '@/core/labels'
import { ValidationTypeTable, type Problem } from './check'
import type { Question } from './question'

/** What stands at a refused answer, also where neither the organisation nor the rules have words for it. */
export function wordsFor({ text, note, format }: Problem, question: Question): string | undefined {
  if (note) return undefined
  if (text) return text
  if (format) return ValidationTypeTable[question.format]!.text
  return label('app_common', 3708, 'Please answer the question above')
}
