/** What somebody did to a list whose other entries may be changed by others; entries go by `entryName`. */
export interface ListChange {
  /** New or changed. */
  added: string[]
  removed: string[]
}

const ID = /^id$|^id_|_id$/

/** An entry is known by its id, before it has one by that of the device, and without any by what it says. */
function entryName(entry: unknown): string {
  if (typeof entry !== 'object' || !entry) return String(entry)
  const { tempId } = entry as { tempId?: unknown }
  const id = tempId ?? Object.entries(entry).find(([name, value]) => ID.test(name) && value)?.[1]
  return String(id ?? said(entry))
}

/** Servers answer texts where a form has numbers. */
const said = (entry: unknown) =>
  JSON.stringify(entry, (_, part: unknown) => (typeof part === 'object' ? part : String(part ?? '')))

type Named = Map<string, unknown>
const byName = (list: readonly unknown[]): Named =>
  new Map(list.filter((entry) => entry !== '').map((entry) => [entryName(entry), entry]))

export function listChange(list: readonly unknown[], before: readonly unknown[]): ListChange {
  const [now, then] = [byName(list), byName(before)]
  return {
    added: [...now.keys()].filter((name) => !then.has(name) || said(now.get(name)) !== said(then.get(name))),
    removed: [...then.keys()].filter((name) => !now.has(name)),
  }
}

/**
 * A list as it is stored with what somebody did to their own copy of it, which was taken earlier. What both have stands
 * in the order of that copy; what others added comes after. Reports, whose earlier lists are known, are joined field by
 * field: `laidOver`.
 */
export function joinedList<Entry>(
  stored: readonly Entry[],
  own: readonly Entry[],
  { added, removed }: ListChange,
): Entry[] {
  const [there, mine] = [byName(stored), byName(own)]
  const kept = [...mine].flatMap(([name, entry]) =>
    added.includes(name) ? [entry] : there.has(name) ? [there.get(name)] : [],
  )
  const others = [...there].flatMap(([name, entry]) =>
    mine.has(name) || removed.includes(name) ? [] : [entry],
  )
  return [...kept, ...others] as Entry[]
}
