import { computed, ref, watch, type Ref } from 'vue'
import { present } from '@/core/clock'
import { keys } from '@/core/keys'
import { reloadLabel } from './labels'

/** When somebody last reloaded one of the walls. */
const reloaded = ref<Date>()

export const noteReload = (): void => void (reloaded.value = present())

/** Says when a wall was last reloaded, once it was. Other pages find it in `lastClickedReloaded`. */
export function useReloadLabel(now: Ref<Date>) {
  const label = computed(() => reloaded.value && reloadLabel(reloaded.value, now.value))
  watch(label, (text) => text && keys.set('lastClickedReloaded', text), { immediate: true })
  return label
}
