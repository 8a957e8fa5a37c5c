import { same } from '@/core/compare'
import type { Id } from '@/core/ids'

/** The fields by which an element is told to read the records of its page. */
export function field<Row>(name: string | undefined): (row: Row) => string {
  return (row) => String((row as Record<string, unknown>)[name ?? ''] ?? '')
}

/** The entries that a value stands for: a record, or a list of them where several can be chosen. */
export function chosenIn<Row>(value: unknown, multiple = false): Row[] {
  if (multiple) return Array.isArray(value) ? [...value] : []
  const record = typeof value === 'object' && value !== null && Object.keys(value).length > 0
  return record ? [value as Row] : []
}

/** What is chosen after a press on an entry: where several can be, another press takes it back. */
export function press<Row>(
  chosen: readonly Row[],
  row: Row,
  idOf: (row: Row) => Id,
  multiple = false,
): Row[] {
  if (!multiple) return [row]
  const others = chosen.filter((one) => !same(idOf(one), idOf(row)))
  return others.length < chosen.length ? others : [...chosen, row]
}

/** Whether a record is one of those, called "Restricted", that an organisation may keep from being chosen. */
export function isRestricted(row: unknown): boolean {
  return (
    field('name')(row)
      .toLowerCase()
      .replace(/[^a-z]/g, '') === 'restricted'
  )
}
