import type { Id } from '@/core/ids'

/** What a page that finds records shows. */
export type View = 'list' | 'record' | 'form'

/** Devices keep it as "", "record 42", "form" or "form 42". */
export const paneOf = (view: View, id?: Id): string =>
  view === 'list' ? '' : id === undefined ? view : `${view} ${id}`

export function shownIn(pane: string): { view: View; id?: Id } {
  const [view, id] = pane.split(' ')
  return { view: (view || 'list') as View, id }
}
