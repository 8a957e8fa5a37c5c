/** What somebody did to a list whose other entries may be changed by others; `byName` says how they are known. */
export interface ListChange {
  /** New or changed. */
  added: string[]
  removed: string[]
}

const ID = /^id$|^id_|_id$/

/** Before an entry has an id it is known by that of the device. */
function idOf(entry: unknown): unknown {
  if (typeof entry !== 'object' || !entry) return entry
  const { tempId } = entry as { tempId?: unknown }
  return tempId ?? Object.entries(entry).find(([name, value]) => ID.test(name) && value)?.[1]
}

/** Servers answer texts where a form has numbers. */
const said = (entry: unknown) =>
  JSON.stringify(entry, (_, part: unknown) => (typeof part === 'object' ? part : String(part ?? '')))

/** Without an id an entry is known by what it says, and further ones that say the same by their number: two rings are two. */
function byName(list: readonly unknown[]): Map<string, unknown> {
  const named = new Map<string, unknown>()
  for (const entry of list.filter((one) => one !== '')) {
    const id = idOf(entry)
    let name = String(id ?? said(entry))
    for (let number = 2; id === undefined && named.has(name); number++) name = `${said(entry)} ${number}`
    named.set(name, entry)
  }
  return named
}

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
