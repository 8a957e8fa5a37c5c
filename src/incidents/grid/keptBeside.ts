import { watch } from 'vue'
import type { SavedGrid } from './incidentGrid'

/** What the browser has beside the address, where it outlives a reload of the page. */
export function keptBeside(): SavedGrid | undefined {
  const text = history.state?.list as string | undefined
  return text ? (JSON.parse(text) as SavedGrid) : undefined
}

export function keepBeside(saved: () => SavedGrid): void {
  watch(
    () => JSON.stringify(saved()),
    (list) => history.replaceState({ ...history.state, list }, ''),
  )
}
