import type { Operand, SearchColumn } from './builderQuery'
import { columnOf } from './columns'
import { nameIn } from './names'

const compared = {
  '==': 'is',
  '!=': 'is not',
  contains: 'contains',
  '<=': 'is at most',
  '>=': 'is at least',
  '>': 'is more than',
  '<': 'is less than',
}
const dated = { '==': 'is', '<=': 'until', '>=': 'since', '>': 'after', '<': 'before', between: 'from' }
const answered = { '==': 'was answered', '!=': 'was not answered' }
const operations: Record<string, Record<string, string | undefined>> = { 3: dated, 4: dated, 6: answered }

/** An operation as it stands in a sentence; one that we don't know as the server has it. */
export const operationWords = (fieldtype: Operand['fieldtype'] | string, operation: string): string =>
  (operations[fieldtype] ?? compared)[operation] ?? operation

/** A day such as "24/12/2026" of a stored moment, whatever its time zone. */
export const dayOf = (moment: unknown) =>
  String(moment ?? '').replace(/^(\d{4})\D(\d{2})\D(\d{2}).*$/s, '$3/$2/$1')

/** A condition in words: what is asked about, how, and with what value. */
export function operandWords(
  operand: Operand,
  columns: readonly SearchColumn[],
): { field: string; operation: string; value: string } {
  const { colName, fieldtype, value, value1, question, answer, custom } = operand
  if (!colName) return { field: '', operation: '', value: custom }
  const asked = question ? ` “${question.label}”` : ''
  const values: Record<string, () => string> = {
    2: () => (value === '' ? '' : nameIn(columns, operand)),
    3: () => dayOf(value),
    4: () => `${dayOf(value) || '…'} to ${dayOf(value1) || '…'}`,
    5: () => answer ?? '',
    6: () => '',
  }
  values[8] = values[2]
  return {
    field: (columnOf(columns, operand)?.label ?? colName) + asked,
    operation: operationWords(fieldtype, operand.operation),
    value: (values[fieldtype] ?? (() => String(value)))(),
  }
}
