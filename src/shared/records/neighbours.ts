import { computed, shallowRef, watch } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { isThere, type RecordView } from './record'

/**
 * The records before and after the one that is shown. They stay while another loads, so that nobody has to aim again;
 * until that one tells its neighbours, only the way back is known. Whoever presses on meanwhile gets further then.
 */
export function useNeighbours(
  id: () => string,
  shown: () => Pick<RecordView, 'link'> | null | undefined,
  open: (id: string) => unknown,
) {
  const around = shallowRef<RecordView['link']>()
  /** On which side the neighbour isn't known yet, and how often somebody has pressed there. */
  const awaited = shallowRef<'previous' | 'next'>()
  let presses = 0
  watch(
    shown,
    (record) => {
      if (!record) return
      around.value = record.link
      const further = awaited.value && presses-- > 0 ? record.link?.[awaited.value] : undefined
      awaited.value = undefined
      if (isThere(further)) move(further!)
      else presses = 0
    },
    { immediate: true },
  )

  function go(to?: Id): void {
    if (!isThere(to)) return void presses++
    presses = 0
    move(to!)
  }
  function move(to: Id): void {
    const { next } = around.value!
    const here = id()
    if (same(to, here)) return
    awaited.value = same(to, next) ? 'next' : 'previous'
    around.value = same(to, next) ? { previous: here } : { next: here }
    open(String(to))
  }
  return {
    around,
    awaited,
    leadsOn: computed(() => isThere(around.value?.previous) || isThere(around.value?.next)),
    go,
  }
}
