import { computed, onScopeDispose, ref, watch, type Ref } from 'vue'
import { keys } from '@/core/keys'
import { reloadLabel } from './labels'

/** When somebody last reloaded one of the walls. */
const reloaded = ref<Date>()

export const noteReload = (): void => void (reloaded.value = new Date())

/** The present, for whatever says how long ago something was. */
export function useNow(): Ref<Date> {
  const now = ref(new Date())
  const clock = setInterval(() => (now.value = new Date()), 12_000)
  onScopeDispose(() => clearInterval(clock))
  return now
}

/** Says when a wall was last reloaded, once it was. Other pages find it in `lastClickedReloaded`. */
export function useReloadLabel(now: Ref<Date>) {
  const label = computed(() => reloaded.value && reloadLabel(reloaded.value, now.value))
  watch(label, (text) => text && keys.set('lastClickedReloaded', text), { immediate: true })
  return label
}
