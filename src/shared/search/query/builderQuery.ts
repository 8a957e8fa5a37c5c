import type { Id } from '@/core/ids'

type Join = 'AND' | 'OR'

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
  operatorList: (Join | null)[]
  bracketIds: number[]
}

/** A condition with the operator in front of it; nobody sees the one in front of the first. */
export interface JoinedOperand {
  operand: Operand
  join: Join
}

export const blankOperand = (type: Operand['type'] = 'basic'): Operand => ({
  type,
  colName: '',
  operation: '',
  value: '',
  custom: '',
  fieldtype: '',
})

/** The conditions that are still there. Stored filters may have gaps, or nothing at all. */
export function joinedOperands({ operands, operatorList }: Partial<BuilderQuery>): JoinedOperand[] {
  const joins = (operatorList ?? []).filter((join) => join != null)
  return (operands ?? [])
    .filter((operand) => operand != null)
    .map((operand, place) => ({ operand, join: (place && joins[place]) || 'AND' }))
}

/** Other programs find as many controls behind the conditions. */
const CONTROLS = 'NaN'.repeat(5)

/** The search that consists of these conditions, without gaps; without any it begins with a blank one. */
export function builderQuery(conditions: readonly JoinedOperand[] = []): BuilderQuery {
  const [first = { operand: blankOperand() }, ...others] = conditions
  return {
    expression: `0${others.map(({ join }, place) => `${join}${place + 1}`).join('')}${CONTROLS}`,
    operands: [first, ...others].map(({ operand }) => operand),
    operatorList: ['AND', ...others.map(({ join }) => join)],
    bracketIds: [],
  }
}

/** Whether nothing was entered yet. */
export const isBlank = (query: Partial<BuilderQuery>) =>
  joinedOperands(query).every(({ operand }) => !operand.colName && !operand.custom)

export type Token = Operand | Join | '(' | ')'

/** What a search consists of, in the order in which it is read. */
export function tokensOf(query: Partial<BuilderQuery>): Token[] {
  const conditions = joinedOperands(query)
  const read = ({ expression }: Partial<BuilderQuery>) => expression?.match(/AND|OR|[()]|\d+/g) ?? []
  const isPlace = (token: string) => /\d/.test(token)
  let tokens = read(query)
  // Conditions that were taken out may have left their numbers.
  if (tokens.filter(isPlace).length !== conditions.length) tokens = read(builderQuery(conditions))
  let next = 0
  return tokens.map((token) => (isPlace(token) ? conditions[next++].operand : (token as Token)))
}
