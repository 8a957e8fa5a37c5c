/*
 * Describes the offenders' register to the screens that show registers: its columns, tabs, search
 * words and what a report takes. Rows come page by page from listOffenders, and the tabs are made
 * from the counts that the server sends.
 */
import { listOf } from '@/core/compare'
import { friendlyTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import type { Register } from '@/shared/records/register'
import { lookOf, nameOf, reportedOffender, type OffenderRow } from './offender'
import { listOffenders, loadOffender } from './requests'

/** Everybody; the other tabs are the server's. */
const ALL = '0'

interface Counted {
  id_uct: Id
  title_uct: string
  count?: Id
}

export const offenders: Register<OffenderRow> = {
  role: 'offender',
  family: 'offender',
  rowKey: 'id_usr',
  load: listOffenders,
  columns: [
    { name: 'name', label: 'Offender', value: nameOf },
    { name: 'look', label: 'Look', value: lookOf },
    { name: 'offender_category', label: 'Category', optional: true },
    { name: 'last_updated', label: 'Last changed', value: (row) => friendlyTime(row.last_updated) },
  ],
  tabs(counts) {
    // A missing count stays undefined, since Number would turn it into NaN.
    const sent = listOf(counts as Counted[]).map(({ id_uct, title_uct, count }) => ({
      name: String(id_uct),
      label: title_uct,
      count: count === undefined ? undefined : Number(count),
    }))
    const all = sent.find(({ name }) => name === ALL)
    // The tab for everybody comes first under its own label, whatever the server's order. Ids 3,
    // 0, 5 become 0, 3, 5, and without a 0 from the server the tab is there but has no count.
    return [{ name: ALL, label: 'All', count: all?.count }, ...sent.filter((tab) => tab !== all)]
  },
  words: 'Name, clothes or marks',
  searchesTab: true,
  parts: { my_offenders: 'My offenders' },
  numbered: true,
  notes: {},
  bookmarks: 'offender',
  reported: {
    add: 'Are you sure you want to add this offender?',
    remove: 'Are you sure you want to remove this offender?',
    // A row holds only part of an offender, so the full record is fetched before it goes into a
    // report.
    whole: async ({ id_usr }) => reportedOffender(await loadOffender(id_usr)),
  },
  imports: ['Offender'],
}
