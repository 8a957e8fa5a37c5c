import { isHeldHere, type MediaItem } from '@/shared/media/items'
import { parts } from './allParts'
import type { Report } from './report'

type Name = keyof Report

/** What says something only together: the area of one venue is none of another. */
const together = parts.filter((part) => part.together).map(({ start }) => Object.keys(start()) as Name[])

/** These are for the server to say. */
const fixed: Name[] = ['incidentId', 'editing', 'isDraft', 'reportedBy']

/** What somebody changed in a report since it was as `before`; all of it where that isn't known. */
export function changesSince(before: Partial<Report>, report: Partial<Report>): Partial<Report> {
  const names = Object.keys({ ...before, ...report }) as Name[]
  const changed = names
    .filter((name) => JSON.stringify(report[name]) !== JSON.stringify(before[name]))
    .flatMap((name) => together.find((group) => group.includes(name)) ?? name)
    .filter((name) => !fixed.includes(name))
  return Object.fromEntries(changed.map((name) => [name, report[name]]))
}

/**
 * The files that the server lists, without those that were taken out here since `before`, and those that were added
 * here or that this device still has to send.
 */
export function joinedFiles<File extends MediaItem & { tempId?: MediaItem['id'] }>(
  files: File[],
  before: File[] = [],
  listed: File[] = [],
): File[] {
  const idOf = ({ tempId, id }: File) => String(tempId ?? id)
  const isIn = (list: File[], file: File) => list.some((other) => idOf(other) === idOf(file))
  const own = files.filter((file) => isHeldHere(file) || !isIn(before, file))
  const others = listed.filter((file) => !isIn(own, file) && (isIn(files, file) || !isIn(before, file)))
  return [...others, ...own]
}
