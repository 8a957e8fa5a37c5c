import { ValidationTypeTable, type Problem } from './check'
import type { Question } from './question'

/** What stands at a refused answer, also where neither the organisation nor the rules have words for it. */
export function wordsFor({ text, note, format }: Problem, question: Question): string | undefined {
  if (note) return undefined
  const general = format ? ValidationTypeTable[question.format]!.text : 'Please answer this question.'
  return text || general
}
