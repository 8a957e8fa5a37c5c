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

/** A sorted copy; each further entry orders rows that tie on the earlier ones. Rows without a value come last. */
export function sorted<Row extends object>(rows: readonly Row[], sorts: readonly Sort[]): Row[] {
  return [...rows].sort((a, b) => {
    for (const { field, descending } of sorts) {
      const [left, right] = [(a as TableRow)[field], (b as TableRow)[field]] as (
        number | string | undefined
      )[]
      if (left === right) continue
      if (left == null) return 1
      if (right == null) return -1
      return left < right === descending ? 1 : -1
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
