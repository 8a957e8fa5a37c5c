import { laidOver, numberedApart } from '@/core/laidOver'
import { listOf, same } from '@/core/compare'
import { isHeldHere, type MediaItem } from '@/shared/media/items'
import { parts } from './allParts'
import { withRecordsOf } from './parts/offenders'
import type { Report } from './report'
import type { ReportList, ReportState } from './reportPart'

type Name = keyof Report

/** What says something only together: the area of one venue is none of another. */
const together = parts.filter((part) => part.together).map(({ start }) => Object.keys(start()) as Name[])

/** These are for the server to say. */
const fixed: Name[] = ['incidentId', 'editing', 'isDraft', 'reportedBy', 'withheld']

/** What somebody changed in a report since it was as `before`; all of it where that isn't known. */
function changesSince(before: Partial<Report>, report: Partial<Report>): Partial<Report> {
  const names = Object.keys({ ...before, ...report }) as Name[]
  const changed = names
    .filter((name) => JSON.stringify(report[name]) !== JSON.stringify(before[name]))
    .flatMap((name) => together.find((group) => group.includes(name)) ?? name)
    .filter((name) => !fixed.includes(name))
  return Object.fromEntries(changed.map((name) => [name, report[name]]))
}

/**
 * Puts what somebody changed since `before` into a report that others may have changed too. Of lists, only the entries
 * that were changed here are taken.
 */
export function takeChanges(report: Report, mine: Partial<Report>, before?: Partial<Report>): void {
  // Until 2.0 nothing kept what the report was like.
  if (!before) return take(report, changesSince({ date: '' }, mine))
  const [here, earlier] = [mine, before].map((one) => withRecordsOf(report, whole(one)))
  const lists = joinedLists(report, here, earlier)
  take(report, changesSince(earlier, here))
  for (const { list, entries, instead } of lists) {
    if (JSON.stringify(entries) === JSON.stringify(list.of(report))) continue
    // Whoever took out the last one has said more than that the list is empty.
    if (entries.length || !instead) list.put(report, [...entries])
    else Object.assign(report, instead)
  }
}

/** An empty time is no change: until somebody enters one, the incident keeps its own. */
function take(report: Report, { date, ...changes }: Partial<Report>): void {
  Object.assign(report, changes, date && { date })
}

const whole = (report: Partial<Report>): ReportState =>
  Object.assign({}, ...parts.map(({ start }) => start()), report)

function joinedLists(theirs: ReportState, mine: ReportState, before: ReportState) {
  const states = [theirs, mine, before]
  return parts.flatMap(({ lists = [], start }) => {
    const members = Object.keys(start()).map((name) => [name, theirs[name as keyof ReportState]])
    const part: Partial<Report> = Object.fromEntries(members)
    const isOne = ({ within }: ReportList<unknown>) =>
      !within || states.every((state) => same(within(state), within(mine)))
    return lists.filter(isOne).map((list: ReportList<object>) => {
      const [there, here, earlier] = states.map((state) => listOf(list.of(state)))
      const own = list.numbered ? numberedApart(there, here, earlier) : here
      const entries = laidOver(there, own, earlier, list.namesOf)
      return { list, entries, instead: there.length ? undefined : part }
    })
  })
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
  // The server may have got one since it listed them.
  const arrived = (file: File) =>
    files.find((other) => (other.tempId || other.dSrc) && idOf(other) === idOf(file))
  return [...others.map((file) => (file.dSrc ? file : (arrived(file) ?? file))), ...own]
}
