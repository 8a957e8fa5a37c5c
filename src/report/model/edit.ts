/*
 * Hands stored members to the parts' `restore` functions, then the dynamic answers to
 * `report.answers`. The id and `editing` are set first, so those functions can read them.
 */
import type { DynamicAnswerList } from '@/shared/questions/answers'
import { parts } from './allParts'
import type { Report } from './report'
import type { StoredReport } from './reportPart'

declare module './reportPart' {
  interface StoredReport {
    dynamicQues?: DynamicAnswerList
  }
}

/** Puts a stored incident into a fresh report, and tells which members of the sent record it brought. */
export function fillReport(report: Report, stored: StoredReport): Set<string> {
  const brought = new Set<string>()
  const { incidentId, isDraft = report.isDraft } = stored
  Object.assign(report, { incidentId, isDraft, editing: true })
  for (const { restore = {}, sentAs = {} } of parts) {
    for (const name of Object.keys(restore) as (keyof typeof restore)[]) {
      const value = stored[name]
      const fill = restore[name] as (...it: unknown[]) => false | void
      // Null, undefined and a fill that returns exactly false leave the name out of `brought`; a
      // fill that returns nothing counts as done.
      if (value == null || fill(value, report, stored) === false) continue
      for (const sent of sentAs[name] ?? [name]) brought.add(sent)
    }
  }
  if (stored.dynamicQues) {
    report.answers.restore(stored.dynamicQues)
    brought.add('dynamicQues')
  }
  return brought
}
