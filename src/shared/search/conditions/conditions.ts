export type Operand = string | number

/** One test of a list request. Lists of all kinds travel to the server in this form, as the parameter `hvl`. */
export interface HVLCondition {
  /** A field of the list; the id of a question within `custom_questions`. */
  key: string
  op?: string
  value: Operand | (Operand | HVLCondition)[]
  /** How the next condition is joined. */
  join?: 'and' | 'or'
}

export type HVLConditionList = HVLCondition[]

/**
 * Joins lists so that each of them must hold: the fixed conditions of a list first, those of the moment last. The
 * given records stay as they are.
 */
export function mergeHvl(...lists: (HVLConditionList | undefined)[]): { hvl?: HVLConditionList } {
  const hvl = lists.flatMap((list = [], place) => {
    const last = place < lists.length - 1 ? list.length - 1 : undefined
    return list.map((condition, index) =>
      index === last ? { ...condition, join: 'and' as const } : condition,
    )
  })
  return hvl.length ? { hvl } : {}
}

/** The parameter `hvl` of a list request; nothing when there is nothing to test. */
export function hvlParameter(...lists: (HVLConditionList | undefined)[]): string | undefined {
  const merged = mergeHvl(...lists)
  return merged.hvl && JSON.stringify(merged)
}

/** The condition for records whose key is one of the ids. */
export function among(key: string, ids: readonly Operand[]): HVLCondition {
  return { key, op: 'in', value: `(${ids.join()})` }
}

/**
 * The groups that must all hold, each by one of its conditions: "or" binds tighter than "and". A missing join counts
 * as "and".
 */
export function conditionGroups(conditions: HVLConditionList): HVLConditionList[] {
  const groups: HVLConditionList[] = []
  conditions.forEach((condition, index) => {
    if (index > 0 && conditions[index - 1].join === 'or') groups.at(-1)!.push(condition)
    else groups.push([condition])
  })
  return groups
}

const comparisons = {
  contains: 'contains',
  startswith: 'startsWith',
  endswith: 'endsWith',
  equals: 'equals',
  '=': 'equals',
  notequals: 'notEquals',
  lessthan: 'lessThan',
  lessthanorequals: 'lessThanOrEquals',
  greaterthan: 'greaterThan',
  greaterthanorequals: 'greaterThanOrEquals',
  between: 'between',
  in: 'in',
} as const

type Comparison = (typeof comparisons)[keyof typeof comparisons]

/** What a condition asks, whichever of the spellings in use it has; nothing for an unknown one. */
export function comparison({ op = 'equals' }: HVLCondition): Comparison | undefined {
  const name = String(op).toLowerCase()
  return Object.hasOwn(comparisons, name) ? comparisons[name as keyof typeof comparisons] : undefined
}

/** The single values of an operand: a list, a text such as "(1,2)", or one value. */
export function operands(value: HVLCondition['value']): Operand[] {
  if (Array.isArray(value)) return value.flat().filter((item): item is Operand => typeof item !== 'object')
  if (typeof value !== 'string' || !/^\(.*\)$/s.test(value)) return [value]
  return value
    .slice(1, -1)
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean)
}

/** Both ends of a range text such as "5|10" or "2026-03-01 | 2026-03-31". */
export function range(value: HVLCondition['value']): [from: string, to: string] {
  const [from = '', to = ''] = String(value).split('|')
  return [from.trim(), to.trim()]
}
