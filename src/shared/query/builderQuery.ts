import type { Id } from '@/core/ids'

/** A field that records can be searched by, as the server's search configuration lists them. */
export interface SearchColumn {
  label: string
  /** Its name at the search engine. */
  column: string
  /** 1 text, 2 choice, 3 day, 4 days from and to, 5 question with answer, 6 question, 7 time, 8 place of goods. */
  fieldtype: number | string
  operator: string[]
  values?: SearchValue[] | Record<string, SearchValue>
}

export interface SearchValue {
  id: Id
  label: string
  /** The answers of a question that offers any. */
  options?: string[]
}

/** One condition of a search that somebody put together. */
export interface Operand {
  type: 'basic' | 'custom'
  /** The field's name; empty until one is chosen. */
  colName: string
  operation: string
  value: Id
  value1?: Id
  custom: string
  fieldtype: number | ''
  question?: SearchValue | ''
  answer?: string | null
}

/** A search as people put it together and as saved filters keep it; the odd forms are those of stored filters. */
export interface BuilderQuery {
  /** Conditions by their index, operators and brackets without spaces, then "NaN" for each control behind them. */
  expression: string | null
  /** Null where a condition was taken out. */
  operands: (Operand | null)[]
  /** The operator in front of each condition; "AND" in front of the first. */
  operatorList: ('AND' | 'OR' | null)[]
  bracketIds: number[]
}
