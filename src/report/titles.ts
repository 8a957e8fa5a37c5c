import { same } from '@/core/compare'
import { menus } from '@/core/menus'
import type { Id } from '@/shared/questions/question'
import type { ReportForm } from './model/reportForm'
import { categoryOf, typeOf } from './rules/classification'

/** What a report is called while it is written: what and where, as far as that is known. */
export function titleOf(form: ReportForm | undefined, given: { name?: string; category?: Id }): string {
  const { report, configuration } = form ?? {}
  const id = report && Number(report.categoryID) > 0 ? report.categoryID : given.category
  // The organisation may have put a category into the menus under a name of its own.
  const menu = menus.incidentCategories.find((entry) => same(entry.id, id))
  const list = configuration?.classification
  const category = menu?.name ?? (report && list && categoryOf(report, list)?.name)
  const type = report && list && typeOf(report, list)?.name_it
  const venue = report?.venue.venue_name
  return [type ?? given.name ?? category ?? 'Incident Report', venue].filter(Boolean).join(' · ')
}
