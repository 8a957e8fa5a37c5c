import type { FieldsetId } from '../model/configuration'
import { isThankYou, type ReportPageEntry, type ReportTabEntry } from './layout'

/** The tabs with something to fill in, numbered from 1. */
export function shownTabs(tabs: ReportTabEntry[], hidden: ReadonlySet<FieldsetId>) {
  return tabs
    .filter((tab) => tab.fieldSet.some((id) => !hidden.has(id)))
    .map((tab, position) => ({ ...tab, indexCount: position + 1 }))
}

/** A tab's entries in the drop-down: one for each fieldset, which opens its first page on the way. */
export function entriesOf(tab: string, onTheWay: ReportPageEntry[]): ReportPageEntry[] {
  const pages = onTheWay.filter((page) => page.parent_tab_id === tab)
  return pages.filter(
    (page, position) =>
      page.field_group_title &&
      (!isThankYou(page) || position === 0) &&
      pages.findIndex((other) => other.fieldSetId === page.fieldSetId) === position,
  )
}

/** "current": being worked on; "complete": left forwards. A tab without a mark was not reached. */
export type TabMarks = Record<string, 'current' | 'complete' | undefined>

/** Marks a move by Next or Back; one within a tab changes nothing. */
export function marksAfterMove(marks: TabMarks, from: string, to: string, forward: boolean): TabMarks {
  if (from === to) return marks
  return {
    ...marks,
    ...(forward && { [from]: 'complete' }),
    [to]: marks[to] === 'complete' ? 'complete' : 'current',
  }
}

/** Whether a fieldset may be opened from the drop-down: it was left by Next, or its whole tab was. */
export function mayOpen(
  entry: ReportPageEntry,
  filled: ReadonlySet<FieldsetId>,
  marks: TabMarks,
  lenient: boolean,
): boolean {
  return lenient || filled.has(entry.fieldSetId) || marks[entry.parent_tab_id] !== 'current'
}
