import { parts } from './allParts'
import type { FieldId } from './configuration'
import type { Report } from './report'
import type { ReportState } from './reportPart'

type Members = Partial<ReportState>

/**
 * What a report has in place of what was entered on pages that are left out of it by now. `answersTo` tells where the
 * answers to some fields count; `blank` is a report in which nobody has entered anything.
 */
export function takenBack(
  report: Report,
  answersTo: (fields: FieldId[]) => ReportState,
  blank: ReportState,
): Members {
  const replaced = parts.map(({ askedBy, start, none }): Members => {
    const source = askedBy ? answersTo(askedBy) : report
    if (source === report) return {}
    const names = Object.keys(start()) as (keyof ReportState)[]
    const membersOf = (state: ReportState) => Object.fromEntries(names.map((name) => [name, state[name]]))
    const known = membersOf(source)
    if (JSON.stringify(known) === JSON.stringify(membersOf(report))) return {}
    return source === blank ? { ...known, ...none?.() } : known
  })
  return Object.assign({}, ...replaced)
}
