/*
 * Works out the category, outcome and type that a report starts from or falls back on. presetOf
 * takes them from an address; withDefaults fills what is still open, in that order, as each choice
 * narrows the next. Both return values and leave the report as it is.
 */
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { allows } from '@/core/permissions'
import type {
  CategoryOutcomeTypeList,
  CategoryRecord,
  FormConfiguration,
  OutcomeRecord,
} from '../model/configuration'
import type { Report } from '../model/report'
import { categoryOf, holds, misfit, outcomeOf, typeOf, typesFor, type Classified } from './classification'

/** Whether this person may write reports of a category. */
export function mayReportIn(category: CategoryRecord, accessLevel: number): boolean {
  // Read-only takes both the flag and a listed access level. Without an access_permission nothing
  // else limits the category.
  const readOnly = same(category.read_only, 1) && holds(category.read_only_access_level, accessLevel)
  return !readOnly && (category.access_permission == null || allows(category.access_permission, 'add'))
}

/** What the address of a new report says about the incident, as far as the organisation knows it. */
export function presetOf(
  address: { category?: Id; outcome?: Id; type?: Id },
  list: CategoryOutcomeTypeList,
): Partial<Classified> {
  const categoryID = categoryOf({ categoryID: address.category }, list)?.pk_incident_category
  const outcomeID = outcomeOf({ outcomeID: address.outcome }, list)?.id_otc
  const typeId = typeOf({ typeId: address.type }, list)?.id_it
  if (!categoryID) return {}
  // Outcome and type count only as a pair: if one is unknown or they don't fit, the category alone
  // remains.
  if (!outcomeID || !typeId) return { categoryID }
  const preset = { categoryID, outcomeID, typeId }
  return misfit(preset, list) ? { categoryID } : preset
}

/** Fills in what nobody chose yet, for people who may move on without valid answers. */
export function withDefaults(report: Report, configuration: FormConfiguration): Classified {
  const { classification: list, accessLevel } = configuration
  // Both -1 and undefined are open, but 0 counts as chosen.
  const isOpen = (id: Id) => !(Number(id) > -1)
  const category = isOpen(report.categoryID)
    ? list.category.find((candidate) => candidate.outcomeId?.length && mayReportIn(candidate, accessLevel))
    : categoryOf(report, list)
  if (!category) return report
  const categoryID = category.pk_incident_category
  // These come in the order of the organisation's list, not the category's.
  const offered = list.outcome.filter((outcome) => holds(category.outcomeId, outcome.id_otc))
  const typesOf = ({ id_otc: outcomeID }: OutcomeRecord) =>
    typesFor({ ...report, categoryID, outcomeID }, configuration).sort((a, b) =>
      a.name_it.toLowerCase().localeCompare(b.name_it.toLowerCase()),
    )
  // An outcome with fitting types is preferred: if the first has none and the second does, the
  // second is taken. A chosen outcome is kept.
  const outcome = isOpen(report.outcomeID)
    ? (offered.find((candidate) => typesOf(candidate).length) ?? offered[0])
    : outcomeOf(report, list)
  return {
    categoryID,
    outcomeID: outcome?.id_otc ?? report.outcomeID,
    typeId: isOpen(report.typeId) ? ((outcome && typesOf(outcome)[0]?.id_it) ?? -1) : report.typeId,
  }
}
