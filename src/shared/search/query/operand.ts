import { blankOperand, type Operand, type SearchColumn } from './builderQuery'

/** A new condition on a column, with the operation that the column offers first. */
export const conditionOn = ({ column, fieldtype, operator }: SearchColumn): Operand => ({
  ...blankOperand(),
  colName: column,
  fieldtype: Number(fieldtype),
  operation: operator[0] ?? '',
  value1: '',
  question: '',
  answer: '',
})

export type OperandField = 'column' | 'operation' | 'value' | 'value1' | 'question' | 'answer' | 'custom'

export interface Missing {
  field: OperandField
  text: string
}

/** The first thing that a condition still lacks. */
export function missingIn(operand: Operand): Missing | undefined {
  const { type, colName, operation, value, value1, question, answer, custom, fieldtype } = operand
  const lacks = (field: OperandField, text: string): Missing => ({ field, text })
  if (type === 'custom') return custom.trim() ? undefined : lacks('custom', 'Enter some words.')
  if (!colName) return lacks('column', 'Choose what to search by.')
  if (!operation) return lacks('operation', 'Choose how to compare.')
  switch (Number(fieldtype)) {
    case 5:
    case 6:
      if (!question) return lacks('question', 'Choose a question.')
      return Number(fieldtype) === 5 && !answer?.trim() ? lacks('answer', 'Enter an answer.') : undefined
    case 3:
      return value ? undefined : lacks('value', 'Choose a day.')
    case 4:
      if (!value) return lacks('value', 'Choose the first day.')
      if (!value1) return lacks('value1', 'Choose the last day.')
      return value1 < value ? lacks('value1', 'This is before the first day.') : undefined
    default:
      return String(value).trim() ? undefined : lacks('value', 'Enter a value.')
  }
}

/** Stored days carry the same offset everywhere, and mean the day of whoever chose it. */
export const startOf = (day: string) => day && `${day}T00:00:00+01:00`
export const endOf = (day: string) => day && `${day}T23:59:59+01:00`
