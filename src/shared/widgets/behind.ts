import { remoteFlag } from '@/core/features'
import type { Id } from '@/core/ids'
import { recordAddress, roleOf } from '@/shared/application/navigation/modules'
import { router } from '@/shared/application/navigation/router'
import type { StoredItem } from '@/shared/device/store/itemStore'
import type { Search } from '@/shared/search/query/inForce'
import { widgetTypes, type BarContent, type DashboardWidget, type FoundRow, type PieContent } from './widget'
import { widgetDashboardService } from './widgetDashboardService'

/** Whether rows, bars and numbers lead to their records; on the dashboards of others only where that is allowed. */
export const leadsOn = ({ readyOnly }: Pick<StoredItem, 'readyOnly'>) =>
  !readyOnly || remoteFlag('allow-click-through-on-dashboard')

/** The category of a chart's row; the first bar or slice is row 0. */
export function categoryAt({ type_id }: DashboardWidget, content: BarContent | PieContent, row: number): Id {
  return type_id === widgetTypes.bars
    ? (content as BarContent).data[row + 1][3]
    : (content as PieContent).data[row][2]
}

/** The search for all that a bar, a slice or a count stands for, by the very query that counted it. */
export async function searchBehind(
  widget: DashboardWidget,
  category: Id,
  name: string,
  signal: AbortSignal,
): Promise<Search> {
  const asked = await widgetDashboardService.dashboardWidgetSliceData(widget.id, category, signal)
  const role = roleOf(widget.filter_type) as Search['role']
  return { role, ...asked, title: [widget.title, name].filter(Boolean).join(' · ') }
}

export async function openListed({ filter_type }: DashboardWidget, { id }: FoundRow): Promise<void> {
  const path = recordAddress(filter_type, id)
  if (path) await router.push(path)
}
