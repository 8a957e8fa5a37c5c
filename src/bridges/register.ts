import { friendlyTime, shownDate, shownTime } from '@/core/dates'
import { noneFound } from '@/shared/records/pages'
import type { Register } from '@/shared/records/register'
import type { Tone } from '@/ui/tones'
import { listBridges, type BridgeRow, type BridgeState, type BridgeTab } from './requests'

export const tones: Record<BridgeState, Tone> = {
  Scheduled: 'warning',
  'In Progress': 'info',
  Overdue: 'danger',
  Completed: 'success',
}

const time = (moment: string) => shownTime(moment).slice(-5)
/** Of those far away too people need the hour. */
function told(moment: string): string {
  const words = friendlyTime(moment)
  return words.endsWith(time(moment)) ? words : `${words}, ${time(moment)}`
}

/** "Today 14:00 to 14:30", or to another day. */
export function duration({ date, date_end }: Pick<BridgeRow, 'date' | 'date_end'>): string {
  const isSameDay = shownDate(date) === shownDate(date_end)
  return `${told(date)} to ${isSameDay ? time(date_end) : told(date_end)}`
}

/** Conferences under the tabs that the server names. Whoever filters by a status sees all with that one. */
export const bridgeRegister = (tabs: BridgeTab[]): Register<BridgeRow> => ({
  role: 'conferenceBridge',
  family: 'tasks',
  choices: {
    type: [
      { id: 2, label: 'Overdue' },
      { id: 3, label: 'Scheduled' },
      { id: 4, label: 'Completed' },
    ],
  },
  without: ['by_venu_details'],
  isEverywhere: () => true,
  rowKey: 'task_id',
  async load({ tab, search: { name, ...filter } }, _at, signal) {
    const counts = { byStatus: 'type' in filter }
    // A tab is asked for as such until somebody chooses or types something.
    const chosen = Object.fromEntries(Object.entries(filter).filter(([, value]) => value !== 0))
    const search = { ...chosen, ...(!!name && { task_search: name }) }
    return { ...(await listBridges(tab, search, signal).catch(noneFound)), counts }
  },
  columns: [
    { name: 'title', label: 'Conference', sorts: ['title'] },
    { name: 'date', label: 'When', value: duration },
    { name: 'assigned_by', label: 'Booked by', sorts: ['assigned_by'] },
    { name: 'venue', label: 'Venue', sorts: ['venue'], optional: true },
    { name: 'priority', label: 'Priority', optional: true },
    { name: 'type', label: 'Status' },
  ],
  tabs: (counts) =>
    (counts as { byStatus?: boolean } | undefined)?.byStatus
      ? []
      : tabs.map(({ id, status_name }) => ({ name: String(id), label: status_name })),
  words: 'Title or venue',
  searchesTab: true,
})
