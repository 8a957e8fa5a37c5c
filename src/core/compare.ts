/** The server sends ids, codes and flags now as numbers, now as text. Nothing and the empty text are no value. */
export function same(a: unknown, b: unknown): boolean {
  return a != null && b != null && a !== '' && b !== '' && String(a) === String(b)
}

/** A flag that is on: true, 1, "1" or "true". */
export function isOn(value: unknown): boolean {
  return value === true || value === 1 || value === '1' || value === 'true'
}

/** The server sends a list with gaps as a record, and an empty one also as {}, "" or null. */
export function listOf<T>(sent: readonly T[] | Record<string, T> | string | null | undefined): T[] {
  return typeof sent === 'object' ? Object.values(sent ?? []) : []
}
