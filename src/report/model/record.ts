import { serverTime } from '@/core/dates'
import type { DynamicAnswerList } from '@/shared/questions/answers'
import type { InsertType, QueuedReport } from '@/shared/device/outbox/types'
import { parts } from './allParts'
import { NOT_ENTERED } from './parts/people'
import type { Report } from './report'
import type { AnswersTo } from './reportPart'

/** What the record takes from the form rather than from the report. */
interface FormPart {
  dynamicQues: DynamicAnswerList
  allDynamicQuesCount: number
  displayedDynamicQuesCount: number
}

/** The report as the server takes it, with the answers that count. A member without a value is not sent. */
export function incidentReportRecord(
  report: Report,
  form: FormPart,
  answersTo: AnswersTo = () => report,
): Record<string, unknown> {
  return Object.assign({}, ...parts.map(({ send }) => send(report, answersTo)), form)
}

/** The members of a record as texts, to tell later which of them changed. */
export function membersOf(record: object): Map<string, string | undefined> {
  return new Map(Object.entries(record).map(([name, value]) => [name, JSON.stringify(value)]))
}

/**
 * Of a stored report only what the download brought or the person changed: what this device never knew must not be
 * emptied by sending its starting value.
 */
export function changesOnly(
  record: object,
  before: ReadonlyMap<string, string | undefined>,
  brought: ReadonlySet<string>,
): object {
  return Object.fromEntries(
    Object.entries(record).filter(
      ([name, value]) => brought.has(name) || JSON.stringify(value) !== before.get(name),
    ),
  )
}

/** The report as it waits in the queue: a copy that nobody changes any more. */
export function submissionRecord(record: object, report: Report, insertType: InsertType): QueuedReport {
  return JSON.parse(
    JSON.stringify(
      {
        ...record,
        incidentTempId: report.incidentTempId,
        form_key: report.formKey,
        timeOfIncidentCreatae: serverTime(),
        insertType,
        incidentId: report.incidentId,
      },
      plain(),
    ),
  )
}

/**
 * Leaves out an object that stands inside itself; one that merely stands in two places is written twice. What screens
 * show in place of a value is none.
 */
function plain() {
  const above: unknown[] = []
  return function (this: unknown, _name: string, value: unknown) {
    if (value === NOT_ENTERED) return ''
    if (typeof value !== 'object' || value === null) return value
    while (above.length && above.at(-1) !== this) above.pop()
    if (above.includes(value)) return undefined
    above.push(value)
    return value
  }
}
