/** A column of a list where there is room for rows. */
export interface Column<Row> {
  name: string
  label: string
  /** What it shows; the field of its name unless said otherwise. */
  value?: (row: Row) => unknown
  /** Numbers stand at the end of their column. */
  number?: boolean
  /** The fields that its header sorts by; whoever shows the list does that on `@sort`. */
  sorts?: readonly string[]
  /** Its header has a field for words that are looked for in what it shows. */
  searched?: boolean
  /** Left out where room is short. */
  optional?: boolean
}

export function cellText<Row>(column: Column<Row>, row: Row): string {
  const value = column.value ? column.value(row) : (row as Record<string, unknown>)[column.name]
  return value == null ? '' : String(value)
}
