/** What is read from the rows of a list, once for each, however often it is asked for. */
export function readOnce<Row, Value>(read: (row: Row) => Value): (row: Row) => Value {
  const known = new WeakMap<object, Value>()
  return (row) => {
    if (typeof row !== 'object' || !row) return read(row)
    if (!known.has(row)) known.set(row, read(row))
    return known.get(row)!
  }
}
