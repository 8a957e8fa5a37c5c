import { isOn, same } from '@/core/compare'
import { configuration, type Code } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { menus, moduleName } from '@/core/menus'
import { modules } from '@/core/modules'
import { can } from '@/core/rights'
import { canOpen } from '@/shared/application/navigation/router'
import { mayReport } from '@/shared/application/navigation/screens'

/*
 * What lists of incidents have to know of the category that they show. Without a category they show all.
 */

interface ReportCategory {
  pk_incident_category: Id
  restrict_to_users?: Code
  read_only?: Code
  access_permission?: Code
}

/** Whether somebody may look through a list. One category that is closed to them closes the list of all. */
export function mayList(category?: Id): boolean {
  const known = configuration.get<{ category?: ReportCategory[] }>('reportCategories')?.category ?? []
  const listed = known.filter(({ pk_incident_category }) => !category || same(pk_incident_category, category))
  return can(category ? [modules.incidentReport, category] : 'incidentReport') && !listed.some(isClosed)
}

/** Categories that are restricted and read-only say nothing of the others. */
const isClosed = ({ restrict_to_users, read_only, access_permission }: ReportCategory) =>
  !(isOn(restrict_to_users) && isOn(read_only)) && [4, 6].some((code) => same(code, access_permission))

/** The form for a new incident, for those who may write one there. */
export function formFor(category?: Id): string | undefined {
  if (!category) return mayReport() ? '/createIncident' : undefined
  const path = `/createIncident/${encodeURIComponent(category)}`
  return can([modules.incidentReport, category], 'add') && canOpen(path) ? path : undefined
}

/** How incidents are rated beside their status; those of a category in one way at most. */
export const ratings = ['priority', 'severity'] as const
export type Rating = (typeof ratings)[number]

export interface ListHeading {
  title: string
  /** Above the column of states. */
  status: string
  rating?: Rating
}

export function headingOf(category?: Id): ListHeading {
  const entry = category && menus.incidentCategories.find(({ id }) => same(id, category))
  const rating = entry && !isOn(entry.priority) ? (isOn(entry.severity) ? 'severity' : undefined) : 'priority'
  return {
    title: (entry && entry.name) || moduleName('incidentReport', 'Incident Reports'),
    status: { priority: 'Status & Priority', severity: 'Status & Severity', none: 'Status' }[
      rating ?? 'none'
    ],
    rating,
  }
}

/** Filters that a list has no use for: they ask what its incidents don't have, or all have in common. */
export function idleFilters(category?: Id): string[] {
  const { rating } = headingOf(category)
  const others = ratings.filter((one) => one !== rating).map((one) => `by_${one}`)
  return ['by_venu_details', ...others, ...(category ? ['by_category'] : [])]
}
