export type TableRow = Record<string, unknown>

export interface TableColumn {
  field: string
  title: string
  /** Its values can't be pressed. */
  plain?: boolean
}

export interface Sort {
  field: string
  descending: boolean
}

/**
 * A sorted copy; each further entry orders rows that tie on the earlier ones. Rows without a value come last, or are
 * taken for the lowest.
 */
export function sorted<Row extends object>(
  rows: readonly Row[],
  sorts: readonly Sort[],
  { absentLowest = false } = {},
): Row[] {
  return [...rows].sort((a, b) => {
    for (const { field, descending } of sorts) {
      const [left, right] = [(a as TableRow)[field], (b as TableRow)[field]] as (
        number | string | undefined
      )[]
      const factor = descending ? -1 : 1
      if (left == null && right == null) continue
      if (left == null) return absentLowest ? -factor : 1
      if (right == null) return absentLowest ? factor : -1
      // A number and a text that is none are neither.
      if (left < right) return -factor
      if (left > right) return factor
    }
    return 0
  })
}

/** How a table is sorted after a press on a header: upwards, then downwards, then no longer. */
export function pressed(sorts: readonly Sort[], field: string, further: boolean): Sort[] {
  const known = sorts.find((sort) => sort.field === field)
  const next = !known ? [{ field, descending: false }] : known.descending ? [] : [{ field, descending: true }]
  if (!further) return next
  return known ? sorts.flatMap((sort) => (sort === known ? next : [sort])) : [...sorts, ...next]
}
