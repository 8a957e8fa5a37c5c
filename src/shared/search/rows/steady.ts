import { computed, type ComputedRef } from 'vue'

/** A value that counts as changed only when it is no longer equal: pages may pass a new record each time they are drawn. */
export function steady<T extends object>(value: () => T): ComputedRef<T> {
  const text = computed(() => JSON.stringify(value()))
  return computed(() => JSON.parse(text.value) as T)
}
