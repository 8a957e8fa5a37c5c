import { allows } from '@/core/permissions'
import { same } from '@/core/compare'
import type { Id } from '@/shared/questions/question'
import type { CategoryOutcomeTypeList, CategoryRecord } from '../model/configuration'

const holds = (ids: unknown[] | undefined, id: unknown) => ids?.some((other) => same(other, id)) ?? false

/** Whether this person may write reports of a category. */
export function mayReportIn(category: CategoryRecord, accessLevel: number): boolean {
  const readOnly = same(category.read_only, 1) && holds(category.read_only_access_level, accessLevel)
  return !readOnly && (category.access_permission == null || allows(category.access_permission, 'add'))
}

interface Chosen {
  categoryID: Id
  outcomeID: Id
  typeId: Id
}

/** What the address of a new report says about the incident, as far as the organisation knows it. */
export function presetOf(
  address: { category?: Id; outcome?: Id; type?: Id },
  list: CategoryOutcomeTypeList,
): Partial<Chosen> {
  const categoryID = list.category.find((one) =>
    same(one.pk_incident_category, address.category),
  )?.pk_incident_category
  const outcomeID = list.outcome.find((one) => same(one.id_otc, address.outcome))?.id_otc
  const typeId = list.type.find((one) => same(one.id_it, address.type))?.id_it
  if (!categoryID) return {}
  return outcomeID && typeId ? { categoryID, outcomeID, typeId } : { categoryID }
}

/** Fills in what nobody chose yet, for people who may move on without valid answers. */
export function withDefaults(chosen: Chosen, list: CategoryOutcomeTypeList, accessLevel: number): Chosen {
  const isOpen = (id: Id) => !(Number(id) > -1)
  const category = isOpen(chosen.categoryID)
    ? list.category.find((candidate) => candidate.outcomeId.length && mayReportIn(candidate, accessLevel))
    : list.category.find((candidate) => same(candidate.pk_incident_category, chosen.categoryID))
  if (!category) return chosen
  const id = category.pk_incident_category
  const offered = list.outcome.filter((outcome) => holds(category.outcomeId, outcome.id_otc))
  const typesOf = (typeIds: unknown[]) =>
    list.type
      .filter((type) => holds(typeIds, type.id_it) && holds(type.catId, id))
      .sort((a, b) => a.name_it.toLowerCase().localeCompare(b.name_it.toLowerCase()))
  const outcome = isOpen(chosen.outcomeID)
    ? (offered.find((candidate) => typesOf(candidate.typeId).length) ?? offered[0])
    : list.outcome.find((candidate) => same(candidate.id_otc, chosen.outcomeID))
  return {
    categoryID: id,
    outcomeID: outcome?.id_otc ?? chosen.outcomeID,
    typeId: isOpen(chosen.typeId) ? (typesOf(outcome?.typeId ?? [])[0]?.id_it ?? -1) : chosen.typeId,
  }
}
