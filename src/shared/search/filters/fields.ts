import type { Choice, Choices } from '@/shared/search/rows/choices'

/** One thing beside places that a list can be filtered by. */
export interface FilterField {
  /** The name under which its values are sent. */
  name: string
  label: string
  /** A choice from `options` unless said otherwise. */
  kind?: 'choice' | 'date' | 'amount' | 'text'
  options?: readonly Choice[] | Choices
  /** Only one can be chosen; it is sent as such, not as a list. */
  single?: boolean
  /** How many can be chosen at most. */
  max?: number
  /** The place of the choice that it gets as soon as somebody turns to it. */
  begins?: number
  /** Fields that are emptied when this one gets a value. */
  excludes?: readonly string[]
  /** A field that keeps only what it still offers when this one changes. */
  narrows?: string
  /** What is sent beside its value. */
  implies?: Record<string, unknown>
}

export type FieldChoices = Readonly<Record<string, readonly Choice[]>>

export function withChoices(
  chosen: FieldChoices,
  { name, excludes = [] }: FilterField,
  choices: readonly Choice[],
): FieldChoices {
  const emptied = choices.length ? excludes.map((other) => [other, []]) : []
  return { ...chosen, ...Object.fromEntries(emptied), [name]: choices }
}

/** What a list request sends for the fields that have a value; with `lists` also a single value goes as a list. */
export function fieldValues(
  chosen: FieldChoices,
  fields: readonly FilterField[],
  lists = false,
): Record<string, unknown> {
  const values: Record<string, unknown> = {}
  for (const { name, kind = 'choice', single, implies } of fields) {
    const ids = chosen[name]?.flatMap(({ id }) => id) ?? []
    const alone = !lists && (single || kind !== 'choice')
    if (ids.length) Object.assign(values, { [name]: alone ? ids[0] : ids }, implies)
  }
  return values
}

/** One of the organisation's periods, or two days of one's own in their place. */
export function periodFields(options: readonly Choice[], label = 'Date range'): FilterField[] {
  const range = 'by_date_range'
  const days = { from: 'by_custom_date_from', to: 'by_custom_date_to' }
  const own = { kind: 'date', excludes: [range], implies: { [range]: 1 } } as const
  return [
    { name: range, label, options, single: true, excludes: Object.values(days) },
    { name: days.from, label: 'From', ...own },
    { name: days.to, label: 'To', ...own },
  ]
}
