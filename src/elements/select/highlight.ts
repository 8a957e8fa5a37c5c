import { ref, watch } from 'vue'
import { viewport } from '@/ui/viewport'
import type { Options } from './options'

const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: 7, PageUp: -7 }

/**
 * Goes through the entries by keyboard while the cursor stays in the search field. `place` is that of the entry which
 * Enter would choose, or -1.
 */
export function useHighlight<Row>(
  options: Options<Row>,
  rows: () => readonly Row[],
  choose: (row: Row) => void,
) {
  // On a phone's keyboard Enter only puts the keyboard away.
  const start = () => (viewport.wide ? 0 : -1)
  const place = ref(start())
  watch(
    () => rows()[0],
    () => (place.value = start()),
  )

  // Somebody who types fast presses Enter before the entries for their text are there.
  let entered = false
  watch(
    () => options.outdated,
    (outdated) => !outdated && entered && enter(),
    { flush: 'post' },
  )

  function enter() {
    entered = options.outdated
    const row = rows()[place.value]
    if (row && !entered) choose(row)
  }

  function onKey(event: KeyboardEvent) {
    entered = false
    if (event.key in steps) {
      place.value = Math.max(0, Math.min(rows().length - 1, place.value + steps[event.key]))
    } else if (event.key === 'Enter') {
      if (viewport.wide) enter()
      else (event.target as HTMLElement).blur()
    } else return
    event.preventDefault()
  }
  return { place, onKey }
}
