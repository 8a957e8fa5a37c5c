/*
 * Fetches conferences from the server: the tabs that group them, the rows of a tab or a search,
 * and the details of a single one. The tabs supply the ids that the list is asked for, and a row's
 * task id leads to its details. Callers can pass a signal to abort a request.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types, WebRequestType } from '@/core/requestTypes'
import type { ChecklistDetail } from '@/shared/records/checklist/checklist'
import { pageOf, type ListAnswer, type ListPage } from '@/shared/records/pages'

export type BridgeState = 'Scheduled' | 'In Progress' | 'Overdue' | 'Completed'

/** A conference by telephone in a list. */
export interface BridgeRow {
  task_id: Id
  title: string
  type: BridgeState
  /** "31-12-2027 14:00" */
  date: string
  date_end: string
  priority?: string
  is_mandatory?: Id
  assigned_by?: string
  venue?: string | null
}

export interface BridgeDetail extends ChecklistDetail {
  /**
   * The row's title is left out so that the checklist's own declaration of it stands.
   */
  overview: ChecklistDetail['overview'] &
    Omit<BridgeRow, 'title'> & {
      conference_id: Id
      is_completed: Id
      task_type_label?: string
      friendly_name?: string
      voice_greeting?: string
      conference_number?: string
      conference_access_code?: string
      record?: Id
      staff?: { id_usr: Id; name: string }[]
    }
}

/** A list of conferences that the server keeps, in the order in which it names them. */
export interface BridgeTab {
  id: Id
  status_name: string
}

export async function loadTabs(signal: AbortSignal): Promise<BridgeTab[]> {
  const type = WebRequestType.CONFERENCE_LIST_STATUS_TCL
  const { conference_bridge } = await webRequestObject.postRequest<{ conference_bridge?: BridgeTab[] }>(
    'GET',
    constanObject.getConferenceBridgeStatus,
    null,
    type,
    { signal },
  )
  // Without any tabs in the answer the caller gets an empty list.
  return conference_bridge ?? []
}

/** How addresses name the lists that can be searched. */
const words: Record<Id, string> = { 0: 'all', 2: 'overdue', 3: 'scheduled', 4: 'completed' }

/** The conferences of a tab, or those of them that fit a search. */
export async function listBridges(
  tab: Id,
  search: Record<string, unknown>,
  signal: AbortSignal,
): Promise<ListPage<BridgeRow>> {
  // A single key in the search is enough to switch to the other address, body and request type, so
  // callers must leave out filters that aren't set.
  const isSearch = !!Object.keys(search).length
  // A chosen status goes before the tab, and of several the first one names the address: [3]
  // becomes "3" and so "scheduled". In the body the spread search comes later and keeps its own
  // type as it was given.
  const type = String([search.type ?? tab].flat()[0])
  const answer = await webRequestObject.postRequest<ListAnswer<BridgeRow>>(
    'GET',
    isSearch
      ? address(constanObject.getConferenceBridge, words[type] ?? '')
      : address(constanObject.getStatusConferenceBridge, tab),
    isSearch ? { type, ...search } : null,
    isSearch ? types.ConferenceBridgeList : types.ScheduledConferenceBridge,
    { signal },
  )
  return pageOf(answer)
}

export async function loadBridge(id: Id, signal?: AbortSignal): Promise<BridgeDetail> {
  const url = address(constanObject.getConferenceBridgeDetails, id)
  const type = types.ConferenceBridgeDetails
  return (await webRequestObject.postRequest<{ data: BridgeDetail }>('GET', url, null, type, { signal })).data
}
