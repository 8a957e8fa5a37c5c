import { computed, reactive, ref, watch, type Ref } from 'vue'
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

/** Tells whether a wall is still brought up to date. A single answer that got lost is no reason to alarm anybody. */
export class Renewals {
  private missed = 0

  constructor() {
    return reactive(this) as this
  }

  get fail(): boolean {
    return this.missed > 1
  }

  /** Hears of each whether it got through. */
  hear(isRenewed = false): void {
    this.missed = isRenewed ? 0 : this.missed + 1
  }
}
