const text = (value: unknown) => JSON.stringify(value)

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && !!value && !Array.isArray(value)

/** Such as the ids of somebody's photos. */
const isPlainList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.every((part) => typeof part !== 'object')

/** The names by which people, devices and the server know an entry; without any it is known by its content. */
export type NamesOf<Entry> = (entry: Entry) => unknown[]

/**
 * What somebody changed about a list since it was as `before`, laid over the list as others have it by now: who was
 * added there stays, and of an entry that both have only what was changed here is taken.
 */
export function laidOver<Entry>(
  theirs: readonly Entry[],
  mine: readonly Entry[],
  before: readonly Entry[],
  namesOf: NamesOf<Entry>,
): readonly Entry[] {
  if (text(mine) === text(before)) return theirs
  if (text(theirs) === text(before)) return mine
  const [inTheirs, inMine, inBefore] = [theirs, mine, before].map((list) => finderIn(list, namesOf))
  const kept = theirs.flatMap((entry) => {
    const own = inMine(entry)
    const was = inBefore(entry)
    if (own === undefined) return was === undefined ? [entry] : []
    return [changed(entry, own, was)]
  })
  const added = mine.filter((entry) => {
    const was = inBefore(entry)
    // Whoever was taken out there stays out, unless somebody went on writing about them here.
    return inTheirs(entry) === undefined && (was === undefined || text(was) !== text(entry))
  })
  return [...kept, ...added]
}

/** Finds the first entry of a list that shares a name with another; there may be very many. */
function finderIn<Entry>(list: readonly Entry[], namesOf: NamesOf<Entry>) {
  const places = new Map<string, number>()
  list.forEach((entry, place) => {
    for (const name of known(entry, namesOf)) if (!places.has(name)) places.set(name, place)
  })
  return (entry: Entry): Entry | undefined =>
    list[Math.min(...known(entry, namesOf).map((name) => places.get(name) ?? Infinity))]
}

function known<Entry>(entry: Entry, namesOf: NamesOf<Entry>): string[] {
  const names = namesOf(entry).filter((name) => name != null && name !== '')
  return names.length ? names.map(String) : [text(entry)]
}

function changed<Entry>(entry: Entry, own: Entry, was: Entry | undefined): Entry {
  if (!isRecord(entry) || !isRecord(own)) return own
  const earlier: Record<string, unknown> = isRecord(was) ? was : {}
  const names = Object.keys({ ...earlier, ...own }).filter((name) => text(own[name]) !== text(earlier[name]))
  const value = (name: string) => {
    const lists = [entry[name], own[name], earlier[name] ?? []]
    return lists.every(isPlainList) ? laidOver(lists[0], lists[1], lists[2], (id) => [id]) : own[name]
  }
  return { ...entry, ...Object.fromEntries(names.map((name) => [name, value(name)])) }
}

export interface Line {
  id?: number
  /** Random, since each device numbers the lines of a table for itself; those made until 2.0 have none. */
  key?: string
}

/** By this two devices mean the same line. */
export const lineName = ({ key, id }: Line) => key ?? id

/** What two devices added under one number are two lines. Answers those of `mine` with numbers of their own. */
export function numberedApart<Entry extends Line>(
  theirs: readonly Entry[],
  mine: readonly Entry[],
  before: readonly Entry[],
): readonly Entry[] {
  let last = Math.max(0, ...[...theirs, ...mine].map(({ id }) => Number(id) || 0))
  return mine.map((line) => {
    const isNew = !before.some((one) => lineName(one) === lineName(line))
    const other = isNew && theirs.find(({ id }) => id === line.id)
    return other && lineName(other) !== line.key && text(other) !== text(line)
      ? { ...line, id: ++last }
      : line
  })
}
