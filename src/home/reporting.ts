import { menus } from '@/core/menus'
import { can } from '@/core/rights'
import { canOpen } from '@/shared/navigation/router'

export function mayReport(): boolean {
  return can('incidentReport', 'add') && menus.hasAddAccess && canOpen('/createIncident')
}

/** A form that begins after the choice of its category. */
export interface ShortWay {
  name: string
  icon?: string
  path: string
}

/** The categories that the user may add to; with only one there is nothing to choose. */
export function shortWays(): ShortWay[] {
  const ways = menus.incidentCategories
    .map(({ id, name, app_icon_ref: icon }) => ({
      name,
      icon,
      path: `/createIncident/${encodeURIComponent(id)}`,
    }))
    .filter(({ path }) => canOpen(path))
  return ways.length > 1 ? ways : []
}
