import { joinedList, listChange } from '@/core/listChanges'

type Fields = Record<string, unknown>

const isFields = (value: unknown): value is Fields =>
  !!value && typeof value === 'object' && !Array.isArray(value) && !(value instanceof Blob)

const text = (value: unknown) =>
  JSON.stringify(value ?? '', (_, part: unknown) =>
    part instanceof Blob ? `${(part as File).name} ${part.size}` : part,
  )

/**
 * What somebody wrote otherwise than it was, field by field; nothing where that is all the same. Of fields that only make
 * sense together, such as a venue and its area, all count where one is different.
 */
export function difference(
  written: Fields,
  known: Fields,
  together: readonly string[][] = [],
): Fields | undefined {
  const parts = Object.keys({ ...known, ...written }).flatMap((name) => {
    const [value, was] = [written[name], known[name]]
    if (isFields(value) && isFields(was)) {
      const inner = difference(value, was)
      return inner ? [[name, inner]] : []
    }
    return text(value) === text(was) ? [] : [[name, value ?? null]]
  })
  if (!parts.length) return undefined
  const changed = Object.fromEntries(parts) as Fields
  for (const group of together) {
    if (group.some((name) => name in changed)) {
      for (const name of group) changed[name] = written[name] ?? null
    }
  }
  return changed
}

/** What goes with the fields of a changed record: others may have changed the rest since. */
export interface Changes {
  /** The names of the fields that their writer left as they were, joined. */
  unchanged: string
  /** As JSON, what was done to each list: `ListChange` by the name of its field. */
  list_changes?: string
}

/** Fields as they are sent, with what their writer changed since they were as before. */
export function withUnchanged<Sent extends object>(
  sent: Sent,
  before: Sent,
  together: (keyof Sent)[][] = [],
): Sent & Changes {
  const changed = difference(sent as Fields, before as Fields, together as string[][]) ?? {}
  const unchanged = Object.keys(sent).filter((name) => !(name in changed))
  const lists = Object.entries(sent).flatMap(([name, list]) => {
    const earlier = (before as Fields)[name]
    const isChanged = name in changed && Array.isArray(list) && Array.isArray(earlier)
    return isChanged ? [[name, listChange(list, earlier)]] : []
  })
  return {
    ...sent,
    unchanged: unchanged.join(),
    ...(lists.length && { list_changes: JSON.stringify(Object.fromEntries(lists)) }),
  }
}

/** How the lists were in which somebody changed something. */
export function listsOf(known: Fields, change: Fields): Fields {
  const parts = Object.entries(change).flatMap(([name, value]): [string, unknown][] => {
    const was = known[name]
    if (isFields(value) && isFields(was)) return [[name, listsOf(was, value)]]
    return Array.isArray(value) && Array.isArray(was) ? [[name, was]] : []
  })
  return Object.fromEntries(parts)
}

/** What is known now with what somebody changed earlier. What others did to the same lists since `before` stays. */
export function merged(known: Fields, change: Fields, before: Fields = {}): Fields {
  const parts = Object.entries(change).map(([name, value]) => {
    const [now, was] = [known[name], before[name]]
    if (isFields(value) && isFields(now)) return [name, merged(now, value, isFields(was) ? was : {})]
    const areLists = Array.isArray(value) && Array.isArray(now) && Array.isArray(was)
    return [
      name,
      areLists && text(now) !== text(was) ? joinedList(now, value, listChange(value, was)) : value,
    ]
  })
  return { ...known, ...(Object.fromEntries(parts) as Fields) }
}

export const filesIn = (value: unknown): Blob[] => {
  if (value instanceof Blob) return [value]
  return value && typeof value === 'object' ? Object.values(value).flatMap(filesIn) : []
}

/** The parts that hold no files. */
export const withoutFiles = <T extends object>(value: T): Partial<T> =>
  Object.fromEntries(Object.entries(value).filter(([, part]) => !filesIn(part).length)) as Partial<T>

/** Whether it says the same as before; files that have arrived meanwhile are no longer there. */
export function isAs(now: object, before: object): boolean {
  const files = filesIn(before)
  const change = difference(withoutFiles(now) as Fields, withoutFiles(before) as Fields)
  return !change && filesIn(now).every((file) => files.includes(file))
}

/** A copy that the screen doesn't watch, with the same files. */
export const plain = <T>(value: T): T => mapped(value, plain) as T

/** The same list or object with other parts; anything else stays as it is. */
export function mapped(value: unknown, change: (part: unknown) => unknown): unknown {
  if (Array.isArray(value)) return value.map(change)
  if (!isFields(value)) return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, change(part)]))
}
