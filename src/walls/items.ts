import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType, type RequestType } from '@/core/requestTypes'
import type { ListPage, PageQuery } from '@/shared/records/pages'
import type { ItemDate } from './labels'

/** Something on the wall. Behind each stands a message of whoever looks at it. */
export interface WallItem {
  unique_id: Id
  type: 'alert' | 'notification' | 'incident'
  /** "0" for none. */
  inc_id: Id
  inmail_id: Id
  /** What its notes are filed under. */
  id_nwsltr: Id
  message_starred: Id
  title: string
  text: string
  /** Who told it. */
  name: string
  icon: string
  /** The address of their picture. */
  image?: string
  /** Of an incident, in the organisation's words. */
  priority: string
  date: ItemDate
}

interface UrgentItems {
  data: WallItem[] | null
  /** Stands for this answer. */
  last_id: Id
  /** There are others than those that were seen. */
  update: boolean
}

/** The latest of a tab; with the id of the last answer the service says whether anything is other since. */
export function urgentItems(type: string, last_id: Id | undefined, signal: AbortSignal) {
  const url = address(constanObject.AcitivityWallPriorityPanel, { type, last_id })
  return ask<UrgentItems>(url, WebRequestType.ACTIVITY_PRIORITY_PANEL, signal)
}

interface TabCounts {
  data: Record<string, number>
  tabs: Record<string, string>
}

/** The tabs of what is urgent, and how much each has. */
export async function urgentTabs(signal: AbortSignal) {
  const url = constanObject.PriorityPanelCount
  const { data, tabs } = await ask<TabCounts>(url, WebRequestType.PRIORITY_PANEL_COUNT, signal)
  return Object.entries(tabs).map(([name, label]) => ({ name, label, count: data[name] }))
}

const PAGE = 20

/** A page of all that goes on, as far as it fits the filter. */
export async function wallPage(
  parameters: object | undefined,
  { start = 0 }: PageQuery,
  signal: AbortSignal,
): Promise<ListPage<WallItem>> {
  const from = Number(start)
  const url = address(constanObject.AcitivityWallPanel, { start: from, limit: PAGE })
  const answer = await ask<{ data: WallItem[] | null; nextPage: boolean }>(
    url,
    WebRequestType.ACTIVITY_WALL_PANEL,
    signal,
    parameters,
  )
  return {
    rows: listOf(answer.data),
    next: answer.nextPage ? { start: from + PAGE } : undefined,
    previous: from ? { start: Math.max(0, from - PAGE) } : undefined,
  }
}

function ask<Answer>(
  url: string,
  requestType: RequestType,
  signal: AbortSignal,
  parameters?: object,
): Promise<Answer> {
  return webRequestObject.postRequestJSON<Answer>('GET', url, parameters, requestType, { signal })
}
