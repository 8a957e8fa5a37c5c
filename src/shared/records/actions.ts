/*
 * Builds what can be done with one record of a list: add a note, bookmark it, take it into a
 * report. usualActions starts from the note, then adds the bookmark and the report, each only
 * where the register, the row and the person's rights allow it. What is on is read while the
 * actions are built, so they have to be built again to show a change.
 */
import { roundBookmark } from '@quasar/extras/material-icons-round'
import {
  symRoundedAddComment,
  symRoundedBookmark,
  symRoundedPostAdd,
} from '@quasar/extras/material-symbols-rounded'
import { isOn } from '@/core/compare'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { modules } from '@/core/modules'
import { can } from '@/core/rights'
import { toggleBookmark } from '@/shared/records/bookmarks/bookmarks'
import { mayReport } from '@/shared/application/navigation/screens'
import { cellText } from '@/ui/columns'
import { confirm } from '@/ui/dialogs'
import { tellFailure } from '@/ui/notices'
import { attach, detach, isAttached } from './attached'
import type { RegisterList, Reported, RowFlags } from './register'

/** Something that can be done with one record of a list. */
export interface RowAction {
  label: string
  icon: string
  run: () => unknown
  /** What it switches is on. */
  on?: boolean
}

/** Adding a note, where the row allows that. */
export function noteActions<Row extends object>(list: RegisterList<Row>, row: Row): RowAction[] {
  if (!list.register.notes || !isOn((row as RowFlags).add_comm) || !can('comms', 'add')) return []
  return [
    {
      label: label('app_common', 3663, 'Add note'),
      icon: symRoundedAddComment,
      run: () => list.addNote(row),
    },
  ]
}

/** The ready-made actions that a register has for a row, as far as the row and the person's rights allow them. */
export function usualActions<Row extends object>(list: RegisterList<Row>, row: Row): RowAction[] {
  const { role, bookmarks, reported, rowKey } = list.register
  const flags = row as RowFlags
  // noteActions makes a new array on each call, so the push below changes nobody else's list.
  const actions = noteActions(list, row)
  // Compared with undefined and not tested for truth: a row whose flag is 0 can be bookmarked, a
  // row without the flag can't.
  if (bookmarks && flags.bookmark !== undefined) {
    const on = isOn(flags.bookmark)
    const id = row[rowKey] as Id
    // toggleBookmark calls this with the new state at once, and again after the answer or a
    // failure. The row is found by its key each time.
    const show = (now: boolean) =>
      list.pages.replace((one) => one[rowKey] === id, { bookmark: Number(now) } as Partial<Row & RowFlags>)
    actions.push({
      label: label('app_common', 3584, 'Bookmark'),
      icon: on ? roundBookmark : symRoundedBookmark,
      run: () => toggleBookmark(bookmarks, id, on, show),
      on,
    })
  }
  return reported
    ? [
        ...actions,
        ...reportActions(
          { module: modules[role], ...reported },
          row,
          row[rowKey] as Id,
          cellText(list.register.columns[0], row),
        ),
      ]
    : actions
}

/** Taking a row into the next report, and out of it again. */
export function reportActions<Row extends object>(
  { module, add, remove, whole = async () => row }: Reported<Row> & { module: Id },
  row: Row,
  id: Id,
  title?: string,
): RowAction[] {
  if (!mayReport()) return []
  // Label, question and run all go by this one reading, so what the person confirms is what is
  // done.
  const on = isAttached(module, id)
  return [
    {
      label: on ? 'Remove from the report' : 'Add to the report',
      icon: symRoundedPostAdd,
      async run() {
        const sure = await confirm({
          title,
          text: on ? remove : add,
          yes: on ? 'Remove' : 'Add',
          no: 'Cancel',
        })
        if (!sure) return
        if (on) return detach(module, id)
        try {
          // Where the register gives no `whole`, the row itself is attached. If `whole` rejects,
          // attach isn't reached and the failure is told.
          attach({ module, id, record: await whole(row) })
        } catch (failure) {
          tellFailure(failure)
        }
      },
      on,
    },
  ]
}
