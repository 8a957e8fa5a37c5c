import { computed, ref, shallowRef, watch } from 'vue'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { modules, type ModuleRole } from '@/core/modules'
import { network } from '@/core/network'
import { FailedRequest } from '@/core/requests'
import { endAlertsOf } from '@/shared/application/feeds/alertsOverlay'
import { onRefresh } from '@/shared/application/navigation/refresh'
import { opened, router } from '@/shared/application/navigation/router'
import { recordName, useKept } from './kept'

/** Whether a record still stands in the address of its page: somebody may leave before they have read a word. */
function isShown(id: string, screen: number): boolean {
  const { params, query } = router.currentRoute.value
  return opened.value === screen && Object.values({ ...params, ...query }).includes(id)
}

/** Without a network what was there is better than nothing; what is gone isn't shown any longer. */
function keeping<Detail>(
  load: (signal: AbortSignal) => Promise<Detail>,
  loaded: () => unknown,
): Loaded<Detail> {
  const record = new Loaded<Detail>(async (signal) => {
    try {
      const detail = await load(signal)
      if (detail) loaded()
      return detail
    } catch (failure) {
      if (failure instanceof FailedRequest && failure.isFinal) record.value = undefined
      throw failure
    }
  })
  return record
}

/** The record whose id stands in the address of its page. */
export function useShownRecord<Detail>(
  role: ModuleRole,
  id: () => string,
  load: (id: Id, signal: AbortSignal) => Promise<Detail>,
) {
  const record = shallowRef<Loaded<Detail>>()
  // Each record loads by itself, so that nobody reads one person's details under the name of another. Whoever comes back
  // to one sees it at once, and soon as it is now.
  watch(
    id,
    (wanted) => {
      if (!wanted) return
      const screen = opened.value
      const kept = useKept(recordName(role, wanted), () =>
        keeping(
          (signal) => load(wanted, signal),
          () => isShown(wanted, screen) && endAlertsOf(modules[role], wanted),
        ),
      )
      record.value = kept
      if (network.online || !kept.value) void kept.refresh()
    },
    { immediate: true },
  )
  /** Resolves once all is as it is now; with false if it can't be had. */
  const renew = async () => (await record.value?.refreshed()) !== false
  const renewals = ref(0)
  onRefresh(async () => {
    await record.value?.refresh()
    renewals.value++
  })
  return {
    record,
    /** What was loaded, also while it loads anew. */
    detail: computed(() => record.value?.value),
    renew,
    /** How often somebody wanted all of the page anew: for what it shows beside the record, such as notes and tasks. */
    renewals,
  }
}
