import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import type { Question } from '@/shared/questions/question'
import type { FieldId, FieldsetId, OutcomeTypeLink } from '../model/configuration'
import type { Report } from '../model/report'
import { holds } from './classification'
import { isThankYou, type ReportPageEntry } from './layout'

/** What a question may depend on beside its place and incident: `pre_validate` names one of these. */
const conditions: Record<string, ((report: Report) => boolean) | undefined> = {
  'display-only-if-product-is-added': (report) => report.products.length > 0,
}

export function conditionHolds({ condition }: Question, report: Report): boolean {
  return !condition || (conditions[condition]?.(report) ?? false)
}

/** The pages without the fields that a category leaves out. The one that tells a report's number is never missing. */
export function withoutFields(pages: ReportPageEntry[], leftOut: Id[] = []): ReportPageEntry[] {
  if (!leftOut.length) return pages
  return pages
    .map((page) =>
      isThankYou(page) ? page : { ...page, fields: page.fields.filter((field) => !holds(leftOut, field)) },
    )
    .filter((page) => page.fields.length)
}

/** The pages with the questions that apply; one that has nothing left to ask is gone. */
export function pagesWith(questions: ReadonlySet<FieldId>, pages: ReportPageEntry[]): ReportPageEntry[] {
  return pages
    .map((page) =>
      page.fieldsType === 'static'
        ? page
        : { ...page, fields: page.fields.filter((field) => questions.has(field)) },
    )
    .filter((page) => page.fields.length)
}

type Says = (report: Report, lenient: boolean) => boolean

/** Whoever changes an incident that never answered is not held up by that either. */
const denies =
  (answer: (report: Report) => string | undefined): Says =>
  (report, lenient) =>
    answer(report) === 'no' || ((lenient || report.wasSubmitted) && !answer(report))

/** Fields that have nothing to ask after an answer given earlier, such as the pages that look for who took part. */
const pointless: [after: FieldId, when: Says, then: FieldId[]][] = [
  [fields.police, (report) => report.securityIncident?.isPoliceInform === 'no', [fields.policeOfficer]],
  [fields.policeOfficer, (report, lenient) => !lenient && !report.offenders.length, [fields.policeAction]],
  [fields.civilRecovery, denies((report) => report.civilRecovery.hasCivilRec), [fields.civilRecoveryForm]],
  [
    fields.offenders,
    denies((report) => report.offender?.isOffenderInvolved),
    [fields.findOffenders, fields.selectedOffenders],
  ],
  [
    fields.vehicles,
    denies((report) => report.involvedVehicles?.areVehicleInvolved),
    [fields.findVehicles, fields.selectedVehicles],
  ],
  [
    fields.vehicleIncident,
    denies((report) => report.vehicleIncident),
    [fields.describeVehicle, fields.describedVehicles],
  ],
  [
    fields.victims,
    denies((report) => report.victim?.isvictimInvolved),
    [fields.findVictims, fields.selectedVictims],
  ],
  [
    fields.witnesses,
    denies((report) => report.witness?.isWitnessInvolves),
    [fields.findWitnesses, fields.selectedWitnesses],
  ],
]

/** Signature and comment have a page of their own only for outcomes and types that ask for it. */
const onRequest: FieldId[] = [fields.signature, fields.comment]

/** The pages that a person meets on the way, each with the fields that still ask something, the thank-you page last. */
export function pagesOnTheWay(
  pages: ReportPageEntry[],
  report: Report,
  hidden: ReadonlySet<FieldsetId>,
  link: OutcomeTypeLink | undefined,
  lenient: boolean,
): ReportPageEntry[] {
  const asked = new Set(pages.flatMap((page) => (page.fieldsType === 'static' ? page.fields : [])))
  const nothingToAsk = new Set(
    pointless.flatMap(([after, when, then]) => (asked.has(after) && when(report, lenient) ? then : [])),
  )
  const requested = new Set((link?.fields_to_show ?? []).map(Number))
  let passedOver = false
  return pages.flatMap((page) => {
    if (hidden.has(page.fieldSetId)) return []
    const isStatic = page.fieldsType === 'static'
    const left = isStatic ? page.fields.filter((field) => !nothingToAsk.has(field)) : page.fields
    if (!left.length) return []
    const [field, ...others] = page.fields
    const unrequested = isStatic && !others.length && onRequest.includes(field) && !requested.has(field)
    // Of two such pages in a row only the first is passed over.
    passedOver = unrequested && !passedOver
    if (passedOver) return []
    return left.length < page.fields.length ? { ...page, fields: left } : page
  })
}

/** The page that ends the report: it offers Submit in place of Next. */
export function lastToFill(onTheWay: ReportPageEntry[]): ReportPageEntry | undefined {
  return onTheWay.findLast((page) => !isThankYou(page))
}
