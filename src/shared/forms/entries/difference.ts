type Fields = Record<string, unknown>

const isFields = (value: unknown): value is Fields =>
  !!value && typeof value === 'object' && !Array.isArray(value) && !(value instanceof Blob)

const text = (value: unknown) =>
  JSON.stringify(value ?? '', (_, part: unknown) =>
    part instanceof Blob ? `${(part as File).name} ${part.size}` : part,
  )

/** What somebody wrote otherwise than it was, field by field; nothing where that is all the same. */
export function difference(written: Fields, known: Fields): Fields | undefined {
  const parts = Object.keys({ ...known, ...written }).flatMap((name) => {
    const [value, was] = [written[name], known[name]]
    if (isFields(value) && isFields(was)) {
      const inner = difference(value, was)
      return inner ? [[name, inner]] : []
    }
    return text(value) === text(was) ? [] : [[name, value ?? null]]
  })
  return parts.length ? (Object.fromEntries(parts) as Fields) : undefined
}

/** Fields as a form sends them, with the names of those that its writer left as they were. */
export function withUnchanged<Sent extends object>(sent: Sent, before: Sent): Sent & { unchanged: string } {
  const changed = difference(sent as Fields, before as Fields) ?? {}
  const unchanged = Object.keys(sent).filter((name) => !(name in changed))
  return { ...sent, unchanged: unchanged.join() }
}

export function merged(known: Fields, change: Fields): Fields {
  const parts = Object.entries(change).map(([name, value]) => [
    name,
    isFields(value) && isFields(known[name]) ? merged(known[name], value) : value,
  ])
  return { ...known, ...(Object.fromEntries(parts) as Fields) }
}

/** A copy that the screen doesn't watch, with the same files. */
export const plain = <T>(value: T): T => mapped(value, plain) as T

/** The same list or object with other parts; anything else stays as it is. */
export function mapped(value: unknown, change: (part: unknown) => unknown): unknown {
  if (Array.isArray(value)) return value.map(change)
  if (!isFields(value)) return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, change(part)]))
}
