import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { allows } from '@/core/permissions'
import type { CategoryOutcomeTypeList, CategoryRecord } from '../model/configuration'
import { categoryOf, holds, outcomeOf, typeOf, type Classified } from './classification'

/** Whether this person may write reports of a category. */
export function mayReportIn(category: CategoryRecord, accessLevel: number): boolean {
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
  return outcomeID && typeId ? { categoryID, outcomeID, typeId } : { categoryID }
}

/** Fills in what nobody chose yet, for people who may move on without valid answers. */
export function withDefaults(
  chosen: Classified,
  list: CategoryOutcomeTypeList,
  accessLevel: number,
): Classified {
  const isOpen = (id: Id) => !(Number(id) > -1)
  const category = isOpen(chosen.categoryID)
    ? list.category.find((candidate) => candidate.outcomeId.length && mayReportIn(candidate, accessLevel))
    : categoryOf(chosen, list)
  if (!category) return chosen
  const id = category.pk_incident_category
  const offered = list.outcome.filter((outcome) => holds(category.outcomeId, outcome.id_otc))
  const typesOf = (typeIds: unknown[]) =>
    list.type
      .filter((type) => holds(typeIds, type.id_it) && holds(type.catId, id))
      .sort((a, b) => a.name_it.toLowerCase().localeCompare(b.name_it.toLowerCase()))
  const outcome = isOpen(chosen.outcomeID)
    ? (offered.find((candidate) => typesOf(candidate.typeId).length) ?? offered[0])
    : outcomeOf(chosen, list)
  return {
    categoryID: id,
    outcomeID: outcome?.id_otc ?? chosen.outcomeID,
    typeId: isOpen(chosen.typeId) ? (typesOf(outcome?.typeId ?? [])[0]?.id_it ?? -1) : chosen.typeId,
  }
}
