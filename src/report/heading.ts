import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { menus } from '@/core/menus'
import type { Report } from './model/report'
import type { ReportForm } from './model/reportForm'
import { categoryOf, typeOf } from './rules/classification'

/** What a report is called while it is written, as far as that is known, and its category's symbol. */
export function headingOf(
  form: ReportForm | undefined,
  given: { name?: string; category?: Id } = {},
): { title: string; what: string; where: string; icon: string } {
  const list = form?.configuration.classification
  const category = list && categoryOf(form.report, list)
  // The organisation may have put a category into the menus under a name of its own.
  const menu = menus.incidentCategories.find(({ id }) =>
    same(id, category?.pk_incident_category ?? given.category),
  )
  const type = list && typeOf(form.report, list)?.name_it
  const what = type ?? given.name ?? menu?.name ?? category?.name ?? 'Incident Report'
  const where = form ? placeOf(form.report) : ''
  return { title: [what, where].filter(Boolean).join(' · '), what, where, icon: menu?.app_icon_ref ?? 'flag' }
}

function placeOf({ locationType, location, venue }: Report): string {
  const venues = same(locationType, 4) ? [location.venueData ?? []].flat().length : 0
  return venues > 1 ? `${venues} venues` : String(venue.venue_name ?? '')
}

/** How far a report is. */
export const stepText = ({ step, of }: ReportForm['progress']) => `Step ${step}${of ? ` of ${of}` : ''}`
