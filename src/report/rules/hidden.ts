import { same } from '@/core/compare'
import { fields } from '@/shared/questions/formFields'
import type { FieldId, FieldsetId, FormConfiguration, OutcomeTypeLink } from '../model/configuration'
import { namedOffenders } from '../model/parts/offenders'
import { namedVehicles } from '../model/parts/vehicles'
import { namedVictims } from '../model/parts/victims'
import { namedWitnesses } from '../model/parts/witnesses'
import type { Report } from '../model/report'
import { CIVIL_RECOVERY, hidesCivilRecovery } from './civilRecovery'
import { hasField, type ReportPageEntry } from './layout'

export const KEYHOLDERS = 'st18'

/** What the organisation arranged for the chosen outcome and type; of several rows the last holds. */
export function linkOf(links: OutcomeTypeLink[] | undefined, report: Report): OutcomeTypeLink | undefined {
  return links?.findLast(
    (link) => same(link.type_id, report.typeId) && same(link.outcome_id, report.outcomeID),
  )
}

const hiddenByLink = (report: Report, { incident }: FormConfiguration) =>
  linkOf(incident.outcome_type_link, report)?.fieldset_id?.map(String) ?? []

/** Whether the venue has nobody to call. Where outcome and type hide the keyholders anyway, that is left open. */
function lacksKeyholders(report: Report, configuration: FormConfiguration): boolean {
  const { venuesWithKeyholders: venues } = configuration
  if (hiddenByLink(report, configuration).includes(KEYHOLDERS)) return false
  return !!venues && !venues.includes(String(report.venue.id))
}

/** The fieldsets that are no part of this report. */
export function hiddenFieldsets(
  report: Report,
  configuration: FormConfiguration,
  pages: ReportPageEntry[],
): Set<FieldsetId> {
  const linked = hiddenByLink(report, configuration)
  const hidden = new Set([...linked, ...(lacksKeyholders(report, configuration) ? [KEYHOLDERS] : [])])
  bringBack(hidden, report, pages)
  showNamed(hidden, report, pages)
  const decided = linked.includes(CIVIL_RECOVERY)
  if (!decided && hidesCivilRecovery(report, configuration)) hidden.add(CIVIL_RECOVERY)
  return hidden
}

/** The pages that show who and what a report names. */
const shownBy: [page: FieldId, named: (report: Report) => readonly object[]][] = [
  [fields.selectedOffenders, namedOffenders.of],
  [fields.selectedVehicles, namedVehicles.of],
  [fields.selectedVictims, namedVictims.of],
  [fields.selectedWitnesses, namedWitnesses.of],
]

/**
 * Records that somebody brought into a report stay in sight, also where its type doesn't ask for them: in the part that
 * asks for the least besides.
 */
function showNamed(hidden: Set<FieldsetId>, report: Report, pages: ReportPageEntry[]): void {
  const sizeOf = ({ fieldSetId }: ReportPageEntry) =>
    pages.filter((page) => page.fieldSetId === fieldSetId).flatMap((page) => page.fields).length
  for (const [field, named] of shownBy) {
    const showing = named(report).length ? pages.filter((page) => hasField(page, field)) : []
    if (showing.some((page) => !hidden.has(page.fieldSetId))) continue
    const [smallest] = showing.sort((a, b) => sizeOf(a) - sizeOf(b))
    if (smallest) hidden.delete(smallest.fieldSetId)
  }
}

/** Takes out what answers bring back. Only answers that are shown count, and what they bring may hold more. */
function bringBack(hidden: Set<FieldsetId>, report: Report, pages: ReportPageEntry[]): void {
  for (let before = -1; before !== hidden.size;) {
    before = hidden.size
    const shown = pages.filter((page) => page.fieldsType === 'dynamic' && !hidden.has(page.fieldSetId))
    for (const question of shown.flatMap((page) => page.fields)) {
      for (const id of report.answers.effect(question)?.fieldsets ?? []) hidden.delete(id)
    }
  }
}
