import { isOn, same } from '@/core/compare'
import { fields } from '@/shared/questions/formFields'
import type {
  CategoryOutcomeTypeList,
  FieldId,
  FormConfiguration,
  OutcomeRecord,
  TypeRecord,
} from '../model/configuration'
import type { Report } from '../model/report'
import type { ReportPageEntry } from './layout'

/** What an incident is, as far as somebody said so. */
export type Classified = Pick<Report, 'categoryID' | 'outcomeID' | 'typeId'>

export const holds = (ids: unknown[] | undefined, id: unknown) =>
  ids?.some((other) => same(other, id)) ?? false

export const categoryOf = ({ categoryID }: Partial<Classified>, list: CategoryOutcomeTypeList) =>
  list.category.find((category) => same(category.pk_incident_category, categoryID))

export const outcomeOf = ({ outcomeID }: Partial<Classified>, list: CategoryOutcomeTypeList) =>
  list.outcome.find((outcome) => same(outcome.id_otc, outcomeID))

export const typeOf = ({ typeId }: Partial<Classified>, list: CategoryOutcomeTypeList) =>
  list.type.find((type) => same(type.id_it, typeId))

/** For some types the device's way is recorded while the report is written. */
export const recordsWay = (report: Classified, list: CategoryOutcomeTypeList): boolean =>
  holds(typeOf(report, list)?.user_location_tracking, report.outcomeID)

/** What a report of its category can end with, in the category's order. */
export function outcomesFor(report: Report, list: CategoryOutcomeTypeList): OutcomeRecord[] {
  return (categoryOf(report, list)?.outcomeId ?? []).flatMap(
    (id) => list.outcome.find((outcome) => same(outcome.id_otc, id)) ?? [],
  )
}

/** The types that fit what the report says so far: its category, outcome and place, and who writes it. */
export function typesFor(
  report: Pick<Report, 'categoryID' | 'outcomeID' | 'swasAreaID' | 'venue' | 'location'>,
  { classification: list, incident, accessLevel }: FormConfiguration,
): TypeRecord[] {
  const limits = (type: TypeRecord): [on: unknown, allowed: string[] | undefined, value: unknown][] => [
    [type.swas_area_check, type.assigned_swas, report.swasAreaID],
    [type.assigned_sectors_check, type.assigned_sectors, report.venue.sector_id],
    [type.assigned_levels_check, type.assigned_levels, accessLevel],
  ]
  const venue = [report.location.venueData].flat()[0]
  const barredHere = (type: TypeRecord) =>
    incident.outcome_type_link?.some(
      (link) =>
        isOn(link.restrict_location) &&
        same(link.outcome_id, report.outcomeID) &&
        same(link.type_id, type.id_it) &&
        holds(link.restrict_location_data, venue),
    )
  const ids = outcomeOf(report, list)?.typeId ?? []
  const types = ids
    .flatMap((id) => list.type.filter((type) => same(type.id_it, id)))
    .filter((type) => holds(type.catId, report.categoryID))
  // Nobody chooses the only type of an outcome, so nobody could choose another one either.
  if (ids.length === 1) return types
  return types
    .filter((type) => limits(type).every(([on, allowed, value]) => !isOn(on) || holds(allowed, value)))
    .filter((type) => !barredHere(type))
}

/** Of outcome and type the first that is missing, or doesn't belong to a category that was changed after it. */
export function misfit(report: Classified, list: CategoryOutcomeTypeList): FieldId | undefined {
  const [category, outcome, type] = [categoryOf(report, list), outcomeOf(report, list), typeOf(report, list)]
  if (!category) return undefined
  const { pk_incident_category: id, outcomeId } = category
  if (!outcome || !holds(outcomeId, outcome.id_otc)) return fields.outcome
  return type && holds(outcome.typeId, type.id_it) && holds(type.catId, id) ? undefined : fields.type
}

/** Whether a page asks only for the one outcome or type that there is: then the form passes it by itself. */
export function leavesNoChoice(
  { fieldsType, fields: [field, ...others] }: ReportPageEntry,
  report: Report,
  list: CategoryOutcomeTypeList,
): boolean {
  if (fieldsType === 'dynamic' || others.length) return false
  if (field === fields.outcome) return outcomesFor(report, list).length === 1
  return field === fields.type && !!typeOf(report, list) && outcomeOf(report, list)?.typeId?.length === 1
}
