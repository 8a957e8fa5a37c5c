import { computed, shallowRef, watch } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { isThere, type RecordView } from './record'

/**
 * The records before and after the one that is shown. They stay while another loads, so that nobody has to aim again;
 * until that one tells its neighbours, only the way back is known.
 */
export function useNeighbours(
  id: () => string,
  shown: () => Pick<RecordView, 'link'> | null | undefined,
  open: (id: string) => unknown,
) {
  const around = shallowRef<RecordView['link']>()
  watch(shown, (record) => record && (around.value = record.link), { immediate: true })

  function go(to: Id): void {
    const { previous, next } = around.value!
    const here = id()
    if (same(to, here)) return
    around.value = same(to, next) ? { previous: here, next } : { previous, next: here }
    open(String(to))
  }
  return {
    around,
    leadsOn: computed(() => isThere(around.value?.previous) || isThere(around.value?.next)),
    go,
  }
}
