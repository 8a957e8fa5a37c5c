/*
 * Works out how many of a report's mandatory answers are given, in total, per fieldset and per
 * page. For a static field completeness asks staticValidations; for a dynamic one it takes the
 * count that the answer's effect carries, or else calls countQuestion. Either way the result is a
 * Count, and plus adds these up for the page, its fieldset and the whole report.
 */
import { same } from '@/core/compare'
import type { AskedQuestion } from '@/shared/questions/asked'
import { fields } from '@/shared/questions/formFields'
import type { Question, Questions } from '@/shared/questions/question'
import type { FieldId, FieldsetId } from '../model/configuration'
import type { ProductLine } from '../model/parts/goods'
import type { Report } from '../model/report'
import type { ReportPageEntry } from './layout'
import { plateProblem } from './plates'

/** Of the answers that must be given, how many are. */
export interface Count {
  actual: number
  total: number
}

/**
 * Counts truthy answers, so the text 'no' is one too. The total isn't derived from the answers;
 * of(0) stands for nothing to ask.
 */
const of = (total: number, ...answers: unknown[]): Count => ({
  actual: answers.filter(Boolean).length,
  total,
})
/**
 * An id of -1 or 0 and an absent one all mean that nothing was chosen.
 */
const chosen = (id: unknown) => Number(id) > 0
const given = (value: unknown) => value != null && value !== ''

/** Fields that must be answered; all others may stay empty. */
const staticValidations: Record<FieldId, ((report: Report, productFields: string[]) => Count) | undefined> = {
  [fields.reporter]: (report) => of(1, chosen(report.userID)),
  [fields.linkedStaff]: (report) => of(1, report.linkedStaff),
  // Without a start of its own a report begins now.
  [fields.start]: () => of(1, true),
  [fields.category]: (report) => of(1, chosen(report.categoryID)),
  [fields.outcome]: (report) => of(1, chosen(report.outcomeID)),
  [fields.type]: (report) => of(1, chosen(report.typeId)),
  [fields.location]: (report) => of(1, hasPlace(report)),
  // A yes raises the total to 2, and a plate that plateProblem objects to leaves it at 1 of 2.
  [fields.vehicles]: ({ involvedVehicles: part }) => {
    if (part?.areVehicleInvolved !== 'yes') return of(1, part)
    return of(2, true, !plateProblem(part.licence_plate_vtk))
  },
  // A yes asks for two things more: names or records, and a civil recovery answer for each record.
  // Two offenders of whom one lacks that answer give 2 of 3. An empty list would pass every(), so
  // its length is checked as well.
  [fields.offenders]: ({ offender: part, offenders, namesBy }) => {
    if (part?.isOffenderInvolved !== 'yes') return of(2, part, part?.whyNot)
    const settled = offenders.every((offender) => given(offender.civil_recovery_it))
    return of(3, true, namesBy.offenders || offenders.length, offenders.length && settled)
  },
  [fields.victims]: ({ victim: part, namesBy }) =>
    involved(part?.isvictimInvolved, namesBy.victims || part?.victimDetails?.length),
  [fields.witnesses]: ({ witness: part, namesBy }) =>
    involved(part?.isWitnessInvolves, namesBy.witnesses || part?.witnesses?.length),
  // A yes settles both points at once, while a no stays at 1 of 2 until whyNot is filled.
  [fields.police]: ({ securityIncident: part }) => {
    const said = part?.isPoliceInform
    return of(2, said, said === 'yes' || (said === 'no' && part?.whyNot))
  },
  [fields.civilRecovery]: (report) => of(1, report.civilRecovery.hasCivilRec),
  // All lines together make one answer, so a single incomplete line gives 0 of 1. A 0 counts as
  // missing here. Without lines nothing is asked.
  [fields.products]: ({ products }, required) =>
    products.length
      ? of(
          1,
          products.every((line) => required.every((name) => given(line[name]) && line[name] !== 0)),
        )
      : of(0),
}

function involved(answer: 'yes' | 'no' | undefined, way: unknown): Count {
  return answer === 'yes' ? of(2, true, way) : of(1, answer)
}

/** Whether the report says where it happened. */
export function hasPlace({ locationType, newLocation, location, editing }: Report): boolean {
  // A coordinate of 0 is a real place, so a test for truthiness would be wrong here.
  if (same(locationType, 3)) return given(newLocation.lat) && given(newLocation.lng)
  // Not every stored report brings its notes back.
  if (same(locationType, 5)) return location.notes === undefined ? editing : given(location.notes.trim())
  return [location.venueData].flat().some(chosen)
}

/** The setting of the menu configuration that makes a member of a product line mandatory. */
export const productSettings: [setting: string, member: keyof ProductLine & string][] = [
  ['config_mandatory_fields_inci_prod_Brand', 'incident_brand'],
  ['config_mandatory_fields_inci_prod_Qty', 'incident_quantity'],
  ['config_mandatory_fields_inci_prod_Barcode', 'incident_code'],
  ['config_mandatory_fields_inci_prod_ProductName', 'incident_name'],
  ['config_mandatory_fields_inci_prod_UnitValue', 'incident_unitValue'],
]

/** A mandatory question with the mandatory ones that its answer and its copies brought. */
export function countQuestion(question: Question, asked?: AskedQuestion): Count {
  // Children count only once their parent is answered, copies in any case. An answered question
  // with two mandatory children, one of them open, gives 2 of 3.
  if (!question.mandatory) return of(0)
  const below = asked?.answered ? asked.children : []
  return [...below, ...(asked?.copies.flat() ?? [])]
    .map((other) => countQuestion(other.question, other))
    .reduce(plus, of(1, asked?.answered))
}

const plus = (a: Count, b: Count): Count => ({ actual: a.actual + b.actual, total: a.total + b.total })

export interface Completeness extends Count {
  fieldsets: Record<FieldsetId, Count & { title: string }>
  /** The pages where answers are missing, and how many. */
  gaps: { page: ReportPageEntry; missing: number }[]
}

/** Counts the answers of all pages that belong to the report. */
export function completeness(
  report: Report,
  pages: ReportPageEntry[],
  questions: Questions,
  productFields: string[],
): Completeness {
  const result: Completeness = { actual: 0, total: 0, fieldsets: {}, gaps: [] }
  for (const entry of pages) {
    const { fields, fieldsType, fieldSetId, field_group_title: title } = entry
    // A page without a title stays out of totals and gaps alike.
    if (!title) continue
    const counts = fields.map((field) =>
      fieldsType === 'static'
        ? (staticValidations[field]?.(report, productFields) ?? of(0))
        : (report.answers.effect(field)?.count ?? countQuestion(questions.get(field)!)),
    )
    const page = counts.reduce(plus, of(0))
    // The first page of a fieldset gives the title. Later pages add to the same object, and since
    // plus returns only the two numbers, the title survives.
    const fieldset = (result.fieldsets[fieldSetId] ??= { ...of(0), title })
    Object.assign(fieldset, plus(fieldset, page))
    Object.assign(result, plus(result, page))
    if (page.actual !== page.total) result.gaps.push({ page: entry, missing: page.total - page.actual })
  }
  return result
}
